#include "screens/trade/ExchangeOffer.h"
#include "core/GameTypes.h"
#include "model/GameGuild.h"
#include "screens/items/ItemSlots.h"

namespace GameMain
{
void ExchangeOffer::ShowAll(const Trade& trade, uint32_t guildId)
{
    const std::string* guild =
        guildId && GameGuild::Instantiated() ? GameGuild::Instance().GetGuildName(guildId) : nullptr;
    _textName->SetText(trade.Name);
    _textGuild->SetText(guild ? "[" + *guild + "]" : "-");
    _textLevel->SetText(fmt::format("Lv. {}", trade.Level));
    ShowGold(trade);
    SetAccepted(false);
    // Upwards, so that a tall item covers the cells below it.
    for (int32_t cell = int32_t(trade.Items.size()) - 1; cell >= 0; --cell)
        RefreshCell(trade, cell);
    _slots->RefreshSlot();
}

void ExchangeOffer::RefreshCell(const Trade& trade, int32_t cell)
{
    const TradeItem* item = trade.GetItem(uint32_t(cell));
    if (!item) return;
    if (item->ItemId)
        ShowItem(*_slots, cell, item->ToGameItemData());
    else
        _slots->Clear(cell);
}

void ExchangeOffer::ShowGold(const Trade& trade) { _textGold->SetText(ToMoneyStr(trade.Gold)); }

void ExchangeOffer::DeselectAll()
{
    for (const Ref<UISlot>& slot : _slots->GetSlots())
        slot->DeselectEffect();
}
}
