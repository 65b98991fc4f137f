#pragma once
#include "assets/XmlFile.h"
#include "drawing/Texture.h"
#include "runtime/Enumeration.h"
#include <glm/vec4.hpp>
#include <string>

namespace Platform
{
// Blending adds the drawn colour and the one behind it, each multiplied by a factor. Src: the drawn colour; Dst: the
// one behind.
ENUMERATION(BlendFactor, uint8_t, Zero, One, SrcColor, OneMinusSrcColor, SrcAlpha, OneMinusSrcAlpha, DstAlpha,
            OneMinusDstAlpha, DstColor, OneMinusDstColor, SrcAlphaSaturate)

// How the pixels of a material are drawn:
// Standard: light, shadow and fog.
// Water: waves that reflect the sky. The alpha of its vertices is the depth, 1 = the ground is invisible.
// Plant: bends in the wind, more so higher above its foot.
// Ground, GroundWater: see LandShaders.h.
// Cloud: has its own colour by day and takes on the colours of the sky in the evening.
// Particle, Element, Ribbon, Path, Shimmer: for InstancedDraw, see EffectShaders.h.
ENUMERATION(MaterialShader, uint8_t, Standard, Water, Plant, Ground, GroundWater, Cloud, Particle, Element, Ribbon,
            Path, Shimmer)

struct OwnId // a unique ID: copies get a new one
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
    void Set(std::string_view name, Colour colour)
    {
        Set(name, glm::vec4(colour.r, colour.g, colour.b, colour.a) / 255.0f);
    }
    glm::vec4 Get(std::string_view name) const; // 0 without it
    const std::vector<std::pair<const char*, glm::vec4>>& All() const { return _all; }
    uint32_t Id() const { return _id; }

private:
    OwnId _id;
    std::vector<std::pair<const char*, glm::vec4>> _all; // equal names share one address
};

// How a mesh looks. To change it for a single MeshView, give that view a copy, or only other Values.
struct Material
{
    struct Blend
    {
        BlendFactor source = BlendFactor::One, behind = BlendFactor::Zero;
        bool operator==(const Blend&) const = default;
        static const Blend Opaque;
        static const Blend Transparent; // by its alpha
        static const Blend Additive;    // adds light to what is behind
    };
    std::string name;
    std::shared_ptr<const Texture> texture{}; // may be null
    Colour colour{};
    Blend blend = Blend::Opaque;
    bool glows = false; // unlit: neither light nor fog changes its colour
    bool bothSides = false;
    bool sparesFollowed = false; // for effects: never covers the character that the camera follows
    float overBodies = 1;        // for effects: opacity over people and animals, whose legs stay visible within a ring
    bool onlyInDark = false;     // only visible in the dark: lamps, lit windows
    float rim = 0;               // light around the edges, for people and animals
    int queue = -1;              // drawing order: 2000 for opaque, 3000 for transparent materials; -1 = from its blend
    MaterialShader shader = MaterialShader::Standard;
    int columns = 1, rows = 1; // frames of the texture, from the upper left
    MaterialValues values{};
    OwnId id{};

    // After all opaque meshes, from far to near.
    bool IsDrawnAfterOpaque() const
    {
        constexpr int LastOpaqueQueue = 2500;
        return queue < 0 ? blend != Blend::Opaque : queue > LastOpaqueQueue;
    }
};
inline constexpr Material::Blend Material::Blend::Opaque{};
inline constexpr Material::Blend Material::Blend::Transparent{BlendFactor::SrcAlpha, BlendFactor::OneMinusSrcAlpha};
inline constexpr Material::Blend Material::Blend::Additive{BlendFactor::SrcAlpha, BlendFactor::One};

// A file such as effect/spark.material, which gives the material its name:
//
//     <material texture="effect/spark.png" columns="4" rows="4" shader="Particle" source="SrcAlpha" behind="One">
//         <number name="_Softness" value="0.5"/>
//         <vector name="_Flow" value="0,1,0,0"/>
//         <tint name="_Edge" value="#FF8040"/>
//     </material>
template<> struct AssetReader<Material>
{
    static constexpr std::string_view Kind = "material";
    static std::unique_ptr<XmlFile> Read(AssetFile file);
    static std::unique_ptr<Material> Make(XmlFile& file); // loads its texture, too
};
}
