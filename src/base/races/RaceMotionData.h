#pragma once
#include "races/MotionEvents.h"
#include "races/Motions.h"
#include <memory>
#include <optional>

namespace VuriZaz
{
struct ComboInputData // seconds of the motion
{
    float InputStartTime = 0, NextComboTime = 0, InputEndTime = 0; // the next blow can be asked for between them, and comes at the middle one
    static void Fields(auto& self, auto&& field)
    { field("InputStartTime", self.InputStartTime), field("NextComboTime", self.NextComboTime), field("InputEndTime", self.InputEndTime); }
};

using SoundData = MotionEventDataSound; // a sound is heard as the event that it is

// One variant of a motion. Nobody changes it once its race is loaded.
struct RaceMotionData
{
    EnumAnimationType Type = TYPE_NONE;
    EnumAnimationName Name = NAME_NONE;
    bool IsLock = false; // nothing but its end lets the character walk again

    int32_t LoopCount = 0;      // how often its section is seen, -1: until something else starts
    std::string MotionFileName; // its clip
    float MotionDuration = 0;   // seconds

    bool IsAccumulationMotion = false;
    glm::vec3 AccumulationPosition{0}; // metres that it carries the character in all; ahead is -z

    bool IsComboMotion = false; // another blow can follow
    VuriZaz::ComboInputData ComboInputData;

    bool IsLoopMotion = false;
    float LoopStartTime = 0, LoopEndTime = 0; // seconds

    bool IsAttackingMotion = false;
    VuriZaz::MotionAttackData MotionAttackData;

    bool IsCancelEnableSkill = false, HasSplashEvent = false;
    std::vector<std::unique_ptr<MotionEventData>> MotionEventDataList;
    std::vector<SoundData> SoundDataList;

    EnumAnimationType GetType() const { return Type; }
    int32_t GetLoopCount() const { return LoopCount; }
    bool IsComboInputTimeData() const { return IsComboMotion; }

    void SetName(EnumAnimationName name); // which tells the type, too
    void SetType(EnumAnimationType type);

    bool LoadMotionAttackData(const TextScript::Dictionary& group, VuriZaz::MotionAttackData& attack) const;
    void LoadSoundFile(const std::string& soundFile);
};

// None for names that don't tell.
std::optional<EnumAnimationType> TypeOfMotion(EnumAnimationName name);
}
