// Reads the short notation of layout files for rectangles. Distances count inwards from the named edges.
#include "text/ReadNumber.h"
#include "ui/Rectangle.h"
#include <cmath>

namespace Platform
{
namespace
{
struct Reader
{
    std::string_view rest;

    std::string_view Word()
    {
        rest.remove_prefix(std::min(rest.find_first_not_of(" \t\r\n"), rest.size()));
        const std::string_view word = rest.substr(0, rest.find_first_of(" \t\r\n"));
        rest.remove_prefix(word.size());
        return word;
    }
    static bool Number(std::string_view text, float& value) { return ReadNumber(text, value) && std::isfinite(value); }
    bool Pair(glm::vec2& values) { return Number(Word(), values.x) && Number(Word(), values.y); }
};

struct Notation
{
    glm::vec2 from{0.5f}, to{0.5f}, size{0}, pivot{0.5f};
    glm::bvec2 whole{false}; // as long as the parent
    float numbers[4] = {}, turn = 0;
    int count = 0;
    bool fills = false, sized = false;

    bool Read(std::string_view text)
    {
        Reader reader{text};
        for (std::string_view word = reader.Word(); !word.empty(); word = reader.Word())
            if (!ReadEdge(word) && !ReadWord(word, reader) && !ReadSize(word) &&
                (count == 4 || !Reader::Number(word, numbers[count++])))
                return false;
        return fills ? !sized && count != 2 && count != 3 : sized && (count == 0 || count == 2);
    }

    // Returns the offsets from the anchors to the lower left and the upper right corner.
    void Offsets(glm::vec2& min, glm::vec2& max)
    {
        if (fills)
        {
            if (count == 1) numbers[1] = numbers[2] = numbers[3] = numbers[0];
            min = {numbers[0], numbers[3]};
            max = {-numbers[2], -numbers[1]};
            return;
        }
        for (int axis = 0; axis < 2; ++axis)
        {
            const float tie = from[axis], inwards = tie == 1 ? -numbers[axis] : numbers[axis];
            min[axis] = inwards - tie * size[axis];
            max[axis] = min[axis] + size[axis];
            if (!whole[axis]) continue;
            from[axis] = 0;
            to[axis] = 1;
            min[axis] = numbers[axis]; // the same margin on both sides
            max[axis] = -numbers[axis];
        }
    }

private:
    bool ReadEdge(std::string_view word)
    {
        if (word == "left")
            from.x = to.x = 0;
        else if (word == "right")
            from.x = to.x = 1;
        else if (word == "bottom")
            from.y = to.y = 0;
        else if (word == "top")
            from.y = to.y = 1;
        else
            return false;
        return true;
    }
    bool ReadWord(std::string_view word, Reader& reader)
    {
        if (word == "fill")
        {
            from = {0, 0};
            to = {1, 1};
            fills = true;
        }
        else if (word == "area")
            fills = reader.Pair(from) && reader.Pair(to); // of the parent: lower left and upper right, 0 to 1
        else if (word == "pivot")
            return reader.Pair(pivot);
        else if (word == "turn")
            return Reader::Number(reader.Word(), turn);
        else
            return false;
        return fills;
    }
    bool ReadSize(std::string_view word) // "200x56", "*x56"
    {
        const size_t cross = word.find('x');
        if (cross == std::string_view::npos) return false;
        const std::string_view sides[2] = {word.substr(0, cross), word.substr(cross + 1)};
        for (int axis = 0; axis < 2; ++axis)
            if (!(whole[axis] = sides[axis] == "*") && !Reader::Number(sides[axis], size[axis])) return false;
        return sized = true;
    }
};
}

bool Rectangle::Read(std::string_view text)
{
    Notation written;
    if (!written.Read(text)) return false;
    glm::vec2 min, max;
    written.Offsets(min, max);
    SetPivot(written.pivot);
    SetAnchors(written.from, written.to);
    SetOffsets(min, max);
    if (written.turn != 0) SetRotation(written.turn);
    return true;
}
}
