#include "core/PvpRules.h"
#include "entities/GameEntity.h"
#include "model/GamePlayer.h"

// Relations: who may attack, pick and see whom.
namespace GameMain
{
uint64_t GameEntity::GetPVPKey(uint64_t a, uint64_t b)
{
    const uint64_t pair = std::max(a, b) | std::min(a, b) << 32;
    uint64_t key = 0;
    for (int shift = 0; shift < 64; shift += 8)
        key = (key * 16777619) ^ (pair >> shift & 0xFF);
    return key;
}
static PvpState PvpStateOf(const IGameEntity& one)
{
    return {one.GetPKMode(), one.GetGuildID(), one.GetAlignment(), one.IsKiller()};
}
static bool Fight(const std::set<uint64_t>& pairs, uint32_t a, uint32_t b)
{
    return !pairs.empty() && pairs.contains(GameEntity::GetPVPKey(a, b));
}

// ---- relations to others

uint8_t GameEntity::GetAlignmentGrade(int16_t points)
{
    constexpr int16_t Lowest[] = {12000, 8000, 4000, 1000, 0, -3999, -7999, -11999};
    return uint8_t(std::ranges::find_if(Lowest, [points](int16_t lowest) { return points >= lowest; }) - Lowest);
}

EnumAlignmentType GameEntity::GetAlignmentType() const
{
    return _alignment >= 1000 ? ALIGNMENT_TYPE_WHITE : _alignment >= 0 ? ALIGNMENT_TYPE_NORMAL : ALIGNMENT_TYPE_DARK;
}

bool GameEntity::IsSameEmpire(const IGameEntity& other) const
{
    return other.GetEmpireId() == 0 || IsGameMaster() || other.IsGameMaster() || other.GetEmpireId() == _empireId;
}

bool GameEntity::IsPVPEntity(const IGameEntity& other) const
{
    return _duelMode != DUEL_NONE || Fight(_keyPvp, _vid, other.GetVID()) ||
           Fight(_keyGvg, _guildId, other.GetGuildID());
}

bool GameEntity::IsConflictAlignmentEntity(const IGameEntity& other) const
{
    return PvpStateOf(*this).IsRevengeTarget(PvpStateOf(other));
}

bool GameEntity::IsAttackable(const IGameEntity& victim) const
{
    if (IsMain() && GamePlayer::IsObserverMode()) return false;
    if (victim.IsDead() || victim.GetVID() == _vid) return false;
    if (IsStone()) return victim.IsPC();
    if (IsPC())
        return victim.IsStone() ||
               (victim.IsPC() ? IsAttackablePlayer(victim) : victim.IsEnemy() || victim.IsWoodenDoor());
    if (IsEnemy()) return victim.IsPC() || victim.IsBuilding();
    return IsPoly() && (victim.IsPC() || victim.IsEnemy());
}

bool GameEntity::IsAttackablePlayer(const IGameEntity& victim) const
{
    if (_duelMode == DUEL_CANNOTATTACK) return false;
    if (_duelMode == DUEL_START) return Fight(_keyDuel, _vid, victim.GetVID());
    const bool areInParty =
        GamePlayer::Instantiated() && GamePlayer::Instance().IsSamePartyMember(_vid, victim.GetVID());
    return CanAttackPlayer(PvpStateOf(*this), PvpStateOf(victim), areInParty,
                           !IsSameEmpire(victim) || IsPVPEntity(victim));
}

void GameEntity::ChangeGuild(uint32_t guildId)
{
    _guildId = guildId;
    RefreshTextTail();
}

void GameEntity::SetAlignment(int16_t alignment)
{
    const bool isOtherGrade = GetAlignmentGrade(alignment) != GetAlignmentGrade();
    _alignment = alignment;
    if (!isOtherGrade) return;
    AttachTextTail();
    RefreshTextTail();
}

void GameEntity::SetPKMode(EnumPkMode mode)
{
    if (mode == _pkMode) return;
    _pkMode = mode;
    if (IsMain() && GamePlayer::Instantiated()) GamePlayer::Instance().NotifyChangePKMode();
}

void GameEntity::SetStateFlags(EnumEntityStateFlag flags)
{
    const bool wasKiller = std::exchange(_isKiller, bool(flags & ADD_CHARACTER_STATE_KILLER));
    _isPartyMember = flags & ADD_CHARACTER_STATE_PARTY;
    if (_isKiller != wasKiller) RefreshTextTail();
}

// ---- picking and visibility

bool GameEntity::MainCanSeeHiddenThing() const
{
    const Ref<IGameEntity> main = GetMainEntity();
    return main && main->IsGameMaster();
}

bool GameEntity::CanPickInstance() const
{
    if (IsDead()) return false;
    const bool isHidden =
        IsAffect(AFFECT_EUNHYEONG) || IsAffect(AFFECT_REVIVE_INVISIBILITY) || IsAffect(AFFECT_INVISIBILITY);
    return !IsPC() || !isHidden || MainCanSeeHiddenThing();
}

bool GameEntity::CanSee() const
{
    const bool isHidden = IsAffect(AFFECT_REVIVE_INVISIBILITY) || IsAffect(AFFECT_INVISIBILITY) ||
                          IsAffect(AFFECT_PROTECT) || IsAffect(AFFECT_EUNHYEONG);
    return !isHidden || IsMain() || MainCanSeeHiddenThing();
}

bool GameEntity::IsClickable() const
{
    return !_isHorse && !IsPet() && !IsResource() && !IsDoor() && !IsGuildWall() && _actor->IsClickable();
}
bool GameEntity::CanChangeTarget() const { return _actor->CanChangeTarget(); }
bool GameEntity::CanViewTargetHP(const IGameEntity& other) const
{
    return other.IsStone() || other.IsWoodenDoor() || other.IsEnemy();
}

bool GameEntity::IsClickableDistanceDestEntity(const IGameEntity& other) const
{
    // Polymorphs have a shorter reach.
    float reach = IsBowMode() ? GetBowRange() : IsPoly() && IsAttackable(other) ? 0.8f : 1.5f;
    if (other.IsNPC() || other.IsShop()) reach = 5;
    if (other.IsResource()) reach = 1;
    if (other.GetRace() == 61001) reach = 0.1f;
    const auto* target = dynamic_cast<const Actor*>(other.GetActor().Get());
    return target && _actor->IsClickableDistanceDestEntity(*target, reach);
}
bool GameEntity::IsClickableDistanceDestPixelPosition(glm::vec3 position) const
{
    return GetDistanceFromDestPixelPosition(position) <= 3;
}

// ---- rings below selected and targeted entities

static uint32_t RingOf(const GameEntity& entity, uint32_t player, uint32_t enemy, uint32_t npc, uint32_t other)
{
    return entity.IsPC() ? player : entity.IsEnemy() ? enemy : entity.IsNPC() || entity.IsShop() ? npc : other;
}
uint32_t GameEntity::GetSelectEffect() const
{
    return RingOf(*this, EFFECT_SELECT_PC, EFFECT_SELECT_MOB, EFFECT_SELECT_NPC, EFFECT_SELECT);
}
uint32_t GameEntity::GetTargetEffect() const
{
    return RingOf(*this, EFFECT_TARGET_PC, EFFECT_TARGET_MOB, EFFECT_TARGET_NPC, EFFECT_TARGET);
}

bool GameEntity::IsSelected() const { return _effectContainer.contains(GetSelectEffect()); }
bool GameEntity::IsTargeted() const { return _effectContainer.contains(GetTargetEffect()); }

void GameEntity::OnSelected() { Mark(GetSelectEffect()); }
void GameEntity::OnTargeted()
{
    if (!IsStoneDoor() && !IsDead()) EffectContainer_DetachEffect(GetSelectEffect());
    Mark(GetTargetEffect());
}
void GameEntity::OnUnselected() { Unmark(GetSelectEffect()); }
void GameEntity::OnUntargeted() { Unmark(GetTargetEffect()); }

void GameEntity::Mark(uint32_t ring)
{
    if (IsStoneDoor() || IsDead()) return;
    EffectContainer_AttachEffect(ring);
    _actor->SetHighlight(true);
}

void GameEntity::Unmark(uint32_t ring)
{
    EffectContainer_DetachEffect(ring);
    _actor->SetHighlight(false);
}

}
