#pragma once
#include "assets/Asset.h"
#include "races/RaceMotionData.h"
#include <map>

namespace VuriZaz
{
// A texture of a model and its replacement.
struct Skin
{
    EnumPart Part = PART_MAIN;
    std::string SrcFileName, DstFileName;
    static void Fields(auto& self, auto&& field)
    {
        field("Part", self.Part);
        field("SrcFileName", self.SrcFileName);
        field("DstFileName", self.DstFileName);
    }
};
// A body with its clothes or armour.
struct Shape
{
    std::string ModelFileName;
    std::vector<Skin> Skins;
};
struct Hair
{
    std::string ModelFileName;
    std::vector<Skin> Skins;
};

OPEN_ENUMERATION(EnumAttachingDataType, int32_t, ATTACHING_DATA_TYPE_NONE, ATTACHING_DATA_TYPE_COLLISION_DATA,
                 ATTACHING_DATA_TYPE_EFFECT, ATTACHING_DATA_TYPE_OBJECT, ATTACHING_DATA_TYPE_MAX_NUM)

struct AttachingEffectData
{
    std::string FileName;
    glm::vec3 Position{0};          // metres
    glm::quat Rotation{1, 0, 0, 0}; // not used: actors attach the effect without it
};
// A collision area or an effect that is always attached to the body.
struct AttachingData
{
    EnumAttachingDataType Type = ATTACHING_DATA_TYPE_NONE;
    bool IsAttaching = false; // at the bone, not at the actor's root
    std::string AttachingBoneName;
    VuriZaz::CollisionData CollisionData = {}; // for areas
    AttachingEffectData EffectData = {};       // for effects
};

// A variant of a motion.
struct Motion
{
    uint8_t Percentage = 100; // how often it is chosen
    std::shared_ptr<RaceMotionData> MotionData;
};
using MotionList = std::vector<Motion>;

// The motions of a mode, such as of those with a bow.
struct MotionModeData
{
    EnumAnimationMode MotionModeIndex = MODE_RESERVED;
    std::map<EnumAnimationName, MotionList> Motions;

    RaceMotionData& RegisterMotion(EnumAnimationName name, uint8_t percentage); // adds a variant
};

struct MotionModeDataMap : std::map<EnumAnimationMode, MotionModeData>
{
    const MotionList* GetMotions(const MotionKey& key) const; // all variants; null without any
    std::shared_ptr<const RaceMotionData> GetMotionData(const MotionKey& key) const;
};

// A race of characters: its models, bones, motions and attacks. RaceFile.h describes the file, which the asset compiler
// writes.
struct RaceData
{
    std::string BaseModelFileName, SmokeBoneName;
    MotionModeDataMap MotionModeData;
    std::map<EnumPart, std::string> AttachingBoneName;                  // bone that a part is attached to
    std::map<uint32_t, std::vector<EnumAnimationName>> ComboAttackData; // by make_combo_key()
    std::map<EnumAnimationMode, EnumAnimationName> NormalAttackIndex;   // the motion of the normal attack
    std::map<uint32_t, Hair> Hairs;
    std::map<uint32_t, Shape> Shapes;
    std::vector<std::string> Smokes;              // of a star, from full health to little
    glm::vec3 SmokePosition{0}, SmokeRotation{0}; // metres and degrees
    std::vector<VuriZaz::AttachingData> AttachingData;

    // Returns the key of the first variant. If a mode lacks the motion, riding modes use MODE_HORSE, and others
    // MODE_GENERAL. The key is empty if these lack it, too, or if the race doesn't have the mode at all.
    MotionKey GetMotionKey(EnumAnimationMode mode, EnumAnimationName name) const;
    const std::vector<EnumAnimationName>* GetComboData(EnumAnimationMode mode, uint32_t comboType) const;
    std::optional<EnumAnimationName> GetNormalAttack(EnumAnimationMode mode) const;
    const Shape* FindShape(uint32_t shapeId) const;
    const Hair* FindHair(uint32_t hairId) const;
    const std::string* GetAttachingBoneName(EnumPart part) const;

    // For building a race. These throw std::invalid_argument if the entry exists already.
    VuriZaz::MotionModeData& RegisterMotionMode(EnumAnimationMode mode);
    void RegisterComboAttack(EnumAnimationMode mode, uint32_t type, std::vector<EnumAnimationName> motions);
    void RegisterNormalAttack(EnumAnimationMode mode, EnumAnimationName motion);
    void RegisterAttachingBoneName(EnumPart part, std::string bone);
};
}

template<> struct Platform::AssetReader<VuriZaz::RaceData>
{
    static constexpr std::string_view Kind = "race";
    static std::unique_ptr<VuriZaz::RaceData> Read(AssetFile file);
};
