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
// 24 cards of three colours, from 1 to 8. Three on the field count if they are a row or have one value.
class CardGame
{
public:
    struct Card
    {
        int32_t colour = 0, value = 0;
    };
    using Tell = std::function<void(std::string)>; // to the player's board
    explicit CardGame(Tell tell);

    void Obey(const std::string& what, size_t place); // "p", "a" 2, "r" 0, "d" 4
    void ClearField();                                // once three were counted
    bool IsFieldFull() const
    {
        return std::ranges::all_of(_field, [](const auto& card) { return card.has_value(); });
    }
    bool IsOver() const; // nothing is left to play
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
