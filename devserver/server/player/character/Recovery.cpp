#include "server/player/character/Recovery.h"
#include "core/Constants.h"
#include "core/GameTypes.h"
#include "data/CollectionTables.h"
#include "data/DataCallbacks.h"
#include "data/SkillData.h"
#include "net/packets/GCPlayer.h"
#include "runtime/Find.h"
#include "runtime/Numbers.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"
#include "server/world/Leveling.h"
#include "server/world/StatusEffects.h"

namespace DevServer
{
static constexpr uint32_t CampfireRace = 20060;

using namespace GameMain::MetaData;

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
    constexpr Milliseconds First = 10'000, Next = 3000;
    if (!_next) _next = now + First;
    if (now < _next || Fights::IsDead(*_body)) return;
    _next = now + (IsByFire() ? Next / 2 : Next);
    const auto share = [&](EnumPointTypes point, EnumPointTypes most, int32_t percent, EnumPointTypes more) {
        return Point(point) < Point(most) ? std::max(Point(most) * percent * (100 + Point(more)) / 10'000, 1) : 0;
    };
    Heal(share(POINT_HP, POINT_MAX_HP, 2, POINT_HP_REGEN), share(POINT_SP, POINT_MAX_SP, 4, POINT_SP_REGEN));
}

void Recovery::LightFire()
{
    constexpr Milliseconds Burns = 180'000;
    WorldEntity& fire = _world.Add(
        TYPE_OBJECT, CampfireRace,
        _world.atlas.StopBeforeObstacle(_body->PositionAt(Now()), _body->PositionAt(Now()) + glm::vec2(0, 3)),
        _world.NewVid());
    fire.ai = std::make_unique<AiState>();
    fire.removalTime = Now() + Burns;
    _world.RefreshViews();
}

bool Recovery::IsByFire() const
{
    constexpr float Warms = 10; // units
    return std::ranges::any_of(_world.entities, [&](const auto& one) {
        return one.second->race == CampfireRace &&
               glm::distance(one.second->Destination(), _body->Destination()) < Warms;
    });
}

// Revives the player on the spot or in the home village; wars have their own places. Death costs nothing.
void Recovery::Revive(bool isInTown)
{
    if (!Fights::IsDead(*_body)) return;
    constexpr Milliseconds Unseen = 5000;
    _player.npcShop.OnClosed(); // the client closed the shop window at death, without a packet
    const auto place = _world.wars.RevivalPosition(_world, Id(), isInTown);
    const glm::vec2 home = place.value_or(_world.atlas.StartPositionOf(_account->empire));
    isInTown = isInTown || place;
    // Must come first: while the player is a soul, the client ignores health and new announcements.
    SendCommand("CloseRestartWindow");
    SetPoint(POINT_HP, isInTown ? Point(POINT_MAX_HP) : std::max(Point(POINT_MAX_HP) / 10, 1));
    StatusEffects::EndAtDeath(_world, *_body);
    _body->visibleState.StateFlag &= uint8_t(~ADD_CHARACTER_STATE_DEAD);
    for (const auto& [vid, other] : _world.entities)
        if (other->ai && other->ai->victim == _body->Vid())
            other->ai->victim = 0; // the killer doesn't attack again at once
    if (isInTown && _world.atlas.MapAt(home) != _world.atlas.MapAt(_body->Destination()))
        return _player.travel.Warp(home);
    if (isInTown)
    {
        _body->SetPosition(home);
        Wars::TurnToBattlefield(_world, *_body);
    }
    StatusEffects::Add(
        _world, *_body,
        {.type = NEW_AFFECT_REVIVE_INVISIBLE, .flag = AFFECT_REVIVE_INVISIBILITY, .end = Now() + Unseen});
    _world.ClearArea(_body->Destination(), 2, TYPE_ENEMY);
    _player.view.AnnounceAgain();
}
}
