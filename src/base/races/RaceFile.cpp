#include "races/RaceFile.h"
#include "assets/XmlFile.h"
#include "runtime/Transform.h"
#include <algorithm>

namespace VuriZaz::RaceFile
{
namespace
{
template<class Event> void AddEvents(RaceMotionData& motion, std::vector<Event>& events)
{
    for (Event& event : events)
    {
        event.Type = Event::Kind;
        event.StartingTime = float(event.Frame) / MotionEventData::FramesPerSecond;
        motion.MotionEventDataList.push_back(std::make_unique<Event>(std::move(event)));
    }
}

void FillMotion(RaceMotionData& motion, Motion& file)
{
    motion.MotionFileName = std::move(file.MotionFileName);
    motion.MotionDuration = file.MotionDuration;
    motion.AccumulationPosition = file.AccumulationPosition;
    motion.IsAccumulationMotion = file.AccumulationPosition != glm::vec3(0);
    motion.ComboInputData = file.ComboInput;
    motion.IsComboMotion = file.ComboInput.InputEndTime > 0;
    motion.LoopCount = file.LoopCount;
    motion.LoopStartTime = file.LoopStartTime;
    motion.LoopEndTime = file.LoopEndTime;
    motion.IsLoopMotion = file.LoopEndTime > file.LoopStartTime;
    motion.IsCancelEnableSkill = file.IsCancelEnableSkill;
    motion.MotionAttackData = std::move(file.Attack);
    for (HitData& hit : motion.MotionAttackData.HitDataContainer)
        std::ranges::sort(hit.HitCapsules, {}, &HitDataCapsule::Time);
    motion.IsAttackingMotion = !motion.MotionAttackData.HitDataContainer.empty();
}

void FillEvents(RaceMotionData& motion, Motion& file)
{
    motion.HasSplashEvent = !file.Splashes.empty();
    motion.SoundDataList = std::move(file.Sounds);
    for (SoundData& sound : motion.SoundDataList)
        sound.Type = SoundData::Kind;
    AddEvents(motion, file.Effects);
    AddEvents(motion, file.Shakes);
    AddEvents(motion, file.Splashes);
    AddEvents(motion, file.Flies);
    AddEvents(motion, file.Shows);
    AddEvents(motion, file.Hides);
    AddEvents(motion, file.Warps);
    AddEvents(motion, file.TargetEffects);
    std::ranges::sort(motion.MotionEventDataList, {},
                      [](const auto& event) { return std::pair(event->Frame, event->Type); });
}

void AddMode(RaceData& race, Mode& file)
{
    MotionModeData& mode = race.RegisterMotionMode(file.Mode);
    if (file.NormalAttack) race.RegisterNormalAttack(file.Mode, file.NormalAttack);
    for (Combo& combo : file.Combos)
        race.RegisterComboAttack(file.Mode, combo.Type, std::move(combo.Steps));
    for (Motion& motion : file.Motions)
    {
        if (motion.Skill > 0 && motion.Skill < NAME_SKILL_END - NAME_SKILL)
            motion.Name = EnumAnimationName(NAME_SKILL + motion.Skill);
        if (!motion.Name) throw std::invalid_argument(fmt::format("a motion of {} has no name", EnumName(file.Mode)));
        RaceMotionData& variant = mode.RegisterMotion(motion.Name, motion.Percentage);
        FillMotion(variant, motion);
        FillEvents(variant, motion);
    }
}

// `T` is Shape or Hair.
template<class T> void AddLooks(std::map<uint32_t, T>& looks, std::vector<Look>& file, std::string_view kind)
{
    for (Look& look : file)
    {
        const bool isNew = looks.try_emplace(look.Id, std::move(look.ModelFileName), std::move(look.Skins)).second;
        if (!isNew) throw std::invalid_argument(fmt::format("{} {} is there twice", kind, look.Id));
    }
}

AttachingData MakeAttachment(EnumAttachingDataType type, std::string bone)
{
    const bool isAttaching = !bone.empty();
    return {.Type = type, .IsAttaching = isAttaching, .AttachingBoneName = std::move(bone)};
}
}

std::unique_ptr<RaceData> MakeRaceData(Race&& file)
{
    auto race = std::make_unique<RaceData>();
    race->BaseModelFileName = std::move(file.BaseModelFileName);
    for (Bone& bone : file.Bones)
        race->RegisterAttachingBoneName(bone.Part, std::move(bone.Name));
    AddLooks(race->Shapes, file.Shapes, "shape");
    AddLooks(race->Hairs, file.Hairs, "hair");
    for (Collision& collision : file.Collisions)
    {
        AttachingData area = MakeAttachment(ATTACHING_DATA_TYPE_COLLISION_DATA, std::move(collision.Bone));
        area.CollisionData = std::move(collision);
        race->AttachingData.push_back(std::move(area));
    }
    for (Effect& effect : file.Effects)
    {
        AttachingData attached = MakeAttachment(ATTACHING_DATA_TYPE_EFFECT, std::move(effect.Bone));
        attached.EffectData = {std::move(effect.FileName), effect.Position, FromAngles(effect.Rotation)};
        race->AttachingData.push_back(std::move(attached));
    }
    race->SmokeBoneName = std::move(file.Smoke.Bone);
    race->Smokes = std::move(file.Smoke.FileNames);
    race->SmokePosition = file.Smoke.Position;
    race->SmokeRotation = file.Smoke.Rotation;
    for (Mode& mode : file.Modes)
        AddMode(*race, mode);
    return race;
}
}

std::unique_ptr<VuriZaz::RaceData> Platform::AssetReader<VuriZaz::RaceData>::Read(AssetFile file)
{
    const XmlFile xml(std::move(file));
    VuriZaz::RaceFile::Race race;
    xml.Fill(MembersOf<VuriZaz::RaceFile::Race>(), &race);
    return VuriZaz::RaceFile::MakeRaceData(std::move(race));
}
