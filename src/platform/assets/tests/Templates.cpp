#include "assets/RecordReader.h"
#include "assets/Scenes.h"
#include "assets/Template.h"
#include "runtime/Layers.h"
#include "testing/TestCatalogue.h"

using namespace Platform;
using namespace Platform::Testing;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace
{
struct Tab
{
    std::string title;
    Ref<Object> panel;
    std::vector<int> numbers;
    static void Fields(auto& self, auto&& field)
    {
        field("title", self.title);
        field("panel", self.panel);
        field("number", self.numbers);
    }
};

// Records its creation as "Name:text>other", and the calls of its operations.
class Switch : public Component
{
public:
    void Created() override { RecordEvent(Host()->Name + ":" + text + (other ? ">" + other->Host()->Name : "")); }
    void Flip(bool on) { RecordEvent(Host()->Name + (on ? " on" : " off")); }
    void Close() { RecordEvent(Host()->Name + " closes"); }
    static void Fields(auto& self, auto&& field)
    {
        field("text", self.text);
        field("other", self.other);
        field("tab", self.tabs);
        field("inner", self.inner);
        field("Flipped", self.Flipped);
        field("Clicked", self.Clicked);
    }
    static void Operations(auto&& operation)
    {
        operation("Flip", &Switch::Flip);
        operation("Close", &Switch::Close);
    }
    std::string text;
    Ref<Switch> other;
    std::vector<Tab> tabs;
    Asset<Template> inner;
    Signal<void(bool)> Flipped;
    Signal<void()> Clicked;
};

// Creates another object when it is destroyed.
struct Successor final : Component
{
    void Destroyed() override
    {
        if (Host()->Name == "Predecessor") Object::Create("Successor")->Add<Successor>();
    }
    void Update(float) override {} // called in each frame: a successor freed with the old scene would crash there
};

struct Flight
{
    float speed = 0;
    std::vector<Colour> colours;
    static void Fields(auto& self, auto&& field)
    {
        field("speed", self.speed);
        field("colour", self.colours);
    }
};

constexpr auto Window = R"(
<object name="Window" tag="a" layer="Front" position="1,2,3">
    <Switch text="first" other="Row/B">
        <tab title="one" panel="Row"> <number>1</number> <number>2</number> </tab>
        <tab title="two" panel="."/>
        <on event="Flipped" target="Row/B" call="Flip"/>
        <on event="Flipped" target="Row/B" call="Close"/>
    </Switch>
    <object name="Row">
        <object name="A"/>
        <object name="B" active="false"><Switch><text>a &lt;long&gt; text</text></Switch></object>
    </object>
</object>)";
}

template<> struct Platform::AssetReader<Flight> : RecordReader<Flight>
{
    static constexpr std::string_view Kind = "fly";
};

struct Templates : SceneTest
{
    Templates()
    {
        RegisterComponent<Switch>("Switch");
        Layers::Name(27, "Front");
    }
    TestCatalogue files;
};

TEST_F(Templates, ReferencesWithinTemplateStayWithinItsCopy)
{
    files.Add("Window.xml", "template", Window);
    files.Use();
    const auto original = Assets::LoadNow<Template>("Window.xml");
    EXPECT_EQ(TakeEvents(), "") << "a template is never activated";
    EXPECT_EQ(Scene::Find("Window"), nullptr);

    auto parent = Object::Create("parent");
    parent->SetLocalPosition({10, 0, 0});
    Object::Create("earlier", parent);
    const auto first = Instantiate(original, parent), window = Instantiate(first);
    EXPECT_EQ(TakeEvents(), "Window:first>B Window:first>B") << "fields are set before Created";
    EXPECT_EQ(first->Index(), 1u);
    EXPECT_EQ(window->Parent(), nullptr);
    EXPECT_EQ(first->Position(), glm::vec3(11, 2, 3));
    EXPECT_EQ(window->Position(), glm::vec3(1, 2, 3));
    EXPECT_EQ(Instantiate(first, {}, /*keepLocal=*/false)->Position(), glm::vec3(11, 2, 3));
    EXPECT_EQ(window->Tag + std::to_string(window->Layer), "a27");
    TakeEvents();

    const auto top = window->Get<Switch>();
    EXPECT_EQ(top->other, window->Find("Row/B")->Get<Switch>());
    EXPECT_EQ(top->other->text, "a <long> text");
    ASSERT_EQ(top->tabs.size(), 2u);
    EXPECT_EQ(top->tabs[0].panel, window->Find("Row"));
    EXPECT_THAT(top->tabs[0].numbers, ElementsAre(1, 2));
    EXPECT_EQ(top->tabs[1].panel, window);

    top->Flipped.Add(*top, [](bool) { RecordEvent("run-time"); });
    Destroy(first);
    Instantiate(window)->Get<Switch>()->Flipped(true);
    EXPECT_EQ(TakeEvents(), "Window:first>B B on B closes") << "listeners of the template are copied, others not";
}

