// Bodies on bones. Y is up, bodies face +z, their right side is +x; metres.
#pragma once
#include "SkinnedMesh.h"
#include "drawing/Shapes.h"

struct SkinCorner
{
    glm::vec3 position, normal;
    Platform::Colour colour;
    uint8_t bone = 0, other = 0;
    float share = 0; // of the second bone
};

// Builds a flat-shaded skin. Its corners follow one bone or, close to a joint, two.
class CreatureSkin
{
public:
    enum Matter { Alive, Glow, Light, Matters }; // lit; unlit; adds light

    struct Coat // colours by the direction of a face
    {
        Platform::Colour back, side, belly;
    };
    struct Ring // a cross-section of a limb
    {
        glm::vec3 at;
        float wide, up, down; // from the centre to its sides, to its upper and its lower edge
        float shade = 0;      // -1: black, 1: white
    };

    explicit CreatureSkin(const Rig& rig) : _rig(rig) {}

    // The bones that the next shapes follow, in their order from the body outwards. `soft`: how far a joint reaches.
    CreatureSkin& On(const std::vector<std::string>& bones, float soft = 0.06f);
    CreatureSkin& Of(Matter matter)
    {
        _matter = matter;
        return *this;
    }
    // Where it begins, before the rig is scaled.
    glm::vec3 At(const std::string& bone) const { return Place(_rig.Find(bone)); }

    // Adds a closed body through all rings. `front` is the direction of their upper edge if the limb points up or down.
    void Limb(const std::vector<Ring>& rings, const Coat& coat, int sides = 8, glm::vec3 front = {0, 1, 0});
    // Adds a cover on such a body: its upper part, `part` of the way around.
    void Cover(const std::vector<Ring>& rings, float part, const Coat& coat, int sides = 6,
               glm::vec3 front = {0, 1, 0});
    void Ball(glm::vec3 centre, glm::vec3 radii, const Coat& coat, int sides = 8, int rings = 5);
    // A tuft, an ear, a tooth or a thorn: a flat pyramid of four sides, `wide` along `side`.
    CreatureSkin& Spike(glm::vec3 root, glm::vec3 tip, glm::vec3 side, float wide, float thick, Platform::Colour low,
                        Platform::Colour high);
    // a flat plate with that outline.
    void Blade(const std::vector<glm::vec3>& edge, glm::vec3 thick, Platform::Colour face);
    void Box(glm::vec3 centre, glm::vec3 size, Platform::Colour colour);
    void Triangle(glm::vec3 a, glm::vec3 b, glm::vec3 c, Platform::Colour colour, glm::vec3 inside);
    void Haze(glm::vec3 centre, float radius, Platform::Colour colour); // a soft light

    float Grain = 0.05f; // how much the faces differ in brightness

    const std::vector<SkinCorner>& Corners(Matter matter) const { return _corners[matter]; } // three a triangle
    SkinnedMesh Solid() const; // without the lights, for figure files

private:
    glm::vec3 Place(int bone) const { return _rig.bones[size_t(bone)].place / _rig.size; }
    SkinCorner Corner(glm::vec3 at, glm::vec3 centre) const;
    void Wrap(const std::vector<Ring>& rings, float part, const Coat& coat, int sides, glm::vec3 front);
    void Add(SkinCorner a, SkinCorner b, SkinCorner c, glm::vec3 inside, const Coat& coat, float shade);

    const Rig& _rig;
    std::vector<int> _bones;
    float _soft = 0;
    bool _isThin = false; // a plate: its lower side may be the upper one later
    Matter _matter = Alive;
    std::vector<SkinCorner> _corners[Matters];
};

inline std::string Name(const char* bone, float side) { return std::string(bone) + (side > 0 ? 'R' : 'L'); }
Platform::Colour Shade(Platform::Colour colour, float share); // -1: black, 1: white
