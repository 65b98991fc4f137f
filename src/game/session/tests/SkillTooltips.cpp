#include "CombatTest.h"
#include "model/events/CharacterEvents.h"
#include "model/events/PopupEvents.h"
#include <glm/trigonometric.hpp>

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
using DevServer::WorldEntity;
using MetaData::SkillData;

// Returns the number after the first of `labels` that the text contains; 0 = none.
int32_t NumberAfter(const std::string& text, std::initializer_list<std::string_view> labels)
{
    for (const std::string_view label : labels)
        if (const size_t at = text.find(label); at != std::string::npos)
            return std::atoi(text.c_str() + at + label.size());
    return 0;
}

// Uses a skill and checks its effects. The expected values come only from its table row and its tooltip, such as
//     Damage 120 - 180
//     Targets 5
//     Costs 60 SP
class SkillCheck
{
public:
    SkillCheck(CombatTest& game, const SkillData& skill) : _game(game), _skill(skill)
    {
        for (int32_t i = 0; i < skill.GetSkillAffectDescriptionCount(); ++i)
            _tooltip += skill.GetSkillAffectDescription(i, _efficiency) + "\n";
        for (int32_t type = 0; type < POINT_MAX_NUM; ++type)
            _pointsBefore[size_t(type)] = _player.GetStatus(type);
        const EnumPointTypes paidWith = skill.IsUseHPSkill() ? POINT_HP : POINT_SP;
        CharacterEvents::Instance().EventOnPointChange.Add(
            *this, [this, paidWith](uint32_t, EnumPointTypes type, int32_t, int32_t change) {
                if (type == paidWith && change < 0) _payments.push_back(-change);
            });
        PopupEvents::Instance().EventAddAffect.Add(
            *this, [this](EnumAffect, EnumPointTypes, int32_t, int32_t seconds) { _announcedSeconds = seconds; });
    }

    void Run()
    {
        const bool isAttack = _skill.IsAttackSkill();
        const double cooldown = _skill.GetCooldown(_efficiency, _player.GetStatus(POINT_CASTING_SPEED)); // seconds

        if (isAttack) PlaceEnemiesAtEdgeOfReach();
        double cooldownStart = Use();
        if (isAttack)
            ExpectEnemiesHurt(_enemies.size());
        else if (_skill.IsToggleSkill())
            SwitchOff();
        if (_skill.IsChargeSkill()) cooldownStart = Clock::RealTime(); // begins with the hit
        SkipTo(cooldownStart + cooldown - 2);
        ExpectRefusalDuringCooldown();

        SkipTo(cooldownStart + cooldown + 0.1);
        if (isAttack) PlaceCrowdOfEnemies();
        const double secondUse = Use();
        if (isAttack)
            ExpectEnemiesHurt(size_t(MaxTargets()));
        else
            ExpectToLast(secondUse);
        if (_player.IsSkillActive(_slot)) SwitchOff();
        RemoveEnemies();

        // At the highest level, most enemies suffer from such effects.
        for (const SkillData::Affect& effect : _skill.GetEffects(_efficiency))
            if (effect.type == "POISON" || effect.type == "STUN" || effect.type == "FIRE" || effect.type == "SLOW")
                EXPECT_TRUE(_hadEnemyEffect) << effect.type;
    }
    Lifetime Life;

private:
    bool HitsAllAround() const { return !_skill.IsNeedTarget(); }
    bool IsCloseCombat() const { return _skill.IsMeleeSkill() || _skill.IsChargeSkill(); }
    int MaxTargets() const { return std::max(_skill.GetTargetCount(_efficiency), 1); }
    float Reach() const // in units, from the centre of the player to the far edge of the enemy
    {
        constexpr int32_t ExtraMeleeRange = 90; // hundredths; melee skills reach farther than their row says
        return float(_skill.IsMeleeSkill() ? _skill.GetTargetRange() + ExtraMeleeRange : _skill.TargetRange) / 100;
    }

    // ---- time

    void SkipTo(double time) const
    {
        constexpr double MaxStep = 20; // seconds; after longer ones, the server would consider the client gone
        for (double left; (left = time - Clock::RealTime()) > 0;)
        {
            Clock::Skip(std::min(left, MaxStep));
            Frames(5, 0.02);
            EXPECT_TRUE(WaitUntil([&] { return !_game.ServerPlayer().UnansweredPings(); }));
        }
    }
    bool WaitUntil(auto condition) const
    {
        return _game.WaitUntil([&] {
            _player.Update(); // as the main screen does: the player runs to a target that is too far away
            return condition();
        });
    }
    void WaitForEndOfSkill() const
    {
        EXPECT_TRUE(WaitUntil([&] { return !_player.GetMainActor()->IsUsingSkill(); }));
    }

