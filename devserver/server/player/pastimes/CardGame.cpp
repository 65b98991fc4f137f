#include "server/player/pastimes/CardGame.h"
#include "machine/Random.h"
#include <fmt/format.h>

using namespace Platform;

namespace DevServer
{
namespace
{
bool IsEmpty(const std::optional<CardGame::Card>& place) { return !place; }
}

CardGame::CardGame(Tell tell) : _tell(std::move(tell))
{
    for (int32_t colour = 1; colour <= 3; ++colour)
        for (int32_t value = 1; value <= 8; ++value)
            _deck.push_back({colour, value});
    for (size_t i = _deck.size() - 1; i > 0; --i)
        std::swap(_deck[i], _deck[size_t(Random::Int(0, int32_t(i) + 1))]);
}

int32_t CardGame::Worth(std::array<Card, 3> cards)
{
    std::ranges::sort(cards, {}, &Card::value);
    const bool isRow = cards[0].value + 1 == cards[1].value && cards[1].value + 1 == cards[2].value;
    const bool isOneColour = cards[0].colour == cards[1].colour && cards[1].colour == cards[2].colour;
    if (isRow) return isOneColour ? 100 : 30;
    return cards[0].value == cards[2].value ? 60 : 0;
}

void CardGame::Obey(const std::string& what, size_t place)
{
    if (what == "p") Deal();
    if (what == "a") Play(place);
    if (what == "r") TakeBack(place);
    if (what == "d") ThrowAway(place);
}

void CardGame::Deal()
{
    for (size_t i = 0; i < _hand.size() && !_deck.empty(); ++i)
    {
        if (_hand[i]) continue;
        _hand[i] = _deck.back();
        _deck.pop_back();
        _tell(fmt::format("d2h {} {} {}", i, _hand[i]->colour, _hand[i]->value));
    }
    _tell(fmt::format("remaincard {}", _deck.size()));
}

void CardGame::Play(size_t hand)
{
    const auto free = std::ranges::find_if(_field, IsEmpty);
    if (hand >= _hand.size() || !_hand[hand] || free == _field.end()) return;
    *free = std::exchange(_hand[hand], std::nullopt);
    _tell(fmt::format("discardh {}", hand));
    _tell(fmt::format("n2f {} {} {} {}", hand, free - _field.begin(), (*free)->colour, (*free)->value));
    if (IsFieldFull()) Count();
}

void CardGame::TakeBack(size_t field)
{
    const auto free = std::ranges::find_if(_hand, IsEmpty);
    if (field >= _field.size() || !_field[field] || free == _hand.end() || IsFieldFull()) return;
    *free = std::exchange(_field[field], std::nullopt);
    _tell(fmt::format("discardf {}", field));
    _tell(fmt::format("f2h {} {} {} {}", field, free - _hand.begin(), (*free)->colour, (*free)->value));
}

void CardGame::ThrowAway(size_t hand)
{
    if (hand >= _hand.size() || !_hand[hand]) return;
    _hand[hand].reset();
    _tell(fmt::format("discardh {}", hand));
}

void CardGame::Count()
{
    const int32_t worth = Worth({*_field[0], *_field[1], *_field[2]});
    if (worth == 0) return;
    _points += worth;
    _tell(fmt::format("fpoint {}", worth));
    _tell("reward");
    _tell(fmt::format("point {}", _points));
}

void CardGame::ClearField()
{
    for (size_t i = 0; i < _field.size(); ++i)
        if (std::exchange(_field[i], std::nullopt)) _tell(fmt::format("discardf {}", i));
}

bool CardGame::IsOver() const
{
    const auto left = std::ranges::count_if(_hand, [](const auto& card) { return card.has_value(); }) +
                      std::ranges::count_if(_field, [](const auto& card) { return card.has_value(); });
    return _deck.empty() && left < ptrdiff_t(_field.size());
}
}
