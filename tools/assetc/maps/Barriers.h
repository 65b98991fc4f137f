#pragma once
#include "MapText.h"

// The fences and dry walls of a map, which consist of pieces: one prop each.
class Barriers
{
public:
    explicit Barriers(const std::vector<MapText::Prop>& props) : _props(props) {}

    // Is it the last piece of a row, or the last one before a gap?
    bool IsLastInRow(size_t i) const { return _props[i].lengthInRow > 0 && !AreJoined(i, i + 1); }

    // Throws where two rows cross. Where they meet, one has to end, and a fence has to end before a wall, not inside
    // it.
    void RefuseCrossing(size_t i) const;

private:
    struct Segment
    {
        glm::vec2 start, end;
    };
    bool AreJoined(size_t i, size_t next) const; // roads leave gaps
    Segment SegmentOf(size_t i) const;
    static Segment FullLengthOf(const MapText::Prop& prop);
    static bool EndsInside(const MapText::Prop& fence, const MapText::Prop& wall);
    static bool DoCross(const Segment& a, const Segment& b);

    const std::vector<MapText::Prop>& _props;
};

float DistanceToSegment(glm::vec2 position, glm::vec2 start, glm::vec2 end);
