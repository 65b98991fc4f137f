#pragma once
#include "drawing/MeshView.h"
#include <glm/mat4x4.hpp>

namespace Platform
{
class Camera;

// Light and air of the scene.
struct Daylight
{
    glm::vec3 toSun{-0.81f, 0.59f, -0.11f};
    Colour sun = Colour::Hex(0xFFD69E), ambient = Colour::Hex(0x7084A8), fog = Colour::Hex(0xABBABE);
    float fogStart = 16, fogReach = 95; // units from the eye
    float shadow = 0.75f;               // how much of the sun's light it takes
    float shadowReach = 45;             // units in front of the eye

    // The sky's colours at even steps from its top down. Heights are those of a direction of length 1.
    Colour sky[5] = {Colour::Hex(0x2F5F86), Colour::Hex(0x6FA0B0), Colour::Hex(0xD9CFAE), Colour::Hex(0xF0D6A4), Colour::Hex(0xF0D6A4)};
    float skyTop = 0.176f, skyFoot = -0.059f;
    glm::vec3 toGlow{0}; // where the sky is brightest; the sun without it
    Colour glow = Colour::Hex(0xFFD69E);

    static void Fields(auto& self, auto&& field)
    {
        field("ToSun", self.toSun), field("Sun", self.sun), field("Ambient", self.ambient), field("Fog", self.fog);
        field("FogStart", self.fogStart), field("FogReach", self.fogReach);
        field("Shadow", self.shadow), field("ShadowReach", self.shadowReach);
        field("Sky1", self.sky[0]), field("Sky2", self.sky[1]), field("Sky3", self.sky[2]), field("Sky4", self.sky[3]), field("Sky5", self.sky[4]);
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
        Colour tint;
    };
    struct Batch
    {
        const Mesh* mesh;
        const Material* material;
        size_t first, count; // instances
    };
    void Collect(const glm::mat4& toClip, uint32_t layers, bool onlyCasters);
    const std::vector<Instance>& Instances() const { return _instances; }
    const std::vector<Batch>& Batches() const { return _batches; }

private:
    struct Seen
    {
        const MeshView* view;
        float distance;
    };
    std::vector<Seen> _seen;
    std::vector<Instance> _instances;
    std::vector<Batch> _batches;
};

class World
{
public:
    static inline Daylight Light;
    static inline bool SmoothEdges = false; // four looks at each pixel: half as slow again without a graphics card, nearly free with one
    static inline float Scale = 1;          // pixels drawn for each one of the surface, in width and height: fewer for phones with more than they can fill
    static inline int TextureDetail = 0;    // how often the sizes of textures are halved

    // What the camera of the surface sees, as JSON, a line for each batch:
    // {"mesh":..,"material":..,"count":..,"matrices":[[..12..]],"values":["#.."]}
    static std::string Dump();
};
}
