#include "PlayedFights.h"
#include "model/events/CharacterEvents.h"
#include "model/events/PopupEvents.h"
#include <glm/trigonometric.hpp>

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
using DevServer::WorldEntity;
using MetaData::SkillData;

// Returns the number behind the first of `words` that the text contains; 0 = none.
int32_t NumberAfter(const std::string& text, std::initializer_list<std::string_view> words)
{
    for (const std::string_view word : words)
        if (const size_t at = text.find(word); at != std::string::npos)
            return std::atoi(text.c_str() + at + word.size());
    return 0;
}

// Uses a skill and checks its effects. The expected values come only from its table row and its tooltip.
class MeasuredSkill
{
public:
    MeasuredSkill(PlayedFights& game, const SkillData& skill) : _game(game), _skill(skill)
    {
        for (int32_t i = 0; i < skill.GetSkillAffectDescriptionCount(); ++i)
            _tooltip += skill.GetSkillAffectDescription(i, _power) + "\n";
        for (int32_t type = 0; type < POINT_MAX_NUM; ++type)
            _points[size_t(type)] = _player.GetStatus(type);
        const EnumPointTypes purse = skill.IsUseHPSkill() ? POINT_HP : POINT_SP;
        CharacterEvents::Instance().EventOnPointChange.Add(
            *this, [this, purse](uint32_t, EnumPointTypes type, int32_t, int32_t change) {
                if (type == purse && change < 0) _payments.push_back(-change);
            });
        PopupEvents::Instance().EventAddAffect.Add(
            *this, [this](EnumAffect, EnumPointTypes, int32_t, int32_t seconds) { _seconds = seconds; });
    }
    void Measure()
    {
        const double pause = _skill.GetCooldown(_power, _player.GetStatus(POINT_CASTING_SPEED));
        if (_skill.IsAttackSkill()) StandAtItsRim();
        double first = Use();
        if (_skill.IsAttackSkill())
            ExpectHurt(_foes.size());
        else if (_skill.IsToggleSkill())
            SwitchOff();
        if (_skill.IsChargeSkill()) first = Clock::RealTime(); // its cooldown begins with the hit
        WaitUntil(first + pause - 2);
        TryTooSoon();
        WaitUntil(first + pause + 0.1);
        if (_skill.IsAttackSkill()) StandInACrowd();
        const double second = Use();
        if (_skill.IsAttackSkill())
            ExpectHurt(size_t(Promised()));
        else
            ExpectToLast(second);
        if (_player.IsSkillActive(_slot)) SwitchOff();
        RemoveFoes();
        for (const SkillData::Affect& effect :
             _skill.GetEffects(_power)) // at the highest level, most enemies suffer the effect
            EXPECT_TRUE(_areIll || !testing::Value(effect.type, testing::AnyOf("POISON", "STUN", "FIRE", "SLOW")))
                << effect.type;
    }
    Lifetime Life;

private:
    bool IsAround() const { return !_skill.IsNeedTarget(); }
    bool IsOnTheSpot() const { return _skill.IsMeleeSkill() || _skill.IsChargeSkill(); }
    int Promised() const { return std::max(_skill.GetTargetCount(_power), 1); }
    // From the centre of the player to the edge of the enemy; melee skills reach a little farther than their row says.
    float Reach() const
    {
        constexpr int32_t Farther = 90;
        return float(_skill.IsMeleeSkill() ? _skill.GetTargetRange() + Farther : _skill.TargetRange) / 100;
    }

    void WaitUntil(double time) const // in steps, or the server would consider the client gone
    {
        constexpr double Step = 20;
        for (double left; (left = time - Clock::RealTime()) > 0;)
        {
            Clock::Skip(std::min(left, Step));
            Frames(5, 0.02);
            EXPECT_TRUE(Soon([&] { return !_game.ServerPlayer().UnheardPings(); }));
        }
    }
    bool Soon(auto test) const
    {
        return _game.Soon([&] {
            _player.Update(); // as the main screen does: the player runs to a target that is too far away
            return test();
        });
    }
    void Put(glm::vec2 place, std::vector<const WorldEntity*>& foes)
    {
        foes.push_back(&_game.MakeDogBeside(place.x, place.y));
    }

