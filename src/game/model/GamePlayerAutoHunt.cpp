#include "core/GameTypes.h"
#include "core/Timer.h"
#include "data/SkillData.h"
#include "entities/CharacterManager.h"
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
constexpr float SightRange = 41; // units; monsters within this range are hunted
constexpr float PassRange = 5;   // units; on the way to a goal only these, because they attack
constexpr float BlowRange = 2, CastRange = 3;

bool IsProtected(const IGameEntity& entity)
{
    return entity.IsDead() || entity.IsAffect(AFFECT_REVIVE_INVISIBILITY) || entity.IsAffect(AFFECT_PROTECT);
}
// The larger distance along one axis.
float Apart(glm::vec3 a, glm::vec3 b) { return std::max(std::abs(a.x - b.x), std::abs(a.z - b.z)); }

// Returns the next point of the path that the arrows on the ground show. It leads to the enemies to hunt.
std::optional<glm::vec3> NextStep(const IGameEntity& mainEntity)
{
    return Pathfinding::Instantiated() ? Pathfinding::Instance().NextStep(mainEntity.GetPixelPosition()) : std::nullopt;
}

float DirectionTo(glm::vec3 from, glm::vec3 to) { return glm::degrees(std::atan2(from.x - to.x, from.z - to.z)); }

bool PicksUp() { return API::RemoteConfig::Instance().GetCurrentServer().AutoHuntPick; }

// Returns the position of loot that is out of reach; none while other loot is being picked up.
std::optional<glm::vec3> NextLoot(glm::vec3 here, float reach)
{
    if (!PicksUp() || !GameItem::Instantiated() || GameItem::Instance().GetCloseItemForAutoPickup(here, reach))
        return {};
    const auto item = GameItem::Instance().GetCloseItemForAutoPickup(here, GamePlayer::MaxLootRange);
    return item ? GameItem::Instance().GetGroundItemPosition(*item) : std::nullopt;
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
    const bool isEnd = std::exchange(_isAutoPlay, isAutoPlay) && !isAutoPlay;
    if (const auto actor = GetMainActor(); actor && !actor->IsDead() && (_runsOn || (isEnd && actor->IsMoving())))
        actor->Stop();
    // Otherwise the fight would go on.
    if (isEnd)
    {
        ClearAutoAttackTargetActorID();
        ClearReservedAction();
    }
    _stuckRecovery = {};
    _runsOn = false;
    GameNetworkStream& game = GameNetworkStream::Instance();
    if (game.GetPhase() == Phase_Game) GameRequests::SendCommand(isAutoPlay ? "/autoplay_on" : "/autoplay_off");
}

bool GamePlayer::IsAutoHuntNearGate() const
{
    // Units; the server moves players before they arrive, a few seconds early on slow devices.
    constexpr float Near = 25;
    const auto hero = GetMainActor();
    const auto isGateHere = [&](const Ref<IGameEntity>& one) {
        const EnumActorType type = one->GetActorType();
        return (type == TYPE_WARP || type == TYPE_GOTO) && hero->GetDistance(*one) < Near; // a gate or a stair
    };
    return _isAutoPlay && hero && std::ranges::any_of(CharacterManager::Instance().GetEntities(), isGateHere);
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
        constexpr double Pause = 0.25; // seconds between two items
        if (PicksUp() && Clock::Time() - _lastClickTime >= Pause)
        {
            _lastClickTime = Clock::Time();
            GameItem& items = GameItem::Instance();
            if (const auto item = items.GetCloseItemForAutoPickup(actor->GetPixelPosition(), GetPickableDistance()))
            {
                items.RecordPickupAttempt(*item);
                SendClickItemPacket(*item);
            }
        }
    }
    RefreshTouch();
}

void GamePlayer::AutoAttack(IGameEntity& mainEntity)
{
    if (IsProtected(mainEntity)) return;
    const glm::vec3 home = mainEntity.GetBlendingPosition();
    const bool isBow = mainEntity.IsBowMode();
    if (isBow && !HasEnoughArrow()) return SetAutoPlay(false);
    float best = NextStep(mainEntity) ? PassRange : SightRange;
    const float sight = best;
    bool hasCandidate = false;
    Ref<IGameEntity> victim;
    for (const auto& known : CharacterManager::Instance().GetEntities())
    {
        const IGameEntity& entity = *known;
        const float distance = mainEntity.GetDistance(entity); // checked first, because it excludes most of them
        if (distance >= best && (!isBow || hasCandidate || sight < SightRange)) continue;
        if (!entity.IsEnemy() || entity.IsDead() || entity.IsStone() || entity.IsPC() || entity.IsMain()) continue;
        if (isBow && Apart(entity.GetPixelPosition(), home) >= 40) continue;
        if (_stuckRecovery.HasGivenUp(entity.GetPixelPosition()) || entity.IsInSafe()) continue;
        hasCandidate = true;
        if (distance < best)
        {
            best = distance;
            victim = known;
        }
    }
    // An archer who was pushed away returns.
    const float apart = Apart(mainEntity.GetPixelPosition(), home);
    if (isBow && !mainEntity.IsMoving() &&
        ((hasCandidate && apart > 40) || (apart > 6 && mainEntity.GetAttackingElapsedTime() > 2)))
        mainEntity.MoveToDestPixelPositionDirection({home.x, 0, home.z});

    const bool hasVictim = victim && victim->GetVID();
    auto loot =
        hasVictim && best < PassRange ? std::nullopt : NextLoot(mainEntity.GetPixelPosition(), GetPickableDistance());
    if (loot && _stuckRecovery.HasGivenUp(*loot)) loot.reset();
    const auto goal = loot ? loot : hasVictim ? std::optional(victim->GetPixelPosition()) : NextStep(mainEntity);
    const bool canStrike = hasVictim && !loot && !mainEntity.IsInSafe(); // otherwise leave the safe zone first
    if (goal)
        HuntTowards(mainEntity, *goal, canStrike ? victim : Ref<IGameEntity>(), loot ? 1 : hasVictim ? 12 : 0);
    else if (std::exchange(_runsOn, false))
        mainEntity.Stop(); // and wait for enemies
}

