#include "effects/EffectAsset.h"
#include "assets/Assets.h"
#include "effects/FlyAsset.h"
#include "effects/runtime/EffectBounds.h"
#include <algorithm>
#include <cmath>
#include <initializer_list>

namespace GameMain
{
namespace
{
constexpr float MaxTime = 3600; // seconds

bool AreInRange(float min, std::initializer_list<float> values, float max)
{
    return std::ranges::all_of(values, [&](float value) { return value >= min && value <= max; });
}
bool IsInRange(glm::vec3 v) { return AreInRange(-MaxValue, {v.x, v.y, v.z}, MaxValue); }

// Curves have colours as 0xAARRGGBB.
Colour Unpack(uint32_t argb) { return Colour::Hex(argb, uint8_t(argb >> 24)); }
uint32_t Pack(Colour c) { return uint32_t(c.a) << 24 | uint32_t(c.r) << 16 | uint32_t(c.g) << 8 | c.b; }

void Scale(Curve& curve, float factor)
{
    for (ParticleKeyFrame& key : curve)
        key.value *= factor;
}
void Scale(PositionCurve& curve, float factor)
{
    for (PositionOverTime& key : curve)
    {
        key.position *= factor;
        key.controlPoint *= factor;
    }
}

// `source` has a tint, a size and a strength: it is an EffectPart or an EffectAsset.
void ApplyTintAndSize(Emitter& emitter, const auto& source)
{
    emitter.emitterData.emittingSize *= source.size;
    Scale(emitter.positionOverTime, source.size);
    for (Curve* curve : {&emitter.sizeOverTime, &emitter.velocityOverTime, &emitter.sizeOverTimeX,
                         &emitter.sizeOverTimeY, &emitter.gravityOverTime})
        Scale(*curve, source.size);

    Scale(emitter.rateOverTime, source.strength);
    int32_t& maxCount = emitter.emitterData.maxEmissionCount;
    if (source.strength != 1) maxCount = int32_t(std::ceil(float(maxCount) * source.strength));

    constexpr uint32_t White = 0xFFFFFFFF;
    if (emitter.colorOverTime.empty()) emitter.colorOverTime = {{0, White}};
    for (ColorOverTime& key : emitter.colorOverTime)
        key.color = Pack(Unpack(key.color) * source.tint);
}
void ApplyTintAndSize(MeshEffect& mesh, const auto& source)
{
    Scale(mesh.positionOverTime, source.size);
    mesh.color = mesh.color * source.tint;
}

Asset<EffectAsset> LoadEffect(const std::string& address)
{
    auto effect = Assets::LoadNow<EffectAsset>(address);
    if (!effect) throw std::runtime_error("there is no " + address);
    return effect;
}

void MoveBy(PositionCurve& curve, glm::vec3 offset)
{
    if (curve.empty()) curve = {PositionOverTime{}}; // without keys the position is 0
    for (PositionOverTime& key : curve)
        key.position += offset;
}

void AddPart(EffectAsset& effect, const EffectPart& part)
{
    const auto other = LoadEffect(part.of);
    for (Emitter emitter : other->Emitters)
    {
        ApplyTintAndSize(emitter, part);
        MoveBy(emitter.positionOverTime, part.at * glm::vec3(-1, 1, 1)); // x has the opposite sign there
        emitter.emitterData.startTime += part.startTime;
        emitter.emitterData.calculatedMaxEmissionCount = 0; // calculated anew
        for (uint16_t* angle : {&emitter.particleData.rotationRandomMin, &emitter.particleData.rotationRandomMax})
            *angle = uint16_t(*angle + part.turn);
        effect.Emitters.push_back(std::move(emitter));
    }
    for (MeshEffect mesh : other->Meshes)
    {
        ApplyTintAndSize(mesh, part);
        MoveBy(mesh.positionOverTime, part.at);
        mesh.startTime += part.startTime;
        effect.Meshes.push_back(std::move(mesh));
    }
}

// Adds those elements of the original that the variant's file doesn't mention.
template<class Element> void AppendRest(std::vector<Element>& variant, const std::vector<Element>& original)
{
    for (size_t i = variant.size(); i < original.size(); ++i)
        variant.push_back(original[i]);
}
}

std::string_view Emitter::FindError() const
{
    const EmitterData& data = emitterData;
    if (!AreInRange(0, {data.duration, data.startTime, particleData.texAniFrameDelay}, MaxTime))
        return "times are 0 to 3600 seconds";
    if (!IsInRange(data.emittingSize) || !AreInRange(0, {data.emittingSize.w}, MaxValue) ||
        !IsInRange(data.emittingDirection))
        return "its area is too large";
    if (!AreInRange(-MaxValue, {particleData.rotationSpeed}, MaxValue)) return "it turns too fast";
    constexpr int32_t MaxCount = 10000;
    const auto isValidCount = [](int32_t count) { return count >= 0 && count <= MaxCount; };
    if (!isValidCount(data.maxEmissionCount) || !isValidCount(data.calculatedMaxEmissionCount))
        return "there can be 0 to 10000 particles";
    if (!std::ranges::all_of(airResistanceOverTime, [](const ParticleKeyFrame& key) { return key.value >= 0; }))
        return "air can't push";
    return {};
}

std::string_view MeshEffect::FindError() const
{
    constexpr float MinDelay = 0.001f; // with less, a single update would step through too many frames
    const bool isLongEnough = frameDelay >= MinDelay;
    if (!isLongEnough) return "a frameDelay is at least 0.001 seconds";
    if (!AreInRange(0, {frameDelay, startTime}, MaxTime)) return "times are 0 to 3600 seconds";
    return {};
}

void EffectAsset::SetMeshes(std::span<const MeshEffectInternal> groups)
{
    Meshes.clear();
    for (const MeshEffectInternal& group : groups)
        Meshes.insert(Meshes.end(), group.meshElements.begin(), group.meshElements.end());
}

std::string_view EffectAsset::FindError() const
{
    if (!IsInRange(BoundingSpherePosition) || !AreInRange(0, {BoundingSphereRadius}, MaxValue))
        return "its bounding sphere is too large";
    if (!AreInRange(0, {size, strength}, 100)) return "size and strength are 0 to 100";
    return {};
}

std::string_view FlyAttachData::FindError() const
{
    if (!AreInRange(0, {tailLength}, 60)) return "a tail is 0 to 60 seconds long";
    if (!AreInRange(-MaxValue, {tailSize, roll, distance, period, amplitude}, MaxValue)) return "a number is too large";
    return {};
}

std::string_view FlyEffect::FindError() const
{
    const auto numbers = {initialVelocity, coneAngle,       rollAngle,      gravity,
                          bombRange,       homingStartTime, homingMaxAngle, range};
    const bool isValid =
        AreInRange(-MaxValue, numbers, MaxValue) && IsInRange(angularVelocity) && IsInRange(acceleration);
    return isValid ? "" : "a number is too large";
}
}

