#include "drawing/OcclusionFader.h"
#include "drawing/Mesh.h"
#include <glm/geometric.hpp>
#include <span>

namespace Platform
{
namespace
{
constexpr float LookAhead = 0.2f;                  // seconds by which movements are foreseen
constexpr float QuickFade = 0.1f, SlowFade = 0.4f; // seconds
constexpr float StayFaded = 0.6f;                  // seconds after the object was last in the way
}

// ---- the beam

OcclusionFader::Beam::Beam(glm::vec3 eye)
    : _eye(eye), _target(Target.value_or(eye)), _eyeSoon(eye + EyeVelocity * LookAhead),
      _targetSoon(_target + TargetVelocity * LookAhead)
{
    // Units before the character at which the volumes end. Objects beside the character may hide the feet.
    constexpr float Gap = 0.7f, GapBeforeFeet = 3;
    constexpr float Thin = 0.2f; // a wall may be close beside a character who walks along it
    const glm::vec3 feet = _target - glm::vec3(0, 1, 0);
    _volumes[ToChest] = MakeVolume(_eye, _target, Gap);
    _volumes[ToChestSoon] = MakeVolume(_eyeSoon, _targetSoon, Gap);
    _volumes[ToFeet] = MakeVolume(_eye, feet, GapBeforeFeet);
    _thinVolumes = {MakeVolume(_eye, _target, Gap, Thin), MakeVolume(_eyeSoon, _targetSoon, Gap, Thin),
                    MakeVolume(_eye, feet, GapBeforeFeet, Thin)};

    // An object in this box would fill half of the picture. The box reaches as far as the camera will soon move.
    const glm::mat3& axes = _volumes[ToChest].solid.axes;
    const float halfLength = 0.9f + std::max(glm::dot(_eyeSoon - eye, axes[2]), 0.0f) / 2;
    _volumes[AroundCamera] = MakeVolume({eye + axes[2] * halfLength, 0.3f, {1.3f, 0.1f, halfLength}, axes});
    AddSightLines();
}

void OcclusionFader::Beam::AddSightLines()
{
    constexpr float MaxShare = 0.8f, MaxLength = 10;       // of the distance to the character; in units
    constexpr float HalfWidth = 0.65f, HalfHeight = 0.36f; // of the picture at a distance of 1
    constexpr float Raise = 0.1f; // the character stands a little below the centre of the picture
    const glm::mat3& axes = _volumes[ToChest].solid.axes;
    const float length = std::min(glm::distance(_eye, _target) * MaxShare, MaxLength);
    _sightLow = _sightHigh = _eye;
    for (size_t i = 0; i < LineCount; ++i)
    {
        const float x = (float(i % Columns) + 0.5f) / Columns * 2 - 1; // -1 to 1
        const float y = (float(i / Columns) + 0.5f) / Rows * 2 - 1;
        const glm::vec3 line = (axes[2] + axes[0] * (x * HalfWidth) + axes[1] * (y * HalfHeight + Raise)) * length;
        _sightLines[i] = line;
        _sightLow = glm::min(_sightLow, _eye + line);
        _sightHigh = glm::max(_sightHigh, _eye + line);
    }
}

OcclusionFader::Beam::Volume OcclusionFader::Beam::MakeVolume(const RoundedBox& solid)
{
    const glm::vec3 half = solid.BoundsHalfSize();
    return {solid, solid.centre - half, solid.centre + half};
}

// Returns a long box from behind the eye to `gap` units before the target.
OcclusionFader::Beam::Volume OcclusionFader::Beam::MakeVolume(glm::vec3 eye, glm::vec3 target, float gap,
                                                              float thickness)
{
    constexpr float Behind = 0.5f; // units by which the box begins behind the camera
    constexpr float Radius = 0.2f, HalfWidth = 0.2f, HalfHeight = 0.3f;
    constexpr float Tiny = 1e-5f; // avoids the direction of a vector without a length
    const glm::vec3 ahead = glm::normalize(target - eye + glm::vec3(0, 0, Tiny));
    const glm::vec3 right = glm::normalize(glm::cross(ahead, glm::vec3(0, 1, 0)) + glm::vec3(Tiny, 0, 0));
    const float halfLength = std::max(glm::distance(target, eye) - gap + Behind, 0.1f) / 2;
    return MakeVolume({eye + ahead * (halfLength - Behind),
                       Radius * thickness,
                       {HalfWidth * thickness, HalfHeight, halfLength},
                       {right, glm::cross(right, ahead), ahead}});
}

bool OcclusionFader::Beam::Overlaps(glm::vec3 low, glm::vec3 high) const
{
    if (!Target) return false;
    constexpr float Knees = 0.8f; // units below the chest: floors and steps hide nobody if the camera is above them
    if (high.y <= std::min(Target->y - Knees, _eye.y)) return false;
    const auto overlaps = [&](glm::vec3 otherLow, glm::vec3 otherHigh) {
        return glm::all(glm::lessThan(low, otherHigh)) && glm::all(glm::lessThan(otherLow, high));
    };
    return overlaps(_sightLow, _sightHigh) ||
           std::ranges::any_of(_volumes, [&](const Volume& volume) { return overlaps(volume.low, volume.high); });
}

bool OcclusionFader::Beam::AcceptsAny(const Mesh& mesh, size_t firstIndex, size_t indexCount, const glm::mat4& toWorld,
                                      auto accepts) const
{
    for (size_t i = firstIndex; i + 2 < firstIndex + indexCount; i += 3)
    {
        const auto corner = [&](size_t k) {
            return glm::vec3(toWorld * glm::vec4(mesh.Vertices()[mesh.Indices()[i + k]].position, 1));
        };
        const Triangle triangle{corner(0), corner(1), corner(2)};
        const auto& [a, b, c] = triangle;
        if (Overlaps(glm::min(a, glm::min(b, c)), glm::max(a, glm::max(b, c))) && accepts(triangle)) return true;
    }
    return false;
}

void OcclusionFader::Beam::FindHitLines(const Triangle& triangle, SightLines& hit) const
{
    const glm::vec3 a = triangle[0] - _eye, b = triangle[1] - _eye, c = triangle[2] - _eye;
    const glm::vec3 ab = glm::cross(a, b), bc = glm::cross(b, c), ca = glm::cross(c, a), normal = ab + bc + ca;
    const float planeDistance = glm::dot(normal, a); // the sign tells which side faces the camera
    for (size_t i = 0; i < hit.size(); ++i)
    {
        const glm::vec3& line = _sightLines[i];
        const float x = glm::dot(line, ab), y = glm::dot(line, bc), z = glm::dot(line, ca);
        // The line hits if it is on the same side of all three edges, and long enough: it meets the triangle at the
        // share planeDistance / (x + y + z) of its length.
        const bool hitsFront = planeDistance > 0 && x >= 0 && y >= 0 && z >= 0 && x + y + z >= planeDistance;
        const bool hitsBack = planeDistance < 0 && x <= 0 && y <= 0 && z <= 0 && x + y + z <= planeDistance;
        if (hitsFront || hitsBack) hit.set(i);
    }
}

OcclusionFader::Obstruction OcclusionFader::Beam::FindObstruction(const Mesh& mesh, size_t firstIndex,
                                                                  size_t indexCount, const glm::mat4& toWorld) const
{
    // Sight lines that end at one object: it crowds the picture; even its ghost would cover it.
    constexpr size_t Crowding = 20, Covering = 30;
    SightLines hitLines;
    bool hides = false, willHide = false, isAtCamera = false;
    AcceptsAny(mesh, firstIndex, indexCount, toWorld, [&](const Triangle& triangle) {
        const auto touches = [&](VolumeIndex volume) { return Touches(_volumes[volume].solid, triangle); };
        FindHitLines(triangle, hitLines);
        hides = hides || touches(ToChest) || touches(ToFeet);
        willHide = willHide || touches(ToChestSoon);
        isAtCamera = isAtCamera || touches(AroundCamera);
        return hides && isAtCamera; // no other triangle can change the result
    });
    if (isAtCamera || hitLines.count() >= Covering) return hides ? Obstruction::Covers : Obstruction::AtCamera;
    if (hides) return Obstruction::Hides;
    if (willHide) return Obstruction::WillHide;
    return hitLines.count() >= Crowding ? Obstruction::Crowds : Obstruction::None;
}

OcclusionFader::Obstruction OcclusionFader::Beam::FindObstruction(const Mesh& mesh, const glm::mat4& toWorld) const
{
    const glm::vec3 centre = toWorld * glm::vec4(mesh.Centre(), 1);
    const float radius = mesh.Radius() * glm::length(glm::vec3(toWorld[1]));
    if (!Overlaps(centre - radius, centre + radius)) return Obstruction::None;
    return FindObstruction(mesh, 0, mesh.Indices().size(), toWorld);
}

bool OcclusionFader::Beam::IsBlockedBy(const Mesh& mesh, size_t firstIndex, size_t indexCount,
                                       const glm::mat4& toWorld) const
{
    return AcceptsAny(mesh, firstIndex, indexCount, toWorld, [&](const Triangle& triangle) {
        return std::ranges::any_of(_thinVolumes, [&](const Volume& thin) { return Touches(thin.solid, triangle); });
    });
}

// Returns whether a line passes through an upright cylinder.
bool OcclusionFader::Beam::Crosses(glm::vec3 from, glm::vec3 to, const Cylinder& body)
{
    // Seen from above, the line enters and leaves the circle where |start + t * path| = radius.
    const glm::vec2 path(to.x - from.x, to.z - from.z), start(from.x - body.foot.x, from.z - body.foot.z);
    const float a = glm::dot(path, path) + 1e-6f, b = glm::dot(start, path),
                c = glm::dot(start, start) - body.radius * body.radius;
    const float discriminant = b * b - a * c;
    if (discriminant <= 0) return false;
    const float entry = glm::clamp((-b - std::sqrt(discriminant)) / a, 0.0f, 1.0f);
    const float exit = glm::clamp((-b + std::sqrt(discriminant)) / a, 0.0f, 1.0f);
    if (entry >= exit) return false;
    const float entryHeight = glm::mix(from.y, to.y, entry) - body.foot.y;
    const float exitHeight = glm::mix(from.y, to.y, exit) - body.foot.y;
    return std::max(entryHeight, exitHeight) > 0 && std::min(entryHeight, exitHeight) < body.height;
}

OcclusionFader::Obstruction OcclusionFader::Beam::FindBodyObstruction(glm::vec3 feet, float height) const
{
    if (!Target) return Obstruction::None;
    constexpr float Hips = -0.6f, Neck = 0.2f; // units above the chest
    const Cylinder body{.foot = feet, .radius = 0.35f + height * 0.14f, .height = height};
    const auto hides = [&](glm::vec3 eye, glm::vec3 chest) {
        return Crosses(eye, chest + glm::vec3(0, Hips, 0), body) || Crosses(eye, chest + glm::vec3(0, Neck, 0), body);
    };
    if (hides(_eye, _target)) return Obstruction::Hides;
    return hides(_eyeSoon, _targetSoon) ? Obstruction::WillHide : Obstruction::None;
}

bool OcclusionFader::Beam::IsCrowdedBy(glm::vec3 centre, float radius, bool hasFaded) const
{
    const bool isInView =
        glm::all(glm::lessThan(centre - radius, _sightHigh)) && glm::all(glm::lessThan(_sightLow, centre + radius));
    if (!isInView) return false;
    constexpr float Slimness = 0.4f; // half the width of a body, as a share of the sphere around it
    const Cylinder body{.foot = centre - glm::vec3(0, radius, 0), .radius = radius * Slimness, .height = 2 * radius};
    const auto hitLines =
        std::ranges::count_if(_sightLines, [&](glm::vec3 line) { return Crosses(_eye, _eye + line, body); });
    // Many lines, because it may be an opponent. Fewer are enough to stay faded, or it would flicker as it breathes.
    constexpr int ToFade = 20, ToStayFaded = 14;
    return hitLines >= (hasFaded ? ToStayFaded : ToFade);
}

// ---- fading of one object

void OcclusionFader::Fading::MarkObstructing(Obstruction obstruction)
{
    _obstruction = IsObstructing() ? std::max(_obstruction, obstruction) : obstruction;
    _lastObstructed = Clock::Time();
}

bool OcclusionFader::Fading::IsOver() const { return _lastObstructed + StayFaded + SlowFade < Clock::Time(); }

float OcclusionFader::Fading::UpdateOpacity(float ghostOpacity)
{
    // Units per second of the camera around the character. In faster turns, opacities change at once, because the
    // whole picture does. Objects that hide the character do so earlier.
    constexpr float FastTurn = 90, FastTurnIfHidden = 42;
    if (EyeOrbitSpeed > FastTurn && !IsObstructing()) _lastObstructed = -1; // doesn't stay faded
    const double now = Clock::Time();
    const bool isFaded = now < _lastObstructed + StayFaded;
    const bool isHiding = isFaded && (_obstruction == Obstruction::Hides || _obstruction == Obstruction::Covers);
    float goal = 1, seconds = SlowFade;
    if (isFaded)
    {
        // Never more than now: an object that has disappeared comes back only when nothing is in the way any more.
        goal = _obstruction >= Obstruction::AtCamera ? 0 : std::min(ghostOpacity, _opacity);
        if (isHiding)
            seconds = QuickFade;
        else if (_obstruction != Obstruction::Crowds)
            seconds = LookAhead; // WillHide: it has faded when it begins to hide the character
    }
    const float maxChange = float(now - std::exchange(_lastUpdate, now)) / seconds;
    if (EyeOrbitSpeed > (isHiding ? FastTurnIfHidden : FastTurn)) _opacity = goal;
    _opacity += glm::clamp(goal - _opacity, -maxChange, maxChange);
    return _opacity;
}

// ---- fading of bodies

void FadeGroup::MarkObstructing(bool isGiant, OcclusionFader::Obstruction obstruction)
{
    if (isGiant) _lastGiant = Clock::Time();
    Fading.MarkObstructing(obstruction);
    constexpr double ThreatSeconds = 5; // for which an enemy counts as a threat
    const bool isHarmlessGiant = IsGiant() && Fading.IsHiding() && Clock::Time() > LastThreat + ThreatSeconds;
    _isGlass = StaysVisible || !(IsPeaceful || isHarmlessGiant);
}

// A moment longer than it is known to be one, or an enemy right at the camera would flicker.
bool FadeGroup::IsGiant() const { return Clock::Time() < _lastGiant + 0.6; }

float FadeGroup::UpdateRangeOpacity(bool isTooFar)
{
    constexpr float FadeSeconds = 0.8f;
    const double now = Clock::Time();
    const float maxChange = float(now - std::exchange(_lastRangeUpdate, now)) / FadeSeconds;
    _rangeOpacity += glm::clamp((isTooFar ? 0.0f : 1.0f) - _rangeOpacity, -maxChange, maxChange);
    return _rangeOpacity;
}

float FadeGroup::UpdateOpacity()
{
    constexpr float FadeSeconds = 0.15f;              // between glass and nothing
    constexpr float GlassGiant = 0.65f, Glass = 0.8f; // opacities
    float goal = 0;
    if (_isGlass) goal = IsGiant() ? GlassGiant : Glass;
    const double now = Clock::Time();
    const bool isOpaque = Fading.LastOpacity() == 1; // begins as glass at once
    const float maxChange = isOpaque ? 1 : float(now - _lastUpdate) / FadeSeconds;
    _lastUpdate = now;
    _glassOpacity += glm::clamp(goal - _glassOpacity, -maxChange, maxChange);
    return std::max(_glassOpacity, Fading.UpdateOpacity());
}
}
