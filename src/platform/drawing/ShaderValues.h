#pragma once
#include "drawing/Texture.h"
#include <glm/vec4.hpp>
#include <variant>

namespace Platform
{
// Values that all shaders of the world can read by name. Names have to be literals, such as "_GlobalTime", because only
// their address is stored.
class ShaderValues
{
public:
    using Value = std::variant<float, glm::vec4, Asset<Texture>>;

    static void Set(const char* name, Value value);
    static const Value* Find(std::string_view name); // null until it is set
    static const std::vector<std::pair<const char*, Value>>& All() { return _all; }

private:
    static inline std::vector<std::pair<const char*, Value>> _all;
};
}
