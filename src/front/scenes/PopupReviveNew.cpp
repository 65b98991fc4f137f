#include "actors/Effects.h"
#include "actors/IActor.h"
#include "effects/FlyManager.h"
#include "entities/CharacterManager.h"
#include "machine/Preferences.h"
#include "machine/Random.h"
#include "model/events/CharacterEvents.h"
#include "model/events/PopupEvents.h"
#include "model/events/SceneEvents.h"
#include "scenes/PopupRevive.h"
#include "session/GameRequests.h"
#include "webapi/RemoteConfig.h"
#include "world/MapManager.h"
#include <glm/geometric.hpp>

namespace GameMain
{
static constexpr auto Mist = "effect/background/blackblue_loop.mse";

void PopupReviveNew::Created()
{
    _buttonHelp->Clicked.Add(*this, [this] { _panelHelp->SetActive(true); });
    _buttonHelpClose->Clicked.Add(*this, [this] { _panelHelp->SetActive(false); });
    _buttonTown->Clicked.Add(*this, [] { GameRequests::SendCommand("/restart_town"); });
    SceneEvents::Instance().EventSceneLoadComplete.Add(
        *this, [](bool) { PopupEvents::Instance().OnEventVisibleMainUI(true); });
    CharacterEvents::Instance().EventCloseRestartWindow.Add(*this, [this] {
        PopupEvents::Instance().OnEventVisibleMainUI(true);
        // At the position, not attached to the body: the server announces the body anew, which removes attached
        // effects.
        const Ref<IGameEntity> body = CharacterManager::Instance().GetEntity(_mainActorVID);
        if (body) PlayEffect("effect/etc/levelup_2/2.mse", body->GetPixelPosition());
    });
    const bool isNew = Preferences::Get("Help_Revive", 0) == 0;
    _panelHelp->SetActive(isNew);
    if (isNew) Preferences::Set("Help_Revive", 1);
}

void PopupReviveNew::Activated()
{
    constexpr int32_t Around = 15;
    _panelTimer->SetTimer(float(API::RemoteConfig::Instance().GetCurrentServer().ReviveTime));
    _panelTimer->StartTimer();
    _reviveTime = 0;
    CharacterManager& characters = CharacterManager::Instance();
    if (const Ref<IGameEntity> body = characters.GetEntity(_mainActorVID))
        _beacon = ShowEffect("effect/etc/revive/beacon.mse", body->GetPixelPosition());
    const Ref<IGameEntity> soul = characters.GetMainEntity();
    if (!soul) return;
    if (const Ref<IActor> actor = soul->GetActor()) actor->AttachEffect(Mist);
    for (int i = 0; i < 3; ++i)
    {
        glm::vec3 place =
            soul->GetPixelPosition() + glm::vec3(Random::Int(-Around, Around), 0, Random::Int(-Around, Around));
        place.y = MapManager::Instance().GetHeight(place.x, place.z);
        _particleEffects.push_back(ShowEffect(Mist, place));
    }
}

void PopupReviveNew::Update(float dt)
{
    constexpr float Reach = 2, Patience = 1.5f;
    const CharacterManager& characters = CharacterManager::Instance();
    const Ref<IGameEntity> soul = characters.GetMainEntity(), body = characters.GetEntity(_mainActorVID);
    if (!soul || !body) return;
    _time += dt;
    if (_time > 1)
    {
        _time = 0;
        SendFlights(*soul, *body);
    }
    const glm::vec3 place = body->GetPixelPosition();
    const bool isNear = glm::distance(place, soul->GetPixelPosition()) < Reach;
    ShowReviving(isNear ? &place : nullptr);
    _reviveTime = isNear ? _reviveTime + dt : 0;
    if (_reviveTime <= Patience) return;
    _reviveTime = 0;
    GameRequests::SendCommand("/restart_here");
}

// Sends lights from the soul to its body, and to a random creature.
void PopupReviveNew::SendFlights(const IGameEntity& soul, const IGameEntity& body)
{
    const Ref<IActor> from = soul.GetActor(), to = body.GetActor();
    if (!from || !to || !FlyManager::Instantiated()) return;
    FlyManager::Instance().CreateIndexedFly(FLY_SOUL, *from, *to);
    const auto all = CharacterManager::Instance().GetEntities();
    const Ref<IActor> other =
        all.empty() ? Ref<IActor>() : all[size_t(Random::Int(0, int32_t(all.size())))]->GetActor();
    if (!other || other == from || other == to) return;
    FlyManager::Instance().CreateIndexedFly(Random::Int(0, 5) <= 3 ? FLY_HP_MEDIUM : FLY_SOUL, *from, *other);
}

void PopupReviveNew::ShowReviving(const glm::vec3* place)
{
    if (bool(_reviveEffect) == bool(place)) return;
    if (place)
        _reviveEffect = ShowEffect("effect/etc/revive/reviving.mse", *place);
    else
        EndEffect(_reviveEffect);
}

void PopupReviveNew::Deactivated()
{
    for (Effect& effect : _particleEffects)
        EndEffect(effect);
    _particleEffects.clear();
    EndEffect(_beacon);
    EndEffect(_reviveEffect);
    _panelHelp->SetActive(false); // once is enough
    _time = 0;
}
}
