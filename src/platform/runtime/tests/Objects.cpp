#include "Probe.h"

using namespace Platform;
using namespace Platform::Testing;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct Objects : SceneTest
{
    Objects() { Clock::SetTime(Clock::Time()); } // the next fixed step begins exactly 0.02 s later, in every test
};

TEST_F(Objects, SubtreeRunsAllCreatedThenAllActivated)
{
    auto root = Object::Create("root", {}, false);
    auto a = Object::Create("a", root), b = Object::Create("b", a), c = Object::Create("c", root),
         stored = Object::Create("stored", root, false);
    c->Add<Probe>("c");
    b->Add<Probe>("b");
    a->Add<Probe>("a1");
    a->Add<Probe>("a2");
    stored->Add<Probe>("stored");
    EXPECT_EQ(TakeEvents(), "");
    root->SetActive(true);
    EXPECT_EQ(TakeEvents(), "a1.C a2.C b.C c.C a1.A a2.A b.A c.A");
    root->SetActive(false);
    root->SetActive(true);
    EXPECT_EQ(TakeEvents(), "a1.D a2.D b.D c.D a1.A a2.A b.A c.A");

    Destroy(b);
    EXPECT_FALSE(b);
    EXPECT_EQ(a->ChildCount(), 0u);
    EXPECT_EQ(TakeEvents(), "") << "the last hooks wait for the end of the frame";
    Frames(1);
    EXPECT_EQ(TakeEvents(), "b.D b.X");
    DestroyNow(root);
    EXPECT_EQ(TakeEvents(), "a1.D a2.D c.D a1.X a2.X c.X");
}

// A window whose Deactivated runs when it is hidden and when it is destroyed, and uses the window's own widgets each
// time.
struct Window : Component
{
    Ref<Probe> label;
    Ref<Object> other;
    Signal<void()> closed;
    void Deactivated() override
    {
        RecordEvent(label->name);
        RecordEvent(IsAlive(label.Id()) ? "alive" : "dying");
        RecordEvent(other ? "other" : "null");
        Destroy(label->Host());
        RecordEvent(Object::Create("x", Host()) ? "made" : "none");
        RecordEvent(Host()->Add<Probe>("y") ? "added" : "none");
        label->Host()->SetActive(false);
        closed();
    }
    void Destroyed() override { RecordEvent(label ? "ref" : "null"); }
};

TEST_F(Objects, LastHooksCanUseReferencesIntoTheirSubtree)
{
    for (bool now : {false, true})
    {
        auto o = Object::Create("window"), far = Object::Create("far");
        auto w = o->Add<Window>();
        w->label = Object::Create("label", o)->Add<Probe>("label");
        w->other = far;
        w->closed.Add(*w, [] { RecordEvent("handler of a dead owner"); });
        TakeEvents();
        Destroy(far);
        if (now)
            DestroyNow(o);
        else
            Destroy(o);
        RecordEvent(w == nullptr ? "|" : "still alive");
        Frames(1);
        const std::string hooks = "label dying null none none label.D ref label.X";
        EXPECT_EQ(TakeEvents(), now ? hooks + " |" : "| " + hooks);
    }
}

TEST_F(Objects, HooksMayHideAndDestroyTheirOwnObject)
{
    auto root = Object::Create("root", {}, false);
    auto a = Object::Create("a", root), b = Object::Create("b", a);
    a->Add<Probe>("a1", Probe::Actions{{"C", Hide}});
    a->Add<Probe>("a2");
    b->Add<Probe>("b");
    root->Add<Probe>("r");
    root->SetActive(true);
    EXPECT_EQ(TakeEvents(), "r.C a1.C r.A") << "its own Activated and all hooks below it wait";
    a->SetActive(true);
    EXPECT_EQ(TakeEvents(), "a2.C b.C a1.A a2.A b.A");
    const Probe::Actions blinks{{"C",
                                 [](Probe& p) {
                                     Hide(p);
                                     p.Host()->SetActive(true);
                                     Hide(p);
                                 }},
                                {"A", Hide}};
    auto made = Object::Create("made");
    made->Add<Probe>("m", blinks);
    EXPECT_EQ(TakeEvents(), "m.C m.A m.D"); // showing it inside C activates it at once
    auto gone = Object::Create("q")->Add<Probe>("q", Probe::Actions{{"C", [](Probe& p) { Destroy(p.Host()); }}});
    EXPECT_FALSE(gone);
    Frames(1);
    EXPECT_EQ(TakeEvents(), "q.C q.X");
}

TEST_F(Objects, FailingHookIsLoggedOnceAndStopsNoOther)
{
    const Probe::Actions fails[] = {{{"C", nullptr}}, {{"A", nullptr}}, {{"S", nullptr}}, {{"F", nullptr}},
                                    {{"U", nullptr}}, {{"L", nullptr}}, {{"D", nullptr}}, {{"X", nullptr}}};
    for (Probe::Actions actions : fails)
    {
        actions.begin()->second = [](Probe&) { throw std::runtime_error("oops"); };
        auto o = Object::Create("o");
        o->Add<Stepper>("a", actions);
        o->Add<Stepper>("b");
        Frames(1, 0.02);
        Destroy(o);
        Frames(1, 0.001);
        EXPECT_EQ(TakeEvents(), "a.C a.A b.C b.A a.S b.S a.F b.F a.U b.U a.L b.L a.D b.D a.X b.X")
            << "hook that fails: " << actions.begin()->first;
        EXPECT_THAT(log.Take(), ElementsAre("Platform.Testing.Stepper: oops"));
    }
}

