// Reads the short notation of layout files for rectangles. Distances count inwards from the named edges.
#include "text/ReadNumber.h"
#include "ui/Rectangle.h"
#include <cmath>

namespace Platform
{
namespace
{
struct WordReader
{
    std::string_view rest;

    std::string_view Next() // empty at the end
    {
        rest.remove_prefix(std::min(rest.find_first_not_of(" \t\r\n"), rest.size()));
        const std::string_view word = rest.substr(0, rest.find_first_of(" \t\r\n"));
        rest.remove_prefix(word.size());
        return word;
    }
    static bool ReadFinite(std::string_view word, float& value)
    {
        return ReadNumber(word, value) && std::isfinite(value);
    }
    bool ReadPair(glm::vec2& values) { return ReadFinite(Next(), values.x) && ReadFinite(Next(), values.y); }
};

struct Notation
{
    glm::vec2 anchorMin{0.5f}, anchorMax{0.5f}, size{0}, pivot{0.5f};
    glm::bvec2 isStretched{false}; // by axis: "*", as long as the parent
    float distances[4] = {};       // from the edges
    int distanceCount = 0;
    float rotation = 0;
    bool isFilling = false, hasSize = false;

    bool Read(std::string_view text)
    {
        WordReader reader{text};
        for (std::string_view word = reader.Next(); !word.empty(); word = reader.Next())
        {
            const bool isValid = ReadEdge(word) || ReadKeyword(word, reader) || ReadSize(word) || ReadDistance(word);
            if (!isValid) return false;
        }
        if (isFilling)
            return !hasSize && distanceCount != 2 && distanceCount != 3; // one for all sides, or one for each
        return hasSize && (distanceCount == 0 || distanceCount == 2);
    }

    // Returns the offsets from the anchors to the lower left and the upper right corner.
    void FindOffsets(glm::vec2& min, glm::vec2& max)
    {
        if (isFilling)
        {
            if (distanceCount == 1) distances[1] = distances[2] = distances[3] = distances[0];
            const auto [left, top, right, bottom] = distances;
            min = {left, bottom};
            max = {-right, -top};
            return;
        }
        for (int axis = 0; axis < 2; ++axis)
        {
            const float distance = distances[axis];
            if (isStretched[axis])
            {
                anchorMin[axis] = 0;
                anchorMax[axis] = 1;
                min[axis] = distance; // the same margin on both sides
                max[axis] = -distance;
                continue;
            }
            const float anchor = anchorMin[axis]; // 1 = the right or upper edge, from which inwards is negative
            min[axis] = (anchor == 1 ? -distance : distance) - anchor * size[axis];
            max[axis] = min[axis] + size[axis];
        }
    }

private:
    bool ReadEdge(std::string_view word)
    {
        if (word == "left")
            anchorMin.x = anchorMax.x = 0;
        else if (word == "right")
            anchorMin.x = anchorMax.x = 1;
        else if (word == "bottom")
            anchorMin.y = anchorMax.y = 0;
        else if (word == "top")
            anchorMin.y = anchorMax.y = 1;
        else
            return false;
        return true;
    }
    bool ReadKeyword(std::string_view word, WordReader& reader)
    {
        if (word == "fill")
        {
            anchorMin = {0, 0};
            anchorMax = {1, 1};
            return isFilling = true;
        }
        // A part of the parent: lower left and upper right corner, 0 to 1.
        if (word == "area") return isFilling = reader.ReadPair(anchorMin) && reader.ReadPair(anchorMax);
        if (word == "pivot") return reader.ReadPair(pivot);
        if (word == "turn") return WordReader::ReadFinite(reader.Next(), rotation);
        return false;
    }
    bool ReadSize(std::string_view word) // "200x56", "*x56"
    {
        const size_t cross = word.find('x');
        if (cross == std::string_view::npos) return false;
        const std::string_view lengths[2] = {word.substr(0, cross), word.substr(cross + 1)};
        for (int axis = 0; axis < 2; ++axis)
        {
            isStretched[axis] = lengths[axis] == "*";
            if (!isStretched[axis] && !WordReader::ReadFinite(lengths[axis], size[axis])) return false;
        }
        return hasSize = true;
    }
    bool ReadDistance(std::string_view word)
    {
        return distanceCount < 4 && WordReader::ReadFinite(word, distances[distanceCount++]);
    }
};
}

bool Rectangle::Read(std::string_view text)
{
    Notation notation;
    if (!notation.Read(text)) return false;
    glm::vec2 min, max;
    notation.FindOffsets(min, max);
    SetPivot(notation.pivot);
    SetAnchors(notation.anchorMin, notation.anchorMax);
    SetOffsets(min, max);
    if (notation.rotation != 0) SetRotation(notation.rotation);
    return true;
}
}
