#include "drawing/FreeLook.h"
#include "drawing/OcclusionFader.h"
#include "physics/Queries.h"
#include "runtime/Guard.h"
#include <algorithm>

namespace Platform
{
namespace
{
// Returns the share of a difference that is left after `dt`, if 1 % is left after `seconds`.
float ShareLeft(float dt, float seconds) { return std::exp(-4.6f * dt / seconds); }

// Raises a direction by `degrees`, but not above `MaxElevation`. Keeps its length.
glm::vec3 Raised(glm::vec3 path, float degrees)
{
    constexpr float MaxElevation = 80; // degrees
    const float flatLength = std::hypot(path.x, path.z);
    if (!(flatLength > 0)) return path;
    const float elevation = glm::degrees(std::atan2(path.y, flatLength));
    const float raised = glm::radians(std::max(elevation, std::min(elevation + degrees, MaxElevation)));
    const glm::vec3 direction(path.x / flatLength * std::cos(raised), std::sin(raised),
                              path.z / flatLength * std::cos(raised));
    return direction * glm::length(path);
}

// Returns the path to a camera that has risen by `degrees`. It is shorter, so that the target doesn't look too small.
glm::vec3 RaisedPath(glm::vec3 path, float degrees)
{
    constexpr float Shortening = 0.6f, FullRise = 60; // share of the length that a full rise takes away; degrees
    return Raised(path, degrees) * (1 - Shortening * std::min(degrees / FullRise, 1.0f));
}
}

void LookAxis::Step(float dt)
{
    const float goal = glm::clamp(Input, -1.0f, 1.0f) * MaxSpeed;
    const float maxChange = AccelTime > 0 ? std::abs(MaxSpeed) * dt / AccelTime : 1e30f;
    Speed += glm::clamp(goal - Speed, -maxChange, maxChange);
    Value += Speed * dt;
}

void FreeLook::Created()
{
    if (!Obstacles.bits) ReadField("Object_HeightMap,Object_Terrain", Obstacles);
}

void FreeLook::TurnTo(glm::vec3 position)
{
    const glm::vec3 path = position - Follow->Position();
    const float heading = Binding == BindingMode::LockToTargetNoRoll ? Follow->Angles().y : _heading;
    X.Value = glm::degrees(std::atan2(path.x, path.z)) - heading;
}

void FreeLook::Deactivated()
{
    _hasStarted = false;
    OcclusionFader::Target.reset();
    OcclusionFader::EyeOrbitSpeed = 0;
}

void FreeLook::LateUpdate(float dt)
{
    if (!Follow) return OcclusionFader::Target.reset();
    X.Step(dt);
    Y.Step(dt);
    X.Value = std::remainder(X.Value, 360.0f);
    Y.Value = glm::clamp(Y.Value, 0.0f, 1.0f);

    const glm::vec3 chest = (LookAt ? LookAt : Follow)->Position() + glm::vec3(0, LookHeight, 0);
    State state;
    const bool hasJumped = MoveOnRings(state, dt);
    constexpr float Settled = 1000; // seconds, after which the camera has reached its final position
    // Measured from the ground, because the target may rise late in a slow frame.
    if (AvoidsObstacles) AvoidGround(state, ChestAt(chest), hasJumped ? Settled : dt);
    NotifyExtensions(Stage::Body, state);
    state.rotation = LookRotation(chest - state.Corrected()) * FromAngles({-LookUp, 0, 0});
    NotifyExtensions(Stage::Aim, state);
    Shake(state, dt);
    NotifyExtensions(Stage::Noise, state);
    NotifyExtensions(Stage::Final, state);
    UpdateFader(chest, state.Corrected(), dt);
    Host()->SetPosition(state.Corrected());
    Host()->SetRotation(state.rotation);
}

// Tells the fader which character to keep in sight, and how it and the camera move. Called before the camera moves to
// `eye`.
void FreeLook::UpdateFader(glm::vec3 chest, glm::vec3 eye, float dt) const
{
    constexpr float MaxStep = 2; // units; a longer step, such as a jump, isn't expected to go on
    // Units per second: a quick turn ends soon, and nothing should fade where the camera never gets.
    constexpr float MaxOrbitSpeed = 2;
    constexpr float FirstOrbit = 1e9f; // units; like a quick turn, so that objects are in their final state at once
    const glm::vec3 lastEye = Host()->Position();
    const std::optional<glm::vec3> lastChest = OcclusionFader::Target;
    const float orbit = lastChest ? glm::distance(eye - chest, lastEye - *lastChest) : FirstOrbit;
    OcclusionFader::EyeOrbitSpeed = dt > 0 ? orbit / dt : 0;

    glm::vec3 targetVelocity(0), orbitVelocity(0);
    if (dt > 0 && lastChest && glm::distance(*lastChest, chest) < MaxStep)
    {
        targetVelocity = (chest - *lastChest) / dt;
        orbitVelocity = (eye - lastEye) / dt - targetVelocity;
        orbitVelocity *= MaxOrbitSpeed / std::max(glm::length(orbitVelocity), MaxOrbitSpeed);
    }
    OcclusionFader::TargetVelocity = targetVelocity;
    OcclusionFader::EyeVelocity = targetVelocity + orbitVelocity;
    OcclusionFader::Target = chest;
    OcclusionFader::TargetGroup = Follow->FindInParents<FadeGroup>().Get();
}

// ---- position on the rings

bool FreeLook::MoveOnRings(State& state, float dt)
{
    constexpr float MaxStep = 10;         // units; a target that is farther away has jumped
    constexpr float ClimbSeconds = 0.25f; // to follow steps of the ground
    const glm::vec3 target = Follow->Position();
    const bool hasJumped = !std::exchange(_hasStarted, true) || glm::distance(target, _target) > MaxStep;
    const float height = hasJumped ? target.y : glm::mix(target.y, _target.y, ShareLeft(dt, ClimbSeconds));
    UpdateHeading(target, hasJumped);
    _target = {target.x, height, target.z};
    state.raw = _target + FromAngles({0, _heading + X.Value, 0}) * OffsetOnRings();
    return hasJumped;
}

void FreeLook::UpdateHeading(glm::vec3 target, bool hasJumped)
{
    const bool isTrailing = Binding == BindingMode::SimpleFollowWithWorldUp;
    const bool wasTrailing = std::exchange(_wasTrailing, isTrailing);
    const glm::vec3 toTarget = target - Host()->Position();
    if (!isTrailing)
    {
        const float lastHeading = std::exchange(_heading, Follow->Angles().y);
        if (wasTrailing) X.Value += lastHeading - _heading; // keeps the viewing direction when the binding changes
    }
    else if (!hasJumped && toTarget.x * toTarget.x + toTarget.z * toTarget.z > 1e-4f)
    {
        _heading = glm::degrees(std::atan2(toTarget.x, toTarget.z));
        X.Value -= _lastX; // the new heading contains it already
    }
    _lastX = X.Value;
}

glm::vec3 FreeLook::OffsetOnRings() const
{
    // A curve through the three rings: each has the weight 1 at its own Y, and 0 at those of the others.
    const float y = Y.Value, bottom = (1 - y) * (1 - 2 * y), middle = 4 * y * (1 - y), top = y * (2 * y - 1);
    const float radius = Bottom.Radius * bottom + Middle.Radius * middle + Top.Radius * top;
    const float height = Bottom.Height * bottom + Middle.Height * middle + Top.Height * top;
    return {0, height, -radius};
}

// ---- the ground between the target and the camera

float FreeLook::FreeLength(glm::vec3 from, glm::vec3 path) const
{
    constexpr float Radius = 0.3f; // of the free space around the camera
    const float length = glm::length(path);
    RayHit hit;
    const float free = SphereCast(from, Radius, path, length, Obstacles, {&hit, 1}) ? hit.distance : length;
    // A sphere doesn't find a slope that it touches at the beginning; a ray does.
    if (!RayCast(from, path, length + Radius, Obstacles, {&hit, 1})) return free;
    return std::min(free, std::max(hit.distance - Radius, 0.0f));
}

float FreeLook::FreeShare(glm::vec3 from, glm::vec3 path) const { return FreeLength(from, path) / glm::length(path); }

glm::vec3 FreeLook::ChestAt(glm::vec3 position) const
{
    constexpr glm::vec3 Up(0, 9, 0); // units; nobody climbs more within a second
    RayHit hit;
    const bool isOnGround = RayCast(position + Up, -Up, Up.y + LookHeight, Obstacles, {&hit, 1});
    return isOnGround ? hit.point + glm::vec3(0, LookHeight, 0) : position;
}

// Returns the degrees by which the camera has to rise so that the ground leaves most of the path free, or as much as
// possible.
float FreeLook::FindRise(glm::vec3 chest, glm::vec3 path) const
{
    constexpr float Step = 12, MaxRise = 72, Precision = 0.4f; // degrees
    constexpr float EnoughShare = 0.8f;                        // of the path
    constexpr float Clearance = 0.7f;                          // units; the camera rises before a ridge is in the way
    const auto freeLength = [&](float rise) {
        const glm::vec3 raised = Raised(path, rise);
        // The path itself has to be free, too, as below a bridge.
        return std::min(FreeLength(chest, raised), FreeLength(chest - glm::vec3(0, Clearance, 0), raised));
    };
    const float enough = EnoughShare * glm::length(path);
    float bestRise = 0, longest = 0;
    for (float rise = 0; rise <= MaxRise; rise += Step)
    {
        const float length = freeLength(rise);
        if (length >= enough)
        {
            // Halves the last step again and again, to find the lowest rise.
            for (float step = Step / 2; rise > 0 && step > Precision; step /= 2)
                if (freeLength(rise - step) >= enough) rise -= step;
            return rise;
        }
        if (length > longest + 0.1f)
        {
            bestRise = rise;
            longest = length;
        }
    }
    return bestRise;
}

// The rise for now and for the next moments of a turn, so that the camera is above a slope in time.
float FreeLook::FindRiseForTurn(glm::vec3 chest, glm::vec3 path) const
{
    float rise = FindRise(chest, path);
    if (std::abs(_turnSpeed) <= 1) return rise;
    for (const float seconds : {0.1f, 0.25f, 0.5f})
        rise = std::max(rise, FindRise(chest, FromAngles({0, _turnSpeed * seconds, 0}) * path));
    return rise;
}

// The rise that a walking target will need within the next second; 0 if the target stands.
float FreeLook::FindRiseForWalk(glm::vec3 chest, glm::vec3 path) const
{
    constexpr float Seconds = 1;
    const glm::vec3 walk = OcclusionFader::TargetVelocity * Seconds;
    float rise = 0;
    if (glm::length(walk) > 1)
        for (const float share : {0.5f, 1.0f})
            rise = std::max(rise, FindRise(ChestAt(chest + walk * share), path));
    return rise;
}

void FreeLook::UpdateTurnSpeed(float dt)
{
    constexpr float SmoothSeconds = 0.1f; // for the small jerks of a finger
    const float direction = _heading + X.Value;
    const float turned = std::remainder(direction - std::exchange(_lastDirection, direction), 360.0f);
    _turnSpeed = dt > 0 ? glm::mix(turned / dt, _turnSpeed, ShareLeft(dt, SmoothSeconds)) : 0;
}

void FreeLook::AvoidGround(State& state, glm::vec3 chest, float dt)
{
    constexpr float ReturnSeconds = 1.5f, RiseSeconds = 0.8f;
    constexpr float RiseSpeed = 20;     // degrees per second; enough because slopes are foreseen
    constexpr float LateRise = 9;       // degrees below the needed rise; from there on, it rises up to twice as fast
    constexpr float TurnRiseSpeed = 90; // as long as nothing is in the way: a sudden turn foresees a slope all at once
    // Share of the path that is lost within a frame: beyond the first, the camera rises faster, beyond the second at
    // once.
    constexpr float SmallLoss = 0.01f, LargeLoss = 0.3f;
    const glm::vec3 path = state.raw - chest;
    if (!(glm::length(path) > 0)) return;

    UpdateTurnSpeed(dt);
    const bool isTurning = std::abs(_turnSpeed) > 1;
    const float neededRise = FindRiseForTurn(chest, path);
    const float foreseenRise = std::max(neededRise, FindRiseForWalk(chest, path));
    const float lastRise = _rise;
    const auto approach = [&](float goal, float seconds) {
        return glm::mix(goal, lastRise, ShareLeft(dt, goal > lastRise ? seconds : ReturnSeconds));
    };
    const auto freeShare = [&](float rise) { return FreeShare(chest, RaisedPath(path, rise)); };

    const float maxRise = lastRise + RiseSpeed * glm::clamp((neededRise - lastRise) / LateRise, 1.0f, 2.0f) * dt;
    _rise = std::min(approach(foreseenRise, RiseSeconds), maxRise);
    float free = freeShare(_rise);
    const bool isLosing = free < _freeShare - SmallLoss;
    if (isTurning || isLosing)
    {
        const float rise = approach(neededRise, isLosing ? RiseSeconds / 2 : RiseSeconds);
        _rise = std::max(_rise, isLosing ? rise : std::min(rise, lastRise + TurnRiseSpeed * dt));
        free = freeShare(_rise);
    }
    if (free < _freeShare - LargeLoss)
    {
        // As at the end of a bridge.
        const float freeAbove = freeShare(neededRise);
        if (freeAbove > _freeShare - LargeLoss)
        {
            _rise = neededRise;
            free = freeAbove;
        }
    }
    // Comes nearer at once, and returns slowly.
    _freeShare = std::min(free, glm::mix(1.0f, _freeShare, ShareLeft(dt, ReturnSeconds)));
    state.raw = chest + RaisedPath(path, _rise) * _freeShare;
}

// ---- shaking and extensions

void FreeLook::Shake(State& state, float dt)
{
    const float y = Y.Value, top = glm::clamp(2 * y - 1, 0.0f, 1.0f), bottom = glm::clamp(1 - 2 * y, 0.0f, 1.0f),
                middle = 1 - top - bottom;
    const float amplitude = Top.Amplitude * top + Middle.Amplitude * middle + Bottom.Amplitude * bottom;
    const float frequency = Top.Frequency * top + Middle.Frequency * middle + Bottom.Frequency * bottom;
    if (amplitude == 0) return;
    constexpr float Units = 0.05f, Degrees = 0.4f; // for an amplitude of 1
    _shakeTime = std::fmod(_shakeTime + dt * frequency, 1000.0f);
    // Two waves whose periods don't fit together, so that the movement doesn't visibly repeat.
    const auto wave = [&](float start) {
        return std::sin(_shakeTime * 31 + start) * 0.6f + std::sin(_shakeTime * 53 + start * 2.3f) * 0.4f;
    };
    state.correction += state.rotation * glm::vec3(wave(0), wave(2), 0) * (Units * amplitude);
    state.rotation = state.rotation * FromAngles(glm::vec3(wave(4), wave(5), wave(6)) * (Degrees * amplitude));
}

void FreeLook::NotifyExtensions(Stage stage, State& state)
{
    for (const auto& component : Host()->Components())
        if (component->IsActive())
            if (Extension* extension = dynamic_cast<Extension*>(component.get()))
                Guard(component->Type().name(), [&] { extension->AfterStage(*this, stage, state); });
}
}
