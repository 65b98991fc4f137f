#include "screens/trade/ExchangeOffer.h"
#include "core/GameTypes.h"
#include "model/GameGuild.h"

namespace GameMain
{
void ExchangeOffer::Begin(const Trade& trade, uint32_t guildId)
{
    const std::string* guild =
        guildId && GameGuild::Instantiated() ? GameGuild::Instance().GetGuildName(guildId) : nullptr;
    _textName->SetText(trade.Name);
    _textGuild->SetText(guild ? "[" + *guild + "]" : "-");
    _textLevel->SetText(fmt::format("Lv. {}", trade.Level));
    ShowGold(trade);
    SetAccepted(false);
    for (int32_t cell = int32_t(trade.Items.size()) - 1; cell >= 0; --cell)
        Draw(trade, cell); // upwards, so that tall items cover what is below
    _slots->RefreshSlot();
}

void ExchangeOffer::Draw(const Trade& trade, int32_t cell)
{
    const TradeItem* item = trade.GetItem(uint32_t(cell));
    if (!item) return;
    if (!item->ItemId)
        _slots->Clear(cell);
    else
        _slots->SetItem(cell, int32_t(item->ItemId), item->ItemCount == 1 ? 0 : item->ItemCount,
                        item->ItemAttribute[0].Type != APPLY_NONE);
}

void ExchangeOffer::ShowGold(const Trade& trade) { _textGold->SetText(ToMoneyStr(trade.Gold)); }

void ExchangeOffer::DeselectAll()
{
    for (const Ref<UISlot>& slot : _slots->GetSlots())
        slot->DeselectEffect();
}
}
