#include "server/player/pastimes/Cards.h"
#include "core/Prices.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
namespace
{
constexpr Milliseconds FullFieldTime = 700; // that a full field is shown

struct Prize
{
    int32_t minPoints;
    uint32_t itemId;
    uint8_t count;
};

// Gift boxes, a skill book, blessing scrolls, great red potions, or red potions.
constexpr Prize Prizes[] = {{400, 50010, 2}, {300, 50300, 1}, {200, 25040, 2}, {100, 27003, 20}, {0, 27001, 10}};
}

void Cards::Start()
{
    OnCommand("cards", [this](const CommandWords& words) { HandleCommand(words); });
}

void Cards::HandleCommand(const CommandWords& words)
{
    const std::string& action = words[1];
    if (action == "o" && !_game) return Begin();
    if (!_game) return;
    if (_fieldFullSince) return _delayedCommands.push_back(words);
    if (action == "e") return End();
    _game->MakeMove(action, NumberAt(words, 2));
    if (_game->IsFieldFull())
        _fieldFullSince = Now();
    else if (_game->IsOver())
        End();
}

// A game costs a deck of cards and some gold.
void Cards::Begin()
{
    constexpr uint32_t DeckItem = 79505;
    const auto& items = _player.inventory.ContainerOf(INVENTORY)->Items;
    const auto deck = std::ranges::find(items, DeckItem, [](const auto& entry) { return entry.second.Vnum; });
    if (deck == items.end()) return Inform("SAY_NO_CARDS");
    if (!_player.inventory.Pay(CardGamePrice)) return Inform("SAY_NO_GOLD");
    _player.inventory.Take(ItemPos(deck->first), 1);
    _game.emplace([this](std::string command) { SendCommand("cards " + command); });
    SendCommand("cards open");
    _game->MakeMove("p", 0); // deals
}

void Cards::Update(Milliseconds now)
{
    if (!_game || !_fieldFullSince || now < _fieldFullSince + FullFieldTime) return;
    _fieldFullSince = 0;
    _game->ClearField();
    if (_game->IsOver()) End();
    for (const CommandWords& words : std::exchange(_delayedCommands, {}))
        HandleCommand(words);
}

void Cards::End()
{
    const auto prize =
        std::ranges::find_if(Prizes, [this](const Prize& entry) { return _game->Points() >= entry.minPoints; });
    _game.reset();
    _player.inventory.Put(MakeItems(prize->itemId, prize->count), {.dropsRest = true});
    SendCommand("cards end");
}

void Cards::Leave()
{
    if (_game) End();
}
}
