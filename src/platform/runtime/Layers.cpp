#include "runtime/Layers.h"
#include "text/TrimAscii.h"
#include <algorithm>
#include <array>
#include <string>

namespace Platform
{
namespace
{
// The layers of the game. Code and templates refer to them by these names; those without a name are free.
std::array<std::string, 32> names{"Default",          "UI",
                                  "GameEntity",       "GameEntity_Shop",
                                  "GameEntity_Main",  "Entity_Body",
                                  "Entity_Defending", "Entity_BlobShadow",
                                  "Entity_Target",    "Entity_ItemPicker",
                                  "Ground_Item",      "Object_Collider",
                                  "Object_HeightMap", "Object_Terrain"};
}

void Layers::Name(int layer, std::string_view name) { names.at(size_t(layer)) = name; }

std::optional<int> Layers::Find(std::string_view name)
{
    const auto found = std::ranges::find(names, name);
    if (name.empty() || found == names.end()) return {};
    return int(found - names.begin());
}

bool ReadField(std::string_view text, LayerMask& value)
{
    LayerMask read;
    while (!text.empty())
    {
        const size_t comma = std::min(text.find(','), text.size());
        const auto layer = Layers::Find(TrimAscii(text.substr(0, comma)));
        if (!layer) return false;
        read.bits |= 1u << *layer;
        text.remove_prefix(std::min(comma + 1, text.size()));
    }
    value = read;
    return true;
}
}
