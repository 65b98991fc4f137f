#pragma once
#include "races/Motions.h"
#include "runtime/Ref.h"
#include <glm/vec3.hpp>
#include <span>
#include <string>

namespace Platform
{
class Transform;
}
namespace GameMain::MetaData
{
struct MobData;
}

namespace GameMain
{
using MetaData::MobData;
class IGameEntity;
class IFlyEventHandler;
class IParticleEffect;
class ActorModel;
struct FlyTarget;
class PointInstance;

struct ActorBounds
{
    glm::vec3 Center{0}, Extents{0}; // half the size
};

// A character as the scene shows it: models, motions and hits. It is controlled by the entity to which it belongs.
// Positions are scene coordinates in metres, also "pixel positions"; rotations are degrees. Functions that start a
// motion return false if the race doesn't have it.
class IActor
{
public:
    virtual ~IActor() = default;

    // ---- kind and state
    virtual uint32_t GetVID() const = 0;
    virtual Ref<IGameEntity> GetEntity() const = 0;
    virtual bool IsEnabled() const = 0;
    virtual bool IsPC() const = 0; // a player's character
    virtual bool IsNPC() const = 0;
    virtual bool IsFadedOut() const = 0; // transparent, because it is in the camera's way
    virtual bool IsEnemy() const = 0;
    virtual bool IsStone() const = 0;
    virtual bool IsDoor() const = 0;
    virtual bool IsStoneDoor() const = 0;
    virtual bool IsWall() const = 0; // built by a guild
    virtual bool IsDead() const = 0;
    virtual bool IsClickable() const = 0;
    virtual void SetMobData(const MobData* row) = 0;
    virtual void SetPreview(bool isPreview) = 0; // for a preview on a screen

    // ---- position
    virtual Transform& GetTransform() = 0;
    virtual Transform& GetLocalTransform() = 0; // of its models
    virtual glm::vec3 GetInternalPosition() const = 0;
    virtual glm::vec3 GetLastPixelPosition() const = 0; // where a push will end, or the current position; at height 0
    virtual float GetRotation() const = 0;
    virtual float GetTargetRotation() const = 0;
    virtual bool IsMountingHorse() const = 0; // sits on a horse
    virtual bool IsPushing() const = 0;       // is being pushed
    virtual void SetCurrentPixelPosition(glm::vec3 position) = 0;
    virtual void SetBlendingPosition(glm::vec3 position, float blendingTime) = 0; // slides there within so many seconds
    virtual void SetRotation(float rotation) = 0;
    virtual void SetAdvancingRotation(float rotation) = 0; // the direction in which it moves
    virtual void UpdateHeightPosition() = 0;               // puts it on the ground
    virtual void Push(float x, float z) = 0;               // to that position, unless a wall is in the way

    // ---- collisions
    virtual bool AvoidObject() = 0;                                     // returns true if something on the map stops it
    virtual bool TestPhysicsBlendingCollision(IActor& other) = 0;       // whether a push moves it towards that actor
    virtual const PointInstance& GetBodyPointInstance() const = 0;      // its spheres that touch others
    virtual const PointInstance& GetDefendingPointInstance() const = 0; // its spheres that can be hit
    virtual void UpdateShopCollisions() = 0;                            // places the spheres of a shop

    // ---- motions
    virtual EnumAnimationName GetMotionName() const = 0;
    virtual float GetAttackingElapsedTime() const = 0; // seconds of the current motion that have been played
    virtual void SetMotionMode(EnumAnimationMode mode) = 0;
    virtual void SetLoopMotion(EnumAnimationName motion, float blendTime, float speedRatio = 1) = 0;
    // Start a motion at once.
    virtual bool InterceptOnceMotion(EnumAnimationName motion, float blendTime, uint32_t skill = 0,
                                     float speedRatio = 1) = 0;
    virtual bool InterceptLoopMotion(EnumAnimationName motion, float blendTime) = 0;
    // Starts a motion after the current one and those that are queued.
    virtual bool PushOnceMotion(EnumAnimationName motion, float blendTime, float speedRatio = 1) = 0;
    virtual void DieEnd() = 0; // kills it

    // ---- targets of projectiles and skills ("fly targets")
    virtual bool IsFlyTargetObject() const = 0;
    virtual void SetFlyTarget(const FlyTarget& target) = 0;
    virtual void AddFlyTarget(const FlyTarget& target) = 0; // queued if it has a target already
    virtual void SetFlyEventHandler(IFlyEventHandler* handler) = 0;

    // ---- look
    virtual uint32_t GetPart(EnumPart part) const = 0; // the item worn there
    virtual std::span<const Ref<ActorModel>> GetModels() const = 0;
    virtual ActorBounds GetBounds() const = 0; // of its models, relative to the actor
    virtual void SetLayerToModels(int32_t layer) = 0;
    virtual void HideBlobShadow(bool hide) = 0;
    virtual void OnQualityChanged(int32_t level) = 0;
    virtual void SetBattleHitEffect(const std::string& name) = 0; // shown at victims of this actor
    // Show an effect that moves with the actor, or with one of its bones. They always return 0.
    virtual int32_t AttachEffect(const std::string& name) = 0;
    virtual int32_t AttachEffect(EnumPart part, const std::string& bone, const std::string& name,
                                 Ref<IParticleEffect>& effect, glm::vec3 position, glm::vec3 rotation,
                                 bool isSmoke) = 0;
};
}
