#include "core/Log.h"
#include "core/TextExtensions.h"
#include "filelib/DictionaryHelper.h"
#include "filelib/FileManager.h"
#include "filelib/TextFileLoader.h"
#include "races/RaceMotionData.h"
#include "text/Encoding.h"
#include <algorithm>

// Converts groups of legacy text scripts to records, for importing old data. The game reads races with RaceFile.h. Each
// reader returns false at the first missing key, and keeps what it has read until then. `true` at the end of a call of
// Set() converts a position to the axes of the scene.
namespace VuriZaz
{
using DictionaryHelper::Set;
using TextScript::Dictionary;
using TextScript::Value;

namespace
{
std::string ArtAddress(const std::string& path)
{
    return FileManager::GetArtPath(path, /*trusted*/ true, /*removeExtension*/ false, /*dataPath*/ false,
                                   /*removeAssetPath*/ true);
}

// Calls `read` for the entries of a list, until it returns false. For example, "SphereDataCount 2" is followed by two
// entries whose keys begin with "SphereData".
template<class Read> bool ReadEntries(const Dictionary& group, std::string_view prefix, int32_t count, Read read)
{
    const auto isFirst = [&](const Dictionary::Entry& entry) {
        const std::string key = Lower(entry.first);
        return key.starts_with(prefix) && !key.ends_with("count");
    };
    auto entry = std::find_if(group.begin(), group.end(), isFirst);
    for (; count > 0 && entry != group.end(); --count, ++entry)
        if (!read(entry->second)) return false;
    return true;
}

// Returns the group in an entry, also if it's the only element of an array; null without one.
const Dictionary* GroupOf(const Value& value)
{
    const Value::Sequence* array = value.ArrayValue();
    return array && array->size() == 1 ? array->front().DictionaryValue() : value.DictionaryValue();
}

bool ReadSphere(const Value& value, SphereData& sphere)
{
    const Dictionary* group = GroupOf(value);
    if (!Set(group, "radius", sphere.Radius) || !Set(group, "position", sphere.Position, true)) return false;
    constexpr float CentimetresPerMetre = 100;
    sphere.Radius /= CentimetresPerMetre;
    sphere.Position /= CentimetresPerMetre;
    return true;
}
}

bool CollisionData::LoadCollisionData(const Dictionary& group)
{
    int32_t type = 0, count = 0;
    const bool found = Set(&group, "collisiontype", type);
    CollisionType = EnumCollisionType(type);
    if (!found) return false;
    Set(&group, "spheredatacount", count);
    SphereData.clear();
    return ReadEntries(group, "spheredata", count,
                       [this](const Value& value) { return ReadSphere(value, SphereData.emplace_back()); });
}

bool AttackData::LoadAttackData(const Dictionary& group)
{
    int32_t attack = 0, hitting = 0;
    Set(&group, "attacktype", attack);
    AttackType = EnumAttackType(attack);
    if (!Set(&group, "hittingtype", hitting)) return false;
    HittingType = EnumHitType(hitting);
    if (!Set(&group, "stiffentime", StiffenTime) || !Set(&group, "invisibletime", InvisibleTime) ||
        !Set(&group, "externalforce", ExternalForce))
        return false;
    Set(&group, "hitlimitcount", HitLimitCount);
    return true;
}

bool HitData::Load(const Dictionary& group)
{
    if (!Set(&group, "attackingstarttime", AttackStartTime) || !Set(&group, "attackingendtime", AttackEndTime))
        return false;
    Set(&group, "attackingbone", BoneName);
    Set(&group, "weaponlength", WeaponLength);
    HitCapsules.clear();
    const Value* lines = group.Find("hitposition");
    if (!lines || !lines->ListValue()) return true;
    for (const Value& line : *lines->ListValue())
    {
        const Value::Sequence* numbers = line.ListValue();
        if (!numbers || numbers->size() < 7) return false;
        // Time, start and end. The files' third axis points up, ours the second.
        const auto number = [&](size_t i) { return (*numbers)[i].ConstantValue().value_or(0); };
        HitCapsules.push_back(
            {.Time = number(0), .Start = {number(1), number(3), number(2)}, .End = {number(4), number(6), number(5)}});
    }
    std::ranges::sort(HitCapsules, {}, &HitDataCapsule::Time);
    return true;
}

bool RaceMotionData::LoadMotionAttackData(const Dictionary& group, VuriZaz::MotionAttackData& attack) const
{
    int32_t type = 0, count = 0;
    if (!attack.LoadAttackData(group) || (!Set(&group, "motiontype", type) && !Set(&group, "attackingtype", type)))
        return false;
    attack.MotionType = EnumMotionType(type);
    attack.HitDataContainer.clear();
    const auto readHit = [&attack](const Dictionary* hit) {
        return hit && attack.HitDataContainer.emplace_back().Load(*hit);
    };
    if (!Set(&group, "hitdatacount", count)) return readHit(&group); // a single hit is in the group itself
    return ReadEntries(group, "hitdata", count, [&](const Value& value) { return readHit(GroupOf(value)); });
}

void RaceMotionData::LoadSoundFile(const std::string& soundFile)
{
    try
    {
        const TextFileLoader file(soundFile);
        int32_t count = 0;
        const Dictionary& root = *file.Root().DictionaryValue();
        Set(&root, "sounddatacount", count);
        ReadEntries(root, "sounddata", count, [this](const Value& value) { // such as `0.5 "sound/swing.wav"`
            const Value::Sequence* timeAndFile = value.ListValue();
            if (!timeAndFile || timeAndFile->size() < 2) return false;
            const float seconds = (*timeAndFile)[0].ConstantValue().value_or(0);
            const std::string* name = (*timeAndFile)[1].StringValue();
            if (!name) return false;
            SoundData& sound = SoundDataList.emplace_back();
            sound.Type = SoundData::Kind;
            sound.Frame = uint32_t(std::max(seconds * MotionEventData::FramesPerSecond, 0.0f));
            sound.SoundFileName = ArtAddress(*name);
            return true;
        });
    }
    catch (const std::exception&)
    {
        Log::Warning("SoundFile parse failed: {}", soundFile);
    }
}

// ---- motion events

bool MotionEventDataScreenWaving::Load(const Dictionary& group)
{
    return Set(&group, "duringtime", DurationTime) && Set(&group, "power", Power) &&
           Set(&group, "affectingrange", AffectingRange);
}

bool MotionEventDataEffect::Load(const Dictionary& group)
{
    Set(&group, "independentflag", IsIndependent);
    if (!Set(&group, "attachingenable", IsAttaching) || !Set(&group, "attachingbonename", AttachingBoneName) ||
        !Set(&group, "effectfilename", EffectFileName) || !Set(&group, "effectposition", EffectPosition, true))
        return false;
    Set(&group, "followingenable", IsFollowing);
    return true;
}

bool MotionEventDataEffectToTarget::Load(const Dictionary& group)
{
    if (!Set(&group, "effectfilename", EffectFileName) || !Set(&group, "effectposition", EffectPosition, true))
        return false;
    Set(&group, "followingenable", IsFollowing);
    Set(&group, "fishingeffectflag", IsFishingEffect);
    return true;
}

bool MotionEventDataFly::Load(const Dictionary& group)
{
    if (!Set(&group, "attachingenable", IsAttaching) || !Set(&group, "attachingbonename", AttachingBoneName) ||
        !Set(&group, "flyfilename", FlyFileName))
        return false;
    FlyFileName = FileManager::ReplaceIC(ArtAddress(FlyFileName), ".msf", ".asset");
    return Set(&group, "flyposition", FlyPosition, true);
}

bool MotionEventDataSound::Load(const Dictionary& group)
{
    if (!Set(&group, "soundfilename", SoundFileName)) return false;
    SoundFileName = ArtAddress(SoundFileName);
    return true;
}

bool MotionEventDataUnk11::Load(const Dictionary& group) { return Set(&group, "basevelocity", AnimationSpeed); }

bool MotionEventDataAttack::Load(const Dictionary& group)
{
    if (!Set(&group, "duringtime", DurationTime)) return false;
    if (!Set(&group, "enablehitprocess", IsEnableHitProcess)) IsEnableHitProcess = true;
    CollisionData = {};
    AttackData = {};
    return CollisionData.LoadCollisionData(group) && AttackData.LoadAttackData(group);
}
}
