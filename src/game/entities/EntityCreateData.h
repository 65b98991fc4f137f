#pragma once
#include "core/EntityState.h"
#include "entities/AffectFlagContainer.h"
#include <string>

namespace GameMain
{
// Effect numbers. Those of affects, emoticons, empires and equipment follow the first of their kind, see
// CommonEffects.h.
OPEN_ENUMERATION(EnumEffect, uint32_t, EFFECT_DUST, EFFECT_STUN, EFFECT_HIT, EFFECT_FLAME_ATTACK, EFFECT_FLAME_HIT,
                 EFFECT_FLAME_ATTACH, EFFECT_ELECTRIC_ATTACK, EFFECT_ELECTRIC_HIT, EFFECT_ELECTRIC_ATTACH,
                 EFFECT_SPAWN_APPEAR, EFFECT_SPAWN_DISAPPEAR, EFFECT_LEVELUP, EFFECT_SKILLUP, EFFECT_HPUP_RED,
                 EFFECT_SPUP_BLUE, EFFECT_SPEEDUP_GREEN, EFFECT_DXUP_PURPLE, EFFECT_CRITICAL, EFFECT_PENETRATE,
                 EFFECT_BLOCK, EFFECT_DODGE, EFFECT_FIRECRACKER, EFFECT_SPIN_TOP, EFFECT_SELECT_CHARACTER,
                 EFFECT_WEAPON, EFFECT_AFFECT = 27, EFFECT_AFFECT_GYEONGGONG = 44, EFFECT_AFFECT_KWAESOK = 51,
                 EFFECT_AFFECT_CHEONGEUN = 60, EFFECT_AFFECT_PROTECT = 76, EFFECT_EMOTICON = 92, EFFECT_SELECT = 221,
                 EFFECT_TARGET, EFFECT_EMPIRE, EFFECT_HORSE_DUST = 228, EFFECT_REFINED, EFFECT_REFINED_END = 252,
                 EFFECT_DAMAGE_TARGET, EFFECT_DAMAGE_NOT_TARGET, EFFECT_DAMAGE_SELFDAMAGE, EFFECT_DAMAGE_SELFDAMAGE2,
                 EFFECT_DAMAGE_POISON, EFFECT_DAMAGE_MISS, EFFECT_DAMAGE_TARGETMISS, EFFECT_SUCCESS = 261, EFFECT_FAIL,
                 EFFECT_FR_SUCCESS, EFFECT_LEVELUP_ON_14_FOR_GERMANY, EFFECT_LEVELUP_UNDER_15_FOR_GERMANY,
                 EFFECT_PERCENT_DAMAGE1, EFFECT_PERCENT_DAMAGE2, EFFECT_PERCENT_DAMAGE3, EFFECT_AUTO_HPUP,
                 EFFECT_AUTO_SPUP, EFFECT_RAMADAN_RING_EQUIP, EFFECT_HALLOWEEN_CANDY_EQUIP, EFFECT_HAPPINESS_RING_EQUIP,
                 EFFECT_LOVE_PENDANT_EQUIP, EFFECT_TEMP, EFFECT_ACCE_SUCCEDED, EFFECT_ACCE_EQUIP,
                 EFFECT_SELECT_MOB = 279, EFFECT_TARGET_MOB, EFFECT_SELECT_NPC, EFFECT_TARGET_NPC, EFFECT_SELECT_PC,
                 EFFECT_TARGET_PC, EFFECT_SELECT_PVP, EFFECT_TARGET_PVP, EFFECT_PVP = 289, EFFECT_LOOT_GREEN,
                 EFFECT_LOOT_PURPLE, EFFECT_LOOT_RED, EFFECT_LOOT_ORANGE, EFFECT_NUM = 295)

// The data to create an entity from.
struct EntityCreateData
{
    EnumActorType Type = TYPE_ENEMY;
    EnumEntityStateFlag StateFlags{};
    uint8_t EmpireID = 0; // 0 = none
    uint32_t GuildID = 0, Level = 0, VID = 0, Race = 0;
    uint32_t MovSpd = 0, AtkSpd = 0;                    // percent
    float PosX = 0, PosY = 0, PosZ = 0;                 // in the scene
    float Rot = 0;                                      // degrees
    uint32_t Armor = 0, Weapon = 0, Hair = 0, Acce = 0; // as in Outfit
    uint32_t MountVnum = 0;                             // race of the mount; 0 = none
    int16_t Alignment = 0;
    EnumPkMode PKMode = PK_MODE_PEACE;
    AffectFlagContainer AffectFlags{};
    std::string Name{};
    bool IsMain = false;        // the local player's character
    bool Soul = false;          // the detached spirit of the player
    bool IsSeenAlready = false; // replaces a visible entity, for example one without a horse: no fade-in
};
}
