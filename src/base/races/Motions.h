#pragma once
#include "core/Namespaces.h"
#include "runtime/Enumeration.h"
#include <string>

// Motions of characters. "Animation" means the same in these names. The server and the files of races use the same
// numbers.
namespace VuriZaz
{
// Sets of motions. The weapon and the mount of a character decide which set it uses.
OPEN_ENUMERATION(EnumAnimationMode, int32_t, MODE_RESERVED, MODE_GENERAL, MODE_ONEHAND_SWORD, MODE_TWOHAND_SWORD,
                 MODE_DUALHAND_SWORD, MODE_BOW, MODE_FAN, MODE_BELL, MODE_FISHING, MODE_HORSE, MODE_HORSE_ONEHAND_SWORD,
                 MODE_HORSE_TWOHAND_SWORD, MODE_HORSE_DUALHAND_SWORD, MODE_HORSE_BOW, MODE_HORSE_FAN, MODE_HORSE_BELL,
                 MODE_WEDDING_DRESS, MODE_CLAW, MODE_HORSE_CLAW, MODE_MAX_NUM)

// Purpose of a motion, which follows from its name.
OPEN_ENUMERATION(EnumAnimationType, int32_t, TYPE_NONE, TYPE_WAIT, TYPE_MOVE, TYPE_ATTACK, TYPE_COMBO, TYPE_DAMAGE,
                 TYPE_KNOCKDOWN, TYPE_DIE, TYPE_SKILL, TYPE_STANDUP, TYPE_EVENT, TYPE_FISHING, TYPE_NUM)

// A motion of a set. The motion of skill n is NAME_SKILL + n, below NAME_SKILL_END. The names of emotions for two are
// one off: NAME_KISS_START is the kiss with a warrior, NAME_KISS_WITH_WARRIOR that with an assassin, and so on.
OPEN_ENUMERATION(EnumAnimationName, int32_t, NAME_NONE, NAME_WAIT, NAME_WALK, NAME_RUN, NAME_CHANGE_WEAPON, NAME_DAMAGE,
                 NAME_DAMAGE_FLYING, NAME_STAND_UP, NAME_DAMAGE_BACK, NAME_DAMAGE_FLYING_BACK, NAME_STAND_UP_BACK,
                 NAME_DEAD, NAME_DEAD_BACK, NAME_NORMAL_ATTACK, NAME_COMBO_ATTACK_1, NAME_COMBO_ATTACK_2,
                 NAME_COMBO_ATTACK_3, NAME_COMBO_ATTACK_4, NAME_COMBO_ATTACK_5, NAME_COMBO_ATTACK_6,
                 NAME_COMBO_ATTACK_7, NAME_COMBO_ATTACK_8, NAME_INTRO_WAIT, NAME_INTRO_SELECTED,
                 NAME_INTRO_NOT_SELECTED, NAME_SPAWN, NAME_FISHING_THROW, NAME_FISHING_WAIT, NAME_FISHING_STOP,
                 NAME_FISHING_REACT, NAME_FISHING_CATCH, NAME_FISHING_FAIL, NAME_STOP, NAME_SPECIAL_1, NAME_SPECIAL_2,
                 NAME_SPECIAL_3, NAME_SPECIAL_4, NAME_SPECIAL_5, NAME_SPECIAL_6, NAME_SKILL = 50,
                 NAME_HORSE_WILD_ATTACK = 171, NAME_HORSE_CHARGE, NAME_HORSE_SPLASH, NAME_SKILL_END = 305, NAME_CLAP,
                 NAME_CHEERS_1, NAME_CHEERS_2, NAME_KISS_START, NAME_KISS_WITH_WARRIOR, NAME_KISS_WITH_ASSASSIN,
                 NAME_KISS_WITH_SURA, NAME_KISS_WITH_SHAMAN, NAME_KISS_WITH_WOLFMAN, NAME_FRENCH_KISS_START,
                 NAME_FRENCH_KISS_WITH_WARRIOR, NAME_FRENCH_KISS_WITH_ASSASSIN, NAME_FRENCH_KISS_WITH_SURA,
                 NAME_FRENCH_KISS_WITH_SHAMAN, NAME_FRENCH_KISS_WITH_WOLFMAN, NAME_SLAP_HIT_START,
                 NAME_SLAP_HIT_WITH_WARRIOR, NAME_SLAP_HIT_WITH_ASSASSIN, NAME_SLAP_HIT_WITH_SURA,
                 NAME_SLAP_HIT_WITH_SHAMAN, NAME_SLAP_HIT_WITH_WOLFMAN, NAME_SLAP_HURT_START,
                 NAME_SLAP_HURT_WITH_WARRIOR, NAME_SLAP_HURT_WITH_ASSASSIN, NAME_SLAP_HURT_WITH_SURA,
                 NAME_SLAP_HURT_WITH_SHAMAN, NAME_SLAP_HURT_WITH_WOLFMAN, NAME_DIG, NAME_DANCE_1, NAME_DANCE_2,
                 NAME_DANCE_3, NAME_DANCE_4, NAME_DANCE_5, NAME_DANCE_6, NAME_DANCE_END = 350, NAME_CONGRATULATION,
                 NAME_FORGIVE, NAME_ANGRY, NAME_ATTRACTIVE, NAME_SAD, NAME_SHY, NAME_CHEERUP, NAME_BANTER, NAME_JOY,
                 NAME_PICKUP, NAME_MAX_NUM)

// The models that a character is made of.
OPEN_ENUMERATION(EnumPart, int32_t, PART_MAIN, PART_WEAPON, PART_HEAD, PART_WEAPON_LEFT, PART_HAIR, PART_ACCE,
                 PART_MAX_NUM)

// Identifies a variant of a motion within a race. A motion can have several, of which actors choose one at random.
struct MotionKey
{
    constexpr MotionKey() = default; // empty: no motion
    constexpr MotionKey(uint32_t mode, uint32_t index, uint32_t type = 0)
        : Mode(mode), Index(index), Type(type), Hash(mode << 24 | (index & 0xFFFF) << 8 | (type & 0xFF))
    {
    }
    constexpr MotionKey(EnumAnimationMode mode, EnumAnimationName name, uint32_t type = 0)
        : MotionKey(uint32_t(mode), uint32_t(name), type)
    {
    }

    uint32_t Mode = 0;  // EnumAnimationMode
    uint32_t Index = 0; // EnumAnimationName
    uint32_t Type = 0;  // index of the variant, from 0; not an EnumAnimationType
    uint32_t Hash = 0;  // combines all three

    constexpr EnumAnimationName Name() const { return EnumAnimationName(Index); }
    constexpr explicit operator bool() const { return Hash != 0; }
    std::string ToString() const; // for logs
    friend constexpr bool operator==(const MotionKey& a, const MotionKey& b) { return a.Hash == b.Hash; }
    friend constexpr auto operator<=>(const MotionKey& a, const MotionKey& b) { return a.Hash <=> b.Hash; }
};
}
