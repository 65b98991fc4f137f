#pragma once
#include "races/MotionEvents.h"
#include "races/Motions.h"
#include <memory>
#include <optional>

namespace VuriZaz
{
// When the player can continue a combo, in seconds since the start of the motion.
struct ComboInputData
{
    float InputStartTime = 0; // an attack command between this time and InputEndTime continues the combo
    float NextComboTime = 0;  // when the next attack then starts
    float InputEndTime = 0;
    static void Fields(auto& self, auto&& field)
    {
        field("InputStartTime", self.InputStartTime);
        field("NextComboTime", self.NextComboTime);
        field("InputEndTime", self.InputEndTime);
    }
};

using SoundData = MotionEventDataSound; // sounds have the data of sound events

// A variant of a motion. It never changes after its race was loaded.
struct RaceMotionData
{
    EnumAnimationType Type = TYPE_NONE;
    EnumAnimationName Name = NAME_NONE;
    bool IsLock = false; // the character can't walk until it ends

    int32_t LoopCount = 0;      // how often the loop is played; -1 = until another motion starts
    std::string MotionFileName; // address of the animation clip
    float MotionDuration = 0;   // seconds

    bool IsAccumulationMotion = false;
    glm::vec3 AccumulationPosition{0}; // metres that it moves the character in total; forward is -z

    bool IsComboMotion = false; // another attack can follow
    VuriZaz::ComboInputData ComboInputData;

    bool IsLoopMotion = false;
    float LoopStartTime = 0, LoopEndTime = 0; // seconds

    bool IsAttackingMotion = false;
    VuriZaz::MotionAttackData MotionAttackData;

    bool IsCancelEnableSkill = false; // an attack or another skill can interrupt this skill
    bool HasSplashEvent = false;      // among its events is a MotionEventDataAttack
    std::vector<std::unique_ptr<MotionEventData>> MotionEventDataList; // by frame
    std::vector<SoundData> SoundDataList;

    EnumAnimationType GetType() const { return Type; }
    int32_t GetLoopCount() const { return LoopCount; }
    bool IsComboInputTimeData() const { return IsComboMotion; }

    void SetName(EnumAnimationName name); // also sets the type
    void SetType(EnumAnimationType type);

    bool LoadMotionAttackData(const TextScript::Dictionary& group, VuriZaz::MotionAttackData& attack) const;
    void LoadSoundFile(const std::string& soundFile);
};

// Returns the type of a motion by its name; nothing for names that don't determine one.
std::optional<EnumAnimationType> TypeOfMotion(EnumAnimationName name);
}