void GamePlayer::HuntTowards(IGameEntity& mainEntity, glm::vec3 goal, const Ref<IGameEntity>& victim, float near)
{
    const auto aside = _stuckRecovery.DirectionAround(mainEntity, goal, near);
    _runsOn = aside || !victim;
    if (aside || !victim || _stuckRecovery.HasGivenUp(goal)) ClearReservedAction();
    if (aside) return mainEntity.MoveToDirection(*aside);
    if (_stuckRecovery.HasGivenUp(goal)) return mainEntity.Stop();
    if (!victim) return mainEntity.MoveToDirection(DirectionTo(mainEntity.GetPixelPosition(), goal));
    _isSmtMov = true; // not SetTouchState(), which would use the character that was picked before
    CharacterManager::Instance().Pick(glm::vec3(0), victim);
    OnDoubleClickActor(mainEntity, victim->GetVID(), true);
}

void GamePlayer::StopAutoPlay(IGameEntity& mainEntity, std::string_view reason)
{
    mainEntity.ChatMessage(TR::LocalizeGame(reason));
    SetAutoPlay(false);
}

void GamePlayer::AutoAttackSkill(IGameEntity& mainEntity)
{
    const GameNetworkStream& session = GameNetworkStream::Instance();
    const uint32_t group = session.GetMainActorSkillGroup();
    if (!group)
    {
        if (mainEntity.GetLevel() >= 5) StopAutoPlay(mainEntity, "NEED_LEARN_SKILL_GROUP");
        return;
    }
    const EnumJob job = RaceToJob(session.GetMainActorRace());
    const auto* skills = GameSkill::Instance().GetSkillMap(job);
    const auto* slots = skills && group <= 2 ? FindIn(*skills, group == 1 ? "1" : "2") : nullptr;
    if (IsProtected(mainEntity) || !slots) return;
    if (job == JOB_ASSASSIN && group == 1 && mainEntity.GetWeaponType() == WEAPON_BOW)
        StopAutoPlay(mainEntity, "WRONG_WEAPON_TYPE");
    if (!KnowsSkills(mainEntity, *slots) || job > JOB_SHAMAN) return;
    const MessageSuppressor noMessages;
    for (const int32_t slot : *slots)
    {
        const SkillInstance& skill = GetSkill(uint32_t(slot));
        const auto* data = GameSkill::GetSkillData(skill.Index);
        if (data && !mainEntity.IsAffect(AFFECT_DASH) && (CheckShortLife(skill, *data) || CheckShortMana(skill, *data)))
            continue;
        AutoUseSkill(mainEntity, slot, GetBuffs(job, group));
    }
}

// Returns false if a skill isn't learned yet: learns it if possible, and stops auto-hunt.
bool GamePlayer::KnowsSkills(IGameEntity& mainEntity, std::span<const int32_t> slots)
{
    for (const int32_t slot : slots)
    {
        if (GetSkillLevel(uint32_t(slot)) > 0) continue;
        const bool canLearn = GetStatus(POINT_SKILL) > 0;
        if (!canLearn && mainEntity.GetLevel() < 6) continue;
        if (canLearn) GameRequests::SendCommand(fmt::format("/skillup {}", slot));
        StopAutoPlay(mainEntity, canLearn ? "LEARNED_SKILL" : "NEED_LEARN_ALL_SKILLS");
        return false;
    }
    return true;
}

void GamePlayer::AutoUseSkill(IGameEntity& mainEntity, int32_t slot, std::span<const SkillAffect> buffs)
{
    const uint32_t skill = uint32_t(slot);
    if (GetSkillLevel(skill) < 1 || IsSkillCoolTime(skill) || slot == SkillIndex_Assassin_Blade_Stealth ||
        slot == SkillIndex_Sura_Weaponry_Dispet)
        return;
    if (const auto buff = std::ranges::find(buffs, slot, &SkillAffect::skill); buff != buffs.end())
    {
        if (!mainEntity.IsAffect(buff->affect)) UseSkill(skill);
        return;
    }
    const auto target = GetTargetEntity();
    // Shoots from any distance.
    const bool isArcher =
        std::ranges::find(ListAssassinArcherySkillAttack, slot) != std::end(ListAssassinArcherySkillAttack);
    const auto* data = GameSkill::GetSkillData(GetSkill(skill).Index);
    const float reach =
        // From farther away the attack would miss.
        data && (data->IsMeleeSkill() || (data->IsCircleRange() && !data->IsNeedTarget())) ? BlowRange : CastRange;
    if (!target || target->IsPC() || (!isArcher && mainEntity.GetDistance(*target) > reach)) return;
    if (slot == SkillIndex_Shaman_Healing_Cure && 2 * int64_t(GetStatus(POINT_HP)) > GetStatus(POINT_MAX_HP)) return;
    mainEntity.LookAtDestEntity(*target);
    UseSkill(skill);
}
}
