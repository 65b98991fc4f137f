#pragma once
#include "TradingPlayer.h"

namespace GameMain::Testing
{
// Does by text orders what a player can do with another one, and reads what the windows about others show. Orders that
// it doesn't know go to its TradingPlayer.
class SociablePlayer
{
public:
    explicit SociablePlayer(uint32_t otherPlayerVid);
    void Do(const std::string& order);
    WindowContents ReadWindows() const;

private:
    using Order = void (*)(SociablePlayer&, uint32_t number);
    static const std::map<std::string_view, Order> Orders;
    void WatchParty();
    void WatchWars();
    void ReadParty(WindowContents& contents) const;
    static void ReadGuild(WindowContents& contents);
    void ReadExchange(WindowContents& contents) const;

    const uint32_t _otherVid, _otherPid;
    TradingPlayer _trader;
    EnumPartyExpDistributionType _partyMode = PARTY_EXP_DISTRIBUTION_NON_PARITY;
    std::vector<std::function<void(bool isAccepted)>> _questions; // open dialogs of others' requests
    bool _isExchangeOpen = false;
    std::map<std::pair<uint32_t, uint32_t>, std::array<int32_t, 2>> _wars; // points by guilds, the lower ID first
    std::vector<std::string> _errors;                                      // in the log

public:
    Lifetime Life;
};
}