    // ---- enemies

    void AddEnemy(glm::vec2 offset, std::vector<const WorldEntity*>& enemies)
    {
        enemies.push_back(&_game.AddMonster(CombatTest::Dog, offset));
    }
    void WaitForEnemies() const
    {
        const auto isShown = [](const WorldEntity* enemy) { return CombatTest::IsShown(*enemy); };
        EXPECT_TRUE(WaitUntil([&] {
            return std::ranges::all_of(_enemies, isShown) && std::ranges::all_of(_enemiesBeyondReach, isShown);
        }));
    }
    // Places as many enemies as the skill can hit at the edge of its reach, and others beyond it.
    void PlaceEnemiesAtEdgeOfReach()
    {
        WaitForEndOfSkill();
        constexpr float BodyRadius = 0.5f, Beyond = 2;
        const float distance = Reach() - BodyRadius;
        for (int i = 0; i < MaxTargets(); ++i)
        {
            const float angle = glm::radians(360.0f) * float(i) / float(MaxTargets());
            const glm::vec2 direction(std::cos(angle), std::sin(angle));
            if (!HitsAllAround()) // one target at the edge, the others around it
                AddEnemy(glm::vec2(distance, 0) + (i ? 2.0f * direction : glm::vec2(0)), _enemies);
            else if (_skill.IsFanRange()) // one behind the other
                AddEnemy({distance * float(i + 1) / float(MaxTargets()), 0}, _enemies);
            else
            {
                AddEnemy(distance * direction, _enemies);
                AddEnemy((distance + Beyond) * direction, _enemiesBeyondReach);
            }
        }
        WaitForEnemies();
        _player.GetMainActor()->LookAtDestEntity(*CharacterManager::Instance().GetEntity(_enemies.back()->Vid()));
    }
    void PlaceCrowdOfEnemies() // more than the skill can hit
    {
        RemoveEnemies();
        const bool isAhead = _skill.IsFanRange() || !(HitsAllAround() || IsCloseCombat());
        const glm::vec2 centre(isAhead ? Reach() / 2 : 0, 0);
        for (float i = 0; i < float(MaxTargets() + 3); ++i)
            AddEnemy(centre + 1.2f * glm::vec2(std::cos(i), std::sin(i)), _enemies);
        WaitForEnemies();
    }
    void RemoveEnemies()
    {
        for (auto* enemies : {&_enemies, &_enemiesBeyondReach})
            for (const WorldEntity* enemy : std::exchange(*enemies, {}))
            {
                const uint32_t vid = enemy->Vid();
                _game.server.GameWorld.Remove(vid);
                EXPECT_TRUE(WaitUntil([=] { return !CharacterManager::Instance().GetEntity(vid); }));
            }
    }
    static size_t CountHurt(const std::vector<const WorldEntity*>& enemies)
    {
        return size_t(
            std::ranges::count_if(enemies, [](const WorldEntity* enemy) { return CombatTest::IsHurt(*enemy); }));
    }

    // ---- using the skill

