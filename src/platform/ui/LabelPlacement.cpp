#include "ui/LabelPlacement.h"
#include "drawing/Camera.h"
#include "drawing/OcclusionFader.h"
#include "runtime/Clock.h"
#include "runtime/Frame.h"
#include <algorithm>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

namespace Platform
{
const bool LabelPlacement::IsRegistered = (Frame::AddToStep(FrameStep::Labels, &LabelPlacement::PlaceAll), true);

namespace
{
constexpr float MoveTolerance = 1; // pixels; a text that may not move has a `_maxOffset` of just this

bool Overlaps(const Rect& a, const Rect& b)
{
    return a.min.x < b.max.x && b.min.x < a.max.x && a.min.y < b.max.y && b.min.y < a.max.y;
}

Rect MovedUp(const Rect& area, float offset)
{
    return {area.min + glm::vec2(0, offset), area.max + glm::vec2(0, offset)};
}

// Returns the area of the player's character on the screen.
Rect GetPlayerArea(const Camera& camera)
{
    constexpr float Head = 0.45f, Feet = 1.1f, HalfWidth = 0.35f; // units from the chest of the player's character
    const glm::vec3 position = *OcclusionFader::Target;
    const glm::vec2 chest = camera.ToSurface(position), feet = camera.ToSurface(position - glm::vec3(0, Feet, 0));
    const float pixelsPerUnit = glm::distance(chest, feet) / Feet;
    return {chest - pixelsPerUnit * glm::vec2(HalfWidth, Feet), chest + pixelsPerUnit * glm::vec2(HalfWidth, Head)};
}
}

LabelPlacement::~LabelPlacement()
{
    if (_isRequested) std::erase(_requests, this);
}

void LabelPlacement::Request(Rect area, glm::vec3 worldPosition, float priority, float maxSteps)
{
    constexpr float ShownPriority = 0.5f; // units; of two texts at about the same distance, the visible one stays
    if (std::exchange(_isRequested, true)) return;
    _isNew = Clock::Frame() > _frame + 1;
    if (_isNew) _opacity = 0; // hidden until it has a free area
    _frame = Clock::Frame();
    _area = area;
    _distance = (OcclusionFader::Target ? glm::distance(*OcclusionFader::Target, worldPosition) : 0) - priority;
    if (!_isNew && _isShown) _distance -= ShownPriority;
    _maxOffset = area.Size().y * maxSteps + MoveTolerance;
    _order = _requests.size();
    _requests.push_back(this);
}

void LabelPlacement::PlaceAll()
{
    static std::vector<Rect> taken; // static to keep its capacity
    taken = ButtonAreas;
    std::ranges::sort(_requests, {},
                      [](const LabelPlacement* label) { return std::pair(label->_distance, label->_order); });
    const Ref<Camera> camera = OcclusionFader::Target ? Camera::Main() : Ref<Camera>();
    const Rect player = camera ? GetPlayerArea(*camera) : Rect();
    bool isPlayerTaken = false;
    for (LabelPlacement* label : _requests)
    {
        // The player's own texts come first and may cover the character, all others may not. The priorities of others
        // are below half of PlayerPriority.
        const bool isOfPlayer = label->_distance <= -PlayerPriority / 2;
        if (!isOfPlayer && !std::exchange(isPlayerTaken, true)) taken.push_back(player);
        label->FindFreeArea(taken);
        label->_isRequested = false;
    }
    _requests.clear();
}

// Uses the text's own position or the nearest free one above it; near the upper limit also below it.
void LabelPlacement::FindFreeArea(std::vector<Rect>& taken)
{
    std::optional<float> offset = FindOffset(taken, true);
    if (!offset && _area.max.y + _maxOffset > MaxY) offset = FindOffset(taken, false);
    if (offset) taken.push_back(MovedUp(_area, *offset));
    Update(offset.has_value(), offset.value_or(0));
}

// Moves the text in one direction past everything in its way. Returns null if it would have to move too far.
std::optional<float> LabelPlacement::FindOffset(const std::vector<Rect>& taken, bool isUp) const
{
    constexpr float Gap = 0.01f; // pixels
    const bool mayMove = _maxOffset > MoveTolerance;
    const float first = mayMove ? std::min(MaxY - _area.max.y, 0.0f) : 0;
    const auto isAllowed = [&](float offset) {
        return std::abs(offset - first) <= _maxOffset && (offset <= first || _area.max.y + offset <= MaxY);
    };
    for (float offset = first; isAllowed(offset);)
    {
        const Rect area = MovedUp(_area, offset);
        const auto other = std::ranges::find_if(taken, [&](const Rect& one) { return Overlaps(one, area); });
        if (other == taken.end()) return offset;
        const float next = isUp ? other->max.y - _area.min.y + Gap : other->min.y - _area.max.y - Gap;
        const bool hasMoved = isUp ? next > offset : next < offset;
        if (!hasMoved) return {}; // the text is so large that the gap is rounded away
        offset = next;
    }
    return {};
}

// Hides a text soon after it has lost its free area, and shows it again only when it has had one for a while.
void LabelPlacement::Update(bool isFree, float offsetY)
{
    constexpr float HideDelay = 0.08f, ShowDelay = 0.4f, FadeTime = 0.15f; // seconds
    constexpr float MoveSpeed = 12;                                        // share of the remaining distance per second
    const float dt = Clock::Delta();
    if (_isNew) _wasEverShown = _isShown = false;
    _changePending = isFree == _isShown ? 0 : _changePending + dt;
    const bool appearsFirst = isFree && !_wasEverShown;
    if (appearsFirst || _changePending > (isFree ? ShowDelay : HideDelay))
    {
        _isShown = isFree;
        _changePending = 0;
    }
    _wasEverShown |= _isShown;
    _opacity = appearsFirst ? 1 : glm::clamp(_opacity + (_isShown ? dt : -dt) / FadeTime, 0.0f, 1.0f);
    if (!isFree) return;
    // A text that is pushed away moves at once, or another text would cover it meanwhile.
    const bool isPushed = std::abs(offsetY) > std::abs(_offsetY);
    const bool isImmediate = _isNew || _opacity == 0 || isPushed;
    _offsetY = isImmediate ? offsetY : glm::mix(_offsetY, offsetY, std::min(MoveSpeed * dt, 1.0f));
}
}