TEST_F(Templates, TemplateUsesAndChangesOthers)
{
    files.Add("Window.xml", "template", Window);
    files.Add("Two.xml", "template", R"(<object name="Two">
        <use address="Window.xml" name="Left"/>
        <use address="Window.xml" name="Right" active="false">
            <Switch text="changed" other="Left"/>
            <object name="Row"><object name="B" active="true"/><object name="New"/></object>
        </use>
        <object name="Holder"><Switch inner="Window.xml"/></object></object>)");
    files.Use();
    const auto two = Instantiate(Assets::LoadNow<Template>("Two.xml"));
    EXPECT_EQ(TakeEvents(), "Left:first>B Holder:");
    two->Find("Right")->SetActive(true);
    EXPECT_EQ(TakeEvents(), "Right:changed>Left B:a <long> text");
    EXPECT_EQ(two->Find("Right/Row")->ChildCount(), 3u);
    EXPECT_EQ(Instantiate(two->Find("Holder")->Get<Switch>()->inner)->Name, "Window");
}

TEST_F(Templates, ErrorNamesLineAndReason)
{
    const std::pair<const char*, const char*> rows[] = {
        // file, part of the message
        {"<object>\n<Swich/></object>", "2: unknown element Swich"},
        {"<object>\n\n<Switch speed='1'/></object>", "3: Switch has no field speed"},
        {"<object colour='1'/>", "1: object has no attribute colour"},
        {"<object active='yes'/>", "1: active: \"yes\" is not understood"},
        {"<object layer='Nowhere'/>", "layer"},
        {"<object><Switch>\n<tab><number>1.5</number></tab></Switch></object>", "2: number: \"1.5\" is no int"},
        {"<object><Switch other='A/B'/></object>", "1: nothing stands at \"A/B\""},
        {"<object><Switch other='A'/><object name='A'/></object>", "Switch at \"A\""},
        {"<object><Switch inner='Gone.xml'/></object>", "inner: \"Gone.xml\" is no Platform.Template"},
        {"<object>\n<use address='Gone.xml'/></object>", "2: no template \"Gone.xml\""},
        {"<object><Switch><on event='Moved' target='.' call='Close'/></Switch></object>",
         "Switch has no event \"Moved\""},
        {"<object><Switch><on event='Clicked' target='.' call='Explode'/></Switch></object>",
         "nothing at \".\" can Explode"},
        {"<object><Switch><on event='Clicked' target='.' call='Flip'/></Switch></object>", "Flip takes something else"},
        {"<object>\n<object></object>", "2: "},
        {"", "No document"},
    };
    size_t count = 0;
    for (const auto& [text, message] : rows)
        files.Add(fmt::format("w{}", ++count), "template", text);
    files.Use();
    for (size_t i = 0; i < count; ++i)
    {
        const std::string address = fmt::format("w{}", i + 1);
        EXPECT_FALSE(Assets::LoadNow<Template>(address));
        EXPECT_THAT(log.Take(), ElementsAre(testing::AllOf(HasSubstr(address + ":"), HasSubstr(rows[i].second))))
            << rows[i].first;
    }
}

TEST_F(Templates, InstanceIsCreatedAfterLoadingUnlessParentWasDestroyed)
{
    files.Add("Window.xml", "template", Window);
    files.Use();
    auto parent = Object::Create("parent");
    const auto created = Instantiate("Window.xml", parent);
    const auto late = Instantiate("Window.xml", Object::Create("closed"));
    const auto unknown = Instantiate("Gone.xml");
    Destroy(Scene::Find("closed"));
    WaitFor(created);
    WaitFor(late);
    WaitFor(unknown);
    EXPECT_EQ(created.Result()->Parent(), parent);
    EXPECT_FALSE(late.Result() || unknown.Result());
}

TEST_F(Templates, RecordsAreReadLikeTemplates)
{
    files.Add("a.fly", "fly", "<fly speed='2.5'><colour>#010203</colour><colour>#FF0000FF</colour></fly>");
    files.Add("b.fly", "fly", "<fly speed='2.5'>\n<color>#010203</color></fly>");
    files.Use();
    const auto flight = Assets::LoadNow<Flight>("a.fly");
    EXPECT_EQ(flight->speed, 2.5f);
    EXPECT_THAT(flight->colours, ElementsAre(Colour(1, 2, 3), Colour(255, 0, 0)));
    EXPECT_FALSE(Assets::LoadNow<Flight>("b.fly"));
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("b.fly:2: fly has no field color")));
}