    double Use() // returns the time
    {
        WaitForEndOfSkill();
        _payments.clear();
        _announcedSeconds = 0;
        _player.SetTarget(_skill.IsNeedTarget() && !_enemies.empty() ? _enemies[0]->Vid() : 0, true);
        const double now = Clock::RealTime();
        _player.UseSkill(_slot);
        const int32_t cost = _skill.GetNeedSP(_efficiency), shownCost = NumberAfter(_tooltip, {"Costs ", "costs "});
        EXPECT_TRUE(WaitUntil([&] { return std::ranges::count(_payments, cost) == 1; }))
            << "paid " << testing::PrintToString(_payments) << " for " << cost;
        EXPECT_TRUE(!shownCost || shownCost == cost) << _tooltip;
        return now;
    }
    void ExpectRefusalDuringCooldown()
    {
        WaitForEndOfSkill();
        _payments.clear();
        EXPECT_FALSE(_player.UseSkill(_slot));
        // The server refuses it, too.
        GameRequests::Instance().SendUseSkillPacket(_skill.Id, _enemies.empty() ? 0 : _enemies[0]->Vid());
        for (int i = 0; i < 20; ++i)
        {
            _player.Update();
            Frames(1, 0.02);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        EXPECT_THAT(_payments, testing::Not(testing::Contains(_skill.GetNeedSP(_efficiency))))
            << "the skill should cost nothing during its cooldown";
    }
    void SwitchOff()
    {
        EXPECT_TRUE(WaitUntil([&] { return _player.IsSkillActive(_slot); }));
        WaitForEndOfSkill();
        _player.ClickSkillSlot(_slot);
        EXPECT_TRUE(WaitUntil([&] { return !_player.IsSkillActive(_slot); }));
    }

    // ---- effects of an attack

    void ExpectEnemiesHurt(size_t count)
    {
        const int32_t shownTargets = NumberAfter(_tooltip, {"Targets ", "Jumps to "});
        EXPECT_TRUE(!shownTargets || shownTargets == MaxTargets()) << _tooltip;
        ExpectShownDamage();
        EXPECT_TRUE(WaitUntil([&] {
            _hadEnemyEffect |=
                std::ranges::any_of(_enemies, [](const WorldEntity* enemy) { return !enemy->effects.empty(); });
            return CountHurt(_enemies) >= count && !_player.GetMainActor()->IsUsingSkill();
        })) << CountHurt(_enemies)
            << " of " << count << " enemies are hurt";
        if (!IsCloseCombat()) // which may hit more enemies
            EXPECT_EQ(CountHurt(_enemies), count);
        EXPECT_EQ(CountHurt(_enemiesBeyondReach), 0u) << "the skill's reach is " << Reach();
    }
    void ExpectShownDamage() // checks the first hit
    {
        const auto isHurt = [](const WorldEntity* enemy) { return CombatTest::IsHurt(*enemy); };
        ASSERT_TRUE(WaitUntil([&] { return std::ranges::any_of(_enemies, isHurt); }));
        const WorldEntity& enemy = **std::ranges::find_if(_enemies, isHurt);
        const int32_t damage = enemy.maxHealth - enemy.health;
        const int32_t min = NumberAfter(_tooltip, {"Damage ", "damage "}) - enemy.defence;
        const int32_t bonusPercent = NumberAfter(_tooltip, {"From behind +"});
        const int32_t max = NumberAfter(_tooltip, {" - "}) * (100 + bonusPercent) / 100;
        EXPECT_GE(damage, min) << _tooltip;
        EXPECT_LE(damage, max) << _tooltip;
    }

    // ---- effects on the player

    void ExpectToLast(double start)
    {
        const int32_t duration = _skill.GetDuration(_efficiency);
        const int32_t shownDuration = NumberAfter(_tooltip, {"Lasts ", "Unseen for "});
        EXPECT_TRUE(!shownDuration || shownDuration == duration) << _tooltip;
        if (!duration) return;
        EXPECT_TRUE(WaitUntil([&] { return std::abs(_announcedSeconds - duration) <= 1; }))
            << "the server announces " << _announcedSeconds << " s instead of " << duration;
        const auto& effects = _game.ServerPlayer().Body().effects;
        for (const DevServer::StatusEffect& effect : std::vector(effects)) // a copy: the game runs on meanwhile
            if (effect.skill == uint32_t(_skill.Id) && effect.point != POINT_NONE) ExpectGain(effect);

        const auto isActive = [&] {
            return std::ranges::count(effects, uint32_t(_skill.Id), &DevServer::StatusEffect::skill) > 0;
        };
        SkipTo(start + duration - 2);
        EXPECT_TRUE(isActive());
        SkipTo(start + duration + 1);
        EXPECT_TRUE(WaitUntil([&] { return !isActive(); }));
    }
    void ExpectGain(const DevServer::StatusEffect& effect)
    {
        const auto gain = [&] { return _player.GetStatus(effect.point) - _pointsBefore[effect.point]; };
        EXPECT_TRUE(WaitUntil([&] { return gain() == effect.value; }))
            << EnumName(effect.point) << " has changed by " << gain() << " instead of " << effect.value;
        EXPECT_THAT(_tooltip, testing::HasSubstr(std::to_string(effect.value))) << EnumName(effect.point);
    }

    CombatTest& _game;
    const SkillData& _skill;
    GamePlayer& _player = GamePlayer::Instance();
    const uint32_t _slot = uint32_t(*_player.GetSkillSlotIndex(_skill.Id));
    const float _efficiency = _player.GetSkillCurrentEfficientPercentage(_slot); // of the skill's level; 1 = full
    std::string _tooltip;
    std::vector<int32_t> _payments; // SP or HP, since the last use
    std::array<int32_t, POINT_MAX_NUM> _pointsBefore{};
    int32_t _announcedSeconds = 0; // duration of the skill's last affect, as the server announces it
    std::vector<const WorldEntity*> _enemies, _enemiesBeyondReach;
    bool _hadEnemyEffect = false; // an enemy was poisoned, stunned or the like
};

struct SkillTooltips : CombatTest
{
    void LearnSkillCompletely(const SkillData& skill)
    {
        const GamePlayer& player = GamePlayer::Instance();
        ASSERT_NO_FATAL_FAILURE(LearnSkill(skill));
        DevServer::RunCommand(server, fmt::format("skill {} {}", skill.Id, skill.MaxLevel));
        const float efficiency = float(GamePlayer::GetSkillPower(skill.MaxLevel)) / 100;
        ASSERT_TRUE(WaitUntil([&] {
            const auto slot = uint32_t(*player.GetSkillSlotIndex(skill.Id));
            return player.GetSkillCurrentEfficientPercentage(slot) == efficiency;
        }));
    }
    void MountHorse()
    {
        const GamePlayer& player = GamePlayer::Instance();
        if (player.GetMainActor()->IsMountingHorse()) return;
        GameRequests::SendCommand("/user_horse_ride");
        ASSERT_TRUE(WaitUntil([&] { return player.GetMainActor() && player.GetMainActor()->IsMountingHorse(); }));
    }
};
}

