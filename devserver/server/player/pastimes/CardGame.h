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
    using Tell = std::function<void(std::string)>; // sends a command to the player's board
    explicit CardGame(Tell tell);

    void Obey(const std::string& what, size_t place); // "p" deals, "a" 2 plays, "r" 0 takes back, "d" 4 throws away
    void ClearField();                                // after a full field has been shown
    bool IsFieldFull() const
    {
        return std::ranges::all_of(_field, [](const auto& card) { return card.has_value(); });
    }
    bool IsOver() const; // fewer than three cards are left
    int32_t Points() const { return _points; }

    static int32_t Worth(std::array<Card, 3> cards);

private:
    template<size_t N> using Row = std::array<std::optional<Card>, N>;
    void Deal();
    void Play(size_t hand);
    void TakeBack(size_t field);
    void ThrowAway(size_t hand);
    void Count();

    Tell _tell;
    std::vector<Card> _deck;
    Row<5> _hand;
    Row<3> _field;
    int32_t _points = 0;
};
}
