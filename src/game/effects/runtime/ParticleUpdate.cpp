#include "effects/runtime/EmitterSteps.h"
#include "effects/runtime/ParticleRandom.h"
#include "effects/runtime/TimeEventHelpers.h"
#include <cmath>
#include <glm/gtc/quaternion.hpp>

namespace GameMain
{
using P = Particles;

namespace
{
constexpr size_t Piece = 64; // particles for which a curve is evaluated at once

// Advances the texture frames. Dead particles are still in the arrays; `alive` leaves out those met so far, from the
// last one on.
void StepFrames(EmitterStatus& emitter, float dt, uint32_t index)
{
    const ParticleData& data = emitter.asset->particleData;
    if (data.texAniFrameCount < 2 || !(data.texAniFrameDelay > 0)) return;
    Particles& all = emitter.particles;
    const float *life = all[P::LifeTime], *remaining = all[P::Remaining];
    uint32_t* frames = all[P::Frame];
    const uint32_t frameCount = data.texAniFrameCount;
    size_t alive = all.Count();
    for (size_t i = all.Count(); i-- > 0;)
    {
        if (remaining[i] < 0)
        {
            --alive;
            continue;
        }
        const float age = life[i] - remaining[i];
        const auto before = int32_t(std::floor((age - dt) / data.texAniFrameDelay)),
                   now = int32_t(std::floor(age / data.texAniFrameDelay));
        if (before == now) continue;
        uint32_t frame = frames[i] & 0xFF;
        switch (ParticleTextureAniType(frames[i] >> 8))
        {
        case ParticleTextureAniType::Clockwise: frame = (frame + 1) % frameCount; break;
        case ParticleTextureAniType::CounterClockwise: frame = (frame + frameCount - 1) % frameCount; break;
        case ParticleTextureAniType::RandomFrame:
        {
            const uint32_t mixed = uint32_t(double(emitter.emissionResidue * float(alive)) * 1000000);
            frame = uint32_t(uint64_t(frameCount) *
                                 ParticleRandom::Advance((index + 1) * 668265261u ^ mixed ^ uint32_t(before)) >>
                             32);
            break;
        }
        default: break;
        }
        frames[i] = (frames[i] & ~0xFFu) | frame;
    }
}

// Some particles of an emitter: a part of each of its arrays.
struct Some
{
    Particles& all;
    size_t first, count;
    const float* ages; // 0 to 1
    float* operator[](P::Number n) const { return all[n] + first; }
};

void Add(float* __restrict to, const float* __restrict what, float times, size_t count)
{
    for (size_t i = 0; i < count; ++i)
        to[i] += what[i] * times;
}

void Turn(const Some& some, const Emitter& asset, float dt)
{
    if (asset.particleData.rotationType == ParticleRotationType::None) return;
    if (asset.particleData.rotationType != ParticleRotationType::OverTime)
        return Add(some[P::Rotation], some[P::Turn], dt, some.count);
    float speeds[Piece];
    TimeEventHelpers::Evaluate(asset.rotationOverTime, some.ages, speeds, some.count);
    Add(some[P::Rotation], speeds, dt, some.count);
}

void Brake(const Some& some, const Emitter& asset, float dt)
{
    const Curve& curve = asset.airResistanceOverTime;
    if (curve.empty()) return;
    // Std::pow costs most, so a curve with one key calls it only once.
    const double frames = double(dt / TimeEventHelpers::Fps60DeltaT);
    const auto kept = [frames](float resistance) {
        return float(std::pow(double(1 - std::min(resistance, 1.0f)), frames));
    };
    float factors[Piece];
    if (curve.size() == 1)
        std::fill_n(factors, some.count, kept(curve[0].value));
    else
    {
        TimeEventHelpers::Evaluate(curve, some.ages, factors, some.count);
        for (size_t i = 0; i < some.count; ++i)
            factors[i] = kept(factors[i]);
    }
    for (const P::Number axis : {P::VelocityX, P::VelocityY, P::VelocityZ})
    {
        float* __restrict speed = some[axis];
        for (size_t i = 0; i < some.count; ++i)
            speed[i] *= factors[i];
    }
}

void Move(const Some& some, const Emitter& asset, float dt)
{
    if (!asset.gravityOverTime.empty())
    {
        float gravity[Piece];
        TimeEventHelpers::Evaluate(asset.gravityOverTime, some.ages, gravity, some.count);
        Add(some[P::VelocityY], gravity, -dt, some.count);
    }
    Brake(some, asset, dt);
    for (int axis = 0; axis < 3; ++axis)
    {
        float* __restrict at = some[P::Number(P::PositionX + axis)];
        float* __restrict before = some[P::Number(P::PreviousX + axis)];
        const float* __restrict speed = some[P::Number(P::VelocityX + axis)];
        for (size_t i = 0; i < some.count; ++i)
        {
            before[i] = at[i];
            at[i] += speed[i] * dt;
        }
    }
}

// Rotates particles around their place of birth. In a long frame they move further along a straight line, not along the
// circle.
void Orbit(Particles& all, float degrees, glm::vec3 axis, float dt)
{
    const double half = double(degrees * 0.017453292f * 0.5f);
    const glm::quat turn(float(std::cos(half)), axis * float(std::sin(half)));
    const float share = dt / TimeEventHelpers::Fps60DeltaT;
    for (size_t i = 0; i < all.Count(); ++i)
    {
        const glm::vec3 start = all.Get(P::StartX, i), at = all.Get(P::PositionX, i);
        all.Set(P::PositionX, i, at + (start + turn * (at - start) - at) * share);
    }
}
}

void EmitterSteps::Update(EmitterStatus& emitter, const EmitterPlace& place, uint32_t index) const
{
    Particles& all = emitter.particles;
    if (!all.Count()) return;
    const Emitter& asset = *emitter.asset;
    float* remaining = all[P::Remaining];
    for (size_t i = 0; i < all.Count(); ++i)
        remaining[i] -= dt;
    StepFrames(emitter, dt, index);
    all.RemoveDead();

    const bool isEven = std::ranges::equal(asset.scaleOverTimeX, asset.scaleOverTimeY);
    for (size_t first = 0; first < all.Count(); first += Piece)
    {
        float ages[Piece];
        const Some some{all, first, std::min(Piece, all.Count() - first), ages};
        const float *life = some[P::LifeTime], *left = some[P::Remaining];
        for (size_t i = 0; i < some.count; ++i)
            ages[i] = (life[i] - left[i]) / life[i];
        Turn(some, asset, dt);
        TimeEventHelpers::Evaluate(asset.scaleOverTimeX, ages, some[P::ScaleX], some.count);
        if (isEven)
            std::copy_n(some[P::ScaleX], some.count, some[P::ScaleY]);
        else
            TimeEventHelpers::Evaluate(asset.scaleOverTimeY, ages, some[P::ScaleY], some.count);
        TimeEventHelpers::EvaluateColor(asset.colorOverTime, ages, all[P::Color] + first, some.count);
        Move(some, asset, dt);
    }
    if (const float degrees = TimeEventHelpers::Evaluate(asset.angularVelocityOverTime, emitter.time); degrees != 0)
        Orbit(all, degrees, asset.particleData.attachFlag ? glm::vec3(0, 1, 0) : place.rotation * glm::vec3(0, 1, 0),
              dt);
}
}