TEST_P(SkillTooltips, SkillsMatchTableRowsAndTooltips)
{
    std::vector<const SkillData*> skills;
    for (const EnumSkillType type :
         {SKILL_TYPE_ACTIVE, SKILL_TYPE_HORSE}) // horse skills last: the player stays mounted
        for (const SkillData& skill : SkillData::All())
            if (skill.Type == type && GamePlayer::Instance().GetSkillSlotIndex(skill.Id)) skills.push_back(&skill);
    EXPECT_GE(skills.size(), 8u);
    for (const SkillData* skill : skills)
    {
        SCOPED_TRACE(fmt::format("{} at level {}", skill->GetNameLocalizedKey(1), skill->MaxLevel));
        ASSERT_NO_FATAL_FAILURE(LearnSkillCompletely(*skill));
        if (skill->IsNeedPoisonBottle()) ServerPlayer().inventory.Put(ItemIds::PoisonBottle); // for the second use
        if (skill->IsHorseSkill()) ASSERT_NO_FATAL_FAILURE(MountHorse());
        SkillCheck(*this, *skill).Run();
    }
}

INSTANTIATE_TEST_SUITE_P(AllBuilds, SkillTooltips, AllCharacterBuilds());

namespace
{
struct SupportSkills : WorldTest
{
    // Learns the skill, and returns the number in its tooltip: "Movement speed in the saddle +20%".
    int32_t LearnSkill(int32_t id, uint8_t level)
    {
        const GamePlayer& player = GamePlayer::Instance();
        DevServer::RunCommand(server, fmt::format("skill {} {}", id, level));
        const auto slot = uint32_t(*player.GetSkillSlotIndex(id));
        const float efficiency = float(GamePlayer::GetSkillPower(level)) / 100;
        EXPECT_TRUE(FramesUntil([&] { return player.GetSkillCurrentEfficientPercentage(slot) == efficiency; })) << id;
        const SkillData& skill = *SkillData::GetEntityByKeySkillData_Key_Id(id);
        return NumberAfter(skill.GetSkillAffectDescription(0, efficiency), {"+", "last "});
    }
    int32_t WearMask() // returns for how many seconds
    {
        constexpr uint32_t Mask = 70104;
        int32_t duration = 0;
        const Lifetime untilHere;
        PopupEvents::Instance().EventAddAffect.Add(
            untilHere, [&](EnumAffect, EnumPointTypes, int32_t, int32_t seconds) { duration = seconds; });
        GiveItem(Mask);
        UseItem(Mask);
        EXPECT_TRUE(FramesUntil([&] { return duration != 0; }));
        return duration;
    }
};
}

TEST_F(SupportSkills, RidingSkillMatchesTooltip)
{
    const GamePlayer& player = GamePlayer::Instance();
    const int32_t bonus = LearnSkill(SkillIndex_Riding, 21),
                  speedOnFoot = ServerPlayer().Body().visibleState.MovingSpeed;
    LearnSkill(SkillIndex_Summon, 10); // at this level the horse always comes
    EXPECT_TRUE(GamePlayer::Instance().ClickSkillSlot(uint32_t(*player.GetSkillSlotIndex(SkillIndex_Summon))));
    EXPECT_TRUE(FramesUntil([&] { return ServerPlayer().Body().visibleState.MovingSpeed == speedOnFoot + bonus; }))
        << bonus;
}

TEST_F(SupportSkills, MaskSkillMatchesTooltip)
{
    const int32_t duration = WearMask();
    const int32_t bonusPercent = LearnSkill(SkillIndex_Polymorph, 40);
    // The server sends the remaining time; on a busy machine some seconds have passed.
    EXPECT_NEAR(WearMask(), duration * (100 + bonusPercent) / 100, 10);
}
