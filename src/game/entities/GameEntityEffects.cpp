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
int32_t GameEntity::AttachEffect(uint32_t effect, Ref<IParticleEffect>& instance, glm::vec3 offset)
{
    instance = {};
    if (effect >= EFFECT_NUM || (IsAffect(AFFECT_INVISIBILITY) && !MainCanSeeHiddenThing())) return 0;
    const CommonEffect* common = CommonEffects::Find(effect);
    std::string bone = common ? common->attachPoint : "";
    if (bone == "PART_WEAPON" || bone == "PART_WEAPON_LEFT")
    {
        if (!_actor->GetRaceData()) return 0;
        const EnumPart part = bone == "PART_WEAPON" ? PART_WEAPON : PART_WEAPON_LEFT;
        const std::string* handBone = _actor->GetRaceData()->GetAttachingBoneName(part);
        if (!handBone) return 0;
        bone = *handBone;
    }
    constexpr glm::vec3 NoRotation(0);
    _actor->AttachEffect(PART_MAIN, bone, std::to_string(effect), instance, offset, NoRotation, /*isSmoke=*/false);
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
    if (const CommonEffect* common = CommonEffects::Find(uint32_t(effect)))
        PlayEffect(common->file, GetPixelPosition());
}

// The analytics call a new level type 0, and a step within a level (POINT_LEVEL_STEP) type 1.
void GameEntity::LevelUp() { PlayLevelUp(EFFECT_LEVELUP, "0"); }
void GameEntity::SkillUp() { PlayLevelUp(EFFECT_SKILLUP, "1"); }
void GameEntity::PlayLevelUp(EnumEffect effect, const char* analyticsType)
{
    if (IsMain() && GameNetworkStream::Instantiated())
        Analytics::Event(
            "level_up",
            {{"user", GameNetworkStream::Instance().GetUsername()}, {"char", _visibleName}, {"type", analyticsType}});
    if (IsMain()) PlayTouchSound("rise");
    AttachEffect(effect);
}

// ---- effects that exist once per entity

void GameEntity::EffectContainer_AttachEffect(uint32_t effect)
{
    const auto [entry, isNew] = _effectContainer.try_emplace(effect);
    if (isNew) AttachEffect(effect, entry->second);
}

void GameEntity::EffectContainer_DetachEffect(uint32_t effect)
{
    if (_effectContainer.erase(effect)) _actor->DetachEffect(int32_t(effect));
}

void GameEntity::AttachEmpireEffect(uint8_t empire)
{
    const Ref<IGameEntity> main = GetMainBody();
    if (!main || !_actor->GetRaceData() || IsWarp() || IsObject() || IsFlag() || IsResource() || IsPet() ||
        IsGameMaster())
        return;
    if (main->IsGameMaster() || !main->IsSameEmpire(*this))
        EffectContainer_AttachEffect(EffectOf(EnumEmpire(empire))); // stays invisible on a hidden entity
}

void GameEntity::SetHasteEffect(EnumAffect affect, bool isShown)
{
    if (isShown)
        EffectContainer_AttachEffect(EffectOf(affect));
    else
        EffectContainer_DetachEffect(EffectOf(affect));
}

// Two affects make an entity faster. One of them is shown, and only while the entity moves.
void GameEntity::UpdateHasteEffects(bool isMoving)
{
    const EnumAffect shown = IsAffect(AFFECT_GYEONGGONG) ? AFFECT_GYEONGGONG : AFFECT_KWAESOK;
    for (const EnumAffect affect : {AFFECT_GYEONGGONG, AFFECT_KWAESOK})
        SetHasteEffect(affect, isMoving && affect == shown && IsAffect(affect));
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
        IActorEvent* handler = _actor->GetEventHandler();
        if (handler && affects.IsSet(affect))
            handler->OnSetAffect(affect);
        else if (handler)
            handler->OnResetAffect(affect);
    }
    _affectFlagContainer = affects; // last: the calls above still need the old flags
    if (IsGameMaster()) GameMasterAppeared();
}

