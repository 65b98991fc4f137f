#include "server/player/pastimes/Cards.h"
#include "core/Prices.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
namespace
{
constexpr uint32_t Deck = 79505;

constexpr Milliseconds ShownFor = 700; // milliseconds that a full field stays

// The prize for at least this many points.
struct Prize
{
    int32_t points;
    uint32_t vnum;
    uint8_t count;
};

constexpr Prize Prizes[] = {{400, 50010, 2}, {300, 50300, 1}, {200, 25040, 2}, {100, 27003, 20}, {0, 27001, 10}};
}

void Cards::Start()
{
    OnCommand("cards", [this](const CommandWords& words) { Answer(words); });
}

void Cards::Answer(const CommandWords& words)
{
    const std::string& what = words[1];
    if (what == "o" && !_game)
    {
        const auto& bag = _player.inventory.ContainerOf(INVENTORY)->Items;
        const auto deck = std::ranges::find(bag, Deck, [](const auto& place) { return place.second.Vnum; });
        if (deck == bag.end()) return Inform("SAY_NO_CARDS");
        if (!_player.inventory.Pay(CardGamePrice)) return Inform("SAY_NO_GOLD");
        _player.inventory.GiveAway(ItemPos(deck->first), 1);
        _game.emplace([this](std::string move) { SendCommand("cards " + move); });
        SendCommand("cards open");
        return _game->Obey("p", 0);
    }
    if (!_game) return;
    if (_fullSince) return _waiting.push_back(words);
    if (what == "e") return End();
    _game->Obey(what, NumberAt(words, 2));
    if (_game->IsFieldFull())
        _fullSince = Now();
    else if (_game->IsOver())
        End();
}

void Cards::Update(Milliseconds now)
{
    if (!_game || !_fullSince || now < _fullSince + ShownFor) return;
    _fullSince = 0;
    _game->ClearField();
    if (_game->IsOver()) End();
    for (const CommandWords& words : std::exchange(_waiting, {}))
        Answer(words);
}

void Cards::End()
{
    const auto prize = std::ranges::find_if(Prizes, [this](const Prize& one) { return _game->Points() >= one.points; });
    _game.reset();
    _player.inventory.Receive(MakeItems(prize->vnum, prize->count));
    SendCommand("cards end");
}

void Cards::Leave()
{
    if (_game) End();
}
}
