#include "core/PvpRules.h"
#include "entities/GameEntity.h"
#include "model/GamePlayer.h"

// Relations: who may attack, pick and see whom.
namespace GameMain
{
// Any key would do that is the same for both orders.
uint64_t GameEntity::GetPVPKey(uint64_t a, uint64_t b)
{
    constexpr uint64_t HashPrime = 16777619; // of the FNV hash
    const uint64_t pair = std::max(a, b) | std::min(a, b) << 32;
    uint64_t key = 0;
    for (int shift = 0; shift < 64; shift += 8)
        key = (key * HashPrime) ^ (pair >> shift & 0xFF);
    return key;
}

static bool ContainsPair(const std::set<uint64_t>& pairs, uint32_t a, uint32_t b)
{
    return !pairs.empty() && pairs.contains(GameEntity::GetPVPKey(a, b));
}

static PvpState PvpStateOf(const IGameEntity& entity)
{
    return {.mode = entity.GetPKMode(),
            .guild = entity.GetGuildID(),
            .alignment = entity.GetAlignment(),
            .isKiller = entity.IsKiller()};
}

// ---- relations to others

uint8_t GameEntity::GetAlignmentGrade(int16_t points)
{
    constexpr int16_t MinPoints[] = {12000, 8000, 4000, 1000, 0, -3999, -7999, -11999}; // of grades 0 to 7; 8 = fewer
    return uint8_t(std::ranges::find_if(MinPoints, [points](int16_t min) { return points >= min; }) - MinPoints);
}

EnumAlignmentType GameEntity::GetAlignmentType() const
{
    constexpr int16_t MinWhite = 1000;
    if (_alignment >= MinWhite) return ALIGNMENT_TYPE_WHITE;
    return _alignment >= 0 ? ALIGNMENT_TYPE_NORMAL : ALIGNMENT_TYPE_DARK;
}

bool GameEntity::IsSameEmpire(const IGameEntity& other) const
{
    return other.GetEmpireId() == 0 || IsGameMaster() || other.IsGameMaster() || other.GetEmpireId() == _empireId;
}

bool GameEntity::IsPVPEntity(const IGameEntity& other) const
{
    return _duelMode != DUEL_NONE || ContainsPair(_keyPvp, _vid, other.GetVID()) ||
           ContainsPair(_keyGvg, _guildId, other.GetGuildID());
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
    if (IsPC() && victim.IsPC()) return IsAttackablePlayer(victim);
    if (IsPC()) return victim.IsStone() || victim.IsEnemy() || victim.IsWoodenDoor();
    if (IsEnemy()) return victim.IsPC() || victim.IsBuilding();
    return IsPoly() && (victim.IsPC() || victim.IsEnemy());
}

bool GameEntity::IsAttackablePlayer(const IGameEntity& victim) const
{
    if (_duelMode == DUEL_CANNOTATTACK) return false;
    if (_duelMode == DUEL_START) return ContainsPair(_keyDuel, _vid, victim.GetVID());
    const bool areInParty =
        GamePlayer::Instantiated() && GamePlayer::Instance().IsSamePartyMember(_vid, victim.GetVID());
    const bool areEnemies = !IsSameEmpire(victim) || IsPVPEntity(victim);
    return CanAttackPlayer(PvpStateOf(*this), PvpStateOf(victim), areInParty, areEnemies);
}

void GameEntity::ChangeGuild(uint32_t guildId)
{
    _guildId = guildId;
    RefreshTextTail();
}

void GameEntity::SetAlignment(int16_t alignment)
{
    const bool hasNewGrade = GetAlignmentGrade(alignment) != GetAlignmentGrade();
    _alignment = alignment;
    if (!hasNewGrade) return; // the label shows only the grade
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

// For name labels and the dots on the map. AFFECT_PROTECT hides only these, not the body.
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
    float reach = 1.5f; // units
    if (IsBowMode()) reach = GetBowRange();
    if (other.IsNPC() || other.IsShop()) reach = 5;
    if (other.IsResource()) reach = 1;
    if (other.GetRace() == StandOnRace) reach = 0.1f;
    const auto* target = dynamic_cast<const Actor*>(other.GetActor().Get());
    return target && _actor->IsClickableDistanceDestEntity(*target, reach);
}
bool GameEntity::IsClickableDistanceDestPixelPosition(glm::vec3 position) const
{
    constexpr float Reach = 3; // units
    return GetDistanceFromDestPixelPosition(position) <= Reach;
}

// ---- rings below selected and targeted entities

uint32_t GameEntity::GetSelectEffect() const
{
    if (IsPC()) return EFFECT_SELECT_PC;
    if (IsEnemy()) return EFFECT_SELECT_MOB;
    return IsNPC() || IsShop() ? EFFECT_SELECT_NPC : EFFECT_SELECT;
}
uint32_t GameEntity::GetTargetEffect() const
{
    if (IsPC()) return EFFECT_TARGET_PC;
    if (IsEnemy()) return EFFECT_TARGET_MOB;
    return IsNPC() || IsShop() ? EFFECT_TARGET_NPC : EFFECT_TARGET;
}

bool GameEntity::IsSelected() const { return _effectContainer.contains(GetSelectEffect()); }
bool GameEntity::IsTargeted() const { return _effectContainer.contains(GetTargetEffect()); }

void GameEntity::OnSelected() { ShowRing(GetSelectEffect()); }
void GameEntity::OnTargeted()
{
    if (!IsStoneDoor() && !IsDead()) EffectContainer_DetachEffect(GetSelectEffect());
    ShowRing(GetTargetEffect());
}
void GameEntity::OnUnselected() { HideRing(GetSelectEffect()); }
void GameEntity::OnUntargeted() { HideRing(GetTargetEffect()); }

void GameEntity::ShowRing(uint32_t effect)
{
    if (IsStoneDoor() || IsDead()) return;
    EffectContainer_AttachEffect(effect);
    _actor->SetHighlight(true);
}

void GameEntity::HideRing(uint32_t effect)
{
    EffectContainer_DetachEffect(effect);
    _actor->SetHighlight(false);
}
}
