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
const bool LabelPlacement::Filled = (Frame::Fill(FrameStep::Labels, &LabelPlacement::Settle), true);

static constexpr float Seconds = 0.15f; // to fade in or out

LabelPlacement::~LabelPlacement()
{
    if (_isAsking) std::erase(_asking, this);
}

void LabelPlacement::Ask(Rect area, glm::vec3 place, float nearer, float steps)
{
    constexpr float Seen = 0.5f; // units; of two texts at about the same distance, the visible one stays
    if (std::exchange(_isAsking, true)) return;
    _isNew = Clock::Frame() > _frame + 1;
    if (_isNew) _share = 0; // hidden until it has room
    _frame = Clock::Frame();
    _area = area;
    _distance = (OcclusionFader::Target ? glm::distance(*OcclusionFader::Target, place) : 0) - nearer -
                (!_isNew && _isFree ? Seen : 0);
    _highest = area.Size().y * steps + 1;
    _order = _asking.size();
    _asking.push_back(this);
}

static bool Touch(const Rect& a, const Rect& b)
{
    return a.min.x < b.max.x && b.min.x < a.max.x && a.min.y < b.max.y && b.min.y < a.max.y;
}

static Rect Lifted(const Rect& area, float lift)
{
    return {area.min + glm::vec2(0, lift), area.max + glm::vec2(0, lift)};
}

static Rect HeroOn(const Camera& camera)
{
    constexpr float Head = 0.45f, Feet = 1.1f, Aside = 0.35f; // units from the chest of the player's character
    const glm::vec2 chest = camera.ToSurface(*OcclusionFader::Target),
                    feet = camera.ToSurface(*OcclusionFader::Target - glm::vec3(0, Feet, 0));
    const float unit = glm::distance(chest, feet) / Feet;
    return {chest - unit * glm::vec2(Aside, Feet), chest + unit * glm::vec2(Aside, Head)};
}

void LabelPlacement::Settle()
{
    static std::vector<Rect> taken;
    taken = Buttons;
    std::ranges::sort(_asking, {},
                      [](const LabelPlacement* label) { return std::pair(label->_distance, label->_order); });
    const Ref<Camera> camera = OcclusionFader::Target ? Camera::Main() : Ref<Camera>();
    const Rect hero = camera ? HeroOn(*camera) : Rect();
    bool hasHero = false;
    for (LabelPlacement* label : _asking)
    {
        if (label->_distance > -Hero / 2 && !std::exchange(hasHero, true)) taken.push_back(hero);
        label->FindRoom(taken);
        label->_isAsking = false;
    }
    _asking.clear();
}

// Uses the text's own position or the nearest free one above it; near the ceiling also below it.
void LabelPlacement::FindRoom(std::vector<Rect>& taken)
{
    std::optional<float> lift = FindLift(taken, true);
    if (!lift && _area.max.y + _highest > Ceiling) lift = FindLift(taken, false);
    if (lift) taken.push_back(Lifted(_area, *lift));
    Turn(lift.has_value(), lift.value_or(0));
}

std::optional<float> LabelPlacement::FindLift(const std::vector<Rect>& taken, bool isUp) const
{
    constexpr float Apart = 0.01f;
    const float first = _highest > 1 ? std::min(Ceiling - _area.max.y, 0.0f) : 0;
    for (float lift = first; std::abs(lift - first) <= _highest && (lift <= first || _area.max.y + lift <= Ceiling);)
    {
        const Rect area = Lifted(_area, lift);
        const auto other = std::ranges::find_if(taken, [&](const Rect& one) { return Touch(one, area); });
        if (other == taken.end()) return lift;
        const float next = isUp ? other->max.y - _area.min.y + Apart : other->min.y - _area.max.y - Apart;
        if (isUp ? next <= lift : next >= lift)
            return {}; // no progress: the text is so large that the sum is rounded away
        lift = next;
    }
    return {};
}

// Hides a text soon after it has lost its room, and shows it again only when it has had room for a while.
void LabelPlacement::Turn(bool isFree, float lift)
{
    constexpr float Leaves = 0.08f, Returns = 0.4f, Speed = 12;
    const float dt = Clock::Delta();
    if (_isNew)
    {
        _share = 0;
        _wasSeen = _isFree = false;
    }
    _doubt = isFree == _isFree ? 0 : _doubt + dt;
    const bool appears = isFree && !_wasSeen;
    if (appears || _doubt > (isFree ? Returns : Leaves))
    {
        _isFree = isFree;
        _doubt = 0;
    }
    _wasSeen |= _isFree;
    _share = appears ? 1 : glm::clamp(_share + (_isFree ? dt : -dt) / Seconds, 0.0f, 1.0f);
    const bool isPushed = std::abs(lift) > std::abs(_lift); // moves at once, or another text would cover it meanwhile
    if (isFree) _lift = _isNew || _share == 0 || isPushed ? lift : glm::mix(_lift, lift, std::min(Speed * dt, 1.0f));
}
}
