#pragma once
#include "SkinnedMesh.h"
#include "WordReader.h"

// `share`: 0 keeps the colour, 1 makes it (almost) black or white. Static, as models/MeshShapes.h has functions with
// the same names and another black: of two inline ones, the program would get either.
static inline Platform::Colour Darker(Platform::Colour colour, float share)
{
    return Platform::Mix(colour, Platform::Colour::Hex(0x10141F), share);
}
static inline Platform::Colour Lighter(Platform::Colour colour, float share)
{
    return Platform::Mix(colour, Platform::Colour::Hex(0xFFF4DC), share);
}
Platform::Colour ParseColour(const std::string& text, Platform::Colour fallback); // #RRGGBB; fallback: for no text

struct BodySide
{
    char letter; // at the end of the names of its bones
    float sign;  // of its x coordinates
};
inline constexpr BodySide BodySides[] = {{'L', -1}, {'R', 1}};

// Adds skin, clothes, armour and hair to the mesh of one body. It faces +z and stands on the ground. All heights and
// lengths are those for a man who is 1.8 m tall; they are scaled for other bodies. Widths and depths are not.
class ClothesBuilder
{
public:
    enum class Kind { Man, Woman, Wolfman };

    ClothesBuilder(SkinnedMesh& mesh, const Rig& rig, Kind kind, Platform::Colour skin);
    // Add what a line of people.txt describes. Return false if there is no such piece or hairstyle.
    bool AddPiece(WordReader& line);
    bool AddHair(WordReader& line);
    void AddHead(WordReader& line);

private:
    struct Piece // a line of people.txt: `pads #3A354C trim=#8F7AB8 plate size=1.1`
    {
        std::string name, kind;
        Platform::Colour colour, trim; // trim: the same as `colour` if the line has none
        float outset, length, size;    // outset: further away from the skin
        // Length of skirts and plates: metres. Of sleeves and trousers: where they end `along` the limb. Boots with 1
        // end below the knee, capes with 1 almost at the ground. 0 = the usual length.
        float LengthOr(float usual) const { return length > 0 ? length : usual; }
    };
    Piece ReadPiece(WordReader& line) const;
    bool AddUpperPiece(const Piece& piece);
    bool AddLowerPiece(const Piece& piece);
    bool AddAccessory(const Piece& piece);

    // ---- measures of the body
    struct Slice // a horizontal cross-section of the torso: an ellipse
    {
        float height, halfWidth, halfDepth, centreZ;
    };
    Slice SliceAt(float height) const;
    glm::vec3 BonePosition(const std::string& name) const { return _rig.bones[size_t(_rig.Find(name))].position; }
    glm::vec3 BonePosition(const char* name, BodySide side) const
    {
        return BonePosition(name + std::string(1, side.letter));
    }

    // ---- what a corner follows
    BoneWeights WeightsOf(const std::string& bone) const { return BoneWeights(_rig.Find(bone)); }
    BoneWeights WeightsOf(const char* bone, BodySide side) const
    {
        return WeightsOf(bone + std::string(1, side.letter));
    }
    BoneWeights SpineWeights(float height) const;
    BoneWeights SkirtWeights(glm::vec3 position) const; // for cloth below the belt, which follows both legs

    // ---- rings around the body. `outset`: distance from the skin
    SkinnedMesh::Ring TorsoRing(float height, float outset, Platform::Colour colour) const;
    // `along` a limb: 0 is its start, 1 its middle joint, 2 its end.
    SkinnedMesh::Ring ArmRing(BodySide side, float along, float radius, Platform::Colour colour) const;
    SkinnedMesh::Ring LegRing(BodySide side, float along, float radius, Platform::Colour colour) const;
    struct LimbBones // covers: small bones that follow half of a joint's rotation
    {
        std::string upper, lower, end, upperCover, jointCover;
    };
    SkinnedMesh::Ring LimbRing(const LimbBones& bones, float along, float radius, Platform::Colour colour) const;

    // ---- clothes (Garments.cpp). `trim`, `cuff`: none if it is the same colour. `from`, `to`: heights of the torso,
    // positions `along` a limb
    void AddTorso(Platform::Colour colour, float outset, float from, float to, Platform::Colour trim, bool isPlate);
    void AddPlateEdges(Platform::Colour colour, float outset, Platform::Colour trim);
    void AddSeam(float outset, Platform::Colour colour);
    void AddArms(Platform::Colour colour, float from, float to, float outset, Platform::Colour cuff);
    void AddLegs(Platform::Colour colour, float from, float to, float outset, Platform::Colour cuff);
    void AddHands(Platform::Colour colour);
    void AddFeet(Platform::Colour colour, float shaftLength, Platform::Colour trim, bool isPlate);
    void AddFoot(BodySide side, float size, Platform::Colour colour);
    void AddBootShaft(BodySide side, float size, Platform::Colour colour, float length, Platform::Colour trim);

    // ---- over the clothes (Accessories.cpp, Skirt.cpp, Cape.cpp)
    void AddBelt(Platform::Colour colour, Platform::Colour buckle);
    void AddSkirt(Platform::Colour colour, Platform::Colour trim, float length, float outset, float split);
    void AddHipPlates(Platform::Colour colour, Platform::Colour trim, float length);
    void AddShoulderPads(Platform::Colour colour, Platform::Colour trim, float size, const std::string& kind);
    void AddKneePads(Platform::Colour colour, float size);
    void AddCape(Platform::Colour colour, Platform::Colour trim, float length);
    void AddCollar(Platform::Colour colour, Platform::Colour trim, float size);
    void AddEmblem(Platform::Colour colour, const std::string& kind);
    void AddScarf(Platform::Colour colour);
    void AddFur(Platform::Colour colour, float outset);

    // ---- the head (Heads.cpp, WolfHead.cpp)
    void AddNeckAndSkull();
    void AddNose();
    void AddFace(Platform::Colour hair, Platform::Colour eyes);
    void AddBeard(Platform::Colour colour);
    void AddWolfHead(Platform::Colour fur);
    void AddWolfCheek(float side, Platform::Colour fur, Platform::Colour light, Platform::Colour dark);

    friend class HairBuilder; // Hair.cpp
    SkinnedMesh& _mesh;
    const Rig& _rig;
    const Kind _kind;
    const Platform::Colour _skin;
    const float _scale; // compared with a man, whose hips are 0.98 m high
};
