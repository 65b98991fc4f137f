#include "core/GameTypes.h"
#include "core/Timer.h"
#include "data/SkillData.h"
#include "entities/CharacterManager.h"
#include "entities/Rotation.h"
#include "locale/TR.h"
#include "model/GameItem.h"
#include "model/GamePlayer.h"
#include "model/GameSkill.h"
#include "model/MessageSuppressor.h"
#include "session/GameNetworkStream.h"
#include "webapi/RemoteConfig.h"
#include "world/Pathfinding.h"

// Auto-hunt: the player's character fights by itself.
namespace GameMain
{
namespace
{
// Units.
constexpr float SightRange = 41;      // monsters nearer than this are hunted
constexpr float NearRange = 5;        // while the character follows a path, only these, because they attack it
constexpr float MeleeSkillRange = 2;  // from farther away the attack would miss
constexpr float RangedSkillRange = 3; // for all other skills, except those of archers

bool IsProtected(const IGameEntity& entity)
{
    return entity.IsDead() || entity.IsAffect(AFFECT_REVIVE_INVISIBILITY) || entity.IsAffect(AFFECT_PROTECT);
}

float MaxAxisDistance(glm::vec3 a, glm::vec3 b) { return std::max(std::abs(a.x - b.x), std::abs(a.z - b.z)); }

// Returns the next point of the path that the arrows on the ground show. It leads to the enemies to hunt.
std::optional<glm::vec3> FindNextWaypoint(const IGameEntity& mainEntity)
{
    return Pathfinding::Instantiated() ? Pathfinding::Instance().NextStep(mainEntity.GetPixelPosition()) : std::nullopt;
}

bool IsAutoPickupEnabled() { return API::RemoteConfig::Instance().GetCurrentServer().AutoHuntPick; }

// Returns the position of an item to run to; none while there is one in reach, which is picked up first.
std::optional<glm::vec3> FindDistantLoot(glm::vec3 position, float reach)
{
    if (!IsAutoPickupEnabled() || !GameItem::Instantiated()) return {};
    const GameItem& items = GameItem::Instance();
    if (items.GetCloseItemForAutoPickup(position, reach)) return {};
    const auto item = items.GetCloseItemForAutoPickup(position, GamePlayer::MaxLootRange);
    return item ? items.GetGroundItemPosition(*item) : std::nullopt;
}

// CanHunt() measures an archer's distances from where a push ends. If that is far away, the archer runs there.
void RunToEndOfPush(IGameEntity& archer, bool hasEnemy)
{
    constexpr float MaxFightDistance = 40, MaxIdleDistance = 6; // units
    constexpr float IdleDelay = 2;                              // seconds since the last attack
    const glm::vec3 pushTarget = archer.GetBlendingPosition();
    const float distance = MaxAxisDistance(archer.GetPixelPosition(), pushTarget);
    const bool isTooFarToFight = hasEnemy && distance > MaxFightDistance;
    const bool isIdle = distance > MaxIdleDistance && archer.GetAttackingElapsedTime() > IdleDelay;
    if (!archer.IsMoving() && (isTooFarToFight || isIdle))
        archer.MoveToDestPixelPositionDirection({pushTarget.x, 0, pushTarget.z});
}

// Returns the buffs that a class and skill group keeps active.
std::span<const SkillAffect> GetBuffs(EnumJob job, uint32_t skillGroup)
{
    static constexpr std::span<const SkillAffect> buffs[][2] = {
        {ListWarriorBodySkillBuffAffect, ListWarriorMentalSkillBuffAffect},
        {ListAssassinBladeSkillBuffAffect, ListAssassinArcherySkillBuffAffect},
        {ListSuraWeaponrySkillBuffAffect, ListSuraBlackMagicSkillBuffAffect},
        {ListShamanDragonSkillBuffAffect, ListShamanHealingSkillBuffAffect}};
    return buffs[job][skillGroup - 1];
}
}

void GamePlayer::SetAutoPlay(bool isAutoPlay)
{
    const bool isSwitchedOff = _isAutoPlay && !isAutoPlay;
    _isAutoPlay = isAutoPlay;
    const auto actor = GetMainActor();
    if (actor && !actor->IsDead() && (_hasAutoHuntDirection || (isSwitchedOff && actor->IsMoving()))) actor->Stop();
    if (isSwitchedOff) // otherwise the fight would go on
    {
        ClearAutoAttackTargetActorID();
        ClearReservedAction();
    }
    _stuckRecovery = {};
    _hasAutoHuntDirection = false;
    if (GameNetworkStream::Instance().GetPhase() == Phase_Game)
        GameRequests::SendCommand(isAutoPlay ? "/autoplay_on" : "/autoplay_off");
}

bool GamePlayer::IsAutoHuntNearGate() const
{
    // Units. The server moves the character to the next map before it arrives, a few seconds early on slow devices.
    constexpr float GateRange = 25;
    const auto actor = GetMainActor();
    if (!_isAutoPlay || !actor) return false;
    return std::ranges::any_of(CharacterManager::Instance().GetEntities(), [&](const Ref<IGameEntity>& entity) {
        const EnumActorType type = entity->GetActorType();
        const bool isGate = type == TYPE_WARP || type == TYPE_GOTO; // or a stair
        return isGate && actor->GetDistance(*entity) < GateRange;
    });
}

void GamePlayer::AutoPlay()
{
    const auto actor = CharacterManager::Instance().GetMainEntity();
    if (!_isAutoPlay || !actor || IsWaitingForMount()) return;
    if (actor->IsMountingHorse()) return StopAutoPlay(*actor, "HUNT_ON_HORSEBACK");
    if (actor->IsHoldingPickAxe()) return StopAutoPlay(*actor, "HUNT_WITH_PICKAXE");
    if (actor->IsFishingMode())
        AutoFish(*actor);
    else
    {
        AutoAttack(*actor);
        AutoAttackSkill(*actor);
        AutoPick(*actor);
    }
    RefreshTouch();
}

void GamePlayer::AutoPick(const IGameEntity& mainEntity)
{
    constexpr double Interval = 0.25; // seconds between two items
    if (!IsAutoPickupEnabled() || Clock::Time() - _lastClickTime < Interval) return;
    if (!mainEntity.CanAct()) return; // nothing would be sent, but the attempt would count
    _lastClickTime = Clock::Time();
    GameItem& items = GameItem::Instance();
    const auto item = items.GetCloseItemForAutoPickup(mainEntity.GetPixelPosition(), GetPickableDistance());
    if (!item) return;
    items.RecordPickupAttempt(*item);
    SendClickItemPacket(*item);
}

// Returns whether auto-hunt may attack this entity, at any distance. Stars are left to the player, and an archer also
// leaves distant enemies alone.
bool GamePlayer::CanHunt(const IGameEntity& mainEntity, const IGameEntity& entity) const
{
    constexpr float MaxBowDistance = 40; // units on each axis
    if (!entity.IsEnemy() || entity.IsDead() || entity.IsStone() || entity.IsPC() || entity.IsMain()) return false;
    const glm::vec3 position = entity.GetPixelPosition();
    if (mainEntity.IsBowMode() && MaxAxisDistance(position, mainEntity.GetBlendingPosition()) >= MaxBowDistance)
        return false;
    return !_stuckRecovery.IsIgnored(position) && !entity.IsInSafe();
}

// Returns the nearest enemy within `range`, or null.
Ref<IGameEntity> GamePlayer::FindVictimToHunt(const IGameEntity& mainEntity, float range) const
{
    Ref<IGameEntity> nearest;
    float minDistance = range;
    for (const auto& entity : CharacterManager::Instance().GetEntities())
    {
        const float distance = mainEntity.GetDistance(*entity);
        if (distance >= minDistance || !CanHunt(mainEntity, *entity)) continue; // the distance excludes most of them
        minDistance = distance;
        nearest = entity;
    }
    return nearest;
}

// Runs to loot, or else attacks the nearest enemy, or else follows the path.
void GamePlayer::AutoAttack(IGameEntity& mainEntity)
{
    constexpr float LootIgnoreRadius = 1, VictimIgnoreRadius = 12; // units, see StuckRecovery::FindDetour()
    if (IsProtected(mainEntity)) return;
    if (mainEntity.IsBowMode() && !HasEnoughArrow()) return SetAutoPlay(false);

    const auto waypoint = FindNextWaypoint(mainEntity);
    auto victim = FindVictimToHunt(mainEntity, waypoint ? NearRange : SightRange);
    if (const auto target = GetAliveTargetEntity(); !victim && !waypoint && target)
    {
        // The way to it, as over a bridge, may lead out of its sight. With CanHunt(), archers would give up then.
        const bool isHunted = target->IsEnemy() && !target->IsStone() && !target->IsInSafe() &&
                              !_stuckRecovery.IsIgnored(target->GetPixelPosition());
        if (isHunted) victim = target;
    }
    if (mainEntity.IsBowMode())
    {
        const auto canHunt = [&](const Ref<IGameEntity>& entity) { return CanHunt(mainEntity, *entity); };
        const bool hasEnemy =
            victim || (!waypoint && std::ranges::any_of(CharacterManager::Instance().GetEntities(), canHunt));
        RunToEndOfPush(mainEntity, hasEnemy);
    }

    const bool isVictimNear = victim && mainEntity.GetDistance(*victim) < NearRange;
    const auto loot =
        isVictimNear ? std::nullopt : FindDistantLoot(mainEntity.GetPixelPosition(), GetPickableDistance());
    if (loot && !_stuckRecovery.IsIgnored(*loot))
        HuntTowards(mainEntity, *loot, nullptr, LootIgnoreRadius);
    else if (victim)
    {
        const bool canAttack = !mainEntity.IsInSafe(); // otherwise leave the safe zone first
        HuntTowards(mainEntity, victim->GetPixelPosition(), canAttack ? victim : nullptr, VictimIgnoreRadius);
    }
    else if (waypoint)
        HuntTowards(mainEntity, *waypoint, nullptr, 0);
    else if (std::exchange(_hasAutoHuntDirection, false))
        mainEntity.Stop(); // and wait for enemies
}

// Attacks `victim`, or only runs to `goal` if it is null.
void GamePlayer::HuntTowards(IGameEntity& mainEntity, glm::vec3 goal, const Ref<IGameEntity>& victim,
                             float ignoreRadius)
{
    const auto detour = _stuckRecovery.FindDetour(mainEntity, goal, ignoreRadius);
    const bool isIgnored = _stuckRecovery.IsIgnored(goal);
    _hasAutoHuntDirection = detour || !victim;
    if (detour || !victim || isIgnored) ClearReservedAction();
    if (detour)
    {
        if (victim) SetTarget(victim->GetVID(), true); // see AutoAttack()
        return mainEntity.MoveToDirection(*detour);
    }
    if (isIgnored) return mainEntity.Stop();
    if (!victim) return mainEntity.MoveToDirection(RotationTowards(mainEntity.GetPixelPosition(), goal));
    _isSmtMov = true; // not SetTouchState(), which would use the character under the last tap
    CharacterManager::Instance().Pick(glm::vec3(0), victim); // skills without a target turn to the picked character
    OnDoubleClickActor(mainEntity, victim->GetVID(), true);
}

void GamePlayer::StopAutoPlay(IGameEntity& mainEntity, std::string_view reason)
{
    mainEntity.ChatMessage(TR::LocalizeGame(reason));
    SetAutoPlay(false);
}

void GamePlayer::AutoAttackSkill(IGameEntity& mainEntity)
{
    constexpr uint32_t SkillGroupLevel = 5; // from this level on, the player has to choose a group
    const GameNetworkStream& session = GameNetworkStream::Instance();
    const uint32_t group = session.GetMainActorSkillGroup(); // 1 or 2; 0 = not chosen yet
    if (group == 0)
    {
        if (mainEntity.GetLevel() >= SkillGroupLevel) StopAutoPlay(mainEntity, "NEED_LEARN_SKILL_GROUP");
        return;
    }
    const EnumJob job = RaceToJob(session.GetMainActorRace());
    const auto* skillsOfJob = GameSkill::Instance().GetSkillMap(job);
    const auto* slots = skillsOfJob && group <= 2 ? FindIn(*skillsOfJob, group == 1 ? "1" : "2") : nullptr;
    if (IsProtected(mainEntity) || !slots) return;
    if (job == JOB_ASSASSIN && group == 1 && mainEntity.GetWeaponType() == WEAPON_BOW)
        StopAutoPlay(mainEntity, "WRONG_WEAPON_TYPE"); // no return: the next check may show a second reason
    // Wolfmen hunt without skills: GetBuffs() doesn't know theirs.
    if (!EnsureSkillsLearned(mainEntity, *slots) || job > JOB_SHAMAN) return;

    const MessageSuppressor noMessages;
    for (const int32_t slot : *slots)
    {
        const SkillInstance& skill = GetSkill(uint32_t(slot));
        const auto* data = GameSkill::GetSkillData(skill.Index);
        const bool isDashing = mainEntity.IsAffect(AFFECT_DASH); // its skill has been paid for
        if (data && !isDashing && (CheckShortLife(skill, *data) || CheckShortMana(skill, *data))) continue;
        AutoUseSkill(mainEntity, slot, GetBuffs(job, group));
    }
}

// If a skill isn't learned yet, stops auto-hunt and returns false; learns the skill if the player has a point for it.
// Without a point, players below AllSkillsLevel may hunt with the skills that they have.
bool GamePlayer::EnsureSkillsLearned(IGameEntity& mainEntity, std::span<const int32_t> slots)
{
    constexpr uint32_t AllSkillsLevel = 6; // from this level on, the player can have learned all skills
    for (const int32_t slot : slots)
    {
        if (GetSkillLevel(uint32_t(slot)) > 0) continue;
        const bool canLearn = GetStatus(POINT_SKILL) > 0;
        if (!canLearn && mainEntity.GetLevel() < AllSkillsLevel) continue;
        if (canLearn) GameRequests::SendCommand(fmt::format("/skillup {}", slot));
        StopAutoPlay(mainEntity, canLearn ? "LEARNED_SKILL" : "NEED_LEARN_ALL_SKILLS");
        return false;
    }
    return true;
}

// Uses a skill if it is ready and makes sense: buffs that aren't active, and attacks if the target is in range.
void GamePlayer::AutoUseSkill(IGameEntity& mainEntity, int32_t slot, std::span<const SkillAffect> buffs)
{
    const uint32_t skill = uint32_t(slot);
    // Monsters lose sight of a hidden character, and have no blessings to dispel.
    const bool isNeverUsed = slot == SkillIndex_Assassin_Blade_Stealth || slot == SkillIndex_Sura_Weaponry_Dispet;
    if (GetSkillLevel(skill) < 1 || IsSkillCoolTime(skill) || isNeverUsed) return;
    if (const auto buff = std::ranges::find(buffs, slot, &SkillAffect::skill); buff != buffs.end())
    {
        if (!mainEntity.IsAffect(buff->affect)) UseSkill(skill);
        return;
    }

    const auto target = GetTargetEntity();
    if (!target || target->IsPC()) return;
    const bool isArcherySkill =
        std::ranges::find(ListAssassinArcherySkillAttack, slot) != std::end(ListAssassinArcherySkillAttack);
    const auto* data = GameSkill::GetSkillData(GetSkill(skill).Index);
    const bool isMelee = data && (data->IsMeleeSkill() || (data->IsCircleRange() && !data->IsNeedTarget()));
    float range = isMelee ? MeleeSkillRange : RangedSkillRange;
    if (isArcherySkill && data) range = GetSkillTargetRange(*data); // from farther away, the archer would run there
    if (mainEntity.GetDistance(*target) > range) return;
    const bool isHealthy = 2 * int64_t(GetStatus(POINT_HP)) > GetStatus(POINT_MAX_HP);
    if (slot == SkillIndex_Shaman_Healing_Cure && isHealthy) return;
    // Otherwise the player would turn to the target's position in each frame, also during an attack on its body, which
    // stands aside in a crowd.
    if (!CanUseSkill() || !CheckSkillUsable(skill)) return;
    mainEntity.LookAtDestEntity(*target);
    UseSkill(skill);
}
}
