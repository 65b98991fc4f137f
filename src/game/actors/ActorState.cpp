#include "actors/Actor.h"
#include "actors/ActorMotionController.h"
#include "actors/BlobShadow.h"
#include "core/LayerExtensions.h"
#include "core/Timer.h"
#include "drawing/OcclusionFader.h"
#include "runtime/Layers.h"
#include "sound/SoundSource.h"
#include "world/MapManager.h"

// The state of an actor, its events, and the targets of its projectiles.
namespace GameMain
{
void Actor::InitializeLayers()
{
    const auto find = [](std::string_view name) { return Layers::Find(name).value_or(0); };
    Layer_Entity = find("GameEntity");
    Layer_Entity_Shop = find("GameEntity_Shop");
    Layer_Entity_Main = find("GameEntity_Main");
    Layer_Entity_Body = find("Entity_Body");
    Layer_Entity_Defending = find("Entity_Defending");
    Layer_Object_Collider = find("Object_Collider");
    Layer_Entity_BlobShadow = find("Entity_BlobShadow");
}

float Actor::GetEntityCullRange(float range)
{
    const std::string map = MapManager::Instantiated() ? MapManager::Instance().GetMapName() : "";
    return map == "ruvek2_map_deviltower1" || map == "map_deviltower1" ? range / 2 : range;
}

void Actor::Initialize()
{
    if (_isInitialized) return;
    _isInitialized = true;
    ActorGraphic::Initialize();
    _physicsObject.SetActorInstance(Ref(*this));
    InitializeCollisionData();
    if (const Ref<Object> shadow = CreateModel(BlobShadow::Template, Host())) _blobShadow = shadow->Add<BlobShadow>();
    EventInitialized(Ref(*this));
    if (_isMain) AddSoundSource();
}

void Actor::SetMainInstance() // usually called after Initialize()
{
    _isMain = true;
    if (_isInitialized && !_soundSource) AddSoundSource();
}

void Actor::AddSoundSource()
{
    _soundSource = Host()->Add<SoundSource>();
    _soundSource->InWorld = true;
    _soundSource->MinDistance = 0.1f;
}

void Actor::Destroy()
{
    EndFishEffect();
    ClearFlyTargeter();
}

void Actor::Destroyed()
{
    Destroy();
    ClearAttachingEffect();
    for (const auto& [address, handle] : _assetHandles)
        Assets::Release(handle);
}

void Actor::SetType(EnumActorType type)
{
    _type = type;
    _fadeGroup->IsBuilding = IsShop() || IsBuilding() || IsDoor() || IsObject() || IsWarp() || IsGoto();
    _fadeGroup->IsPeaceful = IsNPC() || IsPC();
    // The same layer for all types. The outline leaves it out.
    if (_blobShadow) SetLayer(*_blobShadow->Host(), Layer_Entity_BlobShadow, true);
}

// Fading is over when the actor is opaque again.
bool Actor::IsFadedOut() const { return !_fadeGroup->IsBuilding && !_fadeGroup->Fading.IsOver(); }

void Actor::SetIsMain(bool isMain)
{
    _isMain = isMain;
    if (isMain) SetHighlight(true);
}

void Actor::SetVID(uint32_t vid)
{
    _vid = vid;
    _bodySpheres->SetOwner(vid);
    _defendingSpheres->SetOwner(vid);
}

void Actor::SetOwner(uint32_t vid)
{
    _ownerVID = vid;
    _ownerTime = ElapsedTimer::GetTime();
}

bool Actor::IsBoss() const
{
    const MobData* row = MobData::GetEntityByKeyKey_Id(int32_t(_race));
    return row && row->GetRank() >= MetaData::EnumMobRank::KNIGHT;
}

bool Actor::IsWall() const // a wall of a guild's land
{
    constexpr uint32_t FirstWall = 14201, LastWall = 14204;
    return _race >= FirstWall && _race <= LastWall;
}

void Actor::Revive()
{
    _isResistFallen = _isAsleep = _isFainted = _isParalysed = _isStunned = _isDead = _isWalking = false;
}

void Actor::DieEnd()
{
    if (_isDead) return;
    if (IsMoving()) Stop(MoveBlendTime);
    SetAdvancingRotation(_currentRotation); // the direction in which the death motion moves the body
    if (IsStone() || !IsDieMotion())
        InterceptOnceMotion(NAME_DEAD, MotionBlendTime); // a knocked-down actor stays as it lies
    _isDead = true;
}

void Actor::AppearDead()
{
    DieEnd();
    if (!_motionController) return;
    // A new body after a change of armour has no motion yet.
    const bool hasDeathMotion = bool(_motionController->CurrentAnimation());
    if (!hasDeathMotion) InterceptOnceMotion(NAME_DEAD, 0);
    _motionController->ClearEvents(); // drops the sounds of the fall: before its first frame, none is played
    _motionController->PlayAt(_motionController->CurrentClipLength());
}

void Actor::SetSleep(bool isSleep)
{
    if (isSleep)
    {
        Stop(MoveBlendTime); // first, because a sleeping actor can't report its position
        _isAsleep = true;
        return;
    }
    _isAsleep = false;
    Stop(MoveBlendTime);
    OnStop(); // reports the position, because the actor may have been pushed while it slept
}

bool Actor::CanMove() const { return CanAct() && !IsLock(); }

void Actor::SetMoveSpeed(float speed)
{
    if (speed == _moveSpeed) return;
    _moveSpeed = speed;
    if (!IsMoving()) return;
    Stop(MoveBlendTime);
    Move();
}

// ---- events

void Actor::RaiseStateEvent(void (IActorEvent::*event)(const IActorEvent::State&))
{
    if (_actorEvent) (_actorEvent->*event)({_pixelPosition, _advancingRotation});
}

void Actor::OnMoving(glm::vec3 path)
{
    constexpr float MaxLength = 10; // metres ahead that are reported
    if (!_actorEvent) return;
    if (const float length = glm::length(path); length > MaxLength) path *= MaxLength / length;
    const glm::vec3 ahead = _pixelPosition + path;
    _actorEvent->OnMoving({{ahead.x, 0, ahead.z}, _advancingRotation});
}

void Actor::OnUseSkill(uint32_t motion, uint32_t loopCount)
{
    constexpr uint32_t MovingSkillFlag = 16; // tells the server that the skill moves its user
    if (IsUsingMovingSkill()) loopCount |= MovingSkillFlag;
    if (_actorEvent) _actorEvent->OnUseSkill({_pixelPosition, _advancingRotation}, motion, loopCount);
}

void Actor::OnChangeShape()
{
    if (_actorEvent) _actorEvent->OnChangeShape();
}

// ---- targets of projectiles

void Actor::AddFlyTarget(const FlyTarget& target)
{
    if (_flyTarget.IsValidTarget())
        _queuedFlyTargets.push_back(target);
    else
        _flyTarget = target;
}

void Actor::ClearFlyTarget()
{
    _flyTarget.Clear();
    _originalFlyTarget.Clear();
    _queuedFlyTargets.clear();
}

bool Actor::IsSameFlyTarget(const Actor& victim) const
{
    return _flyTarget.IsObject() && _flyTarget.GetFlyTarget() == &victim;
}

float Actor::GetFlyTargetDistance()
{
    const glm::vec3 offset = _flyTarget.TargetPosition() - _shownPosition;
    return glm::length(glm::vec2(offset.x, offset.z));
}

void Actor::LookAtFlyTarget()
{
    if (!_flyTarget.IsObject()) return;
    const glm::vec3 target = _flyTarget.TargetPosition();
    LookAt(target.x, target.z);
}

void Actor::SetFlyEventHandler(IFlyEventHandler* handler)
{
    _flyEventHandler = handler ? Ref<IFlyEventHandler>(handler, handler->Life) : nullptr;
}
}
