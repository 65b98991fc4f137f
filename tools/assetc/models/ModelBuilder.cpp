#include "ModelBuilder.h"
#include <cmath>
#include <fmt/format.h>
#include <glm/ext/matrix_transform.hpp>
#include <sstream>

using namespace Platform;

namespace
{
float NumberIn(const std::string& text)
{
    size_t end = 0;
    const float number = std::stof(text, &end);
    if (end != text.size()) throw std::runtime_error(fmt::format("\"{}\" is no number", text));
    return number;
}
}

ShapeDescription::ShapeDescription(const std::string& text)
{
    std::istringstream words(text);
    words >> shape;
    for (std::string word; words >> word;)
        if (const size_t sign = word.find('='); sign != std::string::npos)
            named[word.substr(0, sign)] = word.substr(sign + 1);
        else if (std::isalpha(uint8_t(word[0])))
            named[word];
        else
            numbers.push_back(NumberIn(word));
}

float ShapeDescription::At(size_t i) const
{
    if (i >= numbers.size()) throw std::runtime_error(fmt::format("{} wants {} numbers or more", shape, i + 1));
    return numbers[i];
}

float ShapeDescription::Number(const std::string& name, float otherwise) const
{
    return Has(name) ? NumberIn(named.at(name)) : otherwise;
}

Colour ShapeDescription::Colour(const std::string& name, uint32_t otherwise) const
{
    const auto found = named.find(name);
    if (found == named.end() || found->second.empty()) return Colour::Hex(otherwise);
    if (found->second.size() != 7 || found->second[0] != '#')
        throw std::runtime_error(fmt::format("{} is no colour", found->second));
    return Colour::Hex(uint32_t(std::stoul(found->second.substr(1), nullptr, 16)));
}

int ModelBuilder::Begin(std::string name, glm::vec3 pivot, int above, Swing swing)
{
    if (!_pivots.empty()) End();
    _model.parts.push_back({.name = std::move(name),
                            .parent = above,
                            .position = above < 0 ? pivot : pivot - _pivots[size_t(above)],
                            .swing = swing});
    _pivots.push_back(pivot);
    for (LowPoly& mesh : _meshes)
        mesh.Transform = glm::translate(glm::mat4(1), -pivot);
    return int(_pivots.size()) - 1;
}

void ModelBuilder::End()
{
    static const auto matter = [](const char* name, Material::Blend blend, bool glows, float rim) {
        return std::make_shared<Material>(
            Material{.name = name, .blend = blend, .glows = glows, .bothSides = glows, .rim = rim});
    };
    using Blend = Material::Blend;
    static const std::shared_ptr<Material> materials[] = {
        matter("Stone", Blend::Opaque, false, 0), matter("Alive", Blend::Opaque, false, 1.8f),
        matter("Glow", Blend::Opaque, true, 0), matter("Air", Blend::Transparent, true, 0),
        matter("Light", Blend::Additive, true, 0)};
    Model::Part& part = _model.parts.back();
    for (size_t i = 0; i < Matters; ++i)
        if (!_meshes[i].Empty()) part.primitives.push_back({_meshes[i].Take(part.name), materials[i]});
}

Model ModelBuilder::Take()
{
    End();
    return std::move(_model);
}

float ModelBuilder::Roll() { return float(_seed = uint32_t(uint64_t(_seed) * 16807 % 2147483647)) / 2147483647.0f; }

float Hash(float x, float y)
{
    const float s = std::sin(x * 127.1f + y * 311.7f) * 43758.5453f;
    return s - std::floor(s);
}
float Noise(float x, float y)
{
    const float i = std::floor(x), j = std::floor(y), f = x - i, g = y - j, u = f * f * (3 - 2 * f),
                v = g * g * (3 - 2 * g);
    return std::lerp(std::lerp(Hash(i, j), Hash(i + 1, j), u), std::lerp(Hash(i, j + 1), Hash(i + 1, j + 1), u), v);
}
float Hills(float x, float y)
{
    return Noise(x, y) * 0.55f + Noise(x * 2.1f, y * 2.1f) * 0.28f + Noise(x * 4.3f, y * 4.3f) * 0.17f;
}
