#pragma once
#include "assets/RecordReader.h"
#include "drawing/Material.h"
#include "drawing/Mesh.h"
#include "effects/Curves.h"
#include <span>

namespace GameMain
{
ENUMERATION(ParticleEmitterShape, uint8_t, Point, Ellipse, Square, Sphere)
ENUMERATION(ParticleEmitterAdvancedType, uint8_t, Free, Outer, Inner)
// Vertical: towards the camera, but upright. Horizontal: lying. TwoFace and ThreeFace: two or three crossed quads.
ENUMERATION(ParticleBillboardType, uint8_t, None, Billboard, Vertical, Horizontal, TwoFace, ThreeFace)
// Move: looks along its movement.
ENUMERATION(MeshBillboardType, uint8_t, None, Billboard, Vertical, Move)
ENUMERATION(ParticleRotationType, uint8_t, None, OverTime, Clockwise, CounterClockwise, Random)
ENUMERATION(ParticleTextureAniType, uint8_t, None, Clockwise, CounterClockwise, RandomFrame, RandomDirection)
enum class ParticleEffectStopAction : uint8_t { Destroy, Keep }; // when an element ends; a kept one can restart

// How a particle's colour is combined with that of its texture.
ENUMERATION(ParticleColorOperation, int32_t, Modulate, Add, Subtract, AddSigned, Select)

// Times are seconds, angles degrees.
struct EmitterData
{
    int32_t maxEmissionCount = 0;           // limit of living particles; 0 = calculatedMaxEmissionCount
    int32_t calculatedMaxEmissionCount = 0; // largest possible number; calculated if the file doesn't set it
    ParticleEmitterShape shape = ParticleEmitterShape::Point;
    ParticleEmitterAdvancedType advancedType = ParticleEmitterAdvancedType::Free; // Outer: away from the middle
    bool emitFromEdge = false;
    bool isLoop = false;
    float duration = 1;
    int32_t loopCount = 0;          // below 1 = endless
    glm::vec4 emittingSize{0};      // x, y, z of a Square; w: radius of an Ellipse or Sphere
    glm::vec3 emittingDirection{0}; // how far directions scatter
    float startTime = 0;

    static void Fields(auto& self, auto&& field)
    {
        field("maxEmissionCount", self.maxEmissionCount);
        field("calculatedMaxEmissionCount", self.calculatedMaxEmissionCount);
        field("shape", self.shape);
        field("advancedType", self.advancedType);
        field("emitFromEdge", self.emitFromEdge);
        field("isLoop", self.isLoop);
        field("duration", self.duration);
        field("loopCount", self.loopCount);
        field("emittingSize", self.emittingSize);
        field("emittingDirection", self.emittingDirection);
        field("startTime", self.startTime);
    }
};

struct ParticleData
{
    ParticleBillboardType billboardType = ParticleBillboardType::Billboard;
    ParticleRotationType rotationType = ParticleRotationType::None;
    bool attachFlag = false;  // particles move with the effect
    bool stretchFlag = false; // particles are stretched along their movement
    ParticleColorOperation colorOperation = ParticleColorOperation::Modulate;
    uint16_t rotationRandomMin = 0, rotationRandomMax = 0;
    float rotationSpeed = 0;
    float texAniFrameDelay = 0;
    uint8_t texAniFrameCount = 0; // frames in its texture; below 2 = no animation
    ParticleTextureAniType texAniType = ParticleTextureAniType::None;
    bool texAniRandomFrameStart = false;

    static void Fields(auto& self, auto&& field)
    {
        field("billboardType", self.billboardType);
        field("rotationType", self.rotationType);
        field("attachFlag", self.attachFlag);
        field("stretchFlag", self.stretchFlag);
        field("colorOperation", self.colorOperation);
        field("rotationRandomMin", self.rotationRandomMin);
        field("rotationRandomMax", self.rotationRandomMax);
        field("rotationSpeed", self.rotationSpeed);
        field("texAniFrameDelay", self.texAniFrameDelay);
        field("texAniFrameCount", self.texAniFrameCount);
        field("texAniType", self.texAniType);
        field("texAniRandomFrameStart", self.texAniRandomFrameStart);
    }
};

// The first curves run over the emitter's own time, those from `scaleOverTimeX` on over the life of a particle, 0 to 1.
// A curve without keys is 0 (a colour curve white), so particles without size or scale are invisible.
struct Emitter
{
    EmitterData emitterData;
    ParticleData particleData;
    PositionCurve positionOverTime; // x has the opposite sign
    Curve rateOverTime;             // particles a second
    Curve lifetimeOverTime;
    Curve sizeOverTime; // added to the radius of the area; only shifts a Square
    Curve directionOverTimeX, directionOverTimeY, directionOverTimeZ;
    Curve velocityOverTime;
    Curve sizeOverTimeX, sizeOverTimeY; // half the width and height
    Curve angularVelocityOverTime;      // around the emitter's centre at their birth, degrees in 1/60 s
    Curve scaleOverTimeX, scaleOverTimeY;
    Curve rotationOverTime; // degrees a second, for the rotation type OverTime
    Curve gravityOverTime;
    Curve airResistanceOverTime; // share of the speed that is lost in 1/60 s
    ColorCurve colorOverTime;
    Asset<Material> material;
    std::string materialName; // for tools

