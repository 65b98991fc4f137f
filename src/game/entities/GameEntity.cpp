#include "entities/GameEntity.h"
#include "actors/Effects.h"
#include "data/MobTables.h"
#include "drawing/MeshView.h"
#include "drawing/OcclusionFader.h"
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
    const bool hasModel = SetRace(data.Race);
    _actor->SetVID(data.VID);
    SetIsSoul(data.Soul);
    if (data.IsMain) SetMainInstance();
    SetPixelPosition({data.PosX, data.PosY, data.PosZ}, false);
    if (const MobData* mob = IsPC() ? nullptr : MobData::GetEntityByKeyKey_Id(int32_t(data.Race)))
    {
        const glm::vec4 colour = glm::clamp(mob->VariantColor, 0.0f, 1.0f) * 255.0f;
        _actor->SetColor({uint8_t(colour.r), uint8_t(colour.g), uint8_t(colour.b), uint8_t(colour.a)});
        _actor->SetMobData(mob);
    }
    _actor->UpdateHeightPosition();
    PutOnEquipment(data);
    // Shops aren't updated later.
    if (IsShop())
    {
        OnUpdate();
        OnLateUpdate();
    }
    FinishCreation(data, /*hasLabel=*/hasModel);
}

// Nothing calls this yet. Unlike OnCreated(), it ignores souls and the colours of monsters.
Routine GameEntity::OnCreatedAsync(EntityCreateData data)
{
    _actor->SetType(data.Type);
    co_await SetRaceAsync(data.Race);
    _actor->SetVID(data.VID);
    if (data.IsMain) SetMainInstance();
    SetPixelPosition({data.PosX, data.PosY, data.PosZ}, false);
    _actor->UpdateHeightPosition();
    co_await SetArmorAsync(data.Armor);
    if (data.MountVnum) MountHorse(data.MountVnum); // before the weapon, as in PutOnEquipment()
    if (IsPC())
    {
        co_await SetHairAsync(data.Hair);
        co_await SetWeaponAsync(data.Weapon, {});
        co_await SetAcceAsync(data.Acce);
    }
    FinishCreation(data, /*hasLabel=*/true);
}

void GameEntity::OnCreatedIntro(const EntityCreateData& data)
{
    InitActor(data, /*isPreview=*/false);
    RefreshState(NAME_INTRO_WAIT, /*isLoop=*/true);
}

void GameEntity::OnCreatedTarget(const EntityCreateData& data)
{
    InitActor(data, /*isPreview=*/true);
    RefreshState(NAME_WAIT, /*isLoop=*/true);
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
    PutOnEquipment(data);
}

void GameEntity::PutOnEquipment(const EntityCreateData& data)
{
    SetArmor(data.Armor);
    if (data.MountVnum) MountHorse(data.MountVnum); // before the weapon, because a rider holds two fans
    if (!IsPC()) return;
    SetHair(data.Hair);
    SetWeapon(data.Weapon);
    SetAcce(data.Acce);
}

void GameEntity::FinishCreation(const EntityCreateData& data, bool hasLabel)
{
    SetName(data);
    _level = data.Level;
    _guildId = data.GuildID;
    _empireId = data.EmpireID;
    SetVirtualNumber(data.Race);
    _actor->SetRotation(data.Rot);
    _actor->SetAdvancingRotation(data.Rot); // an attack that begins while standing uses it
    // A pet stays visible, although it runs between the camera and its owner.
    if (IsPet()) _actor->Host()->Get<FadeGroup>()->StaysVisible = true;
    SetAlignment(data.Alignment);
    SetPKMode(data.PKMode);
    SetMoveSpeed(data.MovSpd);
    SetAttackSpeed(data.AtkSpd);
    if (!IsGuildWall()) SetAffectFlagContainer(data.AffectFlags); // which ignores all other buildings
    if (hasLabel)
    {
        AttachTextTail();
        RefreshTextTail();
    }

    const bool isSpawning = data.StateFlags & ADD_CHARACTER_STATE_SPAWN;
    if (isSpawning && IsAffect(AFFECT_SPAWN)) AttachEffect(EFFECT_SPAWN_APPEAR);
    if (isSpawning && !IsPC())
        RefreshState(NAME_SPAWN, /*isLoop=*/false);
    else
        RefreshState(NAME_WAIT, /*isLoop=*/true);
    AttachEmpireEffect(data.EmpireID);
    if (data.StateFlags & ADD_CHARACTER_STATE_DEAD) _actor->AppearDead();
    SetStateFlags(data.StateFlags);
    if (const CommonEffect* hit = CommonEffects::Find(EFFECT_HIT)) _actor->SetBattleHitEffect(hit->file);
    AttachHorseSaddle();
    if (!data.IsSeenAlready) ShowFade();
}

void GameEntity::Dispose()
{
    CancelDualEmotion();
    DetachTextTail();
    if (_actor)
    {
        _actor->ClearAttachingEffect();
        _actor->Destroy(); // only ends fishing and frees projectiles; its object is destroyed below
    }
    if (_isDestroying)
        _horse.Destroy(); // it has faded out with its rider
    else
        _horse.Leave();
    if (_actor) Platform::Destroy(_actor->Host());
    Referable::Die(); // invalidates references; the object may still be in one of its own calls
}

// ---- updates

void GameEntity::OnUpdate()
{
    if (!_actor || !UpdateFade()) return;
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
    // Standing entities once a second: an object may have appeared below them.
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
    if (IsPC()) KeepArmsLength();
    if (IsMain() && IsPC()) CheckAdvancing();
    // A player who is pushed needs both calls: sliding past one object may lead into the next.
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

// Returns false once the entity has faded out and can be removed.
bool GameEntity::UpdateFade()
{
    if (Clock::Time() - _fadeStartTime < FadeTime) return true;
    if (std::exchange(_isFading, false)) _actor->SetSpawning(false);
    return !_isDestroying;
}

bool GameEntity::UpdateDeleting()
{
    OnUpdate();
    return _actor && Clock::Time() - _fadeStartTime < FadeTime;
}

void GameEntity::ShowFade()
{
    _isFading = true;
    _fadeStartTime = Clock::Time();
    _actor->SetSpawning(true);
    _actor->HideBlobShadow(/*hide=*/false);
}

void GameEntity::FadeHide()
{
    _isFading = true;
    _fadeStartTime = Clock::Time();
    _actor->SetHiding(true);
    _actor->HideBlobShadow(/*hide=*/true);
}

void GameEntity::FadeDestroy()
{
    _isDestroying = true;
    _fadeStartTime = Clock::Time();
    if (IsDead())
        _actor->SetDissolving(true);
    else
        _actor->SetHiding(true);
    _actor->HideBlobShadow(/*hide=*/true);
}
}
