#pragma once
#include "core/Enumerations.h"
#include <string>

// Fixed numbers of the game, shared with the server and the database. Not all are used yet. Enumerations are in
// Enumerations.h.
namespace VuriZaz
{
// Cells of a character: the bag and worn items share one numbering. 0 to 215: the bag, in 6 pages of 6 x 6 cells.
inline constexpr int32_t Inventory_Page_Column = 6, Inventory_Page_Row = 6, Inventory_Page_Size = 36,
                         Inventory_Page_Count = 6, ItemSlot_Count = 216;
// 216 to 247: equipment. Each cell is 216 plus its EnumWearPositions. Equipment_Count counts the cells below and 227,
// which no item uses.
inline constexpr int32_t Equipment_Start = 216, Equipment_Count = 12, Equipment_Body = 216, Equipment_Head = 217,
                         Equipment_Shoes = 218, Equipment_Wrist = 219, Equipment_Weapon = 220, Equipment_Neck = 221,
                         Equipment_Ear = 222, Equipment_Unique1 = 223, Equipment_Unique2 = 224, Equipment_Arrow = 225,
                         Equipment_Shield = 226;
inline constexpr int32_t Wear_Max = 32;
// Costumes are part of the equipment. Costume_Slot_End is the belt's cell; that of the costume weapon follows.
// Costume_Slot_Count counts neither of them.
inline constexpr int32_t Costume_Slot_Start = 235, Costume_Slot_Body = 235, Costume_Slot_Hair = 236,
                         Costume_Slot_Mount = 237, Costume_Slot_Acce = 238, Costume_Slot_Weapon = 240,
                         Costume_Slot_Count = 4, Costume_Slot_End = 239;
// Rings share the cells of the mount and acce costumes.
inline constexpr int32_t New_Equipment_Start = 237, New_Equipment_Count = 3, Equipment_Ring1 = 237,
                         Equipment_Ring2 = 238, Equipment_Belt = 239;
// 248 to 265: worn dragon souls, in decks of 6. Ends are exclusive from here on.
inline constexpr int32_t DragonSoul_Equip_Start = 248, DragonSoul_Equip_Slot_Max = 6,
                         DragonSoul_Equip_Reserved_Count = 18, DragonSoul_Equip_End = 266;
// 284 to 299: the contents of the belt.
inline constexpr int32_t Belt_Inventory_Slot_Start = 284, Belt_Inventory_Width = 4, Belt_Inventory_Height = 4,
                         Belt_Inventory_Slot_Count = 16, Belt_Inventory_Slot_End = 300;
// All cells above together, not only those of the bag.
inline constexpr int32_t Inventory_Count = 300, InventoryAndEquipmentSlotMax = 300;
// Cells of the window DRAGON_SOUL_INVENTORY:
inline constexpr int32_t DragonSoul_Inventory_Start = 0, DragonSoul_Inventory_Box_Size = 32,
                         DragonSoul_Inventory_Count = 960, DragonSoul_Inventory_End = 960;

// Lengths of texts in characters. Names of players have up to CHARACTER_NAME_MAX_LEN.
inline constexpr int32_t LOGIN_STATUS_MAX_LEN = 8, BAN_REASON_MAX_LEN = 255, CHARACTER_NAME_MAX_LEN = 24,
                         PLAYER_NAME_MAX_LEN = 12, OFFLINE_SHOP_NAME_MAX_LEN = 65, OFFLINE_SHOP_ITEM_MAX_LEN = 24,
                         MUSIC_NAME_MAX_LEN = 12, GUILD_COMMENT_MAX_LEN = 50, Name_Max_Length = 64,
                         FileName_Max_Length = 128, Short_Name_Max_Length = 32;
inline constexpr int32_t GUILD_SKILL_MAX_NUM = 12, ENEMY_GUILD_SLOT_MAX_COUNT = 6;
inline constexpr int32_t GUILD_WAR_DURATION = 7200; // seconds; not used, and wars of the local server are shorter
// Pages of the skill window.
inline constexpr int32_t ACTIVE_PAGE_SLOT_COUNT = 8, SUPPORT_PAGE_SLOT_COUNT = 12, PAGE_SLOT_COUNT = 12, PAGE_HORSE = 2;
inline constexpr int32_t SKILL_MAX_NUM = 255;
// Sockets and bonus lines of an item; rare bonuses come after the normal ones, and ends are exclusive.
inline constexpr int32_t ITEM_SOCKET_SLOT_MAX_NUM = 3, ITEM_ATTRIBUTE_SLOT_NORM_NUM = 5,
                         ITEM_ATTRIBUTE_SLOT_RARE_NUM = 2, ITEM_ATTRIBUTE_SLOT_NORM_START = 0,
                         ITEM_ATTRIBUTE_SLOT_NORM_END = 5, ITEM_ATTRIBUTE_SLOT_RARE_START = 5,
                         ITEM_ATTRIBUTE_SLOT_RARE_END = 7, ITEM_ATTRIBUTE_SLOT_MAX_NUM = 7;
inline constexpr uint16_t WORD_MAX = 65535; // cell of an item position that has none
inline constexpr uint32_t VNUM_MONEY = 1;   // item ID of money
// Not used: emoticons are in EnumEmoticon.
inline constexpr int32_t EMOTICON_EXCLAMATION = 1;
inline constexpr int32_t TITLE_NUM = 9, TITLE_NONE = 4; // titles by alignment, from the best; the middle one is none
inline constexpr int32_t COLLECTION_MAX_ITEMS = 5;

// Skill IDs, the keys of the skill table:
inline constexpr int32_t SkillIndex_Tongsol = 121, SkillIndex_Combo = 122, SkillIndex_Fishing = 123,
                         SkillIndex_Mining = 124, SkillIndex_Making = 125, SkillIndex_Language1 = 126,
                         SkillIndex_Language2 = 127, SkillIndex_Language3 = 128, SkillIndex_Polymorph = 129,
                         SkillIndex_Riding = 130, SkillIndex_Summon = 131, SkillIndex_HorseDash = 137;
inline constexpr int32_t SkillIndex_Warrior_Body_ThreeWayCut = 1, SkillIndex_Warrior_Body_SwordSpin = 2,
                         SkillIndex_Warrior_Body_Berserk = 3, SkillIndex_Warrior_Body_AuraSword = 4,
                         SkillIndex_Warrior_Body_Dash = 5;
inline constexpr int32_t SkillIndex_Warrior_Mental_SpiritStrike = 16, SkillIndex_Warrior_Mental_Bash = 17,
                         SkillIndex_Warrior_Mental_Stump = 18, SkillIndex_Warrior_Mental_StrongBody = 19,
                         SkillIndex_Warrior_Mental_SwordStrike = 20;
inline constexpr int32_t SkillIndex_Assassin_Blade_Ambush = 31, SkillIndex_Assassin_Blade_FastAttack = 32,
                         SkillIndex_Assassin_Blade_RollingDagger = 33, SkillIndex_Assassin_Blade_Stealth = 34,
                         SkillIndex_Assassin_Blade_PoisonousCloud = 35;
inline constexpr int32_t SkillIndex_Assassin_Archery_RepetitiveShot = 46, SkillIndex_Assassin_Archery_ArrowShower = 47,
                         SkillIndex_Assassin_Archery_FireArrow = 48, SkillIndex_Assassin_Archery_FeatherWalk = 49,
                         SkillIndex_Assassin_Archery_PoisonArrow = 50;
inline constexpr int32_t SkillIndex_Sura_Weaponry_FingerStrike = 61, SkillIndex_Sura_Weaponry_DragonSwirl = 62,
                         SkillIndex_Sura_Weaponry_EnchantedBlade = 63, SkillIndex_Sura_Weaponry_Fear = 64,
                         SkillIndex_Sura_Weaponry_EnchantedArmour = 65, SkillIndex_Sura_Weaponry_Dispet = 66;
inline constexpr int32_t SkillIndex_Sura_BlackMagic_DarkStrike = 76, SkillIndex_Sura_BlackMagic_FlameStrike = 77,
                         SkillIndex_Sura_BlackMagic_FlameSpirit = 78, SkillIndex_Sura_BlackMagic_DarkProtection = 79,
                         SkillIndex_Sura_BlackMagic_SpiritStrike = 80, SkillIndex_Sura_BlackMagic_DarkOrb = 81;
inline constexpr int32_t SkillIndex_Shaman_Dragon_FlyingTalisman = 91, SkillIndex_Shaman_Dragon_ShootingDragon = 92,
                         SkillIndex_Shaman_Dragon_DragonRoar = 93, SkillIndex_Shaman_Dragon_Blessing = 94,
                         SkillIndex_Shaman_Dragon_Reflect = 95, SkillIndex_Shaman_Dragon_DragonStrength = 96;
inline constexpr int32_t SkillIndex_Shaman_Healing_LightningThrow = 106,
                         SkillIndex_Shaman_Healing_SummonLightning = 107, SkillIndex_Shaman_Healing_LightningClaw = 108,
                         SkillIndex_Shaman_Healing_Cure = 109, SkillIndex_Shaman_Healing_Swiftness = 110,
                         SkillIndex_Shaman_Healing_AttackUp = 111;

inline constexpr int32_t ERROR_RUVEK_STONE = 28960; // item ID of a broken ruvek, which blocks its socket
// Limits of items:
inline constexpr int32_t ITEM_NAME_MAX_LEN = 24, ITEM_LIMIT_MAX_NUM = 2, ITEM_VALUES_MAX_NUM = 6,
                         ITEM_SMALL_DESCR_MAX_LEN = 256, ITEM_APPLY_MAX_NUM = 3, ITEM_SOCKET_MAX_NUM = 3,
                         ITEM_PICK_MAX_LEVEL = 9, ITEM_ROD_MAX_LEVEL = 20, ACCESSORY_SOCKET_MAX_SIZE = 3;
inline constexpr int32_t HIGH_PRICE = 500000, MIDDLE_PRICE = 50000; // from here on, tooltips colour a price

// The power of a skill in percent, by its level 0 to 40.
inline constexpr uint32_t Skill_Power_By_Level[] = {0,  5,  6,  8,  10, 12, 14, 16, 18,  20,  22,  24,  26, 28,
                                                    30, 32, 34, 36, 38, 40, 50, 52, 54,  56,  58,  60,  63, 66,
                                                    69, 72, 82, 85, 88, 91, 94, 98, 102, 106, 110, 115, 125};

struct SkillAffect
{
    int32_t skill;
    EnumAffect affect; // active while the buff lasts
};

// IDs of the attacks and buffs of each class and skill group.
inline constexpr int32_t ListWarriorBodySkillAttack[] = {1, 2, 5};
inline constexpr int32_t ListWarriorBodySkillBuff[] = {3, 4};
inline constexpr SkillAffect ListWarriorBodySkillBuffAffect[] = {{3, AFFECT_JEONGWI}, {4, AFFECT_GEOMGYEONG}};
inline constexpr int32_t ListWarriorMentalSkillAttack[] = {16, 17, 18, 20};
inline constexpr int32_t ListWarriorMentalSkillBuff[] = {19};
inline constexpr SkillAffect ListWarriorMentalSkillBuffAffect[] = {{19, AFFECT_CHEONGEUN}};
inline constexpr int32_t ListAssassinBladeSkillAttack[] = {31, 32, 33, 35};
inline constexpr int32_t ListAssassinBladeSkillBuff[] = {34};
inline constexpr SkillAffect ListAssassinBladeSkillBuffAffect[] = {{34, AFFECT_EUNHYEONG}};
inline constexpr int32_t ListAssassinArcherySkillAttack[] = {46, 47, 48, 50};
inline constexpr int32_t ListAssassinArcherySkillBuff[] = {49};
inline constexpr SkillAffect ListAssassinArcherySkillBuffAffect[] = {{49, AFFECT_GYEONGGONG}};
inline constexpr int32_t ListSuraWeaponrySkillAttack[] = {61, 62, 66};
inline constexpr int32_t ListSuraWeaponrySkillBuff[] = {65, 63, 64};
inline constexpr SkillAffect ListSuraWeaponrySkillBuffAffect[] = {
    {65, AFFECT_JUMAGAP}, {63, AFFECT_GWIGEOM}, {64, AFFECT_GONGPO}};
inline constexpr int32_t ListSuraBlackMagicSkillAttack[] = {76, 77, 80, 81};
inline constexpr int32_t ListSuraBlackMagicSkillBuff[] = {79, 78};
inline constexpr SkillAffect ListSuraBlackMagicSkillBuffAffect[] = {{79, AFFECT_HEUKSIN}, {78, AFFECT_MUYEONG}};
inline constexpr int32_t ListShamanDragonSkillAttack[] = {91, 92, 93};
inline constexpr int32_t ListShamanDragonSkillBuff[] = {94, 95, 96};
inline constexpr SkillAffect ListShamanDragonSkillBuffAffect[] = {
    {94, AFFECT_HOSIN}, {95, AFFECT_BOHO}, {96, AFFECT_GICHEON}};
inline constexpr int32_t ListShamanHealingSkillAttack[] = {106, 107, 108, 109};
inline constexpr int32_t ListShamanHealingSkillBuff[] = {110, 111};
inline constexpr SkillAffect ListShamanHealingSkillBuffAffect[] = {{110, AFFECT_KWAESOK}, {111, AFFECT_JEUNGRYEOK}};
// A second affect of the same buff.
inline constexpr SkillAffect ListWarriorMentalSkillBuffAffect2[] = {{19, AFFECT_FALLEN_CHEONGEUN}};

inline constexpr float TargetFPS = 60, MaxFPS = 60; // not used: Clock::TargetFrameRate decides

// A map in the world atlas.
struct MapInfo
{
    std::string Name;
    uint32_t BaseX = 0, BaseY = 0, SizeX = 0, SizeY = 0, EndX = 0, EndY = 0; // units; sizes in sectors of 256 units
};
}
