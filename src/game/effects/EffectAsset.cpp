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
constexpr float LongestTime = 3600; // seconds

bool Within(float least, std::initializer_list<float> values, float most)
{
    return std::ranges::all_of(values, [&](float value) { return value >= least && value <= most; });
}
bool IsSmall(glm::vec3 v) { return Within(-LargestValue, {v.x, v.y, v.z}, LargestValue); }

Colour ToColour(uint32_t packed) { return Colour::Hex(packed, uint8_t(packed >> 24)); }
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

void Adjust(Emitter& emitter, const auto& by)
{
    emitter.emitterData.emittingSize *= by.size;
    Scale(emitter.positionOverTime, by.size);
    for (Curve* curve : {&emitter.sizeOverTime, &emitter.velocityOverTime, &emitter.sizeOverTimeX,
                         &emitter.sizeOverTimeY, &emitter.gravityOverTime})
        Scale(*curve, by.size);
    Scale(emitter.rateOverTime, by.strength);
    if (by.strength != 1)
        emitter.emitterData.maxEmissionCount =
            int32_t(std::ceil(float(emitter.emitterData.maxEmissionCount) * by.strength));
    if (emitter.colorOverTime.empty()) emitter.colorOverTime = {{0, 0xFFFFFFFF}};
    for (ColorOverTime& key : emitter.colorOverTime)
        key.color = Pack(ToColour(key.color) * by.tint);
}
void Adjust(MeshEffect& mesh, const auto& by)
{
    Scale(mesh.positionOverTime, by.size);
    mesh.color = mesh.color * by.tint;
}

Asset<EffectAsset> Load(const std::string& address)
{
    auto found = Assets::LoadNow<EffectAsset>(address);
    if (!found) throw std::runtime_error("there is no " + address);
    return found;
}

void Move(PositionCurve& curve, glm::vec3 by)
{
    if (curve.empty()) curve = {{}};
    for (PositionOverTime& key : curve)
        key.position += by;
}

void AddPart(EffectAsset& to, const EffectPart& part)
{
    const auto other = Load(part.of);
    for (Emitter emitter : other->Emitters)
    {
        Adjust(emitter, part);
        Move(emitter.positionOverTime, part.at * glm::vec3(-1, 1, 1)); // x has the opposite sign there
        emitter.emitterData.startTime += part.startTime;
        emitter.emitterData.calculatedMaxEmissionCount = 0;
        for (uint16_t* angle : {&emitter.particleData.rotationRandomMin, &emitter.particleData.rotationRandomMax})
            *angle = uint16_t(*angle + part.turn);
        to.Emitters.push_back(std::move(emitter));
    }
    for (MeshEffect mesh : other->Meshes)
    {
        Adjust(mesh, part);
        Move(mesh.positionOverTime, part.at);
        mesh.startTime += part.startTime;
        to.Meshes.push_back(std::move(mesh));
    }
}

// Adds the original's further elements, which the variant's file doesn't mention.
template<class Element> void KeepRest(std::vector<Element>& elements, const std::vector<Element>& others)
{
    for (size_t i = elements.size(); i < others.size(); ++i)
        elements.push_back(others[i]);
}
}

std::string_view Emitter::Wrong() const
{
    const EmitterData& data = emitterData;
    if (!Within(0, {data.duration, data.startTime, particleData.texAniFrameDelay}, LongestTime))
        return "times are 0 to 3600 seconds";
    if (!IsSmall(data.emittingSize) || !Within(0, {data.emittingSize.w}, LargestValue) ||
        !IsSmall(data.emittingDirection))
        return "its area is too large";
    if (!Within(-LargestValue, {particleData.rotationSpeed}, LargestValue)) return "it turns too fast";
    constexpr int32_t Most = 10000;
    if (data.maxEmissionCount < 0 || data.maxEmissionCount > Most || data.calculatedMaxEmissionCount < 0 ||
        data.calculatedMaxEmissionCount > Most)
        return "there can be 0 to 10000 particles";
    if (!std::ranges::all_of(airResistanceOverTime, [](const ParticleKeyFrame& key) { return key.value >= 0; }))
        return "air can't push";
    return {};
}

std::string_view MeshEffect::Wrong() const
{
    constexpr float ShortestDelay = 0.001f; // or a single frame would loop through them for ages
    if (!(frameDelay >= ShortestDelay)) return "a frameDelay is at least 0.001 seconds";
    if (!Within(0, {frameDelay, startTime}, LongestTime)) return "times are 0 to 3600 seconds";
    return {};
}

void EffectAsset::SetMeshes(std::span<const MeshEffectInternal> groups)
{
    Meshes.clear();
    for (const MeshEffectInternal& group : groups)
        Meshes.insert(Meshes.end(), group.meshElements.begin(), group.meshElements.end());
}

std::string_view EffectAsset::Wrong() const
{
    if (!IsSmall(BoundingSpherePosition) || !Within(0, {BoundingSphereRadius}, LargestValue))
        return "its bounding sphere is too large";
    if (!Within(0, {size, strength}, 100)) return "size and strength are 0 to 100";
    return {};
}

std::string_view FlyAttachData::Wrong() const
{
    if (!Within(0, {tailLength}, 60)) return "a tail is 0 to 60 seconds long";
    if (!Within(-LargestValue, {tailSize, roll, distance, period, amplitude}, LargestValue))
        return "a number is too large";
    return {};
}

std::string_view FlyEffect::Wrong() const
{
    const auto numbers = {initialVelocity, coneAngle,       rollAngle,      gravity,
                          bombRange,       homingStartTime, homingMaxAngle, range};
    return Within(-LargestValue, numbers, LargestValue) && IsSmall(angularVelocity) && IsSmall(acceleration)
               ? ""
               : "a number is too large";
}
}

std::unique_ptr<GameMain::EffectAsset> Platform::AssetReader<GameMain::EffectAsset>::Make(XmlFile& file)
{
    using namespace GameMain;
    const auto& members = MembersOf<EffectAsset>();
    auto made = std::make_unique<EffectAsset>();
    file.Fill(members, made.get());
    if (!made->like.empty())
    {
        const auto other = Load(made->like);
        *made = *other;
        made->tint = {};
        made->size = made->strength = 1;
        made->parts.clear();
        made->BoundingSphereRadius = 0;
        for (Emitter& emitter : made->Emitters)
            emitter.emitterData.calculatedMaxEmissionCount = 0;
        file.Fill(members, made.get());
        KeepRest(made->Emitters, other->Emitters);
        KeepRest(made->Meshes, other->Meshes);
    }
    for (const EffectPart& part : made->parts)
        AddPart(*made, part);
    for (Emitter& emitter : made->Emitters)
        Adjust(emitter, *made);
    for (MeshEffect& mesh : made->Meshes)
        Adjust(mesh, *made);
    made->name = file.Name();
    ComputeEffectBounds(*made);
    return made;
}
