#include "drawing/FreeLook.h"
#include "drawing/OcclusionFader.h"
#include "physics/Queries.h"
#include "runtime/Guard.h"
#include <algorithm>

namespace Platform
{
namespace
{
// The share of a way that is left after `dt`, if 1 % is left after `seconds`.
float Left(float dt, float seconds) { return std::exp(-4.6f * dt / seconds); }
}

void LookAxis::Step(float dt)
{
    const float goal = glm::clamp(Input, -1.0f, 1.0f) * MaxSpeed;
    const float change = AccelTime > 0 ? std::abs(MaxSpeed) * dt / AccelTime : 1e30f;
    Speed += glm::clamp(goal - Speed, -change, change);
    Value += Speed * dt;
}

void FreeLook::Created()
{
    if (!Obstacles.bits) ReadField("Object_HeightMap,Object_Terrain", Obstacles);
}

void FreeLook::TurnTo(glm::vec3 place)
{
    const glm::vec3 way = place - Follow->Position();
    X.Value = glm::degrees(std::atan2(way.x, way.z)) -
              (Binding == BindingMode::LockToTargetNoRoll ? Follow->Angles().y : _heading);
}

void FreeLook::Deactivated()
{
    _began = false;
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

    const glm::vec3 look = (LookAt ? LookAt : Follow)->Position() + glm::vec3(0, LookHeight, 0);
    State state;
    constexpr float Settled = 1000; // seconds
    const bool jumped = Body(state, dt);
    // Measured from the ground, because the target may rise late in a slow frame.
    if (AvoidsObstacles) Avoid(state, ChestAt(look), jumped ? Settled : dt);
    Tell(Stage::Body, state);
    state.rotation = LookRotation(look - state.Corrected()) * FromAngles({-LookUp, 0, 0});
    Tell(Stage::Aim, state);
    Noise(state, dt);
    Tell(Stage::Noise, state);
    Tell(Stage::Final, state);
    const float swing = OcclusionFader::Target
                            ? glm::distance(state.Corrected() - look, Host()->Position() - *OcclusionFader::Target)
                            : 1e9f;
    OcclusionFader::EyeOrbitSpeed = dt > 0 ? swing / dt : 0;
    // Units; units per second: a quick turn ends soon, and nothing should fade where the camera never gets.
    constexpr float Jump = 2, Turns = 2;
    const bool moves = dt > 0 && OcclusionFader::Target && glm::distance(*OcclusionFader::Target, look) < Jump;
    OcclusionFader::TargetVelocity = moves ? (look - *OcclusionFader::Target) / dt : glm::vec3(0);
    const glm::vec3 around =
        moves ? (state.Corrected() - Host()->Position()) / dt - OcclusionFader::TargetVelocity : glm::vec3(0);
    OcclusionFader::EyeVelocity =
        OcclusionFader::TargetVelocity + around * std::min(Turns / std::max(glm::length(around), Turns), 1.0f);
    OcclusionFader::Target = look;
    OcclusionFader::TargetGroup = Follow->InParents<FadeGroup>().Get();
    Host()->SetPosition(state.Corrected());
    Host()->SetRotation(state.rotation);
}

bool FreeLook::Body(State& state, float dt)
{
    constexpr float Gently = 0.25f; // seconds to follow steps of the ground
    const glm::vec3 target = Follow->Position();
    const bool jumped = !std::exchange(_began, true) || glm::distance(target, _target) > 10;
    const float height = jumped ? target.y : glm::mix(target.y, _target.y, Left(dt, Gently));
    const bool trails = Binding != BindingMode::LockToTargetNoRoll, trailed = std::exchange(_trails, trails);
    if (!trails)
    {
        const float before = std::exchange(_heading, Follow->Angles().y);
        if (trailed) X.Value += before - _heading; // keeps the viewing direction when the binding changes
    }
    else
    {
        const glm::vec3 behind = target - Host()->Position();
        if (!jumped && behind.x * behind.x + behind.z * behind.z > 1e-4f)
        {
            // Trails behind the target; what the player has turned counts once.
            _heading = glm::degrees(std::atan2(behind.x, behind.z));
            X.Value -= _turned;
        }
    }
    _turned = X.Value;
    _target = {target.x, height, target.z};

    // A curve through the three rings.
    const float y = Y.Value, low = (1 - y) * (1 - 2 * y), middle = 4 * y * (1 - y), top = y * (2 * y - 1);
    const float radius = Bottom.Radius * low + Middle.Radius * middle + Top.Radius * top;
    const float above = Bottom.Height * low + Middle.Height * middle + Top.Height * top;
    state.raw = _target + FromAngles({0, _heading + X.Value, 0}) * glm::vec3(0, above, -radius);
    return jumped;
}

// Raises a direction by `degrees`, but not above `Highest`.
static glm::vec3 Raised(glm::vec3 way, float degrees)
{
    constexpr float Highest = 80;
    const float flat = std::hypot(way.x, way.z), length = glm::length(way), now = glm::degrees(std::atan2(way.y, flat));
    const float height = glm::radians(std::max(now, std::min(now + degrees, Highest)));
    return flat > 0
               ? glm::vec3(way.x / flat * std::cos(height), std::sin(height), way.z / flat * std::cos(height)) * length
               : way;
}

float FreeLook::FreeWay(glm::vec3 from, glm::vec3 way) const
{
    constexpr float Size = 0.3f; // radius of the free space around the camera
    const float length = glm::length(way);
    RayHit hit;
    const float free = SphereCast(from, Size, way, length, Obstacles, {&hit, 1}) ? hit.distance : length;
    // Also finds a slope at `from`.
    return RayCast(from, way, length + Size, Obstacles, {&hit, 1}) ? std::min(free, std::max(hit.distance - Size, 0.0f))
                                                                   : free;
}

glm::vec3 FreeLook::ChestAt(glm::vec3 place) const
{
    constexpr glm::vec3 Up(0, 9, 0); // units; nobody climbs more within a second
    RayHit hit;
    const bool isOnGround = RayCast(place + Up, -Up, Up.y + LookHeight, Obstacles, {&hit, 1});
    return isOnGround ? hit.point + glm::vec3(0, LookHeight, 0) : place;
}

// Returns the degrees by which the camera has to rise so that the ground leaves most of its way free, or as much as
// possible.
float FreeLook::FindRise(glm::vec3 from, glm::vec3 way) const
{
    constexpr float Step = 12, Most = 72, Exact = 0.4f, Plenty = 0.8f,
                    // Degrees; Plenty: share of the way; Above: units, to rise before a ridge is in the way.
        Above = 0.7f;
    const auto free = [&](float rise) {
        const glm::vec3 up = Raised(way, rise);
        // The direct way has to be free, too, as below a bridge.
        return std::min(FreeWay(from, up), FreeWay(from - glm::vec3(0, Above, 0), up));
    };
    const float enough = Plenty * glm::length(way);
    float best = 0, farthest = 0;
    for (float rise = 0; rise <= Most; rise += Step)
    {
        const float now = free(rise);
        if (now >= enough)
        {
            for (float step = Step / 2; rise > 0 && step > Exact; step /= 2)
                rise -= free(rise - step) >= enough ? step : 0;
            return rise;
        }
        if (now > farthest + 0.1f)
        {
            best = rise;
            farthest = now;
        }
    }
    return best;
}

void FreeLook::Avoid(State& state, glm::vec3 from, float dt)
{
    // Seconds to return and to rise; share of the distance that a full rise takes away.
    constexpr float Back = 1.5f, Up = 0.8f, Nearer = 0.6f;
    // Soon: seconds to look ahead along the target's way; then Fastest, degrees per second, is enough.
    constexpr float Soon = 1, Fastest = 20;
    constexpr float Late = 9;      // degrees below the wanted rise; beyond that, it rises up to twice as fast
    constexpr float Glance = 0.1f; // seconds to smooth the small jerks of a finger
    // Share of the way lost within a frame: beyond Nudge it rises faster, beyond Dive at once.
    constexpr float Nudge = 0.01f, Dive = 0.3f;
    const glm::vec3 wanted = state.raw - from;
    if (!(glm::length(wanted) > 0)) return;
    const float heading = _heading + X.Value, turned = std::remainder(heading - std::exchange(_looks, heading), 360.0f);
    _turns = dt > 0 ? glm::mix(turned / dt, _turns, Left(dt, Glance)) : 0;
    const bool turns = std::abs(_turns) > 1;
    float now = FindRise(from, wanted);
    if (turns)
        for (const float ahead : {0.1f, 0.25f, 0.5f})
            // To be above a slope in time.
            now = std::max(now, FindRise(from, FromAngles({0, _turns * ahead, 0}) * wanted));
    float rise = now;
    if (const glm::vec3 walks = OcclusionFader::TargetVelocity * Soon; glm::length(walks) > 1)
        for (const float part : {0.5f, 1.0f})
            rise = std::max(rise, FindRise(ChestAt(from + walks * part), wanted));
    const auto over = [&](float degrees) {
        return Raised(wanted, degrees) * (1 - Nearer * std::min(degrees / 60, 1.0f));
    };
    const auto share = [&](float degrees) { return FreeWay(from, over(degrees)) / glm::length(over(degrees)); };
    const float before = _rise;
    const auto rises = [&](float goal, float seconds) {
        return glm::mix(goal, before, Left(dt, goal > before ? seconds : Back));
    };
    _rise = std::min(rises(rise, Up), before + Fastest * glm::clamp((now - before) / Late, 1.0f, 2.0f) * dt);
    float free = share(_rise);
    if (turns || free < _share - Nudge)
    {
        _rise = std::max(_rise, rises(now, free < _share - Nudge ? Up / 2 : Up));
        free = share(_rise);
    }
    if (free < _share - Dive)
        // As at the end of a bridge.
        if (const float above = share(now); above > _share - Dive)
        {
            _rise = now;
            free = above;
        }
    _share = std::min(free, glm::mix(1.0f, _share, Left(dt, Back)));
    state.raw = from + over(_rise) * _share;
}

void FreeLook::Noise(State& state, float dt)
{
    const float y = Y.Value, up = glm::clamp(2 * y - 1, 0.0f, 1.0f), down = glm::clamp(1 - 2 * y, 0.0f, 1.0f),
                between = 1 - up - down;
    const float amplitude = Top.Amplitude * up + Middle.Amplitude * between + Bottom.Amplitude * down;
    const float frequency = Top.Frequency * up + Middle.Frequency * between + Bottom.Frequency * down;
    if (amplitude == 0) return;
    _time = std::fmod(_time + dt * frequency, 1000.0f);
    const auto wave = [&](float start) {
        return std::sin(_time * 31 + start) * 0.6f + std::sin(_time * 53 + start * 2.3f) * 0.4f;
    };
    state.correction += state.rotation * glm::vec3(wave(0), wave(2), 0) * (0.05f * amplitude);
    state.rotation = state.rotation * FromAngles(glm::vec3(wave(4), wave(5), wave(6)) * (0.4f * amplitude));
}

void FreeLook::Tell(Stage stage, State& state)
{
    for (const auto& component : Host()->Components())
        if (component->IsActive())
            if (Extension* extension = dynamic_cast<Extension*>(component.get()))
                Guard(component->Type().name(), [&] { extension->AfterStage(*this, stage, state); });
}
}