    void WaitForAll() const
    {
        EXPECT_TRUE(Soon([&] {
            return std::ranges::all_of(_foes, &PlayedFights::IsSeen) &&
                   std::ranges::all_of(_far, &PlayedFights::IsSeen);
        }));
    }

    // Puts as many enemies as the skill can hit at the edge of its reach, and others beyond it.
    void StandAtItsRim()
    {
        Rest();
        constexpr float Body = 0.5f, Beyond = 2;
        const float rim = Reach() - Body;
        for (int i = 0; i < Promised(); ++i)
        {
            const float turn = glm::radians(360.0f) * float(i) / float(Promised());
            const glm::vec2 way(std::cos(turn), std::sin(turn));
            if (!IsAround())
                Put(glm::vec2(rim, 0) + (i ? 2.0f * way : glm::vec2(0)), _foes);
            else if (_skill.IsFanRange())
                Put({rim * float(i + 1) / float(Promised()), 0}, _foes); // one behind the other
            else
            {
                Put(rim * way, _foes);
                Put((rim + Beyond) * way, _far);
            }
        }
        WaitForAll();
        _player.GetMainActor()->LookAtDestEntity(*CharacterManager::Instance().GetEntity(_foes.back()->Vid()));
    }
    void StandInACrowd()
    {
        RemoveFoes();
        const bool isAhead = _skill.IsFanRange() || !(IsAround() || IsOnTheSpot());
        for (float i = 0; i < float(Promised() + 3); ++i)
            Put(glm::vec2(isAhead ? Reach() / 2 : 0, 0) + 1.2f * glm::vec2(std::cos(i), std::sin(i)), _foes);
        WaitForAll();
    }
    void RemoveFoes()
    {
        for (auto* foes : {&_foes, &_far})
            for (const WorldEntity* foe : std::exchange(*foes, {}))
            {
                const uint32_t vid = foe->Vid();
                _game.server.Data.Remove(vid);
                EXPECT_TRUE(Soon([=] { return !CharacterManager::Instance().GetEntity(vid); }));
            }
    }
    static size_t Hurt(const std::vector<const WorldEntity*>& foes)
    {
        return size_t(
            std::ranges::count_if(foes, [](const WorldEntity* foe) { return foe->health < foe->mostHealth; }));
    }

    void Rest() const
    {
        EXPECT_TRUE(Soon([&] { return !_player.GetMainActor()->IsUsingSkill(); }));
    }

    double Use()
    {
        Rest();
        _payments.clear();
        _seconds = 0;
        _player.SetTarget(_skill.IsNeedTarget() && !_foes.empty() ? _foes[0]->Vid() : 0, true);
        const double now = Clock::RealTime();
        _player.UseSkill(_slot);
        const int32_t cost = _skill.GetNeedSP(_power), told = NumberAfter(_tooltip, {"Costs ", "costs "});
        EXPECT_TRUE(Soon([&] { return std::ranges::count(_payments, cost) == 1; }))
            << "paid " << testing::PrintToString(_payments) << " for " << cost;
        EXPECT_TRUE(!told || told == cost) << _tooltip;
        return now;
    }
    void TryTooSoon()
    {
        Rest();
        _payments.clear();
        EXPECT_FALSE(_player.UseSkill(_slot));
        // The server refuses it, too.
        GameRequests::Instance().SendUseSkillPacket(_skill.Id, _foes.empty() ? 0 : _foes[0]->Vid());
        for (int i = 0; i < 20; ++i)
            Soon([asked = false]() mutable { return std::exchange(asked, true); });
        EXPECT_THAT(_payments, testing::Not(testing::Contains(_skill.GetNeedSP(_power))))
            << "the skill should cost nothing during its cooldown";
    }

