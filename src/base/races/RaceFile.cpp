#include "races/RaceFile.h"
#include "assets/XmlFile.h"
#include "runtime/Transform.h"
#include <algorithm>

namespace VuriZaz::RaceFile
{
namespace
{
void Add(RaceMotionData& motion, auto& events)
{
    for (auto& event : events)
    {
        event.Type = event.Kind;
        event.StartingTime = float(event.Frame) / 60;
        motion.MotionEventDataList.push_back(
            std::make_unique<std::remove_reference_t<decltype(event)>>(std::move(event)));
    }
}

void Fill(RaceMotionData& motion, Motion& file)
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
    motion.HasSplashEvent = !file.Splashes.empty();
    motion.SoundDataList = std::move(file.Sounds);
    for (SoundData& sound : motion.SoundDataList)
        sound.Type = SoundData::Kind;
    Add(motion, file.Effects);
    Add(motion, file.Shakes);
    Add(motion, file.Splashes);
    Add(motion, file.Flies);
    Add(motion, file.Shows);
    Add(motion, file.Hides);
    Add(motion, file.Warps);
    Add(motion, file.TargetEffects);
    std::ranges::sort(motion.MotionEventDataList, {},
                      [](const auto& event) { return std::pair(event->Frame, event->Type); });
}

void Fill(RaceData& race, Mode& file)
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
        Fill(mode.RegisterMotion(motion.Name, motion.Percentage), motion);
    }
}

template<class T> void Fill(std::map<uint32_t, T>& looks, std::vector<Look>& file, std::string_view what)
{
    for (Look& look : file)
        if (!looks.try_emplace(look.Id, std::move(look.ModelFileName), std::move(look.Skins)).second)
            throw std::invalid_argument(fmt::format("{} {} is there twice", what, look.Id));
}
}

std::unique_ptr<RaceData> Make(Race&& file)
{
    auto race = std::make_unique<RaceData>();
    race->BaseModelFileName = std::move(file.BaseModelFileName);
    for (Bone& bone : file.Bones)
        race->RegisterAttachingBoneName(bone.Part, std::move(bone.Name));
    Fill(race->Shapes, file.Shapes, "shape");
    Fill(race->Hairs, file.Hairs, "hair");
    for (Collision& collision : file.Collisions)
        race->AttachingData.push_back({ATTACHING_DATA_TYPE_COLLISION_DATA,
                                       !collision.Bone.empty(),
                                       std::move(collision.Bone),
                                       std::move(collision),
                                       {}});
    for (Effect& effect : file.Effects)
        race->AttachingData.push_back({ATTACHING_DATA_TYPE_EFFECT,
                                       !effect.Bone.empty(),
                                       std::move(effect.Bone),
                                       {},
                                       {std::move(effect.FileName), effect.Position, FromAngles(effect.Rotation)}});
    race->SmokeBoneName = std::move(file.Smoke.Bone);
    race->Smokes = std::move(file.Smoke.FileNames);
    race->SmokePosition = file.Smoke.Position;
    race->SmokeRotation = file.Smoke.Rotation;
    for (Mode& mode : file.Modes)
        Fill(*race, mode);
    return race;
}
}

std::unique_ptr<VuriZaz::RaceData> Platform::AssetReader<VuriZaz::RaceData>::Read(AssetFile file)
{
    const XmlFile xml(std::move(file));
    VuriZaz::RaceFile::Race race;
    xml.Fill(MembersOf<VuriZaz::RaceFile::Race>(), &race);
    return VuriZaz::RaceFile::Make(std::move(race));
}
