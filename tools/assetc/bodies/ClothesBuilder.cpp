#include "ClothesBuilder.h"
#include <cmath>

using namespace Platform;

Colour ParseColour(const std::string& text, Colour fallback)
{
    if (text.empty()) return fallback;
    if (text.size() != 7 || text[0] != '#') throw std::runtime_error(text + " is no colour");
    return Colour::Hex(uint32_t(std::stoul(text.substr(1), nullptr, 16)));
}

ClothesBuilder::ClothesBuilder(SkinnedMesh& mesh, const Rig& rig, Kind kind, Colour skin)
    : _mesh(mesh), _rig(rig), _kind(kind), _skin(skin), _scale(BonePosition("Hips").y / 0.98f)
{
}

// ---- pieces of clothing
bool ClothesBuilder::AddPiece(WordReader& line)
{
    const Piece piece = ReadPiece(line);
    return AddUpperPiece(piece) || AddLowerPiece(piece) || AddAccessory(piece);
}

ClothesBuilder::Piece ClothesBuilder::ReadPiece(WordReader& line) const
{
    Piece piece;
    piece.name = line.ReadWord();
    const std::string trim = line.TakeOption("trim");
    piece.outset = line.TakeOption("out", 0.0f);
    piece.length = line.TakeOption("length", 0.0f);
    piece.size = line.TakeOption("size", 1.0f);
    piece.colour = _skin; // of lines without a colour, such as `hands skin`
    while (!line.IsAtEnd())
    {
        const std::string word = line.ReadWord();
        if (word[0] == '#')
            piece.colour = ParseColour(word, piece.colour);
        else
            piece.kind = word;
    }
    piece.trim = ParseColour(trim, piece.colour);
    return piece;
}

bool ClothesBuilder::AddUpperPiece(const Piece& piece)
{
    constexpr float Waist = 0.98f, Ribs = 1.07f, Neck = 1.465f; // heights
    const auto& [name, kind, colour, trim, outset, length, size] = piece;
    if (name == "body")
        AddTorso(colour, 0, 0.84f, 1.5f, colour, false);
    else if (name == "shirt")
    {
        AddTorso(colour, 0.012f + outset, Waist, Neck, trim, false);
        AddArms(colour, 0, piece.LengthOr(1.94f), 0.01f, trim);
    }
    else if (name == "vest")
        AddTorso(colour, 0.02f + outset, Waist, Neck, trim, false);
    else if (name == "cuirass")
        AddTorso(colour, 0.03f + outset, Ribs, Neck, trim, true);
    else if (name == "fur")
        AddFur(colour, 0.012f + outset);
    else if (name == "sleeves")
        AddArms(colour, 0, piece.LengthOr(1.94f), 0.01f + outset, trim);
    else if (name == "arms")
        AddArms(colour, 0, 2, 0, colour);
    else if (name == "bracers")
        AddArms(colour, 1.2f, 1.9f, 0.016f + outset, trim);
    else if (name == "hands")
        AddHands(colour);
    else
        return false;
    return true;
}

bool ClothesBuilder::AddLowerPiece(const Piece& piece)
{
    constexpr float Hips = 0.84f, Waist = 0.98f; // heights
    const auto& [name, kind, colour, trim, outset, length, size] = piece;
    if (name == "trousers")
    {
        AddTorso(colour, 0.012f, Hips, Waist, colour, false);
        AddLegs(colour, 0, piece.LengthOr(1.9f), 0.012f + outset, trim);
    }
    else if (name == "legs")
    {
        AddTorso(colour, 0, Hips, Waist, colour, false);
        AddLegs(colour, 0, 2, 0, colour);
    }
    else if (name == "greaves")
    {
        AddLegs(colour, 1.18f, 1.86f, 0.022f + outset, trim);
        AddKneePads(colour, size);
    }
    else if (name == "boots")
        AddFeet(colour, piece.LengthOr(0.75f), trim, false);
    else if (name == "sabatons")
        AddFeet(colour, 0.3f, trim, true);
    else if (name == "skirt")
        AddSkirt(colour, trim, piece.LengthOr(0.32f), 0.04f + outset, 0);
    else if (name == "robe")
        AddSkirt(colour, trim, piece.LengthOr(0.86f), 0.15f + outset, kind == "split" ? 0.7f : 0.0f);
    else
        return false;
    return true;
}

