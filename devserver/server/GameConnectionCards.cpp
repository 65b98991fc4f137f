#include "core/Prices.h"
#include "server/GameConnection.h"

namespace DevServer
{
namespace
{
constexpr uint32_t Deck = 79505;
constexpr Moment ShownFor = 700; // milliseconds that a full field stays

// The prize for at least this many points.
struct Prize
{
    int32_t points;
    uint32_t vnum;
    uint8_t count;
};
constexpr Prize Prizes[] = {{400, 50010, 2}, {300, 50300, 1}, {200, 25040, 2}, {100, 27003, 20}, {0, 27001, 10}};
}

void GameConnection::PlayCards(const CommandWords& words)
{
    const std::string& what = words[1];
    if (what == "o" && !_cards)
    {
        const auto& bag = ContainerOf(INVENTORY)->Items;
        const auto deck = std::ranges::find(bag, Deck, [](const auto& place) { return place.second.Vnum; });
        if (deck == bag.end()) return Inform("SAY_NO_CARDS");
        if (!Pay(CardGamePrice)) return Inform("SAY_NO_GOLD");
        GiveAway(ItemPos(deck->first), 1);
        _cards.emplace([this](std::string move) { Command("cards " + move); });
        Command("cards open");
        return _cards->Obey("p", 0);
    }
    if (!_cards) return;
    if (_cardsFullSince) return _cardsWaiting.push_back(words);
    if (what == "e") return EndCards();
    _cards->Obey(what, NumberIn(words, 2));
    if (_cards->IsFieldFull())
        _cardsFullSince = Now();
    else if (_cards->IsOver())
        EndCards();
}

void GameConnection::ClearCards(Moment now)
{
    if (!_cards || !_cardsFullSince || now < _cardsFullSince + ShownFor) return;
    _cardsFullSince = 0;
    _cards->ClearField();
    if (_cards->IsOver()) EndCards();
    for (const CommandWords& words : std::exchange(_cardsWaiting, {}))
        PlayCards(words);
}

void GameConnection::EndCards()
{
    const auto prize =
        std::ranges::find_if(Prizes, [this](const Prize& one) { return _cards->Points() >= one.points; });
    _cards.reset();
    Receive(MakeItems(prize->vnum, prize->count));
    Command("cards end");
}
}
