// Closes the cells of a land where nobody can walk, once everything stands there.
#include "Land.h"
#include <glm/geometric.hpp>

bool Land::Deck::Has(glm::vec2 at, float around) const
{
    const glm::vec2 way = glm::normalize(to - from), off = at - from;
    const float along = glm::dot(off, way);
    return along > -around && along < glm::distance(from, to) + around &&
           std::abs(off.x * way.y - off.y * way.x) < half + around;
}

namespace
{
class Closer
{
public:
    explicit Closer(Land& land) : _land(land), _isDeck(land.cells.size()) {}

    // Opens the strip of a bridge or a pier, whatever is below it, and closes its sides and railings.
    void Open(const Land::Deck& deck)
    {
        constexpr float Rim = 0.25f, Railing = 1, Narrowest = 0.85f, Step = 0.6f; // cells lie across the edge
        Land::Deck inner = deck, sides = deck;
        inner.from += TipOf(deck, deck.from, deck.heights.x);
        inner.to += TipOf(deck, deck.to, deck.heights.y);
        inner.half = std::max(inner.half - Rim, Narrowest);
        sides.half += Railing;
        const glm::ivec2 low = glm::ivec2(glm::min(deck.from, deck.to) - sides.half - 2.0f),
                         high = glm::ivec2(glm::max(deck.from, deck.to) + sides.half + 2.0f);
        for (int y = low.y; y <= high.y; ++y)
            for (int x = low.x; x <= high.x; ++x)
            {
                const glm::vec2 middle = glm::vec2(x, y) + 0.5f;
                if (!_land.Holds(x, y) || !sides.Has(middle, Railing)) continue;
                const size_t cell = _land.CellAt(x, y);
                if (!sides.Has(middle)) // before it or beside it
                {
                    const bool isFrom = glm::distance(middle, deck.from) < glm::distance(middle, deck.to);
                    if (!_isDeck[cell] && (isFrom ? deck.heights.x : deck.heights.y) - _land.Height(middle) > Step)
                        Close(cell);
                }
                else if (inner.Has(middle))
                {
                    _land.cells[cell] &= uint8_t(~(Land::Blocked | Land::Wet));
                    _isDeck[cell] = true;
                }
                else if (!_isDeck[cell])
                    Close(cell);
            }
    }

    // If a deck ends above water, goods block its last boards, so that nobody runs on into the air.
    glm::vec2 TipOf(const Land::Deck& deck, glm::vec2 end, float height) const
    {
        constexpr float Goods = 1.4f, Drop = 0.6f;
        const glm::vec2 in = glm::normalize(deck.from + deck.to - end * 2.0f);
        return height - _land.Height(end - in) > Drop ? in * Goods : glm::vec2(0);
    }

    void CloseGaps()
    {
        while (CloseSlots() || CloseCorners())
        {
        }
    }

    // Closes the insides of houses, and everything else that can't be reached from the named places.
    void CloseWhatIsCutOff(const std::vector<MapText::Place>& places)
    {
        std::vector<bool> reached(_land.cells.size());
        std::vector<size_t> open;
        const auto reach = [&](size_t cell) {
            if (!IsClosed(cell) && !reached[cell])
            {
                reached[cell] = true;
                open.push_back(cell);
            }
        };
        for (const MapText::Place& place : places)
            if (!place.name.starts_with("sound-")) reach(_land.CellAt(place.at));
        if (open.empty()) return;
        while (!open.empty())
        {
            const size_t cell = open.back(), row = size_t(_land.size.x);
            open.pop_back();
            for (const size_t next : {cell - 1, cell + 1, cell - row, cell + row})
                reach(next); // the rim is closed
        }
        for (size_t cell = 0; cell < reached.size(); ++cell)
            if (!reached[cell]) Close(cell);
    }

private:
    // Closes gaps that are one cell wide, as players hardly get out of them. Returns true if there were any.
    bool CloseSlots()
    {
        const size_t row = size_t(_land.size.x), before = _closed;
        const auto isRoom = [&](size_t a) {
            return !IsClosed(a) && !IsClosed(a + 1) && !IsClosed(a + row) && !IsClosed(a + row + 1);
        };
        for (size_t cell = row + 1; cell + row + 1 < _land.cells.size(); ++cell)
            if (!IsClosed(cell) && !_isDeck[cell] && !isRoom(cell) && !isRoom(cell - 1) && !isRoom(cell - row) &&
                !isRoom(cell - row - 1))
                Close(cell);
        return _closed > before;
    }

    // Ways lead in eight directions. Where two closed cells touch only at a corner, one beside them is closed, too.
    bool CloseCorners()
    {
        const size_t row = size_t(_land.size.x), before = _closed;
        for (size_t a = 0; a + row + 1 < _land.cells.size(); ++a)
        {
            const size_t b = a + 1, c = a + row, d = c + 1;
            if (IsClosed(a) != IsClosed(d) || IsClosed(b) != IsClosed(c) || IsClosed(a) == IsClosed(b)) continue;
            const size_t first = IsClosed(a) ? b : a, second = IsClosed(a) ? c : d;
            Close(_isDeck[first] ? second : first);
        }
        return _closed > before;
    }

    bool IsClosed(size_t cell) const { return _land.cells[cell] & Land::Blocked; }
    void Close(size_t cell)
    {
        _land.cells[cell] |= Land::Blocked;
        ++_closed;
    }

    Land& _land;
    std::vector<bool> _isDeck;
    size_t _closed = 0; // cells so far
};
}

void CloseCells(Land& land, const MapText& text)
{
    Closer closer(land);
    for (const Land::Deck& deck : land.decks)
        closer.Open(deck);
    closer.CloseGaps();
    closer.CloseWhatIsCutOff(text.places);
}