bool ClothesBuilder::AddAccessory(const Piece& piece)
{
    const auto& [name, kind, colour, trim, outset, length, size] = piece;
    if (name == "belt")
        AddBelt(colour, trim);
    else if (name == "plates")
        AddHipPlates(colour, trim, piece.LengthOr(0.3f));
    else if (name == "pads")
        AddShoulderPads(colour, trim, size, kind);
    else if (name == "cape")
        AddCape(colour, trim, piece.LengthOr(1));
    else if (name == "collar")
        AddCollar(colour, trim, size);
    else if (name == "sign")
        AddEmblem(colour, kind);
    else if (name == "scarf")
        AddScarf(colour);
    else
        return false;
    return true;
}

// ---- measures of the body
ClothesBuilder::Slice ClothesBuilder::SliceAt(float height) const
{
    constexpr size_t Count = 8;
    static constexpr Slice Man[Count] = {// height, half width, half depth, centre's z
                                         {0.84f, 0.135f, 0.1f, -0.005f},   {0.95f, 0.172f, 0.12f, -0.008f},
                                         {1.07f, 0.148f, 0.105f, 0},       {1.19f, 0.17f, 0.12f, 0.006f},
                                         {1.32f, 0.208f, 0.138f, 0.008f},  {1.41f, 0.196f, 0.12f, -0.004f},
                                         {1.465f, 0.115f, 0.088f, -0.01f}, {1.5f, 0.068f, 0.068f, -0.01f}};
    static constexpr Slice Woman[Count] = {{0.84f, 0.14f, 0.105f, -0.008f}, {0.95f, 0.178f, 0.124f, -0.012f},
                                           {1.09f, 0.122f, 0.092f, 0},      {1.2f, 0.143f, 0.108f, 0.008f},
                                           {1.32f, 0.172f, 0.14f, 0.022f},  {1.41f, 0.162f, 0.104f, -0.002f},
                                           {1.465f, 0.09f, 0.074f, -0.01f}, {1.5f, 0.055f, 0.056f, -0.01f}};
    static constexpr Slice Wolfman[Count] = {{0.84f, 0.135f, 0.105f, -0.005f}, {0.95f, 0.172f, 0.125f, -0.008f},
                                             {1.07f, 0.16f, 0.115f, 0},        {1.19f, 0.195f, 0.14f, 0.008f},
                                             {1.32f, 0.255f, 0.172f, 0.01f},   {1.41f, 0.25f, 0.16f, 0},
                                             {1.475f, 0.15f, 0.13f, 0.01f},    {1.52f, 0.1f, 0.1f, 0.02f}};
    const auto& slices = _kind == Kind::Man ? Man : _kind == Kind::Woman ? Woman : Wolfman;
    size_t i = 1;
    while (i < Count - 1 && slices[i].height < height)
        ++i;
    const Slice &a = slices[i - 1], &b = slices[i];
    const float t = std::clamp((height - a.height) / (b.height - a.height), 0.0f, 1.0f);
    return {height, std::lerp(a.halfWidth, b.halfWidth, t), std::lerp(a.halfDepth, b.halfDepth, t),
            std::lerp(a.centreZ, b.centreZ, t)};
}