TEST_F(Objects, DeadReferencesStayDistinct)
{
    auto o = Object::Create("o"), p = Object::Create("p");
    std::unordered_map<Ref<Object>, int> map{{o, 1}, {p, 2}};
    const int id = o->Id();
    Destroy(o);
    Destroy(p);
    EXPECT_FALSE(o);
    EXPECT_EQ(map[o] * 10 + map[p], 12);
    EXPECT_FALSE(o == p);
    EXPECT_TRUE(o.Id() == id && id < 0);
    EXPECT_THROW(o->Active(), NullReference);
    EXPECT_THROW(Ref<Object>()->Active(), NullReference);
    Destroy(o);
    Destroy(Ref<Object>());
    EXPECT_FALSE(Object::Create("below", o)) << "a dead parent must not make it a root of the scene";
    EXPECT_THAT(log.Take(), IsEmpty());
}

TEST_F(Objects, DelayedDestroyWaitsForGameTime)
{
    auto o = Object::Create("o");
    Destroy(o, 0.25f);
    Frames(2);
    EXPECT_TRUE(o);
    Frames(1);
    EXPECT_FALSE(o);
}

TEST_F(Objects, ChildrenAreOrderedAndFoundByPath)
{
    auto root = Object::Create("root"), a = Object::Create("a", root), b = Object::Create("b", root),
         c = Object::Create("c", root);
    auto deep = Object::Create("x", Object::Create("a", b, false));
    const auto order = [&] {
        std::string all;
        for (size_t i = 0; i < root->ChildCount(); ++i)
            all += root->Child(i)->Name;
        return all;
    };
    EXPECT_EQ(c->MoveTo(0), 0u);
    EXPECT_EQ(order(), "cab");
    EXPECT_EQ(c->MoveTo(99), 2u);
    EXPECT_EQ(order(), "abc");
    a->MoveTo(1);
    EXPECT_EQ(order(), "bac");
    EXPECT_EQ(root->Find("b/a/x"), deep);
    EXPECT_EQ(root->Find("b/x"), nullptr);
    EXPECT_EQ(root->FindDeep("x"), deep);
    EXPECT_EQ(Scene::Find("x"), deep);
    EXPECT_EQ(deep->Ancestor(2), b);
    EXPECT_EQ(root->Parent(), nullptr);
    root->SetParent(deep);
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("below itself")));
    deep->SetParent(a, false);
    EXPECT_EQ(a->Child(0), deep);
}

TEST_F(Objects, ComponentsAreFoundByTypeBaseAndInterface)
{
    struct Named
    {
        virtual ~Named() = default;
        virtual int Number() = 0;
    };
    struct Seven : Component, Named
    {
        int Number() override { return 7; }
    };
    auto root = Object::Create("root"), child = Object::Create("child", root, false);
    auto seven = child->Add<Seven>();
    EXPECT_EQ(child->Get<Named>()->Number(), 7);
    EXPECT_EQ(child->Get<Component>(), seven);
    EXPECT_EQ(child->Get(TypeOf<Seven>), seven);
    EXPECT_EQ(child->Add(TypeOf<Seven>)->Type().name(), TypeName<Seven>());
    EXPECT_EQ(root->FindInChildren<Named>(), nullptr);
    EXPECT_EQ(root->AllInChildren<Named>(true).size(), 2u);
    EXPECT_EQ(Object::Create("below", child)->FindInParents<Seven>(), seven);
    EXPECT_EQ(Scene::FindAll<Seven>(true).size(), 2u);
    EXPECT_EQ(TypeName<Platform::Object>(), "Platform.Object");
}

struct Early : Stepper
{
    using Stepper::Stepper;
    static constexpr int Order = -5;
};

TEST_F(Objects, StepsRunInOrderAndNewComponentsWaitForTheNextPass)
{
    auto o = Object::Create("o");
    Ref<Probe> late;
    auto a = o->Add<Stepper>("a", Probe::Actions{{"U", [&](Probe& p) {
                                                      if (!late) late = p.Host()->Add<Stepper>("late");
                                                  }}});
    o->Add<Early>("early");
    TakeEvents();
    Frames(1, 0.02);
    EXPECT_EQ(TakeEvents(), "a.S early.S early.F a.F early.U a.U late.C late.A late.S early.L a.L late.L");

    const std::pair<std::function<void()>, const char*> rows[] = {
        // what the Update of "a" does, and all hooks of that frame
        {[&] { late->SetEnabled(false); }, "early.U a.U late.D early.L a.L"},
        {[&] {
             late->SetEnabled(true);
             late->SetEnabled(false);
             late->SetEnabled(true);
         },
         "early.U a.U late.A late.D late.A early.L a.L late.L"},
        {[&] { Destroy(late); }, "early.U a.U early.L a.L late.D late.X"},
        {[&] { DestroyNow(o); }, "early.U a.U a.D early.D a.X early.X"},
    };
    for (const auto& [act, expected] : rows)
    {
        a->actions["U"] = [&](Probe&) { act(); };
        Frames(1, 0.001);
        EXPECT_EQ(TakeEvents(), expected);
    }
}