    void ExpectHurt(size_t promised)
    {
        const int32_t told = NumberAfter(_tooltip, {"Targets ", "Jumps to "});
        EXPECT_TRUE(!told || told == Promised()) << _tooltip;
        ExpectDamage();
        EXPECT_TRUE(Soon([&] {
            _areIll |= std::ranges::any_of(_foes, [](const WorldEntity* foe) { return !foe->effects.empty(); });
            return Hurt(_foes) >= promised && !_player.GetMainActor()->IsUsingSkill();
        })) << Hurt(_foes)
            << " of " << promised;
        // Melee skills may hit more enemies.
        EXPECT_TRUE(Hurt(_foes) == promised || IsOnTheSpot()) << Hurt(_foes) << " of " << promised;
        EXPECT_EQ(Hurt(_far), 0u) << "beyond " << Reach();
    }
    void ExpectDamage() // of the first hit
    {
        const auto isHurt = [](const WorldEntity* foe) { return foe->health < foe->mostHealth; };
        ASSERT_TRUE(Soon([&] { return std::ranges::any_of(_foes, isHurt); }));
        const WorldEntity& foe = **std::ranges::find_if(_foes, isHurt);
        const int32_t more = NumberAfter(_tooltip, {"From behind +"}), lost = foe.mostHealth - foe.health;
        EXPECT_GE(lost, NumberAfter(_tooltip, {"amage "}) - foe.defence) << _tooltip;
        EXPECT_LE(lost, NumberAfter(_tooltip, {" - "}) * (100 + more) / 100) << _tooltip;
    }
    void SwitchOff()
    {
        EXPECT_TRUE(Soon([&] { return _player.IsSkillActive(_slot); }));
        Rest();
        _player.ClickSkillSlot(_slot);
        EXPECT_TRUE(Soon([&] { return !_player.IsSkillActive(_slot); }));
    }
    void ExpectToLast(double from)
    {
        const int32_t duration = _skill.GetDuration(_power), told = NumberAfter(_tooltip, {"Lasts ", "Unseen for "});
        const auto lasts = [&] {
            return std::ranges::count(_game.ServerPlayer().Body().effects, uint32_t(_skill.Id),
                                      &DevServer::StatusEffect::skill) > 0;
        };
        EXPECT_TRUE(!told || told == duration) << _tooltip;
        if (!duration) return;
        EXPECT_TRUE(Soon([&] { return std::abs(_seconds - duration) <= 1; })) << _seconds << " for " << duration;
        for (const DevServer::StatusEffect& one : _game.ServerPlayer().Body().effects)
            if (one.skill == uint32_t(_skill.Id) && one.point != POINT_NONE)
            {
                const auto gained = [&] { return _player.GetStatus(one.point) - _points[one.point]; };
                EXPECT_TRUE(Soon([&] { return gained() == one.value; }))
                    << EnumName(one.point) << ": " << gained() << " of " << one.value;
                EXPECT_THAT(_tooltip, testing::HasSubstr(std::to_string(one.value))) << EnumName(one.point);
            }
        WaitUntil(from + duration - 2);
        EXPECT_TRUE(lasts());
        WaitUntil(from + duration + 1);
        EXPECT_TRUE(Soon([&] { return !lasts(); }));
    }

    PlayedFights& _game;
    const SkillData& _skill;
    GamePlayer& _player = GamePlayer::Instance();
    const uint32_t _slot = uint32_t(*_player.GetSkillSlotIndex(_skill.Id));
    const float _power = _player.GetSkillCurrentEfficientPercentage(_slot);
    std::string _tooltip;
    std::vector<int32_t> _payments;
    std::array<int32_t, POINT_MAX_NUM> _points{}; // before the skill is used
    int32_t _seconds = 0;                         // announced duration of its last affect
    std::vector<const WorldEntity*> _foes, _far;
    bool _areIll = false;
};
}

