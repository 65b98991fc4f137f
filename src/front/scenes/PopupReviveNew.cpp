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
static constexpr auto MistEffect = "effect/background/blackblue_loop.mse";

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
    constexpr int32_t MistRange = 15; // units
    constexpr int MistCount = 3;
    // The countdown is only shown. At its end, nothing happens here.
    _panelTimer->SetTimer(float(API::RemoteConfig::Instance().GetCurrentServer().ReviveTime));
    _panelTimer->StartTimer();
    _reviveTime = 0;
    CharacterManager& characters = CharacterManager::Instance();
    if (const Ref<IGameEntity> body = characters.GetEntity(_mainActorVID))
        _beacon = ShowEffect("effect/etc/revive/beacon.mse", body->GetPixelPosition());
    const Ref<IGameEntity> soul = characters.GetMainEntity();
    if (!soul) return;
    if (const Ref<IActor> actor = soul->GetActor()) actor->AttachEffect(MistEffect);
    for (int i = 0; i < MistCount; ++i)
    {
        const glm::vec3 offset(Random::Int(-MistRange, MistRange), 0, Random::Int(-MistRange, MistRange));
        glm::vec3 position = soul->GetPixelPosition() + offset;
        position.y = MapManager::Instance().GetHeight(position.x, position.z);
        _particleEffects.push_back(ShowEffect(MistEffect, position));
    }
}

void PopupReviveNew::Update(float dt)
{
    constexpr float ReviveDistance = 2; // units
    constexpr float ReviveDelay = 1.5f; // seconds
    constexpr float LightInterval = 1;  // seconds
    const CharacterManager& characters = CharacterManager::Instance();
    const Ref<IGameEntity> soul = characters.GetMainEntity(), body = characters.GetEntity(_mainActorVID);
    if (!soul || !body) return;
    _time += dt;
    if (_time > LightInterval)
    {
        _time = 0;
        CreateFlyingLights(*soul, *body);
    }
    const glm::vec3 bodyPosition = body->GetPixelPosition();
    const bool isNear = glm::distance(bodyPosition, soul->GetPixelPosition()) < ReviveDistance;
    ShowReviveEffect(isNear ? &bodyPosition : nullptr);
    _reviveTime = isNear ? _reviveTime + dt : 0;
    if (_reviveTime <= ReviveDelay) return;
    _reviveTime = 0;
    GameRequests::SendCommand("/restart_here");
}

// Lets lights fly from the soul to its body, and to a random creature.
void PopupReviveNew::CreateFlyingLights(const IGameEntity& soul, const IGameEntity& body)
{
    const Ref<IActor> from = soul.GetActor(), to = body.GetActor();
    if (!from || !to || !FlyManager::Instantiated()) return;
    FlyManager::Instance().CreateIndexedFly(FLY_SOUL, *from, *to);
    const auto entities = CharacterManager::Instance().GetEntities();
    if (entities.empty()) return;
    const Ref<IActor> other = entities[size_t(Random::Int(0, int32_t(entities.size())))]->GetActor();
    if (!other || other == from || other == to) return;
    const bool isHealthLight = Random::Int(0, 5) <= 3; // four of five
    FlyManager::Instance().CreateIndexedFly(isHealthLight ? FLY_HP_MEDIUM : FLY_SOUL, *from, *other);
}

void PopupReviveNew::ShowReviveEffect(const glm::vec3* position)
{
    const bool isShown = bool(_reviveEffect), shouldShow = position != nullptr;
    if (isShown == shouldShow) return;
    if (position)
        _reviveEffect = ShowEffect("effect/etc/revive/reviving.mse", *position);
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
    _panelHelp->SetActive(false); // shown only once
    _time = 0;
}
}