TEST_F(Templates, BindFindsByPathAndType)
{
    files.Add("Window.xml", "template", Window);
    files.Use();
    const auto window = Instantiate(Assets::LoadNow<Template>("Window.xml"));
    Ref<Switch> b;
    Ref<Object> row;
    EXPECT_TRUE(Bind(window, "Row/B", b) && Bind(window, "Row", row) && Bind(window, ".", row));
    EXPECT_EQ(row, window);
    EXPECT_THAT(log.Take(), IsEmpty());
    EXPECT_FALSE(Bind(window, "Row/C", b) || Bind(window, "Row", b));
    EXPECT_THAT(log.Take(), ElementsAre("Bind - Window has no \"Row/C\"", HasSubstr("Switch at \"Row\"")));
}

namespace
{
struct Shop : Component
{
    static constexpr auto Template = "Shop";
    void Widgets(auto&& bind)
    {
        bind("Row/B", _b);
        if (_wantsMore) bind("Row/None", _row);
    }
    void Created() override { RecordEvent(_b ? "created" : "created without widgets"); }
    Ref<Switch> _b;
    Ref<Object> _row;
    bool _wantsMore = false;
    static void Fields(auto& self, auto&& field) { field("more", self._wantsMore); }
};
}

TEST_F(Templates, ScreenHasItsWidgetsBeforeItIsCreated)
{
    RegisterComponent<Shop>("Shop");
    const std::string row = R"(<object name="Row"><object name="B"><Switch/></object></object></object>)";
    files.Add("Shop.xml", "template", R"(<object name="Window" active="false"><Shop/>)" + row);
    files.Add("More.xml", "template", R"(<object name="Window"><Shop more="true"/>)" + row);
    files.Use();
    const Ref<Shop> shop = OpenScreen<Shop>({});
    EXPECT_TRUE(shop->_b) << "while it is hidden";
    EXPECT_EQ(TakeEvents(), "");
    shop->Host()->SetActive(true);
    EXPECT_EQ(TakeEvents(), "created B:");
    Instantiate(Assets::LoadNow<Template>("More.xml"));
    EXPECT_THAT(log.Take(), ElementsAre(AllOf(HasSubstr("Shop: "), HasSubstr("Window has no \"Row/None\""))));
}

TEST_F(Templates, ScenesReplaceOrJoinEachOther)
{
    files.Add(
        "maps/a1.scene", "scene",
        R"(<scene><object name="A"><Switch other="B"/></object><object name="B"><Switch other="A"/></object></scene>)");
    files.Add("maps/b1.scene", "scene", R"(<scene><object name="C"><Switch/></object></scene>)");
    files.Add("broken.scene", "scene", "<scene><Wrong/></scene>");
    files.Use();
    Scenes::Add("Start.scene", [] {
        Object::Create("Start")->Add<Switch>();
        Object::Create("Predecessor")->Add<Successor>();
        Object::Create("App")->SetPersistent();
    });
    const auto load = [](const char* address, SceneMode mode, bool activate = true) {
        const auto task = Scenes::Load(address, mode, activate);
        EXPECT_FALSE(task.Ended());
        WaitFor(task);
        return task.Result();
    };
    EXPECT_EQ(load("Start.scene", SceneMode::Single)->Name(), "Start");
    EXPECT_EQ(TakeEvents(), "Start:");
    const auto a = load("maps/a1.scene", SceneMode::Additive);
    EXPECT_EQ(TakeEvents(), "A:>B B:>A");
    EXPECT_EQ(Scene::Active().Name(), "Start");
    EXPECT_EQ(a->RootCount(), 2u);

    EXPECT_FALSE(load("broken.scene", SceneMode::Single) || load("gone.scene", SceneMode::Single));
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("broken.scene:1: unknown element Wrong"), HasSubstr("gone.scene")));
    EXPECT_TRUE(Scenes::IsLoaded("Start") && Scenes::IsLoaded("a1")) << "a failed load changes nothing";

    WaitFor(Scenes::Unload(a));
    EXPECT_FALSE(Scenes::IsLoaded("a1") || Scene::Find("A") || a);
    const auto b = load("maps/b1.scene", SceneMode::Single, false);
    EXPECT_EQ(TakeEvents(), "") << "its objects aren't active yet";
    b->Activate();
    EXPECT_EQ(TakeEvents(), "C:");
    EXPECT_TRUE(Scene::Find("App") && !Scene::Find("Start"));
    EXPECT_EQ(&Scene::Find("Successor")->InScene(), b.Get())
        << "an object that is created in Destroyed() belongs to the next scene";
    EXPECT_EQ(&Scene::Active(), b.Get());
    WaitFor(Scenes::Reload());
    EXPECT_EQ(TakeEvents(), "C:");
    EXPECT_FALSE(b);
    WaitFor(Scenes::Unload(Scene::Active()));
}
