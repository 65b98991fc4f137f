#pragma once
#include "model/GameExchange.h"
#include "ui/Label.h"
#include "ui/Motion.h"
#include "ui/Toggle.h"
#include "ui/slots/UIGridSlotList.h"

namespace GameMain
{
// A side of an exchange: the player, the offer, and whether the player has accepted.
class ExchangeOffer final : public Component
{
public:
    void ShowAll(const Trade& trade, uint32_t guildId); // for a new exchange; guild 0 = none
    void RefreshCell(const Trade& trade, int32_t cell);
    void ShowGold(const Trade& trade);
    void SetAccepted(bool isAccepted) { _accepted->SetQuiet(isAccepted); }
    void HighlightChange() { _glow->Play(); } // against cheating by a quick change
    void DeselectAll();
    UIGridSlotList& Slots() const { return *_slots; }

    void Widgets(auto&& bind)
    {
        bind("Plate/Name", _textName);
        bind("Plate/Guild", _textGuild);
        bind("Plate/Level/Text", _textLevel);
        bind("Slots", _slots);
        bind("Accepted", _accepted);
        bind("Glow", _glow);
        bind("Gold/Money/Amount", _textGold);
    }

private:
    Ref<Label> _textName, _textGuild, _textLevel, _textGold;
    Ref<UIGridSlotList> _slots;
    Ref<Toggle> _accepted;
    Ref<Platform::Motion> _glow;
};
}
