#include "actors/Actor.h"
#include "actors/ActorMotionController.h"
#include "actors/BlobShadow.h"
#include "core/LayerExtensions.h"
#include "core/Timer.h"
#include "drawing/InSight.h"
#include "runtime/Layers.h"
#include "sound/SoundSource.h"
#include "world/MapManager.h"

// The state of an actor, and its events.
namespace GameMain
{
void Actor::InitializeLayers()
{
    const auto find = [](std::string_view name, int32_t& layer) { layer = Layers::Find(name).value_or(0); };
    find("GameEntity", Layer_Entity);
    find("GameEntity_Shop", Layer_Entity_Shop);
    find("GameEntity_Main", Layer_Entity_Main);
    find("Entity_Body", Layer_Entity_Body);
    find("Entity_Defending", Layer_Entity_Defending);
    find("Object_Collider", Layer_Object_Collider);
    find("Entity_BlobShadow", Layer_Entity_BlobShadow);
}

float Actor::GetEntityCullRange(float range)
{
    const std::string map = MapManager::Instantiated() ? MapManager::Instance().GetMapName() : "";
    return map == "ruvek2_map_deviltower1" || map == "map_deviltower1" ? range / 2 : range;
}

void Actor::Initialize()
{
    if (_initialized) return;
    _initialized = true;
    ActorGraphic::Initialize();
    _physicsObject.SetActorInstance(Ref(*this));
    InitializeCollisionData();
    if (const Ref<Object> shadow = MakeModel(BlobShadow::Template, Host())) _blobShadow = shadow->Add<BlobShadow>();
    EventInitialized(Ref(*this));
    if (_isMain) AddSoundSource();
}

void Actor::SetMainInstance() // usually called after Initialize()
{
    _isMain = true;
    if (_initialized && !_audioSource) AddSoundSource();
}

void Actor::AddSoundSource()
{
    _audioSource = Host()->Add<SoundSource>();
    _audioSource->InWorld = true;
    _audioSource->MinDistance = 0.1f;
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
    for (const auto& [address, handle] : _operationHandles)
        Assets::Release(handle);
}

void Actor::SetType(EnumActorType type)
{
    _type = type;
    _body->IsBuilt = IsShop() || IsBuilding() || IsDoor() || IsObject() || IsWarp() || IsGoto();
    _body->IsCalm = IsNPC() || IsPC();
    if (_blobShadow) SetLayer(*_blobShadow->Host(), Layer_Entity_BlobShadow, true);
}

bool Actor::IsFadedOut() const { return !_body->IsBuilt && !_body->Fading.IsOver(); }

void Actor::SetIsMain(bool isMain)
{
    _isMain = isMain;
    if (isMain) SetHighlight(true);
}

void Actor::SetVID(uint32_t vid)
{
    _selfVID = vid;
    for (const Ref<PointInstance>& point : {_bodyPointInstance, _defendingPointInstance})
        point->SetOwner(vid);
}

void Actor::SetOwner(uint32_t vid)
{
    _ownerVID = vid;
    _ownerTime = ElapsedTimer::GetTime();
}

bool Actor::IsBoss() const
{
    const MobData* row = MobData::GetEntityByKeyKey_Id(int32_t(_race));
    return row && row->GetRank() > MetaData::EnumMobRank::S_PAWN;
}

bool Actor::IsWall() const { return _race >= 14201 && _race <= 14204; }

void Actor::Revive()
{
    _isResistFallen = _isSleep = _isFaint = _isParalysis = _isStun = _isRealDead = _isWalking = _isMain = false;
}

void Actor::DieEnd()
{
    if (_isRealDead) return;
    if (IsMoving()) Stop(0.15f);
    SetAdvancingRotation(_curRotation);
    if (IsStone() || !IsDieMotion())
        InterceptOnceMotion(NAME_DEAD, 0.1f, 0, 1); // a knocked-down actor stays as it lies
    _isRealDead = true;
}

void Actor::AppearDead()
{
    DieEnd();
    if (!_motionController) return;
    // False after a change of armour, which is a new body.
    const bool hasFallen = bool(_motionController->CurrentAnimation());
    if (!hasFallen) InterceptOnceMotion(NAME_DEAD, 0, 0, 1);
    _motionController->ClearEvents(); // without the sounds of the fall
    _motionController->PlayAt(_motionController->CurrentClipLength());
}

void Actor::SetSleep(bool isSleep)
{
    if (isSleep) Stop(0.15f); // first, because a sleeping actor can't report its position
    _isSleep = isSleep;
    // May have been thrown elsewhere meanwhile.
    if (!isSleep)
    {
        Stop(0.15f);
        OnStop();
    }
}

bool Actor::CanMove() const { return CanAct() && !IsLock(); }

void Actor::SetMoveSpeed(float speed)
{
    if (speed == _movSpd) return;
    _movSpd = speed;
    if (!IsMoving()) return;
    Stop(0.15f);
    Move();
}

// ---- events

void Actor::Tell(void (IActorEvent::*event)(const IActorEvent::State&))
{
    if (_actorEvent) (_actorEvent->*event)({_pixelPosition, _advancingRotation});
}

void Actor::OnMoving(glm::vec3 way) // up to 10 units ahead
{
    if (!_actorEvent) return;
    if (const float length = glm::length(way); length > 10) way *= 10 / length;
    _actorEvent->OnMoving({(_pixelPosition + way) * glm::vec3(1, 0, 1), _advancingRotation});
}

void Actor::OnUseSkill(uint32_t motion, uint32_t loopCount)
{
    if (_actorEvent)
        _actorEvent->OnUseSkill({_pixelPosition, _advancingRotation}, motion,
                                IsUsingMovingSkill() ? loopCount | 16 : loopCount);
}

void Actor::OnChangeShape()
{
    if (_actorEvent) _actorEvent->OnChangeShape();
}

// ---- targets of projectiles

void Actor::AddFlyTarget(const FlyTarget& target)
{
    if (_flyTarget.IsValidTarget())
        _queueFlyTarget.push_back(target);
    else
        _flyTarget = target;
}

void Actor::ClearFlyTarget()
{
    _flyTarget.Clear();
    _backupFlyTarget.Clear();
    _queueFlyTarget.clear();
}

bool Actor::IsSameFlyTarget(const Actor& victim) const
{
    return _flyTarget.IsObject() && _flyTarget.GetFlyTarget() == &victim;
}

float Actor::GetFlyTargetDistance()
{
    const glm::vec3 way = _flyTarget.TargetPosition() - _position;
    return glm::length(glm::vec2(way.x, way.z));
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
