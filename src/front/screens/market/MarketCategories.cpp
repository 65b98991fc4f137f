#include "screens/market/MarketCategories.h"
#include "core/Enumerations.h"

namespace GameMain
{
namespace
{
constexpr uint8_t MarketType = 250; // exists only in the market's search, which also defines its subtypes

// Types and subtypes are those that the search expects, even where they don't fit the name: it has recipes as
// materials.
constexpr MarketKind Weapons[] = {{"CATEGORY_WEAPON_WEAPON_SWORD", ITEM_TYPE_WEAPON, WEAPON_SWORD},
                                  {"CATEGORY_WEAPON_WEAPON_TWO_HANDED", ITEM_TYPE_WEAPON, WEAPON_TWO_HANDED},
                                  {"CATEGORY_WEAPON_WEAPON_DAGGER", ITEM_TYPE_WEAPON, WEAPON_DAGGER},
                                  {"CATEGORY_WEAPON_WEAPON_BOW", ITEM_TYPE_WEAPON, WEAPON_BOW},
                                  {"CATEGORY_WEAPON_WEAPON_ARROW", ITEM_TYPE_WEAPON, WEAPON_ARROW},
                                  {"CATEGORY_WEAPON_WEAPON_QUIVER", ITEM_TYPE_WEAPON, WEAPON_QUIVER},
                                  {"CATEGORY_WEAPON_WEAPON_BELL", ITEM_TYPE_WEAPON, WEAPON_BELL},
                                  {"CATEGORY_WEAPON_WEAPON_FAN", ITEM_TYPE_WEAPON, WEAPON_FAN}};
constexpr MarketKind Armour[] = {{"CATEGORY_ARMOR_ARMOR_BODY", ITEM_TYPE_ARMOR, ARMOR_BODY},
                                 {"CATEGORY_ARMOR_ARMOR_HEAD", ITEM_TYPE_ARMOR, ARMOR_HEAD},
                                 {"CATEGORY_ARMOR_ARMOR_SHIELD", ITEM_TYPE_ARMOR, ARMOR_SHIELD}};
constexpr MarketKind Jewellery[] = {{"CATEGORY_JEWELRY_ARMOR_WRIST", ITEM_TYPE_ARMOR, ARMOR_WRIST},
                                    {"CATEGORY_JEWELRY_ARMOR_FOOTS", ITEM_TYPE_ARMOR, ARMOR_FOOTS},
                                    {"CATEGORY_JEWELRY_ARMOR_NECK", ITEM_TYPE_ARMOR, ARMOR_NECK},
                                    {"CATEGORY_JEWELRY_ARMOR_EAR", ITEM_TYPE_ARMOR, ARMOR_EAR},
                                    {"CATEGORY_JEWELRY_ITEM_BELT", ITEM_TYPE_BELT, 0}};
constexpr MarketKind Tuning[] = {{"CATEGORY_TUNING_RESOURCE", ITEM_TYPE_RESOURCE, 0},
                                 {"CATEGORY_TUNING_STONE", ITEM_TYPE_RUVEK, 0},
                                 {"CATEGORY_TUNING_ETC", MarketType, 6}};
constexpr MarketKind Potions[] = {{"CATEGORY_POTION_ABILITY", MarketType, 3},
                                  {"CATEGORY_POTION_HAIRDYE", MarketType, 4},
                                  {"CATEGORY_POTION_ETC", MarketType, 5}};
constexpr MarketKind Fishing[] = {{"CATEGORY_FISHING_PICK_FISHING_POLE", ITEM_TYPE_ROD, 0},
                                  {"CATEGORY_FISHING_PICK_EQUIPMENT_PICK", MarketType, 0},
                                  {"CATEGORY_FISHING_PICK_FOOD", ITEM_TYPE_USE, USE_BAIT},
                                  {"CATEGORY_FISHING_PICK_STONE", MarketType, 1},
                                  {"CATEGORY_FISHING_PICK_ETC", MarketType, 2}};
constexpr MarketKind DragonStones[] = {{"CATEGORY_DRAGON_STONE_DRAGON_DIAMOND", ITEM_TYPE_DS, DS_SLOT1},
                                       {"CATEGORY_DRAGON_STONE_DRAGON_RUBY", ITEM_TYPE_DS, DS_SLOT2},
                                       {"CATEGORY_DRAGON_STONE_DRAGON_JADE", ITEM_TYPE_DS, DS_SLOT3},
                                       {"CATEGORY_DRAGON_STONE_DRAGON_SAPPHIRE", ITEM_TYPE_DS, DS_SLOT4},
                                       {"CATEGORY_DRAGON_STONE_DRAGON_GARNET", ITEM_TYPE_DS, DS_SLOT5},
                                       {"CATEGORY_DRAGON_STONE_DRAGON_ONYX", ITEM_TYPE_DS, DS_SLOT6},
                                       {"CATEGORY_DRAGON_STONE_ETC", ITEM_TYPE_SPECIAL_DS, 0}};
constexpr MarketKind Costumes[] = {{"CATEGORY_COSTUMES_COSTUME_WEAPON", ITEM_TYPE_COSTUME, COSTUME_WEAPON},
                                   {"CATEGORY_COSTUMES_COSTUME_BODY", ITEM_TYPE_COSTUME, COSTUME_BODY},
                                   {"CATEGORY_COSTUMES_COSTUME_HAIR", ITEM_TYPE_COSTUME, COSTUME_HAIR},
                                   {"CATEGORY_COSTUMES_SASH", ITEM_TYPE_COSTUME, COSTUME_ACCE},
                                   {"CATEGORY_COSTUMES_ETC", ITEM_TYPE_COSTUME, COSTUME_MOUNT}};
constexpr MarketKind Skills[] = {{"CATEGORY_SKILL_SKILL_BOOK", ITEM_TYPE_SKILLBOOK, 0},
                                 {"CATEGORY_SKILL_BOOK_OF_OBLIVION", ITEM_TYPE_SKILLFORGET, 0},
                                 {"CATEGORY_SKILL_ETC", ITEM_TYPE_SKILLFORGET, 1}};
constexpr MarketKind Unique[] = {{"CATEGORY_UNIQUE_ETC", MarketType, 250}};
// The search finds the same items for all four.
constexpr MarketKind MountsAndPets[] = {{"CATEGORY_MOUNT_PET_MOUNT", ITEM_TYPE_PET, PET_UPBRINGING},
                                        {"CATEGORY_MOUNT_PET_CHARGED_PET", ITEM_TYPE_PET, PET_UPBRINGING},
                                        {"CATEGORY_MOUNT_PET_FREE_PET", ITEM_TYPE_PET, PET_UPBRINGING},
                                        {"CATEGORY_MOUNT_PET_EGG", ITEM_TYPE_PET, PET_UPBRINGING}};
constexpr MarketKind Others[] = {{"CATEGORY_ETC_GIFTBOX", ITEM_TYPE_GIFTBOX, 0},
                                 {"CATEGORY_ETC_MATRIMORY", ITEM_TYPE_TREASURE_BOX, 0},
                                 {"CATEGORY_ETC_POLYMORPH", ITEM_TYPE_POLYMORPH, 0},
                                 {"CATEGORY_ETC_RECIPE", ITEM_TYPE_MATERIAL, 0},
                                 {"CATEGORY_ETC_ETC", ITEM_TYPE_TREASURE_KEY, 0}};

constexpr MarketCategory Categories[] = {{"CATEGORY_EQUIPMENT_WEAPON", Weapons},
                                         {"CATEGORY_EQUIPMENT_ARMOR", Armour},
                                         {"CATEGORY_EQUIPMENT_JEWELRY", Jewellery},
                                         {"CATEGORY_TUNING", Tuning},
                                         {"CATEGORY_POTION", Potions},
                                         {"CATEGORY_FISHING_PICK", Fishing},
                                         {"CATEGORY_DRAGON_STONE", DragonStones},
                                         {"CATEGORY_COSTUMES", Costumes},
                                         {"CATEGORY_SKILL", Skills},
                                         {"CATEGORY_UNIQUE", Unique},
                                         {"CATEGORY_MOUNT_PET", MountsAndPets},
                                         {"CATEGORY_ETC", Others}};
}

std::span<const MarketCategory> ListMarketCategories() { return Categories; }
}