TEST_P(PlayedFights, SkillsMatchTableRowsAndTooltips)
{
    constexpr uint32_t PoisonBottle = 27996;
    const GamePlayer& player = GamePlayer::Instance();
    std::vector<const SkillData*> skills;
    for (const EnumSkillType type :
         {SKILL_TYPE_ACTIVE, SKILL_TYPE_HORSE}) // horse skills last, as the player stays mounted
        for (const SkillData& skill : SkillData::All())
            if (skill.Type == type && player.GetSkillSlotIndex(skill.Id)) skills.push_back(&skill);
    EXPECT_GE(skills.size(), 8u);
    for (const SkillData* skill : skills)
    {
        SCOPED_TRACE(fmt::format("{} at {}", skill->GetNameLocalizedKey(1), skill->MaxLevel));
        ASSERT_NO_FATAL_FAILURE(Learn(*skill));
        DevServer::RunCommand(server, fmt::format("skill {} {}", skill->Id, skill->MaxLevel));
        const float power = float(GamePlayer::GetSkillPower(skill->MaxLevel)) / 100;
        ASSERT_TRUE(Soon([&] {
            return player.GetSkillCurrentEfficientPercentage(uint32_t(*player.GetSkillSlotIndex(skill->Id))) == power;
        }));
        if (skill->IsNeedPoisonBottle()) ServerPlayer().Give(PoisonBottle); // for the second use
        if (skill->IsHorseSkill() && !player.GetMainActor()->IsMountingHorse())
        {
            GameRequests::SendCommand("/user_horse_ride");
            ASSERT_TRUE(Soon([&] { return player.GetMainActor() && player.GetMainActor()->IsMountingHorse(); }));
        }
        MeasuredSkill(*this, *skill).Measure();
    }
}

TEST_F(WorldTest, SupportSkillsMatchTooltips)
{
    constexpr uint32_t Mask = 70104;
    GamePlayer& player = GamePlayer::Instance();
    const auto learn = [&](int32_t id, uint8_t level) { // returns the number in the new tooltip
        DevServer::RunCommand(server, fmt::format("skill {} {}", id, level));
        const auto slot = uint32_t(*player.GetSkillSlotIndex(id));
        const float power = float(GamePlayer::GetSkillPower(level)) / 100;
        EXPECT_TRUE(FramesUntil([&] { return player.GetSkillCurrentEfficientPercentage(slot) == power; })) << id;
        return NumberAfter(SkillData::GetEntityByKeySkillData_Key_Id(id)->GetSkillAffectDescription(0, power),
                           {"+", "last "});
    };
    const int32_t faster = learn(SkillIndex_Riding, 21), onFoot = ServerPlayer().Body().looks.MovingSpeed;
    learn(SkillIndex_Summon, 10); // at this level the horse always comes
    EXPECT_TRUE(player.ClickSkillSlot(uint32_t(*player.GetSkillSlotIndex(SkillIndex_Summon))));
    EXPECT_TRUE(FramesUntil([&] { return ServerPlayer().Body().looks.MovingSpeed == onFoot + faster; })) << faster;

    int32_t seconds = 0;
    const Lifetime untilHere;
    PopupEvents::Instance().EventAddAffect.Add(
        untilHere, [&](EnumAffect, EnumPointTypes, int32_t, int32_t lasts) { seconds = lasts; });
    const auto wear = [&] {
        ServerPlayer().Give(Mask);
        EXPECT_TRUE(FramesUntil([&] { return player.IsAnyItemById(Mask); }));
        seconds = 0;
        GameNetworkStream::Instance().SendItemUsePacket(player.GetItemById(Mask).first);
        EXPECT_TRUE(FramesUntil([&] { return seconds != 0; }));
        return seconds;
    };
    const int32_t unlearned = wear(), longer = learn(SkillIndex_Polymorph, 40);
    // The server sends the remaining time; on a busy machine some seconds have passed.
    EXPECT_NEAR(wear(), unlearned * (100 + longer) / 100, 10);
}
