#include "model/GameAutoPotion.h"
#include "model/CharacterPreferences.h"

namespace GameMain
{
namespace
{
constexpr std::string_view Prefix = "AutoPotionSetting_";

std::string ItemKey(int32_t item)
{
    return fmt::format("{}{}_Item_{}", Prefix, GamePlayer::Instance().GetName(), item);
}
}

bool GameAutoPotion::IsWaterOrDew(uint32_t item)
{
    const auto isIn = [=](const auto& ids) { return std::ranges::find(ids, int32_t(item)) != std::end(ids); };
    return isIn(ArrWatersAll) || isIn(ArrDews);
}

void GameAutoPotion::LoadSetting()
{
    if (GamePlayer::Instance().GetName().empty()) return;
    CharacterPreferences::Load(Prefix, Setting);
    for (const int32_t item : ArrWaters)
        Setting.AutoPotionItemWaterDict[item] = Preferences::Get(ItemKey(item), 0) == 1;
    for (const int32_t item : ArrDews)
        Setting.AutoPotionItemDewDict[item] = Preferences::Get(ItemKey(item), 0) == 1;
}

void GameAutoPotion::SaveSetting(const GameAutoPotionSetting& setting)
{
    if (!CharacterPreferences::Save(Prefix, setting)) return;
    for (const auto* items : {&setting.AutoPotionItemWaterDict, &setting.AutoPotionItemDewDict})
        for (const auto& [item, isSelected] : *items)
            Preferences::Set(ItemKey(item), int32_t(isSelected));
}
}
