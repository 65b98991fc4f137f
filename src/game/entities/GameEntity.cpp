#include "entities/GameEntity.h"
#include "actors/Effects.h"
#include "data/MobTables.h"
#include "drawing/InSight.h"
#include "drawing/MeshView.h"
#include "entities/CharacterManager.h"
#include "entities/CommonEffects.h"
#include "runtime/Clock.h"
#include "runtime/Layers.h"
#include "world/MapManager.h"

// Creation, updates and removal of an entity.
namespace GameMain
{
static constexpr double FadeTime = 1; // seconds

GameEntity::GameEntity(Ref<Object> parent, uint32_t vid) : _vid(vid), _horse(vid, parent)
{
    _actor = Object::Create(fmt::format("Actor_{}", vid), parent)->Add<Actor>();
    _actor->SetEntity(*this);
}

void GameEntity::OnCreated(const EntityCreateData& data)
{
    _actor->SetType(data.Type);
    const bool isRaceSet = SetRace(data.Race);
    _actor->SetVID(data.VID);
    SetIsSoul(data.Soul);
    if (data.IsMain) SetMainInstance();
    SetPixelPosition({data.PosX, data.PosY, data.PosZ}, false);
    if (const MobData* row = IsPC() ? nullptr : MobData::GetEntityByKeyKey_Id(int32_t(data.Race)))
    {
        const glm::vec4 colour = glm::clamp(row->VariantColor, 0.0f, 1.0f) * 255.0f;
        _actor->SetColor({uint8_t(colour.r), uint8_t(colour.g), uint8_t(colour.b), uint8_t(colour.a)});
        _actor->SetMobData(row);
    }
    _actor->UpdateHeightPosition();
    Wear(data);
    // Shops aren't updated later.
    if (IsShop())
    {
        OnUpdate();
        OnLateUpdate();
    }
    FinishCreation(data, isRaceSet);
}

Routine GameEntity::OnCreatedAsync(EntityCreateData data)
{
    _actor->SetType(data.Type);
    co_await SetRaceAsync(data.Race);
    _actor->SetVID(data.VID);
    if (data.IsMain) SetMainInstance();
    SetPixelPosition({data.PosX, data.PosY, data.PosZ}, false);
    _actor->UpdateHeightPosition();
    co_await SetArmorAsync(data.Armor);
    if (data.MountVnum) MountHorse(data.MountVnum); // first, as in Wear()
    if (IsPC())
    {
        co_await SetHairAsync(data.Hair);
        co_await SetWeaponAsync(data.Weapon, {});
        co_await SetAcceAsync(data.Acce);
    }
    FinishCreation(data, true);
}

void GameEntity::OnCreatedIntro(const EntityCreateData& data)
{
    InitActor(data, false);
    RefreshState(NAME_INTRO_WAIT, true);
}

void GameEntity::OnCreatedTarget(const EntityCreateData& data)
{
    InitActor(data, true);
    RefreshState(NAME_WAIT, true);
    const int layer = Layers::Find("Entity_Target").value_or(0);
    for (const Ref<ActorModel>& model : _actor->GetModels())
        for (const Ref<MeshView>& view : model->GetRenderers())
            view->Host()->Layer = layer;
}

void GameEntity::InitActor(const EntityCreateData& data, bool isPreview)
{
    _actor->SetType(data.Type);
    SetRace(data.Race);
    _actor->SetVID(data.VID);
    SetPixelPosition({data.PosX, 0, data.PosZ}, false);
    if (isPreview) _actor->SetPreview(true);
    Wear(data);
}

void GameEntity::Wear(const EntityCreateData& data)
{
    SetArmor(data.Armor);
    if (data.MountVnum) MountHorse(data.MountVnum); // first, because a rider holds two fans
    if (!IsPC()) return;
    SetHair(data.Hair);
    SetWeapon(data.Weapon);
    SetAcce(data.Acce);
}

void GameEntity::FinishCreation(const EntityCreateData& data, bool isNamed)
{
    SetName(data);
    _level = data.Level;
    _guildId = data.GuildID;
    _empireId = data.EmpireID;
    SetVirtualNumber(data.Race);
    _actor->SetRotation(data.Rot);
    _actor->SetAdvancingRotation(data.Rot); // an attack that begins while standing uses it
    // Keeps it in sight, although it runs between the camera and its owner.
    if (IsPet()) _actor->Host()->Get<OneBody>()->IsSought = true;
    SetAlignment(data.Alignment);
    SetPKMode(data.PKMode);
    SetMoveSpeed(data.MovSpd);
    SetAttackSpeed(data.AtkSpd);
    if (!IsGuildWall()) SetAffectFlagContainer(data.AffectFlags);
    if (isNamed)
    {
        AttachTextTail();
        RefreshTextTail();
    }

    const bool isSpawning = data.StateFlags & ADD_CHARACTER_STATE_SPAWN;
    if (isSpawning && IsAffect(AFFECT_SPAWN)) AttachEffect(EFFECT_SPAWN_APPEAR);
    if (isSpawning && !IsPC())
        RefreshState(NAME_SPAWN, false);
    else
        RefreshState(NAME_WAIT, true);
    AttachEmpireEffect(data.EmpireID);
    if (data.StateFlags & ADD_CHARACTER_STATE_DEAD) _actor->AppearDead();
    SetStateFlags(data.StateFlags);
    if (const CommonEffect* hit = CommonEffects::Find(EFFECT_HIT)) _actor->SetBattleHitEffect(hit->file);
    AttachHorseSaddle();
    if (!data.IsSeenAlready) ShowFade();
}

void GameEntity::Dispose()
{
    ReleaseEmotion();
    DetachTextTail();
    if (_actor)
    {
        _actor->ClearAttachingEffect();
        _actor->Destroy();
    }
    _isDestroying ? _horse.Destroy() : _horse.Leave(); // after a fade, the horse has faded out, too
    if (_actor) Platform::Destroy(_actor->Host());
    Living::Die(); // invalidates references; the object may still be in one of its own calls
}

// ---- updates

void GameEntity::OnUpdate()
{
    if (!_actor || !UpdateFades()) return;
    UpdateSelf();
    UpdateTransform();
}

void GameEntity::UpdateSelf()
{
    Actor& actor = *_actor;
    actor.UpdateTime();
    StateProcess();
    actor.PhysicsProcess();
    actor.RotationProcess();
    actor.ComboProcess();
    actor.AccumulationMovement();
    if (actor.IsMovement() || Clock::Time() - _lastHeightUpdateTime > 1)
    {
        actor.UpdateHeightPosition();
        _lastHeightUpdateTime = Clock::Time();
    }
    if (actor.IsAttached()) actor.UpdateAttach();
    actor.UpdateAdvancingPoint();
    AttackProcess();
    MovementProcess();
    actor.MotionProcess();
    ProcessDamage();
}

void GameEntity::UpdateTransform()
{
    if (IsPC()) StopBeforeRival();
    if (IsMain() && IsPC()) CheckAdvancing();
    if (_actor->IsPushing()) AvoidObjects();
    if (IsMain()) AvoidObjects();
    CheckMovement();
    _actor->EntityTransform();
}

void GameEntity::OnLateUpdate()
{
    if (!_actor) return;
    _actor->OnLateUpdate();
    if (_actor->IsAttached()) _actor->UpdateAttach();
    _actor->UpdateAttachingInstances();
}

// ---- fades

bool GameEntity::UpdateFades() // false once it has faded out
{
    if (Clock::Time() - _effectStartTime < FadeTime) return true;
    if (std::exchange(_isDithering, false)) _actor->SetSpawning(false);
    return !_isDestroying;
}

bool GameEntity::UpdateDeleting()
{
    OnUpdate();
    return _actor && Clock::Time() - _effectStartTime < FadeTime;
}

void GameEntity::ShowFade()
{
    _isDithering = true;
    _effectStartTime = Clock::Time();
    _actor->SetSpawning(true);
    _actor->HideBlobShadow(false);
}

void GameEntity::FadeHide()
{
    _isDithering = true;
    _effectStartTime = Clock::Time();
    _actor->SetHiding(true);
    _actor->HideBlobShadow(true);
}

void GameEntity::FadeDestroy()
{
    _isDestroying = true;
    _effectStartTime = Clock::Time();
    if (IsDead())
        _actor->SetDissolving(true);
    else
        _actor->SetHiding(true);
    _actor->HideBlobShadow(true);
}
}
