#include "testing/Testing.h"
#include <fmt/format.h>

using namespace Platform;
using namespace Platform::Testing;

namespace
{
ENUMERATION(Edge, uint8_t, LEFT, RIGHT = 5)

struct Tab
{
    std::string title;
    Ref<Object> panel;
    static void Fields(auto& self, auto&& field)
    {
        field("title", self.title);
        field("panel", self.panel);
    }
};

struct Named
{
    virtual ~Named() = default;
    int before = 0;
};

class Panel : public Named, public Component // in memory, it has fields before and after its Component base
{
public:
    static void Fields(auto& self, auto&& field)
    {
        field("Before", self.before);
        field("Speed", self._speed);
        field("Edge", self._edge);
        field("Tint", self._tint);
        field("At", self._at);
        field("Small", self._small);
        field("On", self._on);
        field("Text", self._text);
    }
    std::string Values() const // all fields as one text; of the colour only green and alpha
    {
        return fmt::format("{} {} {} {}/{} {},{},{} {} {} {}", before, _speed, EnumName(_edge), _tint.g, _tint.a, _at.x,
                           _at.y, _at.z, _small, _on ? "on" : "off", _text);
    }

private:
    float _speed = 1;
    Edge _edge = Edge::LEFT;
    Colour _tint;
    glm::vec3 _at{0};
    int8_t _small = 0;
    bool _on = false;
    std::string _text;
};

class TabPanel final : public Panel
{
public:
    static void Fields(auto& self, auto&& field)
    {
        Panel::Fields(self, field);
        field("Tabs", self._tabs);
    }

private:
    std::vector<Tab> _tabs;
};
}

struct FieldsTest : SceneTest
{
};

TEST_F(FieldsTest, SetFieldRefusesInvalidText)
{
    auto panel = Object::Create("o")->Add<TabPanel>();
    const auto set = [&](std::string_view name, std::string_view text) { return SetField(*panel, name, text); };
    EXPECT_TRUE(set("Before", "-7") && set("Speed", "2.5") && set("Edge", "RIGHT") && set("Tint", "#01020304") &&
                set("At", "1, 2,3") && set("Small", "-128") && set("On", "true") && set("Text", " a b "));
    const std::string values = "-7 2.5 RIGHT 2/4 1,2,3 -128 on  a b ";
    EXPECT_EQ(panel->Values(), values);

    const std::pair<const char*, const char*> wrong[] = {
        {"Speed", "2,5"}, {"Speed", ""},     {"Speed", "nan"}, {"Edge", "Right"}, {"Tint", "#12345"}, {"Tint", "red"},
        {"At", "1,2"},    {"At", "1,2,3,4"}, {"Small", "128"}, {"On", "yes"},     {"speed", "1"},     {"Tabs", "1"}};
    for (const auto& [name, text] : wrong)
        EXPECT_FALSE(set(name, text)) << name << " = " << text;
    EXPECT_EQ(panel->Values(), values);
}

TEST_F(FieldsTest, MembersListFieldsInOrderWithTypes)
{
    std::string all;
    for (const Field& f : MembersOf<TabPanel>().fields)
        all += std::string(f.name) + ":" + (f.type->entry ? "list of " : "") +
               (f.type->entry ? *f.type->entry : *f.type).name() + " ";
    EXPECT_THAT(all, testing::MatchesRegex("Before:int Speed:float Edge:.*Edge Tint:Platform.Colour At:glm.* "
                                           "Small:signed char On:bool Text:.*string.* Tabs:list of .*Tab "));
    EXPECT_EQ(FindComponentType("Unknown"), nullptr);
    RegisterComponent<TabPanel>("TabPanel");
    EXPECT_EQ(FindComponentType("TabPanel"), &TypeOf<TabPanel>);
}
