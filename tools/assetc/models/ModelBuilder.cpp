#include "ModelBuilder.h"
#include <cmath>
#include <fmt/format.h>
#include <glm/ext/matrix_transform.hpp>
#include <sstream>

using namespace Platform;

namespace
{
float ParseNumber(const std::string& text)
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
        if (const size_t equals = word.find('='); equals != std::string::npos)
            named[word.substr(0, equals)] = word.substr(equals + 1);
        else if (std::isalpha(uint8_t(word[0])))
            named.try_emplace(word);
        else
            numbers.push_back(ParseNumber(word));
}

float ShapeDescription::At(size_t i) const
{
    if (i >= numbers.size()) throw std::runtime_error(fmt::format("{} wants {} numbers or more", shape, i + 1));
    return numbers[i];
}

float ShapeDescription::Number(const std::string& name, float defaultValue) const
{
    return Has(name) ? ParseNumber(named.at(name)) : defaultValue;
}

Colour ShapeDescription::Colour(const std::string& name, uint32_t defaultValue) const
{
    const auto found = named.find(name);
    if (found == named.end() || found->second.empty()) return Colour::Hex(defaultValue);
    if (found->second.size() != 7 || found->second[0] != '#')
        throw std::runtime_error(fmt::format("{} is no colour", found->second));
    return Colour::Hex(uint32_t(std::stoul(found->second.substr(1), nullptr, 16)));
}

void ModelBuilder::BeginPart(std::string name, glm::vec3 pivot, Swing swing)
{
    const bool isRoot = _pivots.empty(); // the parent of all others
    if (!isRoot) EndPart();
    _model.parts.push_back({.name = std::move(name),
                            .parent = isRoot ? -1 : 0,
                            .position = isRoot ? pivot : pivot - _pivots[0],
                            .swing = swing});
    _pivots.push_back(pivot);
    for (LowPoly& mesh : _meshes)
        mesh.Transform = glm::translate(glm::mat4(1), -pivot);
}

// Moves the meshes into the current part.
void ModelBuilder::EndPart()
{
    const auto makeMaterial = [](const char* name, Material::Blend blend, bool isUnlit) {
        return std::make_shared<Material>(
            Material{.name = name, .blend = blend, .glows = isUnlit, .bothSides = isUnlit});
    };
    using Blend = Material::Blend;
    static const std::shared_ptr<Material> materials[] = {
        makeMaterial("Stone", Blend::Opaque, false), makeMaterial("Glow", Blend::Opaque, true),
        makeMaterial("Air", Blend::Transparent, true), makeMaterial("Light", Blend::Additive, true)}; // as in Surface
    Model::Part& part = _model.parts.back();
    for (size_t i = 0; i < SurfaceCount; ++i)
        if (!_meshes[i].Empty()) part.primitives.push_back({_meshes[i].Take(part.name), materials[i]});
}

Model ModelBuilder::Take()
{
    EndPart();
    return std::move(_model);
}

float ModelBuilder::Random()
{
    _seed = NextRandom(_seed);
    return float(_seed) / float(RandomModulus);
}

float Hash(float x, float y)
{
    const float wave = std::sin(x * 127.1f + y * 311.7f) * 43758.5453f; // digits after the point look random
    return wave - std::floor(wave);
}

float Noise(float x, float y)
{
    const auto smooth = [](float share) { return share * share * (3 - 2 * share); };
    const float left = std::floor(x), top = std::floor(y);
    const float across = smooth(x - left), down = smooth(y - top);
    return std::lerp(std::lerp(Hash(left, top), Hash(left + 1, top), across),
                     std::lerp(Hash(left, top + 1), Hash(left + 1, top + 1), across), down);
}

float Hills(float x, float y)
{
    return Noise(x, y) * 0.55f + Noise(x * 2.1f, y * 2.1f) * 0.28f + Noise(x * 4.3f, y * 4.3f) * 0.17f;
}
