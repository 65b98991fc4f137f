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
    constexpr float MinSoulDistance = 0.5f; // closer to the body, there is no room for a soul
    const Ref<IGameEntity> body = GamePlayer::Instance().GetMainActor();
    if (!body) return;
    CharacterManager::Instance().ClearPicked(); // otherwise the next tap on the same target wouldn't select it
    GamePlayer::Instance().ClearTarget();
    TargetEvents::Instance().CloseTargetBoard();
    PopupEvents::Instance().OnEventVisibleMainUI(false);
    _windows->EnableCanvases({MainCanvas::Canvas, Canvas1, Canvas3, CanvasHud, CanvasLayoutCustomizer}, false);
    _windows->EnableInput({MainCanvas::Canvas, Canvas1, Canvas3}, false);
    if (glm::distance(body->GetPixelPosition(), GetSoulPosition(*body)) <= MinSoulDistance) return OpenPopupRevive();
    _windows->EnableCanvases({Canvas2}, false);
    _windows->EnableInput({Canvas2}, false);
    Restart(_soulAppearance, *this, SpawnSoul());
}

void SceneMainUI::OpenPopupRevive()
{
    Stop(_soulAppearance);
    _windows->EnableCanvases({Canvas2}, true);
    _windows->EnableInput({Canvas2}, true);
    if (_trPopupRevive) return;
    const Ref<Object> panel = _windows->GetCanvas(Canvas2)->Find("PanelPopup");
    panel->SetActive(true);
    _trPopupRevive = OpenScreen<PopupRevive>(panel);
}

void SceneMainUI::OnEventCloseRestartWindow()
{
    ReturnToBody();
    ToggleMainUI(true);
    _windows->EnableCanvases({MainCanvas::Canvas, Canvas1, Canvas2, Canvas3, CanvasLayoutCustomizer, CanvasHud}, true);
    _windows->EnableInput({MainCanvas::Canvas, Canvas1, Canvas2, Canvas3}, true);
    _windows->ShowCanvases({CanvasDeath, CanvasObserver}, false);
}

// ---- the soul

static bool IsWalkable(float x, float z)
{
    const MapManager& map = MapManager::Instance();
    return !map.IsAttrOn(x, z, AttrFlags::Block) && !map.IsAttrOn(x, z, AttrFlags::Water);
}

// Whether a soul can stand there: on walkable ground, without touching an object.
static bool HasRoomForSoul(float x, float z, float height)
{
    constexpr float BodyRadius = 0.5f;
    if (!IsWalkable(x, z)) return false;
    std::array<RayHit, 1> hits;
    const glm::vec3 up(0, 1, 0);
    return SphereCast({x, height, z}, BodyRadius, up, BodyRadius, {1u << Actor::Layer_Object_Collider}, hits) == 0;
}

glm::vec3 SceneMainUI::GetSoulPosition(const IGameEntity& entity)
{
    constexpr int32_t Directions = 72, Steps = 30; // steps of one unit
    const MapManager& map = MapManager::Instance();
    const glm::vec3 body = entity.GetPixelPosition();
    // If the body lies inside a wall, checks beside it. That only tells whether there is room: before a soul is placed,
    // SpawnSoul() moves the body out.
    const float checkOffset = IsWalkable(body.x, body.z) ? 0 : 1;
    glm::vec3 farthest = body;
    int32_t angle = Random::Int(0, 360);
    for (int32_t i = 0; i < Directions; ++i)
    {
        angle = (angle + 360 / Directions) % 360;
        const glm::vec2 direction(std::cos(glm::radians(float(angle))), std::sin(glm::radians(float(angle))));
        for (int32_t step = 0; step < Steps; ++step)
        {
            const glm::vec2 point = glm::vec2(body.x, body.z) + direction * float(step), checked = point + checkOffset;
            const float height = map.GetHeight(checked.x, checked.y);
            if (!HasRoomForSoul(checked.x, checked.y, height)) break;
            const glm::vec3 found(point.x, height, point.y);
            if (glm::distance(found, body) > glm::distance(farthest, body)) farthest = found;
        }
    }
    return farthest;
}

static constexpr uint32_t SoulVID = 0; // the server gives this number to nobody

static EntityCreateData MakeSoulData(const IGameEntity& body, glm::vec3 position)
{
    EntityCreateData soul = CopyAppearance(body);
    soul.Type = TYPE_PC;
    soul.StateFlags = ADD_CHARACTER_STATE_SPAWN;
    soul.Level = 1;
    soul.MovSpd = soul.AtkSpd = 150; // percent
    soul.PosX = position.x;
    soul.PosY = position.y;
    soul.PosZ = position.z;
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
            renderer->Appearance = {};
            renderer->CastsShadow = false;
        }
    actor.HideBlobShadow(true);
    actor.AttachEffect("effect/etc/revive/soul.mse");
}

// Turns the camera from the soul towards the body, which then appears right of the soul instead of behind it.
static void TurnCameraToBody(const IGameEntity& body)
{
    constexpr float SideAngle = 9; // degrees
    const Ref<Object> rig = Scene::Find("FollowRig");
    if (!rig) return;
    const Ref<FreeLook> look = rig->Find("FreeLook")->Get<FreeLook>();
    look->TurnTo(body.GetPixelPosition());
    look->X.Value -= SideAngle;
}

Routine SceneMainUI::SpawnSoul()
{
    constexpr float Delay = 2; // seconds in which the body falls
    co_await Seconds{Delay};
    GamePlayer& player = GamePlayer::Instance();
    const Ref<IGameEntity> body = player.GetMainActor();
    if (!body) co_return;
    _tempMainActorId = player.GetMainCharacterIndex();
    body->TryEscapeBlockedArea();
    _windows->EnableCanvases({CanvasHud}, false);
    player.ClearReservedAction();
    player.SetMainCharacterIndex(SoulVID);
    PopupEvents::Instance().OnEventCloseAllPopup();

    _tempSoulSpawnPosition = GetSoulPosition(*body);
    // As the main character, the soul is also what the camera follows.
    const Ref<IGameEntity> soul =
        CharacterManager::Instance().CreateEntity(MakeSoulData(*body, _tempSoulSpawnPosition));
    if (soul) soul->OnUpdate(); // places it before the first frame
    GameNetworkStream::Instance().GetNetworkActorManager().SetMainActorVID2(SoulVID); // keeps all records
    if (const Ref<IActor> actor = soul ? soul->GetActor() : Ref<IActor>()) ShowAsGhost(*actor);
    TurnCameraToBody(*body);
    _popupReviveNew->SetMainActorVID(_tempMainActorId);
    _windows->ShowCanvases({CanvasObserver}, false);
    _windows->ShowCanvases({CanvasDeath}, true);
}

void SceneMainUI::ReturnToBody()
{
    Stop(_soulAppearance);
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
    if (characters.HasEntity(SoulVID)) characters.DestroyEntity(SoulVID);
}
}
