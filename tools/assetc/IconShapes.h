#pragma once
#include "AssetBuild.h"
#include "machine/Files.h"
#include "text/Json.h"
#include <fmt/format.h>
#include <map>
#include <sstream>

constexpr float IconSquare = 512; // of all paths

// Finds paths by name, first in shapes.txt, then in the icon set.
class IconShapes
{
public:
    explicit IconShapes(const AssetBuild& build)
        : _set(
              Platform::Json::Parse(
                  Platform::Files::Read(build.Path("../node_modules/@iconify-json/game-icons/icons.json")).value_or(""))
                  .value_or(Platform::Json()))
    {
        std::istringstream own(Platform::Files::Read(build.Path("icons/shapes.txt")).value_or(""));
        for (std::string name, path; own >> name && std::getline(own, path);)
            _own[name] = path;
    }
    std::string PathOf(const std::string& name) const
    {
        if (const auto own = _own.find(name); own != _own.end()) return own->second;
        const Platform::Json* icons = _set.Find("icons");
        const Platform::Json* icon = icons ? icons->Find(name) : nullptr;
        const Platform::Json* body = icon ? icon->Find("body") : nullptr;
        if (!body) throw std::runtime_error(fmt::format("no icon is called \"{}\"", name));
        const std::string& text = *body->As<std::string>();
        const size_t from = text.find(" d=\"") + 4;
        return text.substr(from, text.find('"', from) - from);
    }

private:
    std::map<std::string, std::string> _own;
    Platform::Json _set;
};
