#pragma once
#include "races/RaceData.h"

// The format of a race's file:
//
//     <race BaseModelFileName="people/warrior_m/clothes.glb">
//         <Bone Part="PART_WEAPON" Name="equip_right_hand"/>
//         <Shape Id="2" ModelFileName="people/warrior_m/recruit.glb">
//             <Skin SrcFileName="..." DstFileName="..."/>
//         </Shape>
//         <Hair Id="0" ModelFileName="people/warrior_m/hair-0.glb"/>
//         <Collision Bone="Bip01 Spine1" CollisionType="COLLISION_TYPE_DEFENDING">
//             <Sphere Position="0,0.1,0" Radius="0.3"/>
//         </Collision>
//         <Mode Mode="MODE_ONEHAND_SWORD" NormalAttack="NAME_NORMAL_ATTACK">
//             <Combo Type="0"><Step>NAME_COMBO_ATTACK_1</Step><Step>NAME_COMBO_ATTACK_2</Step></Combo>
//             <Motion Name="NAME_COMBO_ATTACK_1" MotionFileName="..." MotionDuration="0.8">
//                 <ComboInput InputStartTime="0.3" NextComboTime="0.5" InputEndTime="0.8"/>
//                 <Attack MotionType="MOTION_TYPE_COMBO" HittingType="HIT_TYPE_GOOD"><Hit .../></Attack>
//                 <Sound Frame="12" SoundFileName="sound/swing.ogg"/>
//             </Motion>
//         </Mode>
//     </race>
//
// The records below are the elements of the file, and their Fields() list the attributes and inner elements. Names,
// units and meanings are those of RaceData, which is made from them. The contents of a motion decide its use:
// ComboInput makes it part of a combo, hits make it an attack, and AccumulationPosition lets it move the character.
namespace VuriZaz::RaceFile
{
struct Bone
{
    EnumPart Part = PART_MAIN;
    std::string Name;
    static void Fields(auto& self, auto&& field)
    {
        field("Part", self.Part);
        field("Name", self.Name);
    }
};

struct Look // a Shape or Hair
{
    uint32_t Id = 0;
    std::string ModelFileName;
    std::vector<VuriZaz::Skin> Skins;
    static void Fields(auto& self, auto&& field)
    {
        field("Id", self.Id);
        field("ModelFileName", self.ModelFileName);
        field("Skin", self.Skins);
    }
};

struct Collision : CollisionData
{
    std::string Bone; // if empty, positions are relative to the actor
    static void Fields(auto& self, auto&& field)
    {
        CollisionData::Fields(self, field);
        field("Bone", self.Bone);
    }
};

struct Effect
{
    std::string FileName, Bone;
    glm::vec3 Position{0}, Rotation{0}; // metres and degrees
    static void Fields(auto& self, auto&& field)
    {
        field("FileName", self.FileName);
        field("Bone", self.Bone);
        field("Position", self.Position);
        field("Rotation", self.Rotation);
    }
};

// Smoke of fallen stars. The less health they have, the more they smoke.
struct Smoke
{
    std::string Bone;
    std::vector<std::string> FileNames; // from full health to little
    glm::vec3 Position{0}, Rotation{0}; // metres and degrees
    static void Fields(auto& self, auto&& field)
    {
        field("Bone", self.Bone);
        field("FileName", self.FileNames);
        field("Position", self.Position);
        field("Rotation", self.Rotation);
    }
};

// A series of attacks.
struct Combo
{
    uint32_t Type = 0; // level of the character's skill Combo, 0 = none
    std::vector<EnumAnimationName> Steps;
    static void Fields(auto& self, auto&& field)
    {
        field("Type", self.Type);
        field("Step", self.Steps);
    }
};

struct Motion
{
    EnumAnimationName Name = NAME_NONE;
    int32_t Skill = 0; // instead of a name, for skills with this `MotionIndex`: the name is NAME_SKILL + Skill
    uint8_t Percentage = 100;
    std::string MotionFileName;
    float MotionDuration = 0, LoopStartTime = 0, LoopEndTime = 0;
    int32_t LoopCount = 0;
    glm::vec3 AccumulationPosition{0};
    bool IsCancelEnableSkill = false;
    VuriZaz::ComboInputData ComboInput;
    VuriZaz::MotionAttackData Attack;

    std::vector<MotionEventDataEffect> Effects;
    std::vector<MotionEventDataScreenWaving> Shakes;
    std::vector<MotionEventDataAttack> Splashes;
    std::vector<MotionEventDataSound> Sounds;
    std::vector<MotionEventDataFly> Flies;
    std::vector<MotionEventDataCharacterShow> Shows;
    std::vector<MotionEventDataCharacterHide> Hides;
    std::vector<MotionEventDataWarp> Warps;
    std::vector<MotionEventDataEffectToTarget> TargetEffects;

    static void Fields(auto& self, auto&& field)
    {
        field("Name", self.Name);
        field("Skill", self.Skill);
        field("Percentage", self.Percentage);
        field("MotionFileName", self.MotionFileName);
        field("MotionDuration", self.MotionDuration);
        field("AccumulationPosition", self.AccumulationPosition);
        field("LoopStartTime", self.LoopStartTime);
        field("LoopEndTime", self.LoopEndTime);
        field("LoopCount", self.LoopCount);
        field("IsCancelEnableSkill", self.IsCancelEnableSkill);
        field("ComboInput", self.ComboInput);
        field("Attack", self.Attack);
        field("Effect", self.Effects);
        field("ScreenWaving", self.Shakes);
        field("SpecialAttacking", self.Splashes);
        field("Sound", self.Sounds);
        field("Fly", self.Flies);
        field("CharacterShow", self.Shows);
        field("CharacterHide", self.Hides);
        field("Warp", self.Warps);
        field("EffectToTarget", self.TargetEffects);
    }
};

struct Mode
{
    EnumAnimationMode Mode = MODE_RESERVED;
    EnumAnimationName NormalAttack = NAME_NONE;
    std::vector<Combo> Combos;
    std::vector<Motion> Motions;
    static void Fields(auto& self, auto&& field)
    {
        field("Mode", self.Mode);
        field("NormalAttack", self.NormalAttack);
        field("Combo", self.Combos);
        field("Motion", self.Motions);
    }
};

struct Race
{
    std::string BaseModelFileName;
    std::vector<Bone> Bones;
    std::vector<Look> Shapes, Hairs;
    std::vector<Collision> Collisions;
    std::vector<Effect> Effects;
    VuriZaz::RaceFile::Smoke Smoke;
    std::vector<VuriZaz::RaceFile::Mode> Modes;
    static void Fields(auto& self, auto&& field)
    {
        field("BaseModelFileName", self.BaseModelFileName);
        field("Bone", self.Bones);
        field("Shape", self.Shapes);
        field("Hair", self.Hairs);
        field("Collision", self.Collisions);
        field("Effect", self.Effects);
        field("Smoke", self.Smoke);
        field("Mode", self.Modes);
    }
};

std::unique_ptr<RaceData> MakeRaceData(Race&& file); // throws for duplicates and invalid entries
}