    std::string_view FindError() const; // tells the reader of the file what is invalid; empty = nothing
    static void Fields(auto& self, auto&& field)
    {
        EmitterData::Fields(self.emitterData, field);
        ParticleData::Fields(self.particleData, field);
        field("positionOverTime", self.positionOverTime);
        field("rateOverTime", self.rateOverTime);
        field("lifetimeOverTime", self.lifetimeOverTime);
        field("sizeOverTime", self.sizeOverTime);
        field("directionOverTimeX", self.directionOverTimeX);
        field("directionOverTimeY", self.directionOverTimeY);
        field("directionOverTimeZ", self.directionOverTimeZ);
        field("velocityOverTime", self.velocityOverTime);
        field("sizeOverTimeX", self.sizeOverTimeX);
        field("sizeOverTimeY", self.sizeOverTimeY);
        field("angularVelocityOverTime", self.angularVelocityOverTime);
        field("scaleOverTimeX", self.scaleOverTimeX);
        field("scaleOverTimeY", self.scaleOverTimeY);
        field("rotationOverTime", self.rotationOverTime);
        field("gravityOverTime", self.gravityOverTime);
        field("airResistanceOverTime", self.airResistanceOverTime);
        field("colorOverTime", self.colorOverTime);
        field("material", self.material);
        field("materialName", self.materialName);
    }
};

// Meshes shown one after the other.
struct MeshEffect
{
    bool isLoop = false;
    int32_t loopCount = 0; // below 1 = endless
    float frameDelay = 0.1f;
    float startTime = 0;
    PositionCurve positionOverTime;
    Curve alphaOverTime; // 0 without keys
    MeshBillboardType billboardType = MeshBillboardType::None;
    Colour color;
    ParticleColorOperation meshElementColorOperation = ParticleColorOperation::Modulate;
    std::vector<float> meshFrameVisibilties; // frames beyond its end have 1
    std::vector<Asset<Mesh>> meshFrames;
    Asset<Material> material;

    // For tools; drawing doesn't use them.
    std::string materialName;
    std::vector<std::string> meshFrameNames;
    int32_t meshCount = 0;
    bool isBlending = false, isTexAniLoop = false;
    float texAniFrameDelay = 0;
    int32_t texAniStartFrame = 0, colorOperationType = 0;

    std::string_view FindError() const;
    static void Fields(auto& self, auto&& field)
    {
        field("isLoop", self.isLoop);
        field("loopCount", self.loopCount);
        field("frameDelay", self.frameDelay);
        field("startTime", self.startTime);
        field("positionOverTime", self.positionOverTime);
        field("alphaOverTime", self.alphaOverTime);
        field("billboardType", self.billboardType);
        field("color", self.color);
        field("meshElementColorOperation", self.meshElementColorOperation);
        field("visibility", self.meshFrameVisibilties);
        field("frame", self.meshFrames);
        field("material", self.material);
        field("materialName", self.materialName);
        field("frameName", self.meshFrameNames);
        field("meshCount", self.meshCount);
        field("isBlending", self.isBlending);
        field("isTexAniLoop", self.isTexAniLoop);
        field("texAniFrameDelay", self.texAniFrameDelay);
        field("texAniStartFrame", self.texAniStartFrame);
        field("colorOperationType", self.colorOperationType);
    }
};
struct MeshEffectInternal // a group of meshes
{
    std::vector<MeshEffect> meshElements;
};

// Another effect as a part of this one: <part of="effect/light/ring.mse" tint="#FFB030" size="3" startTime="0.2"/>.
struct EffectPart
{
    std::string of;
    Colour tint;
    float size = 1, strength = 1; // as those of an effect
    float startTime = 0;
    glm::vec3 at{0}; // offset of its positions; ahead is -z
    float turn = 0;  // degrees by which each of its particles is turned

    static void Fields(auto& self, auto&& field)
    {
        field("of", self.of);
        field("tint", self.tint);
        field("size", self.size);
        field("strength", self.strength);
        field("startTime", self.startTime);
        field("at", self.at);
        field("turn", self.turn);
    }
};

// A visual effect: <effect> with an <emitter> or a <mesh> for each element. A variant names the original and lists only
// the differences: <effect like="effect/hit/blow.mse" tint="#FF5040" size="2"/>. Its first <emitter> then changes the
// first one.
struct EffectAsset
{
    glm::vec3 BoundingSpherePosition{0};
    float BoundingSphereRadius = 0; // 0 = always visible; calculated if the file doesn't set it
    std::vector<Emitter> Emitters;
    std::vector<MeshEffect> Meshes;
    void SetMeshes(std::span<const MeshEffectInternal> groups); // replaces all meshes

    std::string name; // of its file
    std::string ToString() const { return "EffectAsset(" + name + ")"; }

    std::vector<EffectPart> parts; // their emitters and meshes follow the effect's own
    std::string like;
    Colour tint;        // multiplied with all colours
    float size = 1;     // of particles and distances; meshes keep their own size
    float strength = 1; // factor for the number of particles

    std::string_view FindError() const;
    static void Fields(auto& self, auto&& field)
    {
        field("like", self.like);
        field("tint", self.tint);
        field("size", self.size);
        field("strength", self.strength);
        field("boundingSpherePosition", self.BoundingSpherePosition);
        field("boundingSphereRadius", self.BoundingSphereRadius);
        field("emitter", self.Emitters);
        field("mesh", self.Meshes);
        field("part", self.parts);
    }
};
}

template<> struct Platform::AssetReader<GameMain::EffectAsset>
{
    static constexpr std::string_view Kind = "effect";
    static std::unique_ptr<XmlFile> Read(AssetFile file) { return std::make_unique<XmlFile>(std::move(file)); }
    static std::unique_ptr<GameMain::EffectAsset> Make(XmlFile& file);
};
