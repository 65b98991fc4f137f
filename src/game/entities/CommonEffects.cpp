#include "entities/CommonEffects.h"
#include "effects/EffectManager.h"
#include "session/GameRequests.h"
#include <map>

namespace GameMain
{
namespace
{
// If an effect is listed twice, the last one is shown.
constexpr CommonEffect Effects[] = {
    {EFFECT_DUST, "", "effect/etc/dust/dust.mse"},
    {EFFECT_HORSE_DUST, "", "effect/etc/dust/running_dust.mse"},
    {EFFECT_HIT, "", "effect/hit/blow_1/blow_1_low.mse"},
    {EFFECT_HPUP_RED, "", "effect/etc/recuperation/drugup_red.mse"},
    {EFFECT_SPUP_BLUE, "", "effect/etc/recuperation/drugup_blue.mse"},
    {EFFECT_SPEEDUP_GREEN, "", "effect/etc/recuperation/drugup_green.mse"},
    {EFFECT_DXUP_PURPLE, "", "effect/etc/recuperation/drugup_purple.mse"},
    {EFFECT_AUTO_HPUP, "", "effect/etc/recuperation/autodrugup_red.mse"},
    {EFFECT_AUTO_SPUP, "", "effect/etc/recuperation/autodrugup_blue.mse"},
    {EFFECT_RAMADAN_RING_EQUIP, "", "effect/etc/buff/buff_item1.mse"},
    {EFFECT_HALLOWEEN_CANDY_EQUIP, "", "effect/etc/buff/buff_item2.mse"},
    {EFFECT_HAPPINESS_RING_EQUIP, "", "effect/etc/buff/buff_item3.mse"},
    {EFFECT_LOVE_PENDANT_EQUIP, "", "effect/etc/buff/buff_item4.mse"},
    {EFFECT_ACCE_SUCCEDED, "", "effect/etc/buff/buff_item6.mse"},
    {EFFECT_ACCE_EQUIP, "", "effect/etc/buff/buff_item7.mse"},
    {EFFECT_PENETRATE, "Bip01", "effect/hit/gwantong.mse"},
    {EFFECT_PVP, "Bip01", "GamePlay/Effect/Etc/PVP/pvp.xml"},
    {EFFECT_FIRECRACKER, "", "effect/etc/firecracker/newyear_firecracker.mse"},
    {EFFECT_SPIN_TOP, "", "effect/etc/firecracker/paing_i.mse"},
    {EFFECT_SELECT, "", "effect/etc/click/click_select.mse"},
    {EFFECT_TARGET, "", "effect/etc/click/click_glow_select.mse"},
    {EFFECT_SELECT_MOB, "", "effect/etc/click/mob_click_select.mse"},
    {EFFECT_TARGET_MOB, "", "effect/etc/click/mob_click_glow_select.mse"},
    {EFFECT_SELECT_NPC, "", "effect/etc/click/npc_click_select.mse"},
    {EFFECT_TARGET_NPC, "", "effect/etc/click/npc_click_glow_select.mse"},
    {EFFECT_SELECT_PC, "", "effect/etc/click/pc_click_select.mse"},
    {EFFECT_TARGET_PC, "", "effect/etc/click/pc_click_glow_select.mse"},
    {EFFECT_SELECT_PVP, "", "effect/etc/click/pvp_click_select.mse"},
    {EFFECT_TARGET_PVP, "", "effect/etc/click/pvp_click_glow_select.mse"},
    {EFFECT_STUN, "Bip01 Head", "effect/etc/stun/stun.mse"},
    {EFFECT_CRITICAL, "Bip01 R Hand", "effect/hit/critical.mse"},
    {EFFECT_DAMAGE_TARGET, "", "effect/affect/damagevalue/target.mse"},
    {EFFECT_DAMAGE_NOT_TARGET, "", "effect/affect/damagevalue/nontarget.mse"},
    {EFFECT_DAMAGE_SELFDAMAGE, "", "effect/affect/damagevalue/damage.mse"},
    {EFFECT_DAMAGE_SELFDAMAGE2, "", "effect/affect/damagevalue/damage_1.mse"},
    {EFFECT_DAMAGE_POISON, "", "effect/affect/damagevalue/poison.mse"},
    {EFFECT_DAMAGE_MISS, "", "effect/affect/damagevalue/miss.mse"},
    {EFFECT_DAMAGE_TARGETMISS, "", "effect/affect/damagevalue/target_miss.mse"},
    {EFFECT_PERCENT_DAMAGE1, "", "effect/hit/percent_damage1.mse"},
    {EFFECT_PERCENT_DAMAGE2, "", "effect/hit/percent_damage2.mse"},
    {EFFECT_PERCENT_DAMAGE3, "", "effect/hit/percent_damage3.mse"},
    {EFFECT_SELECT_CHARACTER, "", "effect/etc/select_character/select_character.mse"},
    {EFFECT_SPAWN_APPEAR, "Bip01", "effect/etc/appear_die/monster_appear.mse"},
    {EFFECT_SPAWN_DISAPPEAR, "Bip01", "effect/etc/appear_die/monster_die.mse"},
    {EFFECT_FLAME_ATTACK, "equip_right_hand", "effect/hit/blow_flame/flame_3_weapon.mse"},
    {EFFECT_FLAME_HIT, "", "effect/hit/blow_flame/flame_3_blow.mse"},
    {EFFECT_FLAME_ATTACH, "", "effect/hit/blow_flame/flame_3_body.mse"},
    {EFFECT_ELECTRIC_ATTACK, "equip_right", "effect/hit/blow_electric/light_1_weapon.mse"}, // the bone for tools
    {EFFECT_ELECTRIC_HIT, "", "effect/hit/blow_electric/light_1_blow.mse"},
    {EFFECT_ELECTRIC_ATTACH, "", "effect/hit/blow_electric/light_1_body.mse"},
    {EFFECT_LEVELUP, "", "effect/etc/levelup_1/level_up.mse"},
    {EFFECT_SKILLUP, "", "effect/etc/skillup/skillup_1.mse"},
    {EffectOf(EMPIRE_A), "Bip01", "effect/etc/empire/empire_a.mse"},
    {EffectOf(EMPIRE_B), "Bip01", "effect/etc/empire/empire_b.mse"},
    {EffectOf(EMPIRE_C), "Bip01", "effect/etc/empire/empire_c.mse"},
    {ENCHANTED_SHORT_BLADE, "equip_right_hand", "pc/warrior/effect/geom_sword_loop.mse"},
    {ENCHANTED_LONG_BLADE, "equip_right_hand", "pc/warrior/effect/geom_spear_loop.mse"},
    {EffectOf(AFFECT_DALVENN), "Bip01", "effect/gm.mse"},
    {EffectOf(AFFECT_POISON), "Bip01", "effect/hit/blow_poison/poison_loop.mse"},
    {EffectOf(AFFECT_SLOW), "", "effect/affect/slow.mse"},
    {EffectOf(AFFECT_STUN), "Bip01 Head", "effect/etc/stun/stun_loop.mse"},
    {EffectOf(AFFECT_DUNGEON_READY), "", "effect/etc/ready/ready.mse"},
    {EffectOf(AFFECT_PROTECT), "", "effect_new/protect_effect/VFX_DefensiveMode.xml"},
    {EffectOf(AFFECT_CHEONGEUN), "", "pc/warrior/effect/gyeokgongjang_loop.mse"},
    {EffectOf(AFFECT_GYEONGGONG), "", "pc/assassin/effect/gyeonggong_loop.mse"},
    {EffectOf(AFFECT_GWIGEOM), "Bip01 R Finger2", "pc/sura/effect/gwigeom_loop.mse"},
    {EffectOf(AFFECT_GONGPO), "", "pc/sura/effect/fear_loop.mse"},
    {EffectOf(AFFECT_JUMAGAP), "", "pc/sura/effect/jumagap_loop.mse"},
    {EffectOf(AFFECT_HOSIN), "", "pc/shaman/effect/3hosin_loop.mse"},
    {EffectOf(AFFECT_BOHO), "", "pc/shaman/effect/boho_loop.mse"},
    {EffectOf(AFFECT_KWAESOK), "", "pc/shaman/effect/10kwaesok_loop.mse"},
    {EffectOf(AFFECT_HEUKSIN), "", "pc/sura/effect/heuksin_loop.mse"},
    {EffectOf(AFFECT_MUYEONG), "", "pc/sura/effect/muyeong_loop.mse"},
    {EffectOf(AFFECT_FIRE), "Bip01", "effect/hit/blow_flame/flame_loop.mse"},
    {EffectOf(AFFECT_GICHEON), "Bip01 R Hand", "pc/shaman/effect/6gicheon_hand.mse"},
    {EffectOf(AFFECT_JEUNGRYEOK), "Bip01 L Hand", "pc/shaman/effect/jeungryeok_hand.mse"},
    {EffectOf(AFFECT_PABEOP), "Bip01 Head", "pc/sura/effect/pabeop_loop.mse"},
    {EffectOf(AFFECT_FALLEN_CHEONGEUN), "", "pc/warrior/effect/gyeokgongjang_loop.mse"},
    {EffectOf(AFFECT_WAR_FLAG1), "", "effect/etc/guild_war_flag/flag_red.mse"},
    {EffectOf(AFFECT_WAR_FLAG2), "", "effect/etc/guild_war_flag/flag_blue.mse"},
    {EffectOf(AFFECT_WAR_FLAG3), "", "effect/etc/guild_war_flag/flag_yellow.mse"},
    {EffectOf(AFFECT_BLEEDING), "Bip01", "effect/hit/blow_poison/bleeding_loop.mse"},
    {EffectOf(AFFECT_RED_POSSESSION), "Bip01", "effect/hit/blow_flame/flame_loop_w.mse"},
    {EffectOf(AFFECT_BLUE_POSSESSION), "", "pc3/common/effect/gyeokgongjang_loop_w.mse"},
    {GLOW_BLADE, "PART_WEAPON", "pc/common/effect/sword/sword_7.mse"},
    {GLOW_BLADE + 1, "PART_WEAPON", "pc/common/effect/sword/sword_8.mse"},
    {GLOW_BLADE + 2, "PART_WEAPON", "pc/common/effect/sword/sword_9.mse"},
    {GLOW_BOW, "PART_WEAPON_LEFT", "pc/common/effect/sword/sword_7_b.mse"},
    {GLOW_BOW + 1, "PART_WEAPON_LEFT", "pc/common/effect/sword/sword_8_b.mse"},
    {GLOW_BOW + 2, "PART_WEAPON_LEFT", "pc/common/effect/sword/sword_9_b.mse"},
    {GLOW_FAN, "PART_WEAPON", "pc/common/effect/sword/sword_7_f.mse"},
    {GLOW_FAN + 1, "PART_WEAPON", "pc/common/effect/sword/sword_8_f.mse"},
    {GLOW_FAN + 2, "PART_WEAPON", "pc/common/effect/sword/sword_9_f.mse"},
    {GLOW_SMALL_RIGHT, "PART_WEAPON", "pc/common/effect/sword/sword_7_s.mse"},
    {GLOW_SMALL_RIGHT + 1, "PART_WEAPON", "pc/common/effect/sword/sword_8_s.mse"},
    {GLOW_SMALL_RIGHT + 2, "PART_WEAPON", "pc/common/effect/sword/sword_9_s.mse"},
    {GLOW_SMALL_LEFT, "PART_WEAPON_LEFT", "pc/common/effect/sword/sword_7_s.mse"},
    {GLOW_SMALL_LEFT + 1, "PART_WEAPON_LEFT", "pc/common/effect/sword/sword_8_s.mse"},
    {GLOW_SMALL_LEFT + 2, "PART_WEAPON_LEFT", "pc/common/effect/sword/sword_9_s.mse"},
    {GLOW_ARMOUR, "Bip01", "pc/common/effect/armor/armor_7.mse"},
    {GLOW_ARMOUR + 1, "Bip01", "pc/common/effect/armor/armor_8.mse"},
    {GLOW_ARMOUR + 2, "Bip01", "pc/common/effect/armor/armor_9.mse"},
    {GLOW_FINE_ARMOUR_1, "Bip01", "pc/common/effect/armor/armor-4-2-1.mse"},
    {GLOW_FINE_ARMOUR_2, "Bip01", "pc/common/effect/armor/armor-4-2-2.mse"},
    {GLOW_PRECIOUS_ARMOUR, "Bip01", "pc/common/effect/armor/acc_01.mse"}, // never shown: the next one replaces it
    {GLOW_PRECIOUS_ARMOUR, "Bip01", "pc/common/effect/armor/armor-5-1.mse"},
    {EFFECT_LOOT_GREEN, "", "effect/etc/loot/loot_green.mse"},
    {EFFECT_LOOT_RED, "", "effect/etc/loot/loot_red.mse"},
    {EFFECT_LOOT_PURPLE, "", "effect/etc/loot/loot_purple.mse"},
    {EFFECT_LOOT_ORANGE, "", "effect/etc/loot/loot_orange.mse"},
    {EffectOf(EMOTICON_SWEAT), "", "effect/etc/emoticon/sweat.mse"},
    {EffectOf(EMOTICON_MONEY), "", "effect/etc/emoticon/money.mse"},
    {EffectOf(EMOTICON_HAPPY), "", "effect/etc/emoticon/happy.mse"},
    {EffectOf(EMOTICON_LOVE_S), "", "effect/etc/emoticon/love_s.mse"},
    {EffectOf(EMOTICON_LOVE_L), "", "effect/etc/emoticon/love_l.mse"},
    {EffectOf(EMOTICON_ANGRY), "", "effect/etc/emoticon/angry.mse"},
    {EffectOf(EMOTICON_AHA), "", "effect/etc/emoticon/aha.mse"},
    {EffectOf(EMOTICON_GLOOM), "", "effect/etc/emoticon/gloom.mse"},
    {EffectOf(EMOTICON_SORRY), "", "effect/etc/emoticon/sorry.mse"},
    {EffectOf(EMOTICON_MIX), "", "effect/etc/emoticon/!_mix_back.mse"},
    {EffectOf(EMOTICON_QUESTION), "", "effect/etc/emoticon/question.mse"},
    {EffectOf(EMOTICON_FISH), "", "effect/etc/emoticon/fish.mse"},
};

constexpr CommonFly Flies[] = {
    {FLY_EXP, INDEX_FLY_TYPE_NORMAL, "effect/etc/gathering/ga_piece_yellow_small2.asset"},
    {FLY_HP_MEDIUM, INDEX_FLY_TYPE_NORMAL, "effect/etc/gathering/ga_piece_red_small.asset"},
    {FLY_HP_BIG, INDEX_FLY_TYPE_NORMAL, "effect/etc/gathering/ga_piece_red_big.asset"},
    {FLY_SP_SMALL, INDEX_FLY_TYPE_NORMAL, "effect/etc/gathering/ga_piece_blue_warrior_small.asset"},
    {FLY_SP_MEDIUM, INDEX_FLY_TYPE_NORMAL, "effect/etc/gathering/ga_piece_blue_small.asset"},
    {FLY_SP_BIG, INDEX_FLY_TYPE_NORMAL, "effect/etc/gathering/ga_piece_blue_big.asset"},
    {FLY_FIREWORK1, INDEX_FLY_TYPE_FIRE_CRACKER, "effect/etc/firecracker/firecracker_1.asset"},
    {FLY_FIREWORK2, INDEX_FLY_TYPE_FIRE_CRACKER, "effect/etc/firecracker/firecracker_2.asset"},
    {FLY_FIREWORK3, INDEX_FLY_TYPE_FIRE_CRACKER, "effect/etc/firecracker/firecracker_3.asset"},
    {FLY_FIREWORK4, INDEX_FLY_TYPE_FIRE_CRACKER, "effect/etc/firecracker/firecracker_4.asset"},
    {FLY_FIREWORK5, INDEX_FLY_TYPE_FIRE_CRACKER, "effect/etc/firecracker/firecracker_5.asset"},
    {FLY_FIREWORK6, INDEX_FLY_TYPE_FIRE_CRACKER, "effect/etc/firecracker/firecracker_6.asset"},
    {FLY_FIREWORK_XMAS, INDEX_FLY_TYPE_FIRE_CRACKER, "effect/etc/firecracker/firecracker_xmas.asset"},
    {FLY_CHAIN_LIGHTNING, INDEX_FLY_TYPE_NORMAL, "pc/shaman/effect/pokroe.asset"},
    {FLY_HP_SMALL, INDEX_FLY_TYPE_NORMAL, "effect/etc/gathering/ga_piece_red_smallest.asset"},
    {FLY_SOUL, INDEX_FLY_TYPE_NORMAL, "effect/etc/gathering/sp_sura.asset"},
    {FLY_SKILL_MUYEONG, INDEX_FLY_TYPE_AUTO_FIRE, "pc/sura/effect/muyeong_fly.asset"},
};

// Chat texts by EnumEmoticon. The last emoticon, the fish, has no text.
constexpr const char* EmoticonTexts[] = {"(sweat)", "(money)", "(happy)", "(love_s)",      "(love_l)",  "(angry)",
                                         "(aha)",   "(gloom)", "(sorry)", "(exclamation)", "(question)"};

std::map<uint32_t, const CommonEffect*> effects;
std::map<EnumFlyIndex, const CommonFly*> flies;

template<class Map, class Key> auto FindOrNull(const Map& map, Key key)
{
    const auto found = map.find(key);
    return found == map.end() ? nullptr : found->second;
}
}

Routine CommonEffects::Register()
{
    effects = {};
    flies = {};
    for (const CommonEffect& common : Effects)
    {
        effects[common.effect] = &common;
        const uint32_t emoticon = common.effect - EFFECT_EMOTICON; // out of range for other effects
        if (emoticon < std::size(EmoticonTexts)) GameRequests::Instance().RegisterEmoticon(EmoticonTexts[emoticon]);
        if (EffectManager::Instantiated()) co_await EffectManager::Instance().RegisterEffectAsync(common.file, true);
        co_await NextFrame{};
    }
    for (const CommonFly& fly : Flies)
    {
        flies[fly.index] = &fly;
        if (FlyManager::Instantiated())
            co_await FlyManager::Instance().RegisterIndexedFlyDataAsync(fly.index, fly.type, fly.file);
        co_await NextFrame{};
    }
}

void CommonEffects::SetTemporary(std::string file)
{
    static std::string fileName; // outlives the pointer to it
    static CommonEffect temporary{EFFECT_TEMP, "", ""};
    fileName = std::move(file);
    temporary.file = fileName.c_str();
    effects[EFFECT_TEMP] = &temporary;
}

std::span<const CommonEffect> CommonEffects::All() { return Effects; }
std::span<const CommonFly> CommonEffects::AllFlies() { return Flies; }
const CommonEffect* CommonEffects::Find(uint32_t effect) { return FindOrNull(effects, effect); }
const CommonFly* CommonEffects::Find(EnumFlyIndex index) { return FindOrNull(flies, index); }
}
