#pragma once
#include "effects/EffectAsset.h"
#include "sound/Sound.h"

namespace GameMain
{
OPEN_ENUMERATION(FlyAttachType, int32_t, FLY_ATTACH_NONE, FLY_ATTACH_EFFECT, FLY_ATTACH_OBJECT)
OPEN_ENUMERATION(FlyAttachFlyType, int32_t, FLY_ATTACH_TYPE_NONE, FLY_ATTACH_TYPE_LINE, FLY_ATTACH_TYPE_MULTI_LINE,
                 FLY_ATTACH_TYPE_SINE, FLY_ATTACH_TYPE_EXP)

// An effect that accompanies a projectile, on its own path around it, optionally with a ribbon behind it.
struct FlyAttachData
{
    FlyAttachType type = FLY_ATTACH_EFFECT; // the other types show nothing
    FlyAttachFlyType flyType = FLY_ATTACH_TYPE_LINE;
    Asset<EffectAsset> attachEffect;
    bool tail = false;
    Colour tailColor;
    float tailLength = 0;            // seconds
    float tailSize = 0;              // hundredths of a unit to each side
    bool rectShape = false;          // keeps its width up to its end
    float roll = 0;                  // radians; the side of the projectile on which it flies
    float distance = 0;              // from the projectile; only for MULTI_LINE
    float period = 0, amplitude = 0; // only for SINE and EXP; with a period of 0 it flies straight on

    std::string_view FindError() const;
    static void Fields(auto& self, auto&& field)
    {
        field("type", self.type);
        field("flyType", self.flyType);
        field("attachEffect", self.attachEffect);
        field("tail", self.tail);
        field("tailColor", self.tailColor);
        field("tailLength", self.tailLength);
        field("tailSize", self.tailSize);
        field("rectShape", self.rectShape);
        field("roll", self.roll);
        field("distance", self.distance);
        field("period", self.period);
        field("amplitude", self.amplitude);
    }
};

// How a projectile flies. Angles are in radians; its own forward direction is -z.
struct FlyEffect
{
    bool spreading = false;        // scatters about the aim
    bool maintainParallel = false; // aims half a unit higher
    float initialVelocity = 0;
    float coneAngle = 0, rollAngle = 0; // rotate the projectile before it is aimed
    glm::vec3 angularVelocity{0};       // of the attached effects: x around y, y around x, z around z
    float gravity = 0;                  // added to the vertical speed; negative = down
    bool hitOnBackground = false;
    bool hitOnAnotherMonster = false;
    int32_t pierceCount = 0;
    float bombRange = 0; // distance from the target that counts as a hit; 0 = never
    bool hasBombEffect = false;
    Asset<EffectAsset> bombEffect;
    Asset<EffectAsset> groundEffect; // plays with bombEffect, on the ground below
    Asset<Sound> hitSound;
    bool homing = false;
    float homingStartTime = 0; // seconds after the shot
    float homingMaxAngle = 0;  // half of the largest turn in a step; above pi = no limit
    float range = 0;           // length of its path; 0 = it ends as soon as it moves
    glm::vec3 acceleration{0};
    std::vector<FlyAttachData> attachData;

    std::string_view FindError() const;
    static void Fields(auto& self, auto&& field)
    {
        field("spreading", self.spreading);
        field("maintainParallel", self.maintainParallel);
        field("initialVelocity", self.initialVelocity);
        field("coneAngle", self.coneAngle);
        field("rollAngle", self.rollAngle);
        field("angularVelocity", self.angularVelocity);
        field("gravity", self.gravity);
        field("hitOnBackground", self.hitOnBackground);
        field("hitOnAnotherMonster", self.hitOnAnotherMonster);
        field("pierceCount", self.pierceCount);
        field("bombRange", self.bombRange);
        field("hasBombEffect", self.hasBombEffect);
        field("bombEffect", self.bombEffect);
        field("groundEffect", self.groundEffect);
        field("hitSound", self.hitSound);
        field("homing", self.homing);
        field("homingStartTime", self.homingStartTime);
        field("homingMaxAngle", self.homingMaxAngle);
        field("range", self.range);
        field("acceleration", self.acceleration);
        field("attach", self.attachData);
    }
};

// <fly initialVelocity="12" ...><attach attachEffect="effect/etc/gathering/orb.mse" .../></fly>
struct FlyAsset
{
    FlyEffect FlyData;
    std::string name; // of its file
    std::string ToString() const { return "FlyAsset(" + name + ")"; }
    std::string_view FindError() const { return FlyData.FindError(); }
    static void Fields(auto& self, auto&& field) { FlyEffect::Fields(self.FlyData, field); }
};
}

template<> struct Platform::AssetReader<GameMain::FlyAsset> : RecordReader<GameMain::FlyAsset>
{
    static constexpr std::string_view Kind = "fly";
    static std::unique_ptr<GameMain::FlyAsset> Make(XmlFile& file)
    {
        auto asset = RecordReader::Make(file);
        asset->name = file.Name();
        return asset;
    }
};
