#include "screens/market/MarketCategories.h"

namespace GameMain
{
namespace
{
constexpr MarketKind Weapons[] = {{"CATEGORY_WEAPON_WEAPON_SWORD", 1, 0},  {"CATEGORY_WEAPON_WEAPON_TWO_HANDED", 1, 3},
                                  {"CATEGORY_WEAPON_WEAPON_DAGGER", 1, 1}, {"CATEGORY_WEAPON_WEAPON_BOW", 1, 2},
                                  {"CATEGORY_WEAPON_WEAPON_ARROW", 1, 6},  {"CATEGORY_WEAPON_WEAPON_QUIVER", 1, 9},
                                  {"CATEGORY_WEAPON_WEAPON_BELL", 1, 4},   {"CATEGORY_WEAPON_WEAPON_FAN", 1, 5}};
constexpr MarketKind Armour[] = {
    {"CATEGORY_ARMOR_ARMOR_BODY", 2, 0}, {"CATEGORY_ARMOR_ARMOR_HEAD", 2, 1}, {"CATEGORY_ARMOR_ARMOR_SHIELD", 2, 2}};
constexpr MarketKind Jewellery[] = {{"CATEGORY_JEWELRY_ARMOR_WRIST", 2, 3},
                                    {"CATEGORY_JEWELRY_ARMOR_FOOTS", 2, 4},
                                    {"CATEGORY_JEWELRY_ARMOR_NECK", 2, 5},
                                    {"CATEGORY_JEWELRY_ARMOR_EAR", 2, 6},
                                    {"CATEGORY_JEWELRY_ITEM_BELT", 34, 0}};
constexpr MarketKind Tuning[] = {
    {"CATEGORY_TUNING_RESOURCE", 14, 0}, {"CATEGORY_TUNING_STONE", 10, 0}, {"CATEGORY_TUNING_ETC", 250, 6}};
constexpr MarketKind Potions[] = {
    {"CATEGORY_POTION_ABILITY", 250, 3}, {"CATEGORY_POTION_HAIRDYE", 250, 4}, {"CATEGORY_POTION_ETC", 250, 5}};
constexpr MarketKind Fishing[] = {{"CATEGORY_FISHING_PICK_FISHING_POLE", 13, 0},
                                  {"CATEGORY_FISHING_PICK_EQUIPMENT_PICK", 250, 0},
                                  {"CATEGORY_FISHING_PICK_FOOD", 3, 6},
                                  {"CATEGORY_FISHING_PICK_STONE", 250, 1},
                                  {"CATEGORY_FISHING_PICK_ETC", 250, 2}};
constexpr MarketKind DragonStones[] = {{"CATEGORY_DRAGON_STONE_DRAGON_DIAMOND", 29, 0},
                                       {"CATEGORY_DRAGON_STONE_DRAGON_RUBY", 29, 1},
                                       {"CATEGORY_DRAGON_STONE_DRAGON_JADE", 29, 2},
                                       {"CATEGORY_DRAGON_STONE_DRAGON_SAPPHIRE", 29, 3},
                                       {"CATEGORY_DRAGON_STONE_DRAGON_GARNET", 29, 4},
                                       {"CATEGORY_DRAGON_STONE_DRAGON_ONYX", 29, 5},
                                       {"CATEGORY_DRAGON_STONE_ETC", 30, 0}};
constexpr MarketKind Costumes[] = {{"CATEGORY_COSTUMES_COSTUME_WEAPON", 28, 4},
                                   {"CATEGORY_COSTUMES_COSTUME_BODY", 28, 0},
                                   {"CATEGORY_COSTUMES_COSTUME_HAIR", 28, 1},
                                   {"CATEGORY_COSTUMES_SASH", 28, 3},
                                   {"CATEGORY_COSTUMES_ETC", 28, 2}};
constexpr MarketKind Skills[] = {
    {"CATEGORY_SKILL_SKILL_BOOK", 17, 0}, {"CATEGORY_SKILL_BOOK_OF_OBLIVION", 22, 0}, {"CATEGORY_SKILL_ETC", 22, 1}};
constexpr MarketKind Unique[] = {{"CATEGORY_UNIQUE_ETC", 250, 250}};
constexpr MarketKind MountsAndPets[] = {{"CATEGORY_MOUNT_PET_MOUNT", 35, 1},
                                        {"CATEGORY_MOUNT_PET_CHARGED_PET", 35, 1},
                                        {"CATEGORY_MOUNT_PET_FREE_PET", 35, 1},
                                        {"CATEGORY_MOUNT_PET_EGG", 35, 1}};
constexpr MarketKind Others[] = {{"CATEGORY_ETC_GIFTBOX", 23, 0},
                                 {"CATEGORY_ETC_MATRIMORY", 20, 0},
                                 {"CATEGORY_ETC_POLYMORPH", 19, 0},
                                 {"CATEGORY_ETC_RECIPE", 5, 0},
                                 {"CATEGORY_ETC_ETC", 21, 0}};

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
