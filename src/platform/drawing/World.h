#pragma once
#include "drawing/SkinView.h"
#include <glm/mat4x4.hpp>

namespace Platform
{
class Camera;
class OneBody;

// Light and air of the scene.
struct Daylight
{
    glm::vec3 toSun{-0.81f, 0.59f, -0.11f};
    Colour sun = Colour::Hex(0xFFD69E), ambient = Colour::Hex(0x7084A8), fog = Colour::Hex(0xABBABE);
    float intensity = 1;    // of the sun
    Colour moon{0, 0, 0};   // comes from there, too, once the sun is gone
    Colour fill{0, 0, 0};   // a weak light from the other side, which throws no shadows
    float shadow = 0.75f;   // how much of the sun's light it takes
    float shadowReach = 45; // units in front of the eye

    bool hasFog = true;
    float fogStart = 16, fogReach = 95; // units from the eye
    float fogMost = 1;                  // what it hides of the farthest things
    float fogGlow = 0;                  // how much it takes on the colour of the glow, where that is

    // The sky's colours at even steps from its top down. Heights are those of a direction of length 1.
    Colour sky[6] = {Colour::Hex(0x2F5F86), Colour::Hex(0x6FA0B0), Colour::Hex(0xD9CFAE), Colour::Hex(0xF0D6A4), Colour::Hex(0xF0D6A4), Colour::Hex(0xF0D6A4)};
    bool isGradient = true; // false: all of it is Key3
    float skyTop = 0.176f, skyFoot = -0.11775f;
    glm::vec3 toGlow{0}; // where the sky is brightest; the sun without it
    Colour glow = Colour::Hex(0xFFD69E);

    bool IsNight() const { return intensity < 0.1f; } // stars shine
    bool IsDusk() const                               // lamps and windows shine
    {
        constexpr float Dark = 0.35f;
        return intensity * float(sun.r + sun.g + sun.b) / (3 * 255) < Dark;
    }

    // For all shaders, as "_FogColor", "_FogStart", "_FogEnd" and "_FogDensity".
    void PublishFog() const;

    static void Fields(auto& self, auto&& field)
    {
        field("ToSun", self.toSun), field("Sun", self.sun), field("Intensity", self.intensity), field("Ambient", self.ambient), field("Fill", self.fill);
        field("Shadow", self.shadow), field("ShadowReach", self.shadowReach);
        field("HasFog", self.hasFog), field("Fog", self.fog), field("FogStart", self.fogStart), field("FogReach", self.fogReach);
        field("FogMost", self.fogMost), field("FogGlow", self.fogGlow), field("IsGradient", self.isGradient);
        field("Key0", self.sky[0]), field("Key1", self.sky[1]), field("Key2", self.sky[2]);
        field("Key3", self.sky[3]), field("Key4", self.sky[4]), field("Key5", self.sky[5]);
        field("SkyTop", self.skyTop), field("SkyFoot", self.skyFoot), field("ToGlow", self.toGlow), field("Glow", self.glow);
    }
};

// What a camera sees, ready for the graphics card: equal things together, solid ones first, then from far to near.
class WorldList
{
public:
    struct Instance
    {
        glm::vec4 rows[3]; // of the matrix from the mesh to the world
        Colour tint{};
        uint32_t pose = 0; // its first bone among Poses
        glm::vec4 look{0}; // of the view
    };
    struct Batch
    {
        const Mesh* mesh = nullptr;
        const Material* material = nullptr;
        const MaterialValues* values = nullptr; // may be none
        bool isPosed = false;                   // bones move it
        size_t first = 0, count = 0;            // of the instances
        bool isFading = false;                  // by the alpha of its tint, though it is solid
        size_t from = 0, indices = 0;           // of the mesh; 0: all
        bool isFollowed = false;                // nothing that is solid hides him whom the eye follows
    };

    // `toClip` is the camera's own, or the sun's for what throws shadows into its picture.
    void Collect(const Camera& camera, const glm::mat4& toClip, bool onlyCasters);
    std::optional<Batch> Find(const MeshView& view) const; // what shows it alone; none where it isn't seen
    const std::vector<Instance>& Instances() const { return _instances; }
    const std::vector<Batch>& Batches() const { return _batches; }
    const std::vector<BoneMatrix>& Poses() const { return _poses; }

private:
    struct Seen
    {
        uint64_t kind, nearness; // what is drawn first has the lower ones
        const MeshView* view;
        OneBody* body = nullptr;
        float share = 1; // what is left of it, so that one sees whom the eye follows
    };
    void Add(const Seen& seen);
    void AddCrowds(bool onlyCasters);

    std::vector<Seen> _seen; // in the order of their instances, which come first
    std::vector<Instance> _instances;
    std::vector<Batch> _batches;
    std::vector<BoneMatrix> _poses;
};

inline Colour Faded(Colour tint, float share)
{
    tint.a = uint8_t(float(tint.a) * share);
    return tint;
}

struct DrawingWork // of the graphics card
{
    size_t draws = 0, triangles = 0;
};

class World
{
public:
    static inline Daylight Light;
    static inline bool SmoothEdges = false; // four looks at each pixel: half as slow again without a graphics card, nearly free with one
    static inline float Scale = 1;          // pixels drawn for each one of the surface, in width and height: fewer for phones with more than they can fill
    static inline bool Finish = false;      // bright things glow softly, colours are a little deeper
    static inline bool Shadows = true;
    static inline bool CloudShadows = false; // they drift over the land
    static inline float LowPlants = 1;       // how far grass and flowers stand, of what their land says
    static inline int TextureDetail = 0;     // how often the sizes of textures are halved

    static inline DrawingWork PictureWork, ShadowWork; // of the last view

    // What the camera of the surface sees, as JSON, a line for each batch and each InstancedDraw:
    // {"mesh":..,"material":..,"count":..,"matrices":[[..12..]],"values":["#.."]}
    static std::string Dump();
};
}
