#include "actors/Effects.h"
#include "drawing/MeshView.h"
#include "entities/CommonEffects.h"
#include "entities/GameEntity.h"
#include "log/Analytics.h"
#include "session/GameNetworkStream.h"
#include "sound/SoundSource.h"

// The effects on an entity, including those of its affects.
namespace GameMain
{
int32_t GameEntity::AttachEffect(uint32_t effect, Ref<IParticleEffect>& instance, glm::vec3 at)
{
    instance = {};
    if (effect >= EFFECT_NUM || (IsAffect(AFFECT_INVISIBILITY) && !MainCanSeeHiddenThing())) return 0;
    const CommonEffect* known = CommonEffects::Find(effect);
    std::string bone = known ? known->attachPoint : "";
    if (bone == "PART_WEAPON" || bone == "PART_WEAPON_LEFT")
    {
        const std::string* hand =
            _actor->GetRaceData()
                ? _actor->GetRaceData()->GetAttachingBoneName(bone == "PART_WEAPON" ? PART_WEAPON : PART_WEAPON_LEFT)
                : nullptr;
        if (!hand) return 0;
        bone = *hand;
    }
    _actor->AttachEffect(PART_MAIN, bone, std::to_string(effect), instance, at, glm::vec3(0), false);
    if (instance && IsHidden()) instance->Hide(); // until the entity is visible again
    return int32_t(effect);
}

int32_t GameEntity::AttachEffect(EnumEffect effect)
{
    Ref<IParticleEffect> instance;
    return AttachEffect(effect, instance);
}

void GameEntity::DetachEffect(EnumEffect effect) { _actor->DetachEffect(int32_t(effect)); }
void GameEntity::DetachEffect(Ref<IParticleEffect>& effect)
{
    if (effect) _actor->DetachEffect(effect);
    effect = {};
}

void GameEntity::AttachSpecialEffect(int32_t effect) { AttachEffect(EnumEffect(effect)); }
void GameEntity::CreateSpecialEffect(int32_t effect)
{
    if (const CommonEffect* known = CommonEffects::Find(uint32_t(effect)))
        ShowEffect(known->file, GetPixelPosition(), {1, 0, 0, 0}, true);
}

void GameEntity::LevelUp() { PlayLevelUp(EFFECT_LEVELUP, "0"); }
void GameEntity::SkillUp() { PlayLevelUp(EFFECT_SKILLUP, "1"); }
void GameEntity::PlayLevelUp(EnumEffect effect, const char* kind)
{
    if (IsMain() && GameNetworkStream::Instantiated())
        Analytics::Event(
            "level_up",
            {{"user", GameNetworkStream::Instance().GetUsername()}, {"char", _visibleName}, {"type", kind}});
    if (IsMain()) PlayTouch("rise");
    AttachEffect(effect);
}

// ---- effects that exist once per entity

void GameEntity::EffectContainer_AttachEffect(uint32_t effect)
{
    if (const auto [place, isNew] = _effectContainer.try_emplace(effect); isNew) AttachEffect(effect, place->second);
}

void GameEntity::EffectContainer_DetachEffect(uint32_t effect)
{
    if (_effectContainer.erase(effect)) _actor->DetachEffect(int32_t(effect));
}

void GameEntity::AttachEmpireEffect(uint8_t empire)
{
    const Ref<IGameEntity> main = GetMainEntity();
    if (!main || !_actor->GetRaceData() || IsWarp() || IsObject() || IsFlag() || IsResource() || IsPet() ||
        IsGameMaster())
        return;
    if (main->IsGameMaster() || !main->IsSameEmpire(*this))
        EffectContainer_AttachEffect(EFFECT_EMPIRE + empire); // stays invisible on a hidden entity
}

// Haste is only shown while the entity moves.
void GameEntity::ShowHaste(EnumAffect affect, bool isShown)
{
    if (isShown)
        EffectContainer_AttachEffect(uint32_t(EFFECT_AFFECT) + affect);
    else
        EffectContainer_DetachEffect(uint32_t(EFFECT_AFFECT) + affect);
}

void GameEntity::ShowMovingAffect(bool isMoving)
{
    const EnumAffect shown = IsAffect(AFFECT_GYEONGGONG) ? AFFECT_GYEONGGONG : AFFECT_KWAESOK;
    for (const EnumAffect affect : {AFFECT_GYEONGGONG, AFFECT_KWAESOK})
        ShowHaste(affect, isMoving && affect == shown && IsAffect(affect));
}

// ---- affects

void GameEntity::SetAffectFlagContainer(const AffectFlagContainer& affects)
{
    if (IsBuilding()) return;
    if (IsStone()) return SetStoneSmoke(affects);
    for (uint32_t i = 0; i < AFFECT_NUM; ++i)
    {
        const EnumAffect affect = EnumAffect(i);
        if (IsAffect(affect) == affects.IsSet(affect)) continue;
        SetAffect(affect, affects.IsSet(affect));
        if (IActorEvent* player = _actor->GetEventHandler())
            affects.IsSet(affect) ? player->OnSetAffect(affect) : player->OnResetAffect(affect);
    }
    _affectFlagContainer = affects; // last: the calls above still need the old flags
    if (IsGameMaster()) ShowLog();
}

void GameEntity::SetStoneSmoke(const AffectFlagContainer& affects) // the less health is left, the more smoke
{
    _affectFlagContainer = affects;
    const auto has = [&](uint32_t a, uint32_t b) {
        for (; a <= b; ++a)
            if (affects.IsSet(a)) return true;
        return false;
    };
    DetachEffect(_effectStoneSmoke);
    _effectStoneSmoke = _actor->AttachSmokeEffect(has(7, 7)   ? STONE_SMOKE4
                                                  : has(4, 6) ? STONE_SMOKE3
                                                  : has(1, 3) ? STONE_SMOKE2
                                                              : STONE_SMOKE1);
}

void GameEntity::ClearAffects()
{
    if (IsStone())
        DetachEffect(_effectStoneSmoke);
    else
    {
        for (uint32_t affect = 0; affect < AFFECT_NUM; ++affect)
            if (IsAffect(EnumAffect(affect))) SetAffect(EnumAffect(affect), false);
        for (Ref<IParticleEffect>& effect : _affectEffects)
            DetachEffect(effect);
        _affectFlagContainer.Clear();
    }
    if (IActorEvent* player = _actor->GetEventHandler()) player->OnClearAffects();
}

void GameEntity::SetAffect(EnumAffect affect, bool isVisible)
{
    switch (affect)
    {
    case AFFECT_DALVENN: return;
    case AFFECT_GEOMGYEONG: return SetGreatReach(isVisible);
    case AFFECT_PROTECT:
        DetachEffect(_effectProtect);
        if (isVisible) AttachEffect(EFFECT_AFFECT_PROTECT, _effectProtect);
        return;
    case AFFECT_INVISIBILITY:
        SetHidden(affect, isVisible);
        if (!MainCanSeeHiddenThing()) return;
        break;
    case AFFECT_EUNHYEONG:
    case AFFECT_REVIVE_INVISIBILITY:
        if (!isVisible || !IsWearingDress()) SetHidden(affect, isVisible);
        break;
    case AFFECT_STUN: _actor->SetSleep(isVisible); break;
    case AFFECT_CHEONGEUN: _actor->SetResistFallen(isVisible); break;
    case AFFECT_GYEONGGONG:
    case AFFECT_KWAESOK:
        if (!isVisible || IsMoving()) ShowHaste(affect, isVisible);
        return;
    default: break;
    }
    if (affect >= AFFECT_NUM)
        return Log::Error("GameEntity[VID:{0}]::SetAffect(affect:{1}<AFFECT_NUM, isVisible={2})", _vid,
                          EnumName(affect), isVisible);
    if (!isVisible)
        DetachEffect(_affectEffects[affect]);
    else if (!_affectEffects[affect])
        AttachEffect(uint32_t(EFFECT_AFFECT) + affect, _affectEffects[affect]);
}

void GameEntity::SetGreatReach(bool isGreat)
{
    if (isGreat && IsWearingDress()) return;
    DetachEffect(_effectReach);
    _actor->SetReachScale(isGreat ? 1.5f : 1);
    // Polymorphs hold no blade.
    if (isGreat && !IsPoly())
        AttachEffect(EFFECT_WEAPON + (GetWeaponType() == WEAPON_TWO_HANDED ? 2 : 1), _effectReach);
}

// The entity stays hidden while at least one of the three hiding affects is set.
void GameEntity::SetHidden(EnumAffect affect, bool isHidden)
{
    const bool wasHidden = IsHidden();
    _hidingAffects.Set(affect, isHidden);
    if (IsHidden() != wasHidden) _actor->SetHiding(IsHidden());
    if (wasHidden && !IsHidden())
        _shownInFrame = Clock::Frame();
    else if (_shownInFrame == Clock::Frame())
        StayHidden(); // only the armour has changed
    if (isHidden && affect == AFFECT_INVISIBILITY && !MainCanSeeHiddenThing()) _actor->ClearAttachingEffect();
    if (IsNameHidden()) return DetachTextTail();
    AttachTextTail();
    RefreshTextTail();
}

// Hides newly equipped parts of a hidden entity, without a fade.
void GameEntity::StayHidden()
{
    if (!IsHidden()) return;
    _actor->SetHiding(true);
    for (const Ref<Actor>& body : {_actor, _horse.GetActor()})
        for (const Ref<ActorModel>& model : body ? body->GetModels() : std::span<const Ref<ActorModel>>())
            for (const Ref<MeshView>& view : model->GetRenderers())
                view->Look.w -= 1; // skips the fade
}

bool GameEntity::IsNameHidden() const
{
    return IsHidden() && !MainCanSeeHiddenThing() && (!IsMain() || _hidingAffects.IsSet(AFFECT_INVISIBILITY));
}
}
