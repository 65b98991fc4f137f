#pragma once
#include "AssetBuild.h"
#include "machine/Files.h"
#include "text/Json.h"
#include <fmt/format.h>
#include <map>
#include <sstream>

constexpr float IconSquare = 512; // width and height of the square in which all paths are drawn

// Finds paths by name, first in shapes.txt, then in the icon set.
class IconShapes
{
public:
    explicit IconShapes(const AssetBuild& build)
        : _iconSet(Platform::Json::Parse(Platform::Files::Read(build.Path(IconSetFile)).value_or(""))
                       .value_or(Platform::Json()))
    {
        std::istringstream lines(Platform::Files::Read(build.Path(OwnShapesFile)).value_or(""));
        for (std::string name, path; lines >> name && std::getline(lines, path);)
            _ownPaths[name] = path;
    }
    static std::vector<std::filesystem::path> Sources(const AssetBuild& build) // of each picture with such a shape
    {
        return {build.Path(OwnShapesFile), build.Path(IconSetFile)};
    }
    std::string PathOf(const std::string& name) const
    {
        if (const auto own = _ownPaths.find(name); own != _ownPaths.end()) return own->second;
        const Platform::Json* icons = _iconSet.Find("icons");
        const Platform::Json* icon = icons ? icons->Find(name) : nullptr;
        const Platform::Json* body = icon ? icon->Find("body") : nullptr;
        if (!body) throw std::runtime_error(fmt::format("no icon is called \"{}\"", name));
        const std::string& text = *body->As<std::string>();
        constexpr std::string_view Attribute = " d=\"";
        const size_t start = text.find(Attribute) + Attribute.size();
        return text.substr(start, text.find('"', start) - start);
    }

private:
    static constexpr const char* OwnShapesFile = "icons/shapes.txt";
    static constexpr const char* IconSetFile = "../node_modules/@iconify-json/game-icons/icons.json";

    std::map<std::string, std::string> _ownPaths;
    Platform::Json _iconSet;
};
