#pragma once
#include <cstdint>
#include <optional>
#include <string_view>

namespace Platform
{
// The names of the 32 layers that an object can be on.
class Layers
{
public:
    static void Name(int layer, std::string_view name); // gives a layer its name; call it at start-up
    static std::optional<int> Find(std::string_view name);
};

// A set of layers, for cameras and collider queries. As text, it lists their names: "Ground_Item,Object_Terrain".
struct LayerMask
{
    uint32_t bits = 0;
    bool Has(int layer) const { return bits >> (layer & 31) & 1; }
    bool operator==(const LayerMask&) const = default;
};
bool ReadField(std::string_view names, LayerMask& value);
}
