// Random trees whose hooks hide, show, move, create and destroy other objects: the order of hooks must stay legal all
// the time.
#include "runtime/Routine.h"
#include "testing/Testing.h"
#include <random>

using namespace Platform;
using namespace Platform::Testing;

namespace
{
struct Wild : Component
{
    static inline std::mt19937 random{1};
    static inline std::vector<Ref<Object>> objects;
    static inline int depth = 0;  // of calls of Act() inside each other
    static inline int budget = 0; // how often Act() may still change something, so that each frame ends
    enum { None, WasCreated, Active, Inactive, WasDestroyed } state = None; // after the last hook that ran
    bool started = false, stepped = false;

    static void Check(bool good, const char* what)
    {
        if (!good) ADD_FAILURE() << what;
    }
    static int Random(int n) { return int(random() % unsigned(n)); }

    Routine Walk()
    {
        for (;;)
        {
            co_await NextFrame{};
            Check(IsAlive(Id()) && Host()->ActiveInTree(), "routine of a hidden or dead owner");
            Act();
            if (Random(5) == 0) co_await Sub();
        }
    }
    Routine Sub()
    {
        co_await Until{[this] {
            Check(IsAlive(Id()), "test of a dead owner");
            return Random(3) == 0;
        }};
        Act();
    }
    static void Act() // changes a random object
    {
        if (budget-- <= 0 || depth > 4 || objects.empty()) return;
        ++depth;
        const auto pick = [] { return objects[size_t(Random(int(objects.size())))]; };
        if (auto o = pick()) switch (Random(Random(3) ? 10 : 12)) // the last two cases are rarer
            {
            case 0:
            case 1:
            case 2: o->SetActive(false); break;
            case 3:
            case 4:
            case 5: o->SetActive(true); break;
            case 6:
                objects.push_back(Object::Create("w", o, Random(4) != 0));
                if (objects.back()) objects.back()->Add<Wild>();
                break;
            case 7: o->Add<Wild>(); break;
            case 8:
                if (auto w = o->Get<Wild>()) w->SetEnabled(!w->Enabled());
                break;
            case 9: o->SetParent(pick()); break;
            case 10: Random(2) ? Destroy(o) : DestroyNow(o); break;
            case 11:
                if (auto w = o->Get<Wild>(); w && Random(2))
                    Start(*w, w->Walk());
                else if (w && Random(2))
                    StopAll(*w);
                else if (w)
                    Destroy(w);
                break;
            }
        --depth;
    }
    void Created() override
    {
        Check(state == None && Host()->ActiveInTree(), "Created");
        state = WasCreated;
        Act();
    }
    void Activated() override
    {
        Check((state == WasCreated || state == Inactive) && IsAlive(Id()), "Activated");
        state = Active;
        Act();
    }
    void Started() override
    {
        Check(state == Active && !started && !stepped, "Started");
        started = true;
        Act();
    }
    void Update(float) override
    {
        Check(state == Active && started && IsAlive(Id()) && Host()->ActiveInTree() && Enabled(), "Update");
        stepped = true;
        if (Random(4) == 0) Act();
    }
    void LateUpdate(float) override { Check(state == Active && started && IsAlive(Id()) && Enabled(), "LateUpdate"); }
    void Deactivated() override
    {
        Check(state == Active, "Deactivated");
        state = Inactive;
        Act();
    }
    void Destroyed() override
    {
        Check(state == WasCreated || state == Inactive, "Destroyed");
        state = WasDestroyed;
        Act();
    }
    ~Wild() override { Check(state == WasDestroyed || state == None, "freed"); }
};

// Returns the number of objects whose memory isn't freed, also if they are dead already.
int CountUnfreed()
{
    int count = 0;
    for (auto& slot : Detail::LifeTable)
        count += slot != 0;
    return count;
}
}

TEST(WildTrees, RandomChangesKeepHooksInLegalOrder)
{
    Scene::Persistent(); // creates it before the count
    const int before = CountUnfreed();
    for (int round = 0; round < 100; ++round)
    {
        Wild::random.seed(unsigned(round));
        Wild::objects.clear();
        for (int i = 0; i < 60; ++i)
        {
            Wild::budget = 5;
            Wild::objects.push_back(Object::Create("w", i ? Wild::objects[size_t(Wild::Random(i))] : Ref<Object>()));
            if (Wild::objects.back()) Wild::objects.back()->Add<Wild>();
        }
        for (int f = 0; f < 40; ++f)
        {
            Wild::budget = 200;
            for (int i = 0; i < 10; ++i)
                Wild::Act();
            Frames(1, 0.01);
            for (auto& o : Wild::objects)
                if (o)
                    if (auto w = o->Get<Wild>())
                        Wild::Check(w->IsActive() == (o->ActiveInTree() && w->Enabled()), "settled");
            std::erase_if(Wild::objects, [](auto& o) { return !o; });
        }
        Wild::budget = 0;
        Scene::Persistent().DestroyRoots();
        Frames(2);
    }
    EXPECT_EQ(CountUnfreed(), before) << "everything is freed";
}
