#pragma once
#include "drawing/SkinView.h"
#include <glm/mat4x4.hpp>

namespace Platform
{
class Camera;
class FadeGroup;

// Light and air of the scene.
struct Daylight
{
    glm::vec3 toSun{-0.81f, 0.59f, -0.11f};
    Colour sun = Colour::Hex(0xFFD69E), ambient = Colour::Hex(0x7084A8), fog = Colour::Hex(0xABBABE);
    float intensity = 1;    // of the sun
    Colour moon{0, 0, 0};   // moonlight, from the same direction; only code sets it, so it isn't in Fields
    Colour fill{0, 0, 0};   // a weak light from the other side, which casts no shadows
    float shadow = 0.75f;   // share of the sun's light that shadows take away
    float shadowReach = 45; // units in front of the camera

    bool hasFog = true;
    float fogStart = 16; // units from the camera
    float fogReach = 95; // units behind fogStart, where the fog hides two thirds
    float maxFog = 1;    // density far away, 0 to 1
    float fogGlow = 0;   // how much it takes on the colour of the glow, in that direction

    // The sky's colours at even steps from top to bottom. Heights are the y of a direction of length 1.
    static constexpr size_t SkyColourCount = 6;
    Colour sky[SkyColourCount] = {Colour::Hex(0x2F5F86), Colour::Hex(0x6FA0B0), Colour::Hex(0xD9CFAE),
                                  Colour::Hex(0xF0D6A4), Colour::Hex(0xF0D6A4), Colour::Hex(0xF0D6A4)};
    bool isGradient = true; // false: the whole sky has the colour sky[3]
    float skyTop = 0.176f, skyFoot = -0.11775f;
    glm::vec3 toGlow{0}; // direction in which the sky is brightest; (0, 0, 0) = the sun
    Colour glow = Colour::Hex(0xFFD69E);

    bool IsNight() const { return intensity < 0.1f; } // stars shine
    bool IsDark() const                               // at dusk and at night: lamps and windows shine
    {
        constexpr float Dark = 0.35f;
        return intensity * float(sun.r + sun.g + sun.b) / (3 * 255) < Dark;
    }

    // Sets the fog for all shaders, as "_FogColor", "_FogStart", "_FogEnd" and "_FogDensity".
    void PublishFog() const;

    static void Fields(auto& self, auto&& field)
    {
        field("ToSun", self.toSun);
        field("Sun", self.sun);
        field("Intensity", self.intensity);
        field("Ambient", self.ambient);
        field("Fill", self.fill);
        field("Shadow", self.shadow);
        field("ShadowReach", self.shadowReach);
        field("HasFog", self.hasFog);
        field("Fog", self.fog);
        field("FogStart", self.fogStart);
        field("FogReach", self.fogReach);
        field("FogMost", self.maxFog);
        field("FogGlow", self.fogGlow);
        field("IsGradient", self.isGradient);
        field("Key0", self.sky[0]);
        field("Key1", self.sky[1]);
        field("Key2", self.sky[2]);
        field("Key3", self.sky[3]);
        field("Key4", self.sky[4]);
        field("Key5", self.sky[5]);
        field("SkyTop", self.skyTop);
        field("SkyFoot", self.skyFoot);
        field("ToGlow", self.toGlow);
        field("Glow", self.glow);
    }
};

// Everything that a camera sees, ready for the graphics card: equal views together, opaque ones first, then transparent
// ones from far to near.
class RenderQueue
{
public:
    struct Instance
    {
        glm::vec4 rows[3]; // of the matrix from the mesh to the world
        Colour tint{};
        uint32_t firstBone = 0; // index in Poses()
        glm::vec4 extra{0};     // a view's Appearance; for squares of ground, see LandShaders.h
    };
    // Instances that are drawn by one call.
    struct Batch
    {
        const Mesh* mesh = nullptr;
        const Material* material = nullptr;
        const MaterialValues* values = nullptr; // may be null
        bool isSkinned = false;                 // bones move it
        size_t firstInstance = 0, instanceCount = 0;
        bool isFading = false;                 // transparent by the alpha of its tints, although the material is opaque
        size_t firstIndex = 0, indexCount = 0; // the part of the mesh; indexCount 0 = the whole mesh
        bool isFollowed = false;               // the character that the camera follows; fading objects don't hide it
    };

    // `toClip` is the camera's own matrix, or that of the sun to collect what casts shadows into the picture.
    void Collect(const Camera& camera, const glm::mat4& toClip, bool onlyCasters);
    std::optional<Batch> Find(const MeshView& view) const; // a batch with only this view; empty if it isn't visible
    const std::vector<Instance>& Instances() const { return _instances; }
    const std::vector<Batch>& Batches() const { return _batches; }
    const std::vector<BoneMatrix>& Poses() const { return _poses; }

private:
    // Views with lower keys are drawn first. Compares IDs, not addresses, so that each run of the program gives the
    // same order.
    struct SortKey
    {
        bool isAfterOpaque = false;
        float farthestFirst = 0; // negative distance if isAfterOpaque, otherwise 0
        uint32_t materialId = 0;
        uint32_t meshId = 0; // 0 if isAfterOpaque
        bool isSkinned = false, isFading = false, isFollowed = false;
        uint32_t valuesId = 0;
        int32_t oldestFirst = 0; // -ID of the view; IDs count down
        auto operator<=>(const SortKey&) const = default;
    };
    struct DrawnView
    {
        SortKey key;
        const MeshView* view;
        FadeGroup* group; // may be null
        float opacity;
    };
    static SortKey SortKeyOf(const MeshView& view, float distance, bool isFollowed);
    void FindVisibleViews(const Camera& camera, const glm::mat4& toClip, bool onlyCasters);
    void Add(const DrawnView& drawn);
    void AddInstancedMeshes(bool onlyCasters);
    void AddBatch(Batch batch, std::span<const std::span<const Instance>> instances); // nothing without instances

    std::vector<DrawnView> _views; // in the order of their instances, which precede those of instanced meshes
    std::vector<Instance> _instances;
    std::vector<Batch> _batches;
    std::vector<BoneMatrix> _poses;
};

inline Colour Faded(Colour tint, float opacity)
{
    tint.a = uint8_t(float(tint.a) * opacity);
    return tint;
}

// The light, and settings for drawing the world.
class World
{
public:
    static inline Daylight Light;
    // Four samples per pixel: takes 1.5 times as long without a graphics card, nearly no time with one.
    static inline bool SmoothEdges = false;
    // Drawn pixels per pixel of the surface, in width and height; below 1 for phones with more than they can fill.
    static inline float Scale = 1;
    static inline bool HasFinalPass = false; // bright things glow softly, colours are a little deeper
    static inline bool Shadows = true;
    static inline bool CloudShadows = false; // they drift over the land
    static inline float PlantRange = 1;      // visible range of grass and flowers, as a share of what their land sets
    static inline int TextureDetail = 0;     // how often the sizes of textures are halved

    // For tests: returns what the main camera sees as JSON, a line for each batch and each InstancedDraw:
    // {"mesh":..,"material":..,"count":..,"matrices":[[..12..]],"values":["#.."]}
    static std::string Dump();
};
}