// The affects of a star are levels of smoke, from 0 to 7: the less health is left, the more smoke.
void GameEntity::SetStoneSmoke(const AffectFlagContainer& affects)
{
    _affectFlagContainer = affects;
    const auto hasAny = [&](std::initializer_list<uint32_t> levels) {
        return std::ranges::any_of(levels, [&](uint32_t level) { return affects.IsSet(level); });
    };
    auto smoke = STONE_SMOKE1;
    if (hasAny({7}))
        smoke = STONE_SMOKE4;
    else if (hasAny({4, 5, 6}))
        smoke = STONE_SMOKE3;
    else if (hasAny({1, 2, 3}))
        smoke = STONE_SMOKE2;
    DetachEffect(_effectStoneSmoke);
    _effectStoneSmoke = _actor->AttachSmokeEffect(smoke);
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
    if (IActorEvent* handler = _actor->GetEventHandler()) handler->OnClearAffects();
}

void GameEntity::SetAffect(EnumAffect affect, bool isVisible)
{
    switch (affect)
    {
    case AFFECT_DALVENN: return; // marks a game master; the registered effect for it isn't shown
    case AFFECT_GEOMGYEONG: return SetExtendedReach(isVisible);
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
        if (!isVisible || !IsWearingDress()) SetHidden(affect, isVisible); // nobody hides in a wedding dress
        break;
    case AFFECT_STUN: _actor->SetSleep(isVisible); break;
    case AFFECT_CHEONGEUN: _actor->SetResistFallen(isVisible); break;
    case AFFECT_GYEONGGONG:
    case AFFECT_KWAESOK:
        if (!isVisible || IsMoving()) SetHasteEffect(affect, isVisible);
        return;
    default: break;
    }
    if (affect >= AFFECT_NUM)
        return Log::Error("GameEntity[VID:{0}]::SetAffect(affect:{1}<AFFECT_NUM, isVisible={2})", _vid,
                          EnumName(affect), isVisible);
    if (!isVisible)
        DetachEffect(_affectEffects[affect]);
    else if (!_affectEffects[affect])
        AttachEffect(EffectOf(affect), _affectEffects[affect]);
}

// An enchanted blade glows and reaches farther.
void GameEntity::SetExtendedReach(bool isExtended)
{
    if (isExtended && IsWearingDress()) return; // only bouquets go with a wedding dress
    constexpr float ExtendedScale = 1.5f;
    DetachEffect(_effectReach);
    _actor->SetReachScale(isExtended ? ExtendedScale : 1);
    if (!isExtended || IsPoly()) return; // animals hold no blade
    AttachEffect(GetWeaponType() == WEAPON_TWO_HANDED ? ENCHANTED_LONG_BLADE : ENCHANTED_SHORT_BLADE, _effectReach);
}

// The entity stays hidden while at least one of the three hiding affects is set.
void GameEntity::SetHidden(EnumAffect affect, bool isHidden)
{
    const bool wasHidden = IsHidden();
    _hidingAffects.Set(affect, isHidden);
    if (IsHidden() != wasHidden) _actor->SetHiding(IsHidden());
    // A change of armour clears all affects, and the server sets them again in the same frame. A fade would show the
    // hidden entity for a moment.
    if (wasHidden && !IsHidden())
        _revealedInFrame = Clock::Frame();
    else if (_revealedInFrame == Clock::Frame())
        HideNewParts();
    if (isHidden && affect == AFFECT_INVISIBILITY && !MainCanSeeHiddenThing()) _actor->ClearAttachingEffect();
    if (IsNameHidden()) return DetachTextTail();
    AttachTextTail();
    RefreshTextTail();
}

// Hides newly equipped parts of a hidden entity, without a fade.
void GameEntity::HideNewParts()
{
    if (!IsHidden()) return;
    _actor->SetHiding(true);
    for (const Ref<Actor>& actor : {_actor, _horse.GetActor()})
    {
        if (!actor) continue;
        for (const Ref<ActorModel>& model : actor->GetModels())
            for (const Ref<MeshView>& view : model->GetRenderers())
                view->Appearance.changeTime -= 1; // moves the start of the fade back by its duration
    }
}

// The local player's own name is only hidden by AFFECT_INVISIBILITY, not by the other two hiding affects.
bool GameEntity::IsNameHidden() const
{
    return IsHidden() && !MainCanSeeHiddenThing() && (!IsMain() || _hidingAffects.IsSet(AFFECT_INVISIBILITY));
}
}
