#include "races/RaceData.h"
#include "core/Log.h"
#include "core/MathExtensions.h"
#include "runtime/Find.h"
#include <algorithm>

namespace VuriZaz
{
std::optional<EnumAnimationType> TypeOfMotion(EnumAnimationName name)
{
    struct NameRange
    {
        EnumAnimationName first, last;
        EnumAnimationType type;
    };
    static constexpr NameRange Ranges[] = {
        // the first one with the name counts
        {NAME_NONE, NAME_NONE, TYPE_NONE},
        {NAME_WAIT, NAME_WAIT, TYPE_WAIT},
        {NAME_WALK, NAME_RUN, TYPE_MOVE},
        {NAME_DAMAGE, NAME_DAMAGE, TYPE_DAMAGE},
        {NAME_DAMAGE_FLYING, NAME_DAMAGE_FLYING, TYPE_KNOCKDOWN},
        {NAME_STAND_UP, NAME_STAND_UP, TYPE_STANDUP},
        {NAME_DAMAGE_BACK, NAME_DAMAGE_BACK, TYPE_DAMAGE},
        {NAME_DAMAGE_FLYING_BACK, NAME_DAMAGE_FLYING_BACK, TYPE_KNOCKDOWN},
        {NAME_STAND_UP_BACK, NAME_STAND_UP_BACK, TYPE_STANDUP},
        {NAME_DEAD, NAME_DEAD_BACK, TYPE_DIE},
        {NAME_NORMAL_ATTACK, NAME_NORMAL_ATTACK, TYPE_ATTACK},
        {NAME_COMBO_ATTACK_1, NAME_COMBO_ATTACK_8, TYPE_COMBO},
        {NAME_INTRO_WAIT, NAME_INTRO_WAIT, TYPE_WAIT},
        {NAME_FISHING_THROW, NAME_FISHING_FAIL, TYPE_FISHING},
        {NAME_STOP, NAME_STOP, TYPE_WAIT},
        {NAME_CHANGE_WEAPON, NAME_SPECIAL_6, TYPE_EVENT}, // all that aren't in the ranges above
        {NAME_SKILL, NAME_SKILL_END, TYPE_SKILL},
        {NAME_CLAP, NAME_CHEERS_2, TYPE_EVENT},
        // without NAME_KISS_START and the like: see RegisterMotion()
        {NAME_KISS_WITH_WARRIOR, NAME_KISS_WITH_WOLFMAN, TYPE_EVENT},
        {NAME_FRENCH_KISS_WITH_WARRIOR, NAME_FRENCH_KISS_WITH_WOLFMAN, TYPE_EVENT},
        {NAME_SLAP_HIT_WITH_WARRIOR, NAME_SLAP_HIT_WITH_WOLFMAN, TYPE_EVENT},
        {NAME_SLAP_HURT_WITH_WARRIOR, NAME_DANCE_6, TYPE_EVENT},
        {NAME_CONGRATULATION, NAME_JOY, TYPE_EVENT},
    };
    for (const NameRange& range : Ranges)
        if (name >= range.first && name <= range.last) return range.type;
    return std::nullopt;
}

void RaceMotionData::SetName(EnumAnimationName name)
{
    Name = name;
    if (const auto type = TypeOfMotion(name))
        SetType(*type);
    else
        Log::Error("RaceMotionData.SetName - UNKNOWN NAME {}", EnumName(name));
}

void RaceMotionData::SetType(EnumAnimationType type)
{
    Type = type;
    IsLock = type == TYPE_ATTACK || type == TYPE_COMBO || type == TYPE_SKILL;
}

size_t HitData::FindIndexOfTime(float time) const
{
    return size_t(std::ranges::lower_bound(HitCapsules, time, {}, &HitDataCapsule::Time) - HitCapsules.begin());
}

// ---- look-ups

const MotionList* MotionModeDataMap::GetMotions(const MotionKey& key) const
{
    const MotionModeData* mode = FindIn(*this, EnumAnimationMode(key.Mode));
    return mode ? FindIn(mode->Motions, key.Name()) : nullptr;
}

std::shared_ptr<const RaceMotionData> MotionModeDataMap::GetMotionData(const MotionKey& key) const
{
    const MotionList* variants = GetMotions(key);
    return variants && key.Type < variants->size() ? (*variants)[key.Type].MotionData : nullptr;
}

std::string MotionKey::ToString() const
{
    return fmt::format("Mode:{} - Index: {} - Type: {} - Key: {}", Mode, Index, Type, Hash);
}

MotionKey RaceData::GetMotionKey(EnumAnimationMode mode, EnumAnimationName name) const
{
    if (!MotionModeData.contains(mode)) return {};
    const MotionKey key(mode, name);
    if (MotionModeData.GetMotions(key)) return key;
    const bool isRiding = EnumName(mode).starts_with("MODE_HORSE");
    const MotionKey fallback(isRiding ? MODE_HORSE : MODE_GENERAL, name);
    return MotionModeData.GetMotions(fallback) ? fallback : MotionKey();
}

const std::vector<EnumAnimationName>* RaceData::GetComboData(EnumAnimationMode mode, uint32_t comboType) const
{
    return FindIn(ComboAttackData, make_combo_key(uint32_t(mode), comboType));
}

std::optional<EnumAnimationName> RaceData::GetNormalAttack(EnumAnimationMode mode) const
{
    const EnumAnimationName* name = FindIn(NormalAttackIndex, mode);
    return name ? std::optional(*name) : std::nullopt;
}

const Shape* RaceData::FindShape(uint32_t shapeId) const { return FindIn(Shapes, shapeId); }
const Hair* RaceData::FindHair(uint32_t hairId) const { return FindIn(Hairs, hairId); }
const std::string* RaceData::GetAttachingBoneName(EnumPart part) const { return FindIn(AttachingBoneName, part); }

// ---- building a race

static void InsertOnce(auto& map, auto key, auto value, std::string_view name)
{
    const bool isNew = map.try_emplace(key, std::move(value)).second;
    if (!isNew) throw std::invalid_argument(fmt::format("{} is there twice", name));
}

MotionModeData& RaceData::RegisterMotionMode(EnumAnimationMode mode)
{
    InsertOnce(MotionModeData, mode, VuriZaz::MotionModeData{mode, {}}, EnumName(mode));
    return MotionModeData.at(mode);
}

RaceMotionData& MotionModeData::RegisterMotion(EnumAnimationName name, uint8_t percentage)
{
    auto motion = std::make_shared<RaceMotionData>();
    if (TypeOfMotion(name))
        motion->SetName(name);
    else // such as NAME_PICKUP, or an emotion with a warrior: NAME_KISS_START and the like
    {
        motion->Name = name;
        motion->SetType(TYPE_EVENT);
    }
    return *Motions[name].emplace_back(percentage, std::move(motion)).MotionData;
}

void RaceData::RegisterComboAttack(EnumAnimationMode mode, uint32_t type, std::vector<EnumAnimationName> motions)
{
    InsertOnce(ComboAttackData, make_combo_key(uint32_t(mode), type), std::move(motions),
               fmt::format("combo {} of {}", type, EnumName(mode)));
}

void RaceData::RegisterNormalAttack(EnumAnimationMode mode, EnumAnimationName motion)
{
    InsertOnce(NormalAttackIndex, mode, motion, fmt::format("the normal attack of {}", EnumName(mode)));
}

void RaceData::RegisterAttachingBoneName(EnumPart part, std::string bone)
{
    InsertOnce(AttachingBoneName, part, std::move(bone), EnumName(part));
}
}
