#include "Barriers.h"
#include <glm/geometric.hpp>

float DistanceToSegment(glm::vec2 position, glm::vec2 start, glm::vec2 end)
{
    const glm::vec2 toEnd = end - start;
    return glm::distance(position, start + toEnd * NearestFraction(position, start, toEnd));
}

void Barriers::RefuseCrossing(size_t i) const
{
    const MapText::Prop& prop = _props[i];
    if (prop.description.shape == "fence")
        for (const MapText::Prop& wall : _props)
            if (wall.description.shape == "stonewall" && wall.lengthInRow > 0 && EndsInside(prop, wall))
                throw std::runtime_error(
                    fmt::format("an end of this fence sticks in the wall of line {}", wall.lineNumber));
    if (prop.lengthInRow == 0) return;
    for (size_t k = 0; k < i; ++k)
    {
        const MapText::Prop& other = _props[k];
        if (other.lineNumber != prop.lineNumber && other.lengthInRow > 0 && DoCross(SegmentOf(i), SegmentOf(k)))
            throw std::runtime_error(fmt::format("{} runs through the {} of line {}", prop.description.shape,
                                                 other.description.shape, other.lineNumber));
    }
}

bool Barriers::AreJoined(size_t i, size_t next) const
{
    return next < _props.size() && _props[i].lineNumber == _props[next].lineNumber &&
           glm::distance(_props[i].position, _props[next].position) < _props[i].lengthInRow * 1.3f;
}

// The end of a row may lie in the middle of another one, so it counts as shorter. At a joint the segments overlap, so
// that nothing slips through.
Barriers::Segment Barriers::SegmentOf(size_t i) const
{
    constexpr float ToEnd = 0.35f, ToJoint = 0.52f; // shares of the piece's length, from its centre
    const MapText::Prop& prop = _props[i];
    // Along the row: the front of a piece looks to the right of it.
    const glm::vec2 ahead = glm::vec2(-std::cos(prop.turn), -std::sin(prop.turn)) * prop.lengthInRow;
    const bool isJoinedBefore = i > 0 && AreJoined(i - 1, i), isJoinedBehind = AreJoined(i, i + 1);
    return {prop.position - ahead * (isJoinedBefore ? ToJoint : ToEnd),
            prop.position + ahead * (isJoinedBehind ? ToJoint : ToEnd)};
}

Barriers::Segment Barriers::FullLengthOf(const MapText::Prop& prop)
{
    const glm::vec2 half = glm::vec2(std::cos(prop.turn), std::sin(prop.turn)) * prop.lengthInRow / 2.0f;
    return {prop.position - half, prop.position + half};
}

bool Barriers::EndsInside(const MapText::Prop& fence, const MapText::Prop& wall)
{
    constexpr float HalfThickness = 0.3f; // units, of a wall
    const Segment ofFence = FullLengthOf(fence), ofWall = FullLengthOf(wall);
    return DistanceToSegment(ofFence.start, ofWall.start, ofWall.end) < HalfThickness ||
           DistanceToSegment(ofFence.end, ofWall.start, ofWall.end) < HalfThickness;
}

bool Barriers::DoCross(const Segment& a, const Segment& b)
{
    // Negative at one side of the segment, positive at the other.
    const auto side = [](const Segment& segment, glm::vec2 position) {
        return (segment.end.x - segment.start.x) * (position.y - segment.start.y) -
               (segment.end.y - segment.start.y) * (position.x - segment.start.x);
    };
    return side(a, b.start) * side(a, b.end) < 0 && side(b, a.start) * side(b, a.end) < 0;
}
