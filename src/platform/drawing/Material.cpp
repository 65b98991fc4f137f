#include "drawing/Material.h"
#include "assets/Assets.h"
#include <algorithm>
#include <pugixml.hpp>
#include <set>

namespace Platform
{
namespace
{
// Returns a copy that exists until the program ends: the same address for equal names.
const char* SharedName(std::string_view name)
{
    static std::set<std::string, std::less<>> names;
    const auto found = names.find(name);
    return (found == names.end() ? names.emplace(name).first : found)->c_str();
}

template<class T> struct NamedValue
{
    std::string name;
    T value{};
    static void Fields(auto& self, auto&& field)
    {
        field("name", self.name);
        field("value", self.value);
    }
};

struct MaterialFile : Material
{
    Asset<Texture> picture;
    std::vector<NamedValue<float>> numbers;
    std::vector<NamedValue<glm::vec4>> vectors;
    std::vector<NamedValue<Colour>> tints;

    static void Fields(auto& self, auto&& field)
    {
        field("texture", self.picture);
        field("columns", self.columns);
        field("rows", self.rows);
        field("colour", self.colour);
        field("source", self.blend.source);
        field("behind", self.blend.behind);
        field("shader", self.shader);
        field("glows", self.glows);
        field("bothSides", self.bothSides);
        field("rim", self.rim);
        field("sparesFollowed", self.sparesFollowed);
        field("overBodies", self.overBodies);
        field("number", self.numbers);
        field("vector", self.vectors);
        field("tint", self.tints);
    }
};
}

void MaterialValues::Set(std::string_view name, glm::vec4 value)
{
    const auto known = std::ranges::find(_all, name, &std::pair<const char*, glm::vec4>::first);
    if (known != _all.end())
        known->second = value;
    else
        _all.emplace_back(SharedName(name), value);
}

glm::vec4 MaterialValues::Get(std::string_view name) const
{
    const auto known = std::ranges::find(_all, name, &std::pair<const char*, glm::vec4>::first);
    return known == _all.end() ? glm::vec4(0) : known->second;
}

std::unique_ptr<XmlFile> AssetReader<Material>::Read(AssetFile file)
{
    return std::make_unique<XmlFile>(std::move(file));
}

std::unique_ptr<Material> AssetReader<Material>::Make(XmlFile& file)
{
    MaterialFile read;
    file.Fill(MembersOf<MaterialFile>(), &read);
    if (read.columns < 1 || read.rows < 1) file.Fail(file.Root(), "a texture has at least one column and one row");
    read.name = file.Name();
    read.texture = read.picture.Share();
    for (const auto& [name, value] : read.numbers)
        read.values.Set(name, value);
    for (const auto& [name, value] : read.vectors)
        read.values.Set(name, value);
    for (const auto& [name, value] : read.tints)
        read.values.Set(name, value);
    return std::make_unique<Material>(read);
}
}
