#pragma once
#include "assets/XmlFile.h"
#include "drawing/Texture.h"
#include "runtime/Enumeration.h"
#include <glm/vec4.hpp>
#include <string>

namespace Platform
{
// By what a colour is multiplied before it is added to the other one. Source: the new one; Dst: the one that is there.
ENUMERATION(BlendFactor, uint8_t, Zero, One, SrcColor, OneMinusSrcColor, SrcAlpha, OneMinusSrcAlpha, DstAlpha, OneMinusDstAlpha, DstColor, OneMinusDstColor,
            SrcAlphaSaturate)

// What makes pixels of a material:
// Standard: light, shadow and air.
// Water: waves, and the sky in them. Its corners' alpha tells how deep it is, 1 = no ground to be seen.
// Plant: moves in the wind, the more the higher above its foot.
// Ground, GroundWater: see LandShaders.h.
// Cloud: white by day, in the evening it takes on the colours of the sky.
// Particle, Element, Ribbon, Path, Shimmer: for InstancedDraw, see EffectShaders.h.
ENUMERATION(MaterialShader, uint8_t, Standard, Water, Plant, Ground, GroundWater, Cloud, Particle, Element, Ribbon, Path, Shimmer)

struct OwnId // which a copy doesn't take over
{
    uint32_t value = NewId();
    OwnId() = default;
    OwnId(const OwnId&) {}
    OwnId& operator=(const OwnId&) { return *this; }
    operator uint32_t() const { return value; }
};

// Numbers, vectors and colours that a shader reads by name: `uniform vec4 _ActorCost;`, a number in x.
class MaterialValues
{
public:
    void Set(std::string_view name, glm::vec4 value);
    void Set(std::string_view name, float number) { Set(name, glm::vec4(number, 0, 0, 0)); }
    void Set(std::string_view name, Colour colour) { Set(name, glm::vec4(colour.r, colour.g, colour.b, colour.a) / 255.0f); }
    glm::vec4 Get(std::string_view name) const; // 0 without it
    const std::vector<std::pair<const char*, glm::vec4>>& All() const { return _all; }
    uint32_t Id() const { return _id; }

private:
    OwnId _id;
    std::vector<std::pair<const char*, glm::vec4>> _all; // equal names are one address
};

// How a mesh looks. Whoever wants another one for a single renderer gives it a copy, or only other Values.
struct Material
{
    struct Blend
    {
        BlendFactor source = BlendFactor::One, behind = BlendFactor::Zero;
        bool operator==(const Blend&) const = default;
        static const Blend Solid, Clear, Light; // Clear: seen through by its alpha; Light: adds to what is behind
    };
    std::string name;
    std::shared_ptr<const Texture> texture{}; // may be none
    Colour colour{};
    Blend blend = Blend::Solid;
    bool glows = false; // neither light nor fog changes it
    bool bothSides = false;
    bool sparesFollowed = false; // an effect that never covers whom the eye follows
    float overBodies = 1;        // how strong an effect is where people and beasts are: their legs stay readable within a ring
    bool atDusk = false;         // only seen then: lamps, lit windows
    float rim = 0;               // light around the edges, for people and animals
    int queue = -1;              // place in the order of drawing, as 2000 for what is solid and 3000 for what is seen through; -1: as its blend asks
    MaterialShader shader = MaterialShader::Standard;
    int columns = 1, rows = 1; // frames of the texture, from the upper left
    MaterialValues values{};
    OwnId id{};

    bool IsLate() const { return queue < 0 ? blend != Blend::Solid : queue > 2500; } // comes after all solid things, from far to near
};
inline constexpr Material::Blend Material::Blend::Solid{};
inline constexpr Material::Blend Material::Blend::Clear{BlendFactor::SrcAlpha, BlendFactor::OneMinusSrcAlpha};
inline constexpr Material::Blend Material::Blend::Light{BlendFactor::SrcAlpha, BlendFactor::One};

// A file, such as effect/spark.material, which is named like itself:
//
//     <material texture="effect/spark.png" columns="4" rows="4" shader="Particle" source="SrcAlpha" behind="One" colour="#FFD080">
//         <number name="_Softness" value="0.5"/> <vector name="_Flow" value="0,1,0,0"/> <tint name="_Edge" value="#FF8040"/>
//     </material>
template<> struct AssetReader<Material>
{
    static constexpr std::string_view Kind = "material";
    static std::unique_ptr<XmlFile> Read(AssetFile file);
    static std::unique_ptr<Material> Make(XmlFile& file); // its texture is an asset, too
};
}
