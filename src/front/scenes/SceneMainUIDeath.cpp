#include "actors/Actor.h"
#include "core/AssetManager.h"
#include "drawing/FreeLook.h"
#include "entities/CharacterManager.h"
#include "machine/Random.h"
#include "model/GamePlayer.h"
#include "model/events/PopupEvents.h"
#include "model/events/TargetEvents.h"
#include "physics/Queries.h"
#include "runtime/Scene.h"
#include "scenes/SceneMainUI.h"
#include "screens/items/CharacterPreview.h"
#include "session/GameNetworkStream.h"
#include "world/MapManager.h"
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

// Death of the player's character. The soul walks back to the body; without room for that, the player is asked where to
// revive.
namespace GameMain
{
using enum MainCanvas;

void SceneMainUI::OnEventGameOver()
{
    constexpr float Room = 0.5f;
    const Ref<IGameEntity> body = GamePlayer::Instance().GetMainActor();
    if (!body) return;
    CharacterManager::Instance().ClearPicked(); // else the next tap on the same target wouldn't select it
    GamePlayer::Instance().ClearTarget();
    TargetEvents::Instance().CloseTargetBoard();
    PopupEvents::Instance().OnEventVisibleMainUI(false);
    _windows->EnableCanvases({MainCanvas::Canvas, Canvas1, Canvas3, CanvasHud, CanvasLayoutCustomizer}, false);
    _windows->EnableInput({MainCanvas::Canvas, Canvas1, Canvas3}, false);
    if (glm::distance(body->GetPixelPosition(), GetSoulPosition(*body)) <= Room) return OpenPopupRevive();
    _windows->EnableCanvases({Canvas2}, false);
    _windows->EnableInput({Canvas2}, false);
    Restart(_enumeratorSoul, *this, SpawnSoul());
}

void SceneMainUI::OpenPopupRevive()
{
    Stop(_enumeratorSoul);
    _windows->EnableCanvases({Canvas2}, true);
    _windows->EnableInput({Canvas2}, true);
    if (_trPopupRevive) return;
    const Ref<Object> panel = _windows->CanvasOf(Canvas2)->Find("PanelPopup");
    panel->SetActive(true);
    _trPopupRevive = OpenScreen<PopupRevive>(panel);
}

void SceneMainUI::OnEventCloseRestartWindow()
{
    LeaveSoul();
    ToggleMainUI(true);
    _windows->EnableCanvases({MainCanvas::Canvas, Canvas1, Canvas2, Canvas3, CanvasLayoutCustomizer, CanvasHud}, true);
    _windows->EnableInput({MainCanvas::Canvas, Canvas1, Canvas2, Canvas3}, true);
    _windows->ShowCanvases({CanvasDeath, CanvasObserver}, false);
}

// ---- the soul

static bool IsFree(float x, float z, float height)
{
    constexpr float Body = 0.5f;
    const MapManager& map = MapManager::Instance();
    if (map.IsAttrOn(x, z, AttrFlags::Block) || map.IsAttrOn(x, z, AttrFlags::Water)) return false;
    std::array<RayHit, 1> hits;
    return SphereCast({x, height, z}, Body, {0, 1, 0}, Body, {1u << Actor::Layer_Object_Collider}, hits) == 0;
}

glm::vec3 SceneMainUI::GetSoulPosition(const IGameEntity& entity)
{
    constexpr int32_t Directions = 72, Steps = 30; // steps of one unit
    const MapManager& map = MapManager::Instance();
    const glm::vec3 place = entity.GetPixelPosition();
    const bool isStuck =
        map.IsAttrOn(place.x, place.z, AttrFlags::Block) || map.IsAttrOn(place.x, place.z, AttrFlags::Water);
    const float aside = isStuck ? 1 : 0; // if the body lies inside a wall, checks beside it
    glm::vec3 best = place;
    int32_t angle = Random::Int(0, 360);
    for (int32_t i = 0; i < Directions; ++i)
    {
        angle = (angle + 360 / Directions) % 360;
        const glm::vec2 way(std::cos(glm::radians(float(angle))), std::sin(glm::radians(float(angle))));
        for (int32_t step = 0; step < Steps; ++step)
        {
            const glm::vec2 there = glm::vec2(place.x, place.z) + way * float(step);
            const float height = map.GetHeight(there.x + aside, there.y + aside);
            if (!IsFree(there.x + aside, there.y + aside, height)) break;
            const glm::vec3 found(there.x, height, there.y);
            if (glm::distance(found, place) > glm::distance(best, place)) best = found;
        }
    }
    return best;
}

static EntityCreateData SoulOf(const IGameEntity& body, glm::vec3 place)
{
    EntityCreateData soul = CopyAppearance(body);
    soul.Type = TYPE_PC;
    soul.StateFlags = ADD_CHARACTER_STATE_SPAWN;
    soul.Level = 1;
    soul.MovSpd = soul.AtkSpd = 150;
    soul.PosX = place.x;
    soul.PosY = place.y;
    soul.PosZ = place.z;
    soul.Name = "Soul";
    soul.IsMain = soul.Soul = true;
    return soul;
}

// Makes the soul pale, transparent, visible through walls and without a shadow.
static void ShowAsGhost(IActor& actor)
{
    const auto ghost = AssetManager::LoadAssetSync<Material>("GamePlay/Ghost.material");
    for (const Ref<ActorModel>& model : actor.GetModels())
        for (const Ref<MeshView>& renderer : model->GetRenderers())
        {
            renderer->Material = ghost;
            renderer->Look = {};
            renderer->CastsShadow = false;
        }
    actor.HideBlobShadow(true);
    actor.AttachEffect("effect/etc/revive/soul.mse");
}

Routine SceneMainUI::SpawnSoul()
{
    co_await Seconds{2};
    GamePlayer& player = GamePlayer::Instance();
    const Ref<IGameEntity> body = player.GetMainActor();
    if (!body) co_return;
    _tempMainActorId = player.GetMainCharacterIndex();
    body->TryEscapeBlockedArea();
    _windows->EnableCanvases({CanvasHud}, false);
    player.ClearReservedAction();
    player.SetMainCharacterIndex(0); // the soul's VID
    PopupEvents::Instance().OnEventCloseAllPopup();

    _tempSoulSpawnPosition = GetSoulPosition(*body);
    // The camera follows it.
    const Ref<IGameEntity> soul = CharacterManager::Instance().CreateEntity(SoulOf(*body, _tempSoulSpawnPosition));
    if (soul) soul->OnUpdate(); // places it before the first frame
    GameNetworkStream::Instance().GetNetworkActorManager().SetMainActorVID2(0);
    if (const Ref<IActor> actor = soul ? soul->GetActor() : Ref<IActor>()) ShowAsGhost(*actor);
    // Turns the camera to the body, which appears right of the soul.
    if (const Ref<Object> rig = Scene::Find("FollowRig"))
    {
        constexpr float Beside = 9; // degrees
        const Ref<FreeLook> look = rig->Find("FreeLook")->Get<FreeLook>();
        look->TurnTo(body->GetPixelPosition());
        look->X.Value -= Beside;
    }
    _popupReviveNew->SetMainActorVID(_tempMainActorId);
    _windows->ShowCanvases({CanvasObserver}, false);
    _windows->ShowCanvases({CanvasDeath}, true);
}

void SceneMainUI::LeaveSoul()
{
    Stop(_enumeratorSoul);
    const uint32_t vid = std::exchange(_tempMainActorId, 0);
    if (!vid) return;
    CharacterManager& characters = CharacterManager::Instance();
    const Ref<IGameEntity> body = characters.GetEntity(vid);
    GamePlayer::Instance().SetMainCharacterIndex(vid);
    GameNetworkStream::Instance().GetNetworkActorManager().SetMainActorVID2(vid);
    characters.SetMainEntity(vid, body);
    if (auto* actor = body ? dynamic_cast<Actor*>(body->GetActor().Get()) : nullptr)
    {
        body->SetIsMain(true);
        OnMyCharacterDataReceived(actor->Host());
    }
    if (characters.HasEntity(0)) characters.DestroyEntity(0);
}
}