std::unique_ptr<GameMain::EffectAsset> Platform::AssetReader<GameMain::EffectAsset>::Make(XmlFile& file)
{
    using namespace GameMain;
    const auto& members = MembersOf<EffectAsset>();
    auto effect = std::make_unique<EffectAsset>();
    file.Fill(members, effect.get());
    if (!effect->like.empty())
    {
        // A variant starts as a copy of the original. The original's tint, size, strength and parts are in the copied
        // elements already, so they are reset here; calculated values are calculated anew. Then the variant's file is
        // read again, over that copy.
        const auto original = LoadEffect(effect->like);
        *effect = *original;
        effect->tint = {};
        effect->size = effect->strength = 1;
        effect->parts.clear();
        effect->BoundingSphereRadius = 0;
        for (Emitter& emitter : effect->Emitters)
            emitter.emitterData.calculatedMaxEmissionCount = 0;
        file.Fill(members, effect.get());
        AppendRest(effect->Emitters, original->Emitters);
        AppendRest(effect->Meshes, original->Meshes);
    }
    for (const EffectPart& part : effect->parts)
        AddPart(*effect, part);
    for (Emitter& emitter : effect->Emitters)
        ApplyTintAndSize(emitter, *effect);
    for (MeshEffect& mesh : effect->Meshes)
        ApplyTintAndSize(mesh, *effect);
    effect->name = file.Name();
    ComputeEffectBounds(*effect);
    return effect;
}