// ---- what a corner follows
BoneWeights ClothesBuilder::SpineWeights(float height) const
{
    static constexpr std::pair<float, const char*> Spine[] = {
        {0.98f, "Hips"}, {1.09f, "Waist"}, {1.21f, "Ribs"}, {1.33f, "Chest"}};
    if (height <= Spine[0].first) return WeightsOf("Hips");
    for (size_t i = 1; i < std::size(Spine); ++i)
    {
        const auto& [low, lowBone] = Spine[i - 1];
        const auto& [high, highBone] = Spine[i];
        if (height < high)
            return BoneWeights::Mix(WeightsOf(lowBone), WeightsOf(highBone), (height - low) / (high - low));
    }
    return WeightsOf(height > 1.5f ? "Neck" : "Chest");
}

BoneWeights ClothesBuilder::SkirtWeights(glm::vec3 position) const
{
    const float height = position.y / _scale;
    const float rightShare = std::clamp(position.x / 0.2f + 0.5f, 0.0f, 1.0f);
    const float overKnee = 0.13f * std::clamp(position.z / 0.12f, 0.0f, 1.0f); // in front it falls over the knee
    const auto leg = [&](BodySide side) {
        const BoneWeights thigh = BoneWeights::Mix(WeightsOf("Hips"), WeightsOf("Leg", side),
                                                   std::clamp((0.98f - height) / 0.22f, 0.0f, 0.85f));
        return BoneWeights::Mix(thigh, WeightsOf("Knee", side),
                                std::clamp((0.6f - overKnee - height) / 0.3f, 0.0f, 0.7f));
    };
    const auto& [left, right] = BodySides;
    return BoneWeights::Mix(leg(left), leg(right), rightShare * rightShare * (3 - 2 * rightShare));
}

// ---- rings around the body
SkinnedMesh::Ring ClothesBuilder::TorsoRing(float height, float outset, Colour colour) const
{
    const Slice slice = SliceAt(height);
    return {{0, height * _scale, slice.centreZ},
            slice.halfWidth + outset,
            slice.halfDepth + outset,
            colour,
            SpineWeights(height)};
}

SkinnedMesh::Ring ClothesBuilder::LimbRing(const LimbBones& bones, float along, float radius, Colour colour) const
{
    // How far the covers of the joints have an influence. 0.84 and 1.16 below are that far from the joint at 1.
    constexpr float JointReach = 0.16f;
    const glm::vec3 start = BonePosition(bones.upper), joint = BonePosition(bones.lower), end = BonePosition(bones.end);
    const glm::vec3 centre = along < 1 ? glm::mix(start, joint, along) : glm::mix(joint, end, along - 1);
    BoneWeights weights = along < 1 ? WeightsOf(bones.upper) : WeightsOf(bones.lower);
    if (along < JointReach)
        weights =
            BoneWeights::Mix(WeightsOf(bones.upperCover), WeightsOf(bones.upper), std::max(0.0f, along / JointReach));
    else if (along > 0.84f && along <= 1)
        weights = BoneWeights::Mix(WeightsOf(bones.upper), WeightsOf(bones.jointCover), (along - 0.84f) / JointReach);
    else if (along > 1 && along < 1.16f)
        weights = BoneWeights::Mix(WeightsOf(bones.jointCover), WeightsOf(bones.lower), (along - 1) / JointReach);
    return {centre, radius, radius, colour, weights};
}

SkinnedMesh::Ring ClothesBuilder::ArmRing(BodySide side, float along, float radius, Colour colour) const
{
    const std::string s(1, side.letter);
    return LimbRing({.upper = "Arm" + s,
                     .lower = "Elbow" + s,
                     .end = "Hand" + s,
                     .upperCover = "Pad" + s,
                     .jointCover = "Crook" + s},
                    along, radius, colour);
}

SkinnedMesh::Ring ClothesBuilder::LegRing(BodySide side, float along, float radius, Colour colour) const
{
    const std::string s(1, side.letter);
    return LimbRing({.upper = "Leg" + s,
                     .lower = "Knee" + s,
                     .end = "Foot" + s,
                     .upperCover = "Hip" + s,
                     .jointCover = "Kneecap" + s},
                    along, radius, colour);
}
