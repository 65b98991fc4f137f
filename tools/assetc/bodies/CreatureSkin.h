#pragma once
#include "SkinnedMesh.h"
#include "drawing/Shapes.h"

struct SkinCorner
{
    glm::vec3 position, normal;
    Platform::Colour colour;
    uint8_t bone = 0, secondBone = 0;
    float secondShare = 0; // of the second bone; the first one has the rest
};

// Builds the flat-shaded skin of an animal or a monster. Metres: y is up, creatures face +z, their right side is +x.
// The corners follow one bone or, close to a joint, two.
class CreatureSkin
{
public:
    struct Coat // colours of faces that look up, sidewards and down
    {
        Platform::Colour back, side, belly;
    };
    struct Ring // a cross-section
    {
        glm::vec3 centre;
        float halfWidth, up, down; // from the centre to its sides, to its upper and its lower edge
        float shade = 0;           // -1: black, 1: white
    };

    explicit CreatureSkin(const Rig& rig) : _rig(rig) {}

    // ---- settings of the next shapes
    // The bones that they follow, from the body outwards. `blendDistance`: how far from a joint corners follow two
    // bones.
    CreatureSkin& SetBones(const std::vector<std::string>& bones, float blendDistance = 0.06f);
    // The same for bones on one side, whose names get an L or R: {"Arm", "Elbow"} for ArmL and ElbowL.
    CreatureSkin& SetSideBones(float side, const std::vector<const char*>& bones, float blendDistance = 0.06f);
    CreatureSkin& SetGlowing(bool isGlowing) // without any shading
    {
        _isGlowing = isGlowing;
        return *this;
    }
    void SetGrain(float grain) { _grain = grain; } // how much the faces differ in brightness
    static constexpr float UsualGrain = 0.05f;

    // Returns where a bone begins, before the rig is scaled.
    glm::vec3 BonePosition(const std::string& bone) const { return BonePosition(_rig.Find(bone)); }

    // ---- shapes
    // Adds a closed body through all rings. `front`: direction of their upper edge, for bodies that point up or down.
    void Loft(const std::vector<Ring>& rings, const Coat& coat, int sides = 8, glm::vec3 front = {0, 1, 0});
    // Adds a cover on such a body: its upper side, `share` of the whole round.
    void Cover(const std::vector<Ring>& rings, float share, const Coat& coat, int sides = 6,
               glm::vec3 front = {0, 1, 0});
    void Ball(glm::vec3 centre, glm::vec3 radii, const Coat& coat, int sides = 8, int rings = 5);
    // Adds a tuft, an ear, a tooth or a thorn: a flat pyramid of four sides. `side` is the direction of its width.
    CreatureSkin& Spike(glm::vec3 root, glm::vec3 tip, glm::vec3 side, float halfWidth, float halfThickness,
                        Platform::Colour rootColour, Platform::Colour tipColour);
    // Adds a flat plate with that outline, thickest in the middle.
    void Blade(const std::vector<glm::vec3>& outline, glm::vec3 halfThickness, Platform::Colour colour);
    void Box(glm::vec3 centre, glm::vec3 size, Platform::Colour colour);
    void Triangle(glm::vec3 a, glm::vec3 b, glm::vec3 c, Platform::Colour colour, glm::vec3 inside);

    SkinnedMesh MakeMesh() const;

private:
    glm::vec3 BonePosition(int bone) const { return _rig.bones[size_t(bone)].position / _rig.size; }
    std::vector<SkinCorner>& Corners() { return _isGlowing ? _glowing : _lit; }
    SkinCorner MakeCorner(glm::vec3 position, glm::vec3 centre) const;
    void Wrap(const std::vector<Ring>& rings, float share, const Coat& coat, int sides, glm::vec3 front);
    std::vector<SkinCorner> RingCorners(const std::vector<Ring>& rings, size_t index, float share, int sides,
                                        glm::vec3 front) const;
    void AddTriangle(SkinCorner a, SkinCorner b, SkinCorner c, glm::vec3 inside, const Coat& coat, float shade);

    const Rig& _rig;
    std::vector<int> _bones;
    std::vector<glm::vec3> _joints; // where each of these bones begins, and where the last one ends
    float _blendDistance = 0;
    float _grain = UsualGrain;
    bool _isThin = false; // a plate is being added: it may turn over, so its lower side isn't lightened as bellies are
    bool _isGlowing = false;
    std::vector<SkinCorner> _lit, _glowing; // three for each triangle
};

inline constexpr Platform::Colour AlmostBlack = Platform::Colour::Hex(0x1B191C); // eyes, noses and claws
inline constexpr float BothSides[] = {-1, 1};                                    // of the x coordinate: left, right
// Returns the name of a bone that there is on both sides: `EarL` or `EarR`.
inline std::string OnSide(const char* bone, float side) { return std::string(bone) + (side > 0 ? 'R' : 'L'); }
Platform::Colour Shade(Platform::Colour colour, float share); // -1: black, 1: white
CreatureSkin::Coat PlainCoat(Platform::Colour colour);        // the same on all sides
float RandomShare(float seed);                                // 0 to 1, always the same number for a seed
