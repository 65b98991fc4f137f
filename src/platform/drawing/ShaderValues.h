#pragma once
#include "drawing/Texture.h"
#include <glm/vec4.hpp>
#include <variant>

namespace Platform
{
// What every shader of the world finds under its name, whoever set it. Names are literals: "_GlobalTime".
class ShaderValues
{
public:
    using Value = std::variant<float, glm::vec4, Asset<Texture>>;

    static void Set(const char* name, Value value);
    static const Value* Find(std::string_view name); // none until it is set
    static const std::vector<std::pair<const char*, Value>>& All() { return _all; }

private:
    static inline std::vector<std::pair<const char*, Value>> _all;
};
}
