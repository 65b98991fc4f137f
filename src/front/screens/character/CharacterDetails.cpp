#include "screens/character/CharacterDetails.h"
#include "core/GameTypes.h"
#include "core/Log.h"
#include "core/TextExtensions.h"
#include "locale/TR.h"
#include "model/GamePlayer.h"
#include "text/Encoding.h"

namespace GameMain
{
namespace
{
// The numbers are those of the texts.
constexpr CharacterDetail Fight[] = {{1, APPLY_ATTBONUS_HUMAN},
                                     {3, APPLY_ATTBONUS_ORC},
                                     {4, APPLY_ATTBONUS_UNDEAD},
                                     {7, APPLY_ATTBONUS_ANIMAL},
                                     {8, APPLY_ATTBONUS_MILGYO},
                                     {9, APPLY_ATTBONUS_DEVIL},
                                     {12, APPLY_ATT_GRADE_BONUS},
                                     {13, APPLY_DEF_GRADE_BONUS},
                                     {14, APPLY_NORMAL_HIT_DAMAGE_BONUS},
                                     {15, APPLY_NORMAL_HIT_DEFEND_BONUS},
                                     {16, APPLY_SKILL_DAMAGE_BONUS},
                                     {17, APPLY_SKILL_DEFEND_BONUS},
                                     {20, APPLY_CRITICAL_PCT},
                                     {21, APPLY_PENETRATE_PCT}};
constexpr CharacterDetail Elements[] = {
    {76, APPLY_RESIST_MAGIC}, {24, APPLY_RESIST_ELEC}, {27, APPLY_RESIST_FIRE}, {28, APPLY_RESIST_WIND}};
constexpr CharacterDetail Classes[] = {{36, APPLY_ATT_BONUS_TO_WARRIOR}, {37, APPLY_ATT_BONUS_TO_ASSASSIN},
                                       {38, APPLY_ATT_BONUS_TO_SURA},    {39, APPLY_ATT_BONUS_TO_SHAMAN},
                                       {41, APPLY_RESIST_WARRIOR},       {42, APPLY_RESIST_ASSASSIN},
                                       {43, APPLY_RESIST_SURA},          {44, APPLY_RESIST_SHAMAN}};
constexpr CharacterDetail Weapons[] = {{46, APPLY_RESIST_SWORD}, {47, APPLY_RESIST_TWOHAND}, {48, APPLY_RESIST_DAGGER},
                                       {50, APPLY_RESIST_BELL},  {51, APPLY_RESIST_FAN},     {52, APPLY_RESIST_BOW}};
constexpr CharacterDetail Chances[] = {
    {53, APPLY_STUN_PCT},        {54, APPLY_SLOW_PCT},         {55, APPLY_POISON_PCT},
    {56, APPLY_POISON_REDUCE},   {59, APPLY_STEAL_HP},         {60, APPLY_STEAL_SP},
    {61, APPLY_HP_REGEN},        {62, APPLY_SP_REGEN},         {63, APPLY_BLOCK},
    {64, APPLY_DODGE},           {65, APPLY_REFLECT_MELEE},    {66, APPLY_KILL_HP_RECOVER},
    {67, APPLY_KILL_SP_RECOVER}, {68, APPLY_EXP_DOUBLE_BONUS}, {69, APPLY_GOLD_DOUBLE_BONUS},
    {70, APPLY_ITEM_DROP_BONUS}};
constexpr CharacterDetail Boosts[] = {{71, APPLY_MALL_ATTBONUS},
                                      {72, APPLY_MALL_DEFBONUS},
                                      {73, APPLY_MALL_EXPBONUS},
                                      {74, APPLY_MALL_ITEMBONUS},
                                      {75, APPLY_MALL_GOLDBONUS}};
constexpr CharacterDetailCategory Categories[] = {
    {"icon_bonus_mini_4", "DETAILS_CATE_1", Fight},   {"icon_bonus_mini_5", "DETAILS_CATE_2", Elements},
    {"icon_bonus_mini_6", "DETAILS_CATE_3", Classes}, {"icon_bonus_mini_3", "DETAILS_CATE_4", Weapons},
    {"icon_bonus_mini_2", "DETAILS_CATE_5", Chances}, {"icon_bonus_mini_7", "DETAILS_CATE_6", Boosts},
};

int32_t GetBonus(EnumApplyTypes bonus)
{
    const EnumPointTypes point = GetPointType(uint8_t(bonus));
    if (point == POINT_MAX_NUM) Log::Error("Invalid point type: {0}", int32_t(bonus));
    return GamePlayer::Instance().GetStatus(point);
}
}

std::span<const CharacterDetailCategory> GetCharacterDetails() { return Categories; }

std::vector<CharacterPoint> GetPointsOf(const CharacterDetailCategory& category)
{
    constexpr int TooltipLineLength = 40; // characters
    std::vector<CharacterPoint> points;
    for (const CharacterDetail& detail : category.Values)
    {
        const CharacterPoint point = points.emplace_back(std::make_shared<ListViewCharacterPointsItemDescription>());
        point->Name = TR::LocalizeGame(fmt::format("DETAILS_{}", detail.Number));
        point->Tooltip =
            InsertBreaks(TR::LocalizeGame(fmt::format("DETAILS_TOOLTIP_{}", detail.Number)), TooltipLineLength);
        point->Value = fmt::to_string(GetBonus(detail.Value));
    }
    return points;
}

void ListViewCharacterPoints::SetSort(bool sort)
{
    _sort = sort;
    if (!DataSource()) return;
    if (sort)
        DataSource()->KeepSorted(
            [](const CharacterPoint& a, const CharacterPoint& b) { return Lower(a->Name()) < Lower(b->Name()); });
    else
        DataSource()->KeepSorted({});
}

void ListViewCharacterPoints::SetDataSource(Source source)
{
    ListView::SetDataSource(std::move(source));
    if (_sort) SetSort(true);
}
}
