#include "server/world/StatusEffects.h"
#include "net/packets/GCPlayer.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"

namespace DevServer::StatusEffects
{
namespace
{
// Changes the bearer's point by an effect that begins or ends.
void ChangePoint(const World& world, WorldEntity& bearer, const StatusEffect& effect, bool begins)
{
    const int32_t change = begins ? effect.value : -effect.value;
    if (GameConnection* player = bearer.player)
    {
        if (effect.point != POINT_NONE) player->SetPoint(effect.point, player->Point(effect.point) + change);
    }
    else if (effect.point == POINT_MOV_SPEED) // the only point that other creatures have
    {
        bearer.visibleState.MovingSpeed = uint8_t(std::clamp(bearer.visibleState.MovingSpeed + change, 0, 255));
        const Milliseconds now = Now();
        if (bearer.IsWalking(now)) // clients let it go on at the new speed
            bearer.WalkTo(bearer.Destination(), world.SpeedOf(bearer, !bearer.isInWalkMode), now);
    }
}

void SendToPlayer(GameConnection& player, const StatusEffect& effect, bool begins)
{
    if (!begins) return player.Send(PacketGCAffectRemove{effect.type, uint8_t(effect.point)});
    const auto seconds = int32_t((effect.end - Now()) / 1000);
    // Clients ignore the two fields that are 0.
    player.Send(PacketGCAffectAdd{{effect.type, uint8_t(effect.point), effect.value, 0, seconds, 0}});
}

// Applies or takes back all consequences of an effect.
void SetActive(World& world, WorldEntity& bearer, const StatusEffect& effect, bool begins)
{
    ChangePoint(world, bearer, effect, begins);
    if (bearer.player) SendToPlayer(*bearer.player, effect, begins);
    if (effect.flag < AFFECT_NUM) bearer.SetFlag(effect.flag, begins);
    if (bearer.player)
        bearer.player->appearance.Update();
    else
        world.SendToViewers(bearer, bearer.visibleState);
    if (effect.type != NEW_AFFECT_POLYMORPH) return;
    // Must come last: the new announcement has to follow the update that removes the flag.
    bearer.mask = uint16_t(begins ? effect.value : 0);
    if (bearer.player)
        bearer.player->view.AnnounceAgain();
    else
        bearer.Reappear();
}

void EndIf(World& world, WorldEntity& bearer, auto test)
{
    for (size_t i = bearer.effects.size(); i-- > 0;)
        if (i < bearer.effects.size() && test(bearer.effects[i])) // the end of one effect may end others
        {
            const StatusEffect ended = bearer.effects[i];
            bearer.effects.erase(bearer.effects.begin() + ptrdiff_t(i));
            SetActive(world, bearer, ended, false);
        }
}
}

void Add(World& world, WorldEntity& bearer, const StatusEffect& effect)
{
    EndIf(world, bearer, [&](const StatusEffect& old) {
        return old.type == effect.type && old.point == effect.point && old.skill == effect.skill;
    });
    bearer.effects.push_back(effect);
    SetActive(world, bearer, effect, true);
}

void EndType(World& world, WorldEntity& bearer, uint32_t type)
{
    EndIf(world, bearer, [&](const StatusEffect& effect) { return effect.type == type; });
}

void EndSkill(World& world, WorldEntity& bearer, uint32_t skill)
{
    EndIf(world, bearer, [&](const StatusEffect& effect) { return effect.skill == skill; });
}

void EndAllSkills(World& world, WorldEntity& bearer)
{
    EndIf(world, bearer, [](const StatusEffect& effect) { return effect.skill != 0; });
}

void EndAtDeath(World& world, WorldEntity& bearer)
{
    EndIf(world, bearer, [](const StatusEffect& effect) { return !effect.OutlivesDeath(); });
}

void EndAll(World& world, WorldEntity& bearer)
{
    EndIf(world, bearer, [](const StatusEffect&) { return true; });
}

void Step(World& world, WorldEntity& bearer, Milliseconds now)
{
    constexpr Milliseconds DamageInterval = 1000;
    for (size_t i = 0; i < bearer.effects.size(); ++i) // by index, as damage may end effects
    {
        StatusEffect& effect = bearer.effects[i];
        if (!effect.nextDamage || now < effect.nextDamage || Fights::IsDead(bearer)) continue;
        effect.nextDamage = now + DamageInterval;
        const int32_t damage = std::min(effect.value, Fights::HealthOf(bearer) - 1); // poison never kills
        Fights::ApplyDamage(world, bearer, damage, DAMAGE_POISON, nullptr);
    }
    EndIf(world, bearer, [&](const StatusEffect& effect) { return now >= effect.end; });
}
}
