#include "core/GameTypes.h"
#include "core/Timer.h"
#include "data/SkillData.h"
#include "entities/CharacterManager.h"
#include "locale/TR.h"
#include "model/GameItem.h"
#include "model/GamePlayer.h"
#include "model/GameSkill.h"
#include "model/Quietly.h"
#include "session/GameNetworkStream.h"
#include "webapi/RemoteConfig.h"
#include "world/Pathfinding.h"

// The player's character fights by itself.
namespace GameMain
{
namespace
{
constexpr float SightRange = 41; // nearer monsters are hunted
constexpr float PassRange = 5;   // on the way to others only these, which would bite
constexpr float BlowRange = 2, CastRange = 3;

bool IsProtected(const IGameEntity& entity) { return entity.IsDead() || entity.IsAffect(AFFECT_REVIVE_INVISIBILITY) || entity.IsAffect(AFFECT_PROTECT); }
float Apart(glm::vec3 a, glm::vec3 b) { return std::max(std::abs(a.x - b.x), std::abs(a.z - b.z)); } // along one of the axes

// The arrows on the ground lead to those who are to be hunted.
std::optional<glm::vec3> NextStep(const IGameEntity& mainEntity)
{ return Pathfinding::Instantiated() ? Pathfinding::Instance().NextStep(mainEntity.GetPixelPosition()) : std::nullopt; }

float DirectionTo(glm::vec3 from, glm::vec3 to) { return glm::degrees(std::atan2(from.x - to.x, from.z - to.z)); }

// Barrels and columns are smaller than what the ways on a map know. Who runs against one goes aside for a moment; if that doesn't
// help, to the other side and farther.
class Detour
{
public:
    std::optional<float> Around(const IGameEntity& hunter, glm::vec3 goal) // where to run instead; none: straight on
    {
        constexpr double Patience = 0.7, Longest = 4;
        constexpr float Least = 0.5f, Aside = 100;
        const double now = Clock::Time();
        const glm::vec3 here = hunter.GetPixelPosition();
        if (now < _end) return _way;
        if (!hunter.IsMoving() || glm::distance(here, _place) > Least)
        {
            if (now > _end + Longest) _lasts = 0;
            _place = here, _since = now;
        }
        if (now - std::max(_since, _end) < Patience) return {};
        _lasts = std::min(_lasts + Patience, Longest), _end = now + _lasts, _turn = -_turn;
        return _way = DirectionTo(here, goal) + Aside * _turn;
    }

private:
    glm::vec3 _place{INFINITY};
    double _since = 0, _end = 0, _lasts = 0;
    float _way = 0, _turn = 1;
} detour;

// Skills strike from afar: what they leave lies farther away than a hand reaches.
class Loot
{
public:
    std::optional<glm::vec3> Near(const IGameEntity& hunter, float nextEnemy)
    {
        constexpr float Range = 12;
        constexpr double Patience = 4, Pause = 60;
        const double now = Clock::Time();
        if (now < _pauseEnd || !API::RemoteConfig::Instance().GetCurrentServer().AutoHuntPick) return {};
        const auto item = GameItem::Instance().GetCloseItem(hunter.GetPixelPosition(), std::min(nextEnemy, Range));
        if (item != _item) _item = item, _since = now;
        if (item && now - _since > Patience) _pauseEnd = now + Pause; // his bag is full, or it can't be reached
        return item ? GameItem::Instance().GetGroundItemPosition(*item) : std::nullopt;
    }

private:
    std::optional<uint32_t> _item;
    double _since = 0, _pauseEnd = 0;
} loot;

bool runsOn = false; // in a direction, until somebody stops him

// The nearest one, and how far away he is.
Ref<IGameEntity> FindVictim(IGameEntity& mainEntity, float& best)
{
    const glm::vec3 home = mainEntity.GetBlendingPosition();
    const bool isBow = mainEntity.IsBowMode();
    best = NextStep(mainEntity) ? PassRange : SightRange;
    const float sight = best;
    bool hasCandidate = false;
    Ref<IGameEntity> victim;
    for (const auto& known : CharacterManager::Instance().GetEntities())
    {
        const IGameEntity& entity = *known;
        const float distance = mainEntity.GetDistance(entity); // first: it leaves out most of them
        if (distance >= best && (!isBow || hasCandidate || sight < SightRange)) continue;
        if (!entity.IsEnemy() || entity.IsDead() || entity.IsStone() || entity.IsPC() || entity.IsMain()) continue;
        if (isBow && Apart(entity.GetPixelPosition(), home) >= 40) continue;
        hasCandidate = true;
        if (distance < best) best = distance, victim = known;
    }
    // An archer who has been pushed away goes back.
    const float apart = Apart(mainEntity.GetPixelPosition(), home);
    if (isBow && !mainEntity.IsMoving() && ((hasCandidate && apart > 40) || (apart > 6 && mainEntity.GetAttackingElapsedTime() > 2)))
        mainEntity.MoveToDestPixelPositionDirection({home.x, 0, home.z});
    return victim;
}

// What each class and skill group keeps up.
std::span<const SkillAffect> GetBuffs(EnumJob job, uint32_t skillGroup)
{
    static constexpr std::span<const SkillAffect> buffs[][2] = {{ListWarriorBodySkillBuffAffect, ListWarriorMentalSkillBuffAffect},
                                                                {ListAssassinBladeSkillBuffAffect, ListAssassinArcherySkillBuffAffect},
                                                                {ListSuraWeaponrySkillBuffAffect, ListSuraBlackMagicSkillBuffAffect},
                                                                {ListShamanDragonSkillBuffAffect, ListShamanHealingSkillBuffAffect}};
    return buffs[job][skillGroup - 1];
}
}

void GamePlayer::SetAutoPlay(bool isAutoPlay)
{
    _isAutoPlay = isAutoPlay, _isWrongWeaponTold = false;
    detour = {}, loot = {}, runsOn = false;
    GameNetworkStream& game = GameNetworkStream::Instance();
    if (game.GetPhase() == Phase_Game) GameRequests::SayCommand(isAutoPlay ? "/autoplay_on" : "/autoplay_off");
}

void GamePlayer::AutoPlay()
{
    const auto actor = CharacterManager::Instance().GetMainEntity();
    if (!_isAutoPlay || !actor) return;
    if (actor->IsMountingHorse()) return SetAutoPlay(false);
    if (actor->IsFishingMode()) AutoFish(*actor);
    else
    {
        AutoAttack(*actor);
        AutoAttackSkill(*actor);
        constexpr double Pause = 0.25; // between two items
        if (API::RemoteConfig::Instance().GetCurrentServer().AutoHuntPick && Clock::Time() - _lastClickTime >= Pause)
        {
            _lastClickTime = Clock::Time();
            PickCloseItem();
        }
    }
    RefreshTouch();
}

void GamePlayer::AutoAttack(IGameEntity& mainEntity)
{
    if (IsProtected(mainEntity)) return;
    float distance = 0;
    const Ref<IGameEntity> victim = FindVictim(mainEntity, distance);
    const bool hasVictim = victim && victim->GetVID();
    const auto found = loot.Near(mainEntity, hasVictim ? distance : SightRange);
    const auto goal = found ? found : hasVictim ? std::optional(victim->GetPixelPosition()) : NextStep(mainEntity);
    if (const bool hasRun = std::exchange(runsOn, false); !goal)
    {
        if (hasRun) mainEntity.Stop(); // and waits there for others
        return;
    }
    if (const auto aside = detour.Around(mainEntity, *goal))
    {
        runsOn = true;
        ClearReservedAction();
        return mainEntity.MoveToDirection(*aside);
    }
    if (found)
    {
        ClearReservedAction();
        mainEntity.MoveToDestPixelPositionDirection(*found);
        return;
    }
    if (!hasVictim)
    {
        runsOn = true;
        return mainEntity.MoveToDirection(DirectionTo(mainEntity.GetPixelPosition(), *goal));
    }
    SetTouchState(TS_DOUBLE_CLICK, true);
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
    if (job == JOB_ASSASSIN && group == 1 && mainEntity.GetWeaponType() == WEAPON_BOW) // he goes on with plain shots
    {
        if (!std::exchange(_isWrongWeaponTold, true)) mainEntity.ChatMessage(TR::LocalizeGame("WRONG_WEAPON_TYPE"));
        return;
    }
    if (!KnowsSkills(mainEntity, *slots) || job > JOB_SHAMAN) return;
    const Quietly whatHeTriesByItself;
    for (const int32_t slot : *slots)
    {
        const SkillInstance& skill = GetSkill(uint32_t(slot));
        const auto* data = GameSkill::GetSkillData(skill.Index);
        if (data && !mainEntity.IsAffect(AFFECT_DASH) && (CheckShortLife(skill, *data) || CheckShortMana(skill, *data))) continue;
        AutoUseSkill(mainEntity, slot, GetBuffs(job, group));
    }
}

// Learns what is missing. False: the player has to go on by himself.
bool GamePlayer::KnowsSkills(IGameEntity& mainEntity, std::span<const int32_t> slots)
{
    for (const int32_t slot : slots)
    {
        if (GetSkillLevel(uint32_t(slot)) > 0) continue;
        const bool canLearn = GetStatus(POINT_SKILL) > 0;
        if (!canLearn && mainEntity.GetLevel() < 6) continue;
        if (canLearn) GameRequests::SayCommand(fmt::format("/skillup {}", slot));
        return StopAutoPlay(mainEntity, canLearn ? "LEARNED_SKILL" : "NEED_LEARN_ALL_SKILLS"), false;
    }
    return true;
}

void GamePlayer::AutoUseSkill(IGameEntity& mainEntity, int32_t slot, std::span<const SkillAffect> buffs)
{
    const uint32_t skill = uint32_t(slot);
    if (GetSkillLevel(skill) < 1 || IsSkillCoolTime(skill) || slot == SkillIndex_Assassin_Blade_Stealth || slot == SkillIndex_Sura_Weaponry_Dispet) return;
    if (const auto buff = std::ranges::find(buffs, slot, &SkillAffect::skill); buff != buffs.end())
    {
        if (!mainEntity.IsAffect(buff->affect)) UseSkill(skill);
        return;
    }
    const auto target = GetTargetEntity();
    const bool isArcher = std::ranges::find(ListAssassinArcherySkillAttack, slot) != std::end(ListAssassinArcherySkillAttack); // shoots as far as he sees
    const auto* data = GameSkill::GetSkillData(GetSkill(skill).Index);
    const float reach = data && (data->IsMeleeSkill() || (data->IsCircleRange() && !data->IsNeedTarget()))
                            ? BlowRange
                            : CastRange; // from farther away a blow would end in the air
    if (!target || target->IsPC() || (!isArcher && mainEntity.GetDistance(*target) > reach)) return;
    if (slot == SkillIndex_Shaman_Healing_Cure && 2 * int64_t(GetStatus(POINT_HP)) > GetStatus(POINT_MAX_HP)) return;
    mainEntity.LookAtDestEntity(*target);
    UseSkill(skill);
}
}
