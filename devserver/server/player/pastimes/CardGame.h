#pragma once
#include <algorithm>
#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace DevServer
{
// A game with 24 cards: three colours with the values 1 to 8. Three cards on the field score if they are a sequence or
// equal.
class CardGame
{
public:
    struct Card
    {
        int32_t colour = 0, value = 0;
    };
    using CommandSender = std::function<void(std::string)>; // sends a command to the player's board
    explicit CardGame(CommandSender sendCommand);

    // Actions: "p" deals, "a" plays the card in this cell of the hand, "d" throws it away, "r" takes back the card in
    // this cell of the field.
    void MakeMove(const std::string& action, size_t cell);
    void ClearField(); // after a full field has been shown
    bool IsFieldFull() const
    {
        return std::ranges::all_of(_field, [](const auto& card) { return card.has_value(); });
    }
    bool IsOver() const; // fewer than three cards are left
    int32_t Points() const { return _points; }

    static int32_t ScoreOf(std::array<Card, 3> cards);

private:
    template<size_t N> using Row = std::array<std::optional<Card>, N>;
    void Deal(); // fills the hand
    void Play(size_t handCell);
    void TakeBack(size_t fieldCell);
    void ThrowAway(size_t handCell);
    void ScoreField();

    CommandSender _sendCommand;
    std::vector<Card> _deck;
    Row<5> _hand;
    Row<3> _field;
    int32_t _points = 0;
};
}
