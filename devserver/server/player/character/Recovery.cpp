#include "server/player/character/Recovery.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"
#include "server/world/StatusEffects.h"

namespace DevServer
{
static constexpr uint32_t CampfireRace = 20060;

void Recovery::Start()
{
    OnCommand("restart_here", [this](const CommandWords&) { Revive(false); });
    OnCommand("restart_town", [this](const CommandWords&) { Revive(true); });
}

void Recovery::Heal(int32_t hp, int32_t sp)
{
    if (Point(POINT_HP) <= 0) return; // healing doesn't revive
    if (hp) SetPoint(POINT_HP, std::min(Point(POINT_HP) + hp, Point(POINT_MAX_HP)));
    if (sp) SetPoint(POINT_SP, std::min(Point(POINT_SP) + sp, Point(POINT_MAX_SP)));
}

// Restores health and spirit points over time, faster beside a campfire.
void Recovery::Update(Milliseconds now)
{
    constexpr Milliseconds FirstDelay = 10'000, Interval = 3000; // FirstDelay: after the login
    constexpr int32_t HealthPercent = 2, SpiritPercent = 4;      // restored each time
    if (!_nextRecovery) _nextRecovery = now + FirstDelay;
    if (now < _nextRecovery || Fights::IsDead(*_body)) return;
    _nextRecovery = now + (IsByCampfire() ? Interval / 2 : Interval);
    const auto amount = [&](EnumPointTypes point, EnumPointTypes maxPoint, int32_t percent, EnumPointTypes bonus) {
        if (Point(point) >= Point(maxPoint)) return 0;
        return std::max(Point(maxPoint) * percent * (100 + Point(bonus)) / 10'000, 1); // both factors are percentages
    };
    Heal(amount(POINT_HP, POINT_MAX_HP, HealthPercent, POINT_HP_REGEN),
         amount(POINT_SP, POINT_MAX_SP, SpiritPercent, POINT_SP_REGEN));
}

void Recovery::LightCampfire()
{
    constexpr Milliseconds BurningTime = 180'000;
    constexpr float Distance = 3; // units from the player, always towards +y
    const glm::vec2 position = _body->PositionAt(Now());
    WorldEntity& fire =
        _world.Add(TYPE_OBJECT, CampfireRace,
                   _world.atlas.StopBeforeObstacle(position, position + glm::vec2(0, Distance)), _world.NewVid());
    fire.ai = std::make_unique<AiState>(); // removes it at the end
    fire.removalTime = Now() + BurningTime;
    _world.RefreshViews();
}

bool Recovery::IsByCampfire() const
{
    constexpr float Range = 10; // units
    return std::ranges::any_of(_world.entities, [&](const auto& entry) {
        const WorldEntity& entity = *entry.second;
        return entity.race == CampfireRace && glm::distance(entity.Destination(), _body->Destination()) < Range;
    });
}

// Revives the player on the spot or in the home village; during a war, its rules decide where. Death costs nothing.
void Recovery::Revive(bool isInTown)
{
    if (!Fights::IsDead(*_body)) return;
    constexpr Milliseconds InvisibleTime = 5000; // monsters don't attack meanwhile
    constexpr float FreeRadius = 2;              // units around the player that enemies leave
    _player.npcShop.OnClosedByDeath();
    const auto warPosition = _world.wars.RevivalPosition(_world, Id(), isInTown);
    const glm::vec2 home = warPosition.value_or(_world.atlas.StartPositionOf(_account->empire));
    const bool isMoved = isInTown || warPosition;

    // Must come first: while the player is a soul, the client ignores new announcements.
    SendCommand("CloseRestartWindow");
    SetPoint(POINT_HP, isMoved ? Point(POINT_MAX_HP) : std::max(Point(POINT_MAX_HP) / 10, 1));
    StatusEffects::EndAtDeath(_world, *_body);
    _body->visibleState.StateFlag &= uint8_t(~ADD_CHARACTER_STATE_DEAD);
    for (const auto& [vid, other] : _world.entities)
        if (other->ai && other->ai->victim == _body->Vid())
            other->ai->victim = 0; // the killer doesn't attack again at once

    if (isMoved && _world.atlas.MapAt(home) != _world.atlas.MapAt(_body->Destination()))
        return _player.travel.Warp(home);
    if (isMoved)
    {
        _body->SetPosition(home);
        Wars::TurnToBattlefield(_world, *_body);
    }
    StatusEffects::Add(
        _world, *_body,
        {.type = NEW_AFFECT_REVIVE_INVISIBLE, .flag = AFFECT_REVIVE_INVISIBILITY, .end = Now() + InvisibleTime});
    _world.ClearArea(_body->Destination(), FreeRadius, TYPE_ENEMY);
    _player.view.AnnounceAgain();
}
}
