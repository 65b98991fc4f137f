#include "entities/CommonEffects.h"
#include "effects/EffectManager.h"
#include "session/GameRequests.h"
#include <map>

namespace GameMain
{
namespace
{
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
    {EFFECT_ELECTRIC_ATTACK, "equip_right", "effect/hit/blow_electric/light_1_weapon.mse"},
    {EFFECT_ELECTRIC_HIT, "", "effect/hit/blow_electric/light_1_blow.mse"},
    {EFFECT_ELECTRIC_ATTACH, "", "effect/hit/blow_electric/light_1_body.mse"},
    {EFFECT_LEVELUP, "", "effect/etc/levelup_1/level_up.mse"},
    {EFFECT_SKILLUP, "", "effect/etc/skillup/skillup_1.mse"},
    {EFFECT_EMPIRE + 1, "Bip01", "effect/etc/empire/empire_a.mse"},
    {EFFECT_EMPIRE + 2, "Bip01", "effect/etc/empire/empire_b.mse"},
    {EFFECT_EMPIRE + 3, "Bip01", "effect/etc/empire/empire_c.mse"},
    {EFFECT_WEAPON + 1, "equip_right_hand", "pc/warrior/effect/geom_sword_loop.mse"},
    {EFFECT_WEAPON + 2, "equip_right_hand", "pc/warrior/effect/geom_spear_loop.mse"},
    {EFFECT_AFFECT, "Bip01", "effect/gm.mse"},
    {EFFECT_AFFECT + 3, "Bip01", "effect/hit/blow_poison/poison_loop.mse"},
    {EFFECT_AFFECT + 4, "", "effect/affect/slow.mse"},
    {EFFECT_AFFECT + 5, "Bip01 Head", "effect/etc/stun/stun_loop.mse"},
    {EFFECT_AFFECT + 6, "", "effect/etc/ready/ready.mse"},
    {EFFECT_AFFECT_PROTECT, "", "effect_new/protect_effect/VFX_DefensiveMode.xml"},
    {EFFECT_AFFECT + 16, "", "pc/warrior/effect/gyeokgongjang_loop.mse"},
    {EFFECT_AFFECT_GYEONGGONG, "", "pc/assassin/effect/gyeonggong_loop.mse"},
    {EFFECT_AFFECT + 19, "Bip01 R Finger2", "pc/sura/effect/gwigeom_loop.mse"},
    {EFFECT_AFFECT + 20, "", "pc/sura/effect/fear_loop.mse"},
    {EFFECT_AFFECT + 21, "", "pc/sura/effect/jumagap_loop.mse"},
    {EFFECT_AFFECT + 22, "", "pc/shaman/effect/3hosin_loop.mse"},
    {EFFECT_AFFECT + 23, "", "pc/shaman/effect/boho_loop.mse"},
    {EFFECT_AFFECT_KWAESOK, "", "pc/shaman/effect/10kwaesok_loop.mse"},
    {EFFECT_AFFECT + 25, "", "pc/sura/effect/heuksin_loop.mse"},
    {EFFECT_AFFECT + 26, "", "pc/sura/effect/muyeong_loop.mse"},
    {EFFECT_AFFECT + 28, "Bip01", "effect/hit/blow_flame/flame_loop.mse"},
    {EFFECT_AFFECT + 29, "Bip01 R Hand", "pc/shaman/effect/6gicheon_hand.mse"},
    {EFFECT_AFFECT + 30, "Bip01 L Hand", "pc/shaman/effect/jeungryeok_hand.mse"},
    {EFFECT_AFFECT + 32, "Bip01 Head", "pc/sura/effect/pabeop_loop.mse"},
    {EFFECT_AFFECT_CHEONGEUN, "", "pc/warrior/effect/gyeokgongjang_loop.mse"},
    {EFFECT_AFFECT + 35, "", "effect/etc/guild_war_flag/flag_red.mse"},
    {EFFECT_AFFECT + 36, "", "effect/etc/guild_war_flag/flag_blue.mse"},
    {EFFECT_AFFECT + 37, "", "effect/etc/guild_war_flag/flag_yellow.mse"},
    {EFFECT_AFFECT + 42, "Bip01", "effect/hit/blow_poison/bleeding_loop.mse"},
    {EFFECT_AFFECT + 43, "Bip01", "effect/hit/blow_flame/flame_loop_w.mse"},
    {EFFECT_AFFECT + 44, "", "pc3/common/effect/gyeokgongjang_loop_w.mse"},
    {EFFECT_REFINED + 1, "PART_WEAPON", "pc/common/effect/sword/sword_7.mse"},
    {EFFECT_REFINED + 2, "PART_WEAPON", "pc/common/effect/sword/sword_8.mse"},
    {EFFECT_REFINED + 3, "PART_WEAPON", "pc/common/effect/sword/sword_9.mse"},
    {EFFECT_REFINED + 4, "PART_WEAPON_LEFT", "pc/common/effect/sword/sword_7_b.mse"},
    {EFFECT_REFINED + 5, "PART_WEAPON_LEFT", "pc/common/effect/sword/sword_8_b.mse"},
    {EFFECT_REFINED + 6, "PART_WEAPON_LEFT", "pc/common/effect/sword/sword_9_b.mse"},
    {EFFECT_REFINED + 7, "PART_WEAPON", "pc/common/effect/sword/sword_7_f.mse"},
    {EFFECT_REFINED + 8, "PART_WEAPON", "pc/common/effect/sword/sword_8_f.mse"},
    {EFFECT_REFINED + 9, "PART_WEAPON", "pc/common/effect/sword/sword_9_f.mse"},
    {EFFECT_REFINED + 10, "PART_WEAPON", "pc/common/effect/sword/sword_7_s.mse"},
    {EFFECT_REFINED + 11, "PART_WEAPON", "pc/common/effect/sword/sword_8_s.mse"},
    {EFFECT_REFINED + 12, "PART_WEAPON", "pc/common/effect/sword/sword_9_s.mse"},
    {EFFECT_REFINED + 13, "PART_WEAPON_LEFT", "pc/common/effect/sword/sword_7_s.mse"},
    {EFFECT_REFINED + 14, "PART_WEAPON_LEFT", "pc/common/effect/sword/sword_8_s.mse"},
    {EFFECT_REFINED + 15, "PART_WEAPON_LEFT", "pc/common/effect/sword/sword_9_s.mse"},
    {EFFECT_REFINED + 16, "Bip01", "pc/common/effect/armor/armor_7.mse"},
    {EFFECT_REFINED + 17, "Bip01", "pc/common/effect/armor/armor_8.mse"},
    {EFFECT_REFINED + 18, "Bip01", "pc/common/effect/armor/armor_9.mse"},
    {EFFECT_REFINED + 19, "Bip01", "pc/common/effect/armor/armor-4-2-1.mse"},
    {EFFECT_REFINED + 20, "Bip01", "pc/common/effect/armor/armor-4-2-2.mse"},
    {EFFECT_REFINED + 21, "Bip01", "pc/common/effect/armor/acc_01.mse"},
    {EFFECT_REFINED + 21, "Bip01", "pc/common/effect/armor/armor-5-1.mse"},
    {EFFECT_LOOT_GREEN, "", "effect/etc/loot/loot_green.mse"},
    {EFFECT_LOOT_RED, "", "effect/etc/loot/loot_red.mse"},
    {EFFECT_LOOT_PURPLE, "", "effect/etc/loot/loot_purple.mse"},
    {EFFECT_LOOT_ORANGE, "", "effect/etc/loot/loot_orange.mse"},
    {EFFECT_EMOTICON, "", "effect/etc/emoticon/sweat.mse"},
    {EFFECT_EMOTICON + 1, "", "effect/etc/emoticon/money.mse"},
    {EFFECT_EMOTICON + 2, "", "effect/etc/emoticon/happy.mse"},
    {EFFECT_EMOTICON + 3, "", "effect/etc/emoticon/love_s.mse"},
    {EFFECT_EMOTICON + 4, "", "effect/etc/emoticon/love_l.mse"},
    {EFFECT_EMOTICON + 5, "", "effect/etc/emoticon/angry.mse"},
    {EFFECT_EMOTICON + 6, "", "effect/etc/emoticon/aha.mse"},
    {EFFECT_EMOTICON + 7, "", "effect/etc/emoticon/gloom.mse"},
    {EFFECT_EMOTICON + 8, "", "effect/etc/emoticon/sorry.mse"},
    {EFFECT_EMOTICON + 9, "", "effect/etc/emoticon/!_mix_back.mse"},
    {EFFECT_EMOTICON + 10, "", "effect/etc/emoticon/question.mse"},
    {EFFECT_EMOTICON + 11, "", "effect/etc/emoticon/fish.mse"},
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

// Chat texts for EFFECT_EMOTICON and the effects after it. The last effect, the fish, has no text.
constexpr const char* Emoticons[] = {"(sweat)", "(money)", "(happy)", "(love_s)",      "(love_l)",  "(angry)",
                                     "(aha)",   "(gloom)", "(sorry)", "(exclamation)", "(question)"};

std::map<uint32_t, const CommonEffect*> effects;
std::map<EnumFlyIndex, const CommonFly*> flies;

template<class Map, class Key> auto Get(const Map& map, Key key)
{
    const auto found = map.find(key);
    return found == map.end() ? nullptr : found->second;
}
}

Routine CommonEffects::Register()
{
    effects = {};
    flies = {};
    for (const CommonEffect& one : Effects)
    {
        effects[one.effect] = &one;
        if (const uint32_t emoticon = one.effect - EFFECT_EMOTICON; emoticon < std::size(Emoticons))
            GameRequests::Instance().RegisterEmoticon(Emoticons[emoticon]);
        if (EffectManager::Instantiated()) co_await EffectManager::Instance().RegisterEffectAsync(one.file, true);
        co_await NextFrame{};
    }
    for (const CommonFly& one : Flies)
    {
        flies[one.index] = &one;
        if (FlyManager::Instantiated())
            co_await FlyManager::Instance().RegisterIndexedFlyDataAsync(one.index, one.type, one.file);
        co_await NextFrame{};
    }
}

void CommonEffects::SetTemporary(std::string file)
{
    static std::string kept;
    static CommonEffect temporary{EFFECT_TEMP, "", ""};
    kept = std::move(file);
    temporary.file = kept.c_str();
    effects[EFFECT_TEMP] = &temporary;
}

std::span<const CommonEffect> CommonEffects::All() { return Effects; }
std::span<const CommonFly> CommonEffects::AllFlies() { return Flies; }
const CommonEffect* CommonEffects::Find(uint32_t effect) { return Get(effects, effect); }
const CommonFly* CommonEffects::Find(EnumFlyIndex index) { return Get(flies, index); }
}
