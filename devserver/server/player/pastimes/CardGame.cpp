#include "server/player/pastimes/CardGame.h"
#include "machine/Random.h"
#include <fmt/format.h>

using namespace Platform;

namespace DevServer
{
namespace
{
bool IsEmpty(const std::optional<CardGame::Card>& cell) { return !cell; }
bool HasCard(const std::optional<CardGame::Card>& cell) { return cell.has_value(); }
}

CardGame::CardGame(CommandSender sendCommand) : _sendCommand(std::move(sendCommand))
{
    for (int32_t colour = 1; colour <= 3; ++colour)
        for (int32_t value = 1; value <= 8; ++value)
            _deck.push_back({colour, value});
    for (size_t i = _deck.size() - 1; i > 0; --i) // shuffles
        std::swap(_deck[i], _deck[size_t(Random::Int(0, int32_t(i) + 1))]);
}

int32_t CardGame::ScoreOf(std::array<Card, 3> cards)
{
    std::ranges::sort(cards, {}, &Card::value);
    const bool isSequence = cards[0].value + 1 == cards[1].value && cards[1].value + 1 == cards[2].value;
    const bool isOneColour = cards[0].colour == cards[1].colour && cards[1].colour == cards[2].colour;
    const bool areEqual = cards[0].value == cards[2].value;
    if (isSequence) return isOneColour ? 100 : 30;
    return areEqual ? 60 : 0;
}

void CardGame::MakeMove(const std::string& action, size_t cell)
{
    if (action == "p") Deal();
    if (action == "a") Play(cell);
    if (action == "r") TakeBack(cell);
    if (action == "d") ThrowAway(cell);
}

void CardGame::Deal()
{
    for (size_t i = 0; i < _hand.size() && !_deck.empty(); ++i)
    {
        if (_hand[i]) continue;
        _hand[i] = _deck.back();
        _deck.pop_back();
        _sendCommand(fmt::format("d2h {} {} {}", i, _hand[i]->colour, _hand[i]->value));
    }
    _sendCommand(fmt::format("remaincard {}", _deck.size()));
}

void CardGame::Play(size_t handCell)
{
    const auto freeCell = std::ranges::find_if(_field, IsEmpty);
    if (handCell >= _hand.size() || !_hand[handCell] || freeCell == _field.end()) return;
    const Card card = *std::exchange(_hand[handCell], std::nullopt);
    *freeCell = card;
    _sendCommand(fmt::format("discardh {}", handCell));
    _sendCommand(fmt::format("n2f {} {} {} {}", handCell, freeCell - _field.begin(), card.colour, card.value));
    if (IsFieldFull()) ScoreField();
}

void CardGame::TakeBack(size_t fieldCell)
{
    const auto freeCell = std::ranges::find_if(_hand, IsEmpty);
    if (fieldCell >= _field.size() || !_field[fieldCell] || freeCell == _hand.end() || IsFieldFull()) return;
    const Card card = *std::exchange(_field[fieldCell], std::nullopt);
    *freeCell = card;
    _sendCommand(fmt::format("discardf {}", fieldCell));
    _sendCommand(fmt::format("f2h {} {} {} {}", fieldCell, freeCell - _hand.begin(), card.colour, card.value));
}

void CardGame::ThrowAway(size_t handCell)
{
    if (handCell >= _hand.size() || !_hand[handCell]) return;
    _hand[handCell].reset();
    _sendCommand(fmt::format("discardh {}", handCell));
}

void CardGame::ScoreField()
{
    const int32_t score = ScoreOf({*_field[0], *_field[1], *_field[2]});
    if (score == 0) return;
    _points += score;
    _sendCommand(fmt::format("fpoint {}", score));
    _sendCommand("reward"); // only shows an effect; the prize comes at the end of the game
    _sendCommand(fmt::format("point {}", _points));
}

void CardGame::ClearField()
{
    for (size_t i = 0; i < _field.size(); ++i)
        if (std::exchange(_field[i], std::nullopt)) _sendCommand(fmt::format("discardf {}", i));
}

bool CardGame::IsOver() const
{
    const auto cardsLeft = std::ranges::count_if(_hand, HasCard) + std::ranges::count_if(_field, HasCard);
    return _deck.empty() && cardsLeft < ptrdiff_t(_field.size());
}
}
