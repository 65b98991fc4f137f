// Blocks the cells of a land where nobody can walk, once all props and plants are there.
#include "Land.h"
#include <glm/geometric.hpp>

bool Land::Deck::Contains(glm::vec2 position, float margin) const
{
    const glm::vec2 direction = glm::normalize(end - start), offset = position - start;
    const float along = glm::dot(offset, direction);
    const float aside = std::abs(offset.x * direction.y - offset.y * direction.x);
    return along > -margin && along < glm::distance(start, end) + margin && aside < halfWidth + margin;
}

namespace
{
constexpr float MaxStep = 0.6f; // units that people climb or drop at the edge of a deck

class CellFinisher
{
public:
    explicit CellFinisher(Land& land) : _land(land), _row(size_t(land.size.x)), _isDeck(land.cells.size()) {}

    // Opens the strip of a bridge or a pier, whatever is below it, and blocks its sides and railings.
    void OpenDeck(const Land::Deck& deck)
    {
        constexpr float Railing = 1;                       // units around the deck that are blocked
        constexpr float Rim = 0.25f, MinHalfWidth = 0.85f; // units; cells lie across the edge
        Land::Deck open = deck, withRailings = deck;
        open.start += BlockedEnd(deck, deck.start, deck.startHeight);
        open.end += BlockedEnd(deck, deck.end, deck.endHeight);
        open.halfWidth = std::max(open.halfWidth - Rim, MinHalfWidth);
        withRailings.halfWidth += Railing;
        const glm::ivec2 low(glm::min(deck.start, deck.end) - withRailings.halfWidth - 2.0f);
        const glm::ivec2 high(glm::max(deck.start, deck.end) + withRailings.halfWidth + 2.0f);
        for (int y = low.y; y <= high.y; ++y)
            for (int x = low.x; x <= high.x; ++x)
            {
                const glm::vec2 centre = glm::vec2(x, y) + 0.5f;
                if (!_land.Contains(x, y) || !withRailings.Contains(centre, Railing)) continue;
                const size_t cell = _land.CellAt(x, y);
                if (open.Contains(centre) && withRailings.Contains(centre))
                {
                    _land.cells[cell] &= uint8_t(~(Land::Blocked | Land::Wet));
                    _isDeck[cell] = true;
                }
                // Blocks the railings, and cells around them from which the deck is too high to step onto.
                else if (!_isDeck[cell] && (withRailings.Contains(centre) || IsFarBelow(deck, centre)))
                    Block(cell);
            }
    }

    // Paths lead in eight directions, and players hardly get out of gaps that are one cell wide.
    void CloseGaps()
    {
        while (BlockNarrowGaps() || BlockBesideCorners())
        {
        }
    }

    // Blocks the insides of houses, and everything else that can't be reached from the named places.
    void BlockUnreachableCells(const std::vector<MapText::Place>& places)
    {
        std::vector<size_t> starts;
        for (const MapText::Place& place : places)
        {
            const size_t cell = _land.CellAt(place.position);
            // Sounds may come from where nobody can walk.
            if (!place.name.starts_with("sound-") && !IsBlocked(cell)) starts.push_back(cell);
        }
        if (starts.empty()) return;
        const std::vector<bool> isReached = FindReachableCells(_land, std::move(starts));
        for (size_t cell = 0; cell < isReached.size(); ++cell)
            if (!isReached[cell]) Block(cell);
    }

private:
    // If a deck ends above water, goods block its last boards, so that nobody runs on into the air. Returns the vector
    // from the deck's end to that of its open part.
    glm::vec2 BlockedEnd(const Land::Deck& deck, glm::vec2 end, float height) const
    {
        constexpr float LengthOfGoods = 1.4f;
        const glm::vec2 inwards = glm::normalize(deck.start + deck.end - end * 2.0f);
        return height - _land.Height(end - inwards) > MaxStep ? inwards * LengthOfGoods : glm::vec2(0);
    }
    // Is the ground too far below the deck's nearer end to step onto it?
    bool IsFarBelow(const Land::Deck& deck, glm::vec2 position) const
    {
        const bool isAtStart = glm::distance(position, deck.start) < glm::distance(position, deck.end);
        return (isAtStart ? deck.startHeight : deck.endHeight) - _land.Height(position) > MaxStep;
    }

    // Blocks open cells that belong to no open square of 2 x 2. Returns true if there were any.
    bool BlockNarrowGaps()
    {
        const size_t previousCount = _blockedCount;
        const auto isOpenSquare = [&](size_t first) {
            return !IsBlocked(first) && !IsBlocked(first + 1) && !IsBlocked(first + _row) &&
                   !IsBlocked(first + _row + 1);
        };
        for (size_t cell = _row + 1; cell + _row + 1 < _land.cells.size(); ++cell)
            if (!IsBlocked(cell) && !_isDeck[cell] && !isOpenSquare(cell) && !isOpenSquare(cell - 1) &&
                !isOpenSquare(cell - _row) && !isOpenSquare(cell - _row - 1))
                Block(cell);
        return _blockedCount > previousCount;
    }

    // Where two blocked cells touch only at a corner, blocks one beside them, too, so that no path leads between them.
    // Returns true if there were any.
    bool BlockBesideCorners()
    {
        const size_t previousCount = _blockedCount;
        for (size_t a = 0; a + _row + 1 < _land.cells.size(); ++a)
        {
            const size_t b = a + 1, c = a + _row, d = c + 1; // b is beside a; c and d are below them
            const bool isDiagonal =
                IsBlocked(a) == IsBlocked(d) && IsBlocked(b) == IsBlocked(c) && IsBlocked(a) != IsBlocked(b);
            if (!isDiagonal) continue;
            const size_t firstOpen = IsBlocked(a) ? b : a, secondOpen = IsBlocked(a) ? c : d;
            Block(_isDeck[firstOpen] ? secondOpen : firstOpen);
        }
        return _blockedCount > previousCount;
    }

    bool IsBlocked(size_t cell) const { return _land.cells[cell] & Land::Blocked; }
    void Block(size_t cell)
    {
        _land.cells[cell] |= Land::Blocked;
        ++_blockedCount;
    }

    Land& _land;
    const size_t _row; // cells in a row
    std::vector<bool> _isDeck;
    size_t _blockedCount = 0; // cells that this class has blocked
};
}

std::vector<bool> FindReachableCells(const Land& land, std::vector<size_t> starts)
{
    const size_t row = size_t(land.size.x);
    std::vector<bool> isReached(land.cells.size());
    for (const size_t cell : starts)
        isReached[cell] = true;
    std::vector<size_t> pending = std::move(starts); // reached cells whose neighbours haven't been visited yet
    while (!pending.empty())
    {
        const size_t cell = pending.back();
        pending.pop_back();
        // No path leads from the end of a row to the next one, as the map's border is blocked.
        for (const size_t neighbour : {cell - 1, cell + 1, cell - row, cell + row})
        {
            if (neighbour >= isReached.size() || isReached[neighbour] || land.cells[neighbour] & Land::Blocked)
                continue;
            isReached[neighbour] = true;
            pending.push_back(neighbour);
        }
    }
    return isReached;
}

void FinishCells(Land& land, const MapText& text)
{
    CellFinisher finisher(land);
    for (const Land::Deck& deck : land.decks)
        finisher.OpenDeck(deck);
    finisher.CloseGaps();
    finisher.BlockUnreachableCells(text.places);
}
