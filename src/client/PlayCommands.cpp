#include "PlayCommands.h"
#include "LocalServer.h"
#include "actors/IActor.h"
#include "drawing/Camera.h"
#include "entities/CharacterManager.h"
#include "entities/GameEntity.h"
#include "machine/Application.h"
#include "machine/Script.h"
#include "model/GamePlayer.h"
#include "runtime/Clock.h"
#include "runtime/Scene.h"
#include "session/GameNetworkStream.h"
#include "ui/EventSystem.h"
#include "ui/Input.h"
#include "ui/Rectangle.h"
#include "ui/TouchPad.h"
#include "world/DistanceField.h"
#include "world/GameMap.h"
#include "world/MapManager.h"
#include <fmt/format.h>
#include <glm/geometric.hpp>

using namespace Platform;
using namespace GameMain;

namespace
{
Ref<IGameEntity> FindBody()
{
    for (const Ref<IGameEntity>& one : CharacterManager::Instance().GetEntities())
        if (one->IsPC() && one->IsDead() && one->GetName() == GamePlayer::Instance().GetName()) return one;
    return {};
}

// By name, or by race, as names are others in each language. A stand bears its owner's name.
Ref<IGameEntity> FindPerson(const std::string& who)
{
    const CharacterManager& all = CharacterManager::Instance();
    const auto isMeant = [&](const IGameEntity& one) { return fmt::to_string(one.GetRace()) == who || one.GetName() == who; };
    for (const Ref<IGameEntity>& one : all.GetEntities())
        if (isMeant(*one) && !one->IsDead()) return one;
    for (const auto& stand : all.GetShops())
        if (isMeant(*stand) || stand->GetName().starts_with(who + "@")) return Ref<IGameEntity>(*stand);
    return {};
}

std::optional<glm::vec3> FindGoal(const std::string& name) // in the scene
{
    if (name == "body")
    {
        const Ref<IGameEntity> body = FindBody();
        return body ? std::optional(body->GetPixelPosition()) : std::nullopt;
    }
    if (const Ref<IGameEntity> person = FindPerson(name)) return person->GetPixelPosition();
    const auto global = LocalServer::FindPlace(name);
    if (!global) return {};
    const glm::vec2 place = MapManager::Instance().GlobalToLocalPosition(*global);
    return glm::vec3(place.x, 0, place.y);
}

glm::vec2 Ground(glm::vec3 place) { return {place.x, place.z}; }

// Where the stick has to point: to the right and up, as the camera sees the way to a place a few steps on.
glm::vec2 Direction(const DistanceField& way, glm::vec3 here, glm::vec3 goal)
{
    constexpr int Ahead = 3;
    glm::ivec2 cell = CellAt(here);
    for (int i = 0; i < Ahead; ++i) cell += Movements[size_t(way.FlowAt(cell))];
    const bool isThere = way.StepsAt(CellAt(here)) <= Ahead;
    const glm::vec2 next = isThere ? Ground(goal) : glm::vec2(-(float(cell.x) + 0.5f), float(cell.y) + 0.5f), step = next - Ground(here);
    const Object& camera = *Camera::Main()->Host();
    const glm::vec2 right = Ground(camera.Rotation() * glm::vec3(1, 0, 0)), ahead = Ground(camera.Forward());
    const glm::vec2 seen(glm::dot(step, glm::normalize(right)), glm::dot(step, glm::normalize(ahead)));
    return seen / std::max(glm::length(seen), 0.01f);
}

void Touch(InputEvent::Kind kind, glm::vec2 place)
{
    Input::Post({.kind = kind, .place = place});
    Application::RunFrame();
}

std::string Walk(const ScriptLine& line)
{
    constexpr double Patience = 60;
    const Ref<Object> main = Scene::Find("MainUI"), stick = main ? main->Find("CanvasTouch/Controls/Joystick") : Ref<Object>();
    const Ref<IGameEntity> walker = CharacterManager::Instance().GetMainEntity();
    const auto goal = stick && walker ? FindGoal(line.text) : std::nullopt;
    if (!goal || !MapManager::Instance().GetMap()) return "nobody can walk to " + line.text;
    DistanceField way = DijkstraMap(*MapManager::Instance().GetMap()->Grids(), walker->GetPixelPosition(), *goal, {});
    way.MakeFlow(0, way.size.y);

    const glm::vec2 centre = stick->PointToWorld(glm::vec3(Rectangle::Of(*stick)->Local().Centre(), 0));
    const float reach = Rectangle::Of(*stick)->Size().y * 0.5f;
    const float near = FindPerson(line.text) ? 2.5f : 1; // people stand in the way
    const auto isUnderWay = [&] { return walker && GameNetworkStream::Instance().GetPhase() == Phase_Game; };
    Touch(InputEvent::Kind::FingerDown, centre);
    const double end = Clock::RealTime() + Patience;
    while (isUnderWay() && Clock::RealTime() < end && glm::distance(Ground(walker->GetPixelPosition()), Ground(*goal)) > near)
        Touch(InputEvent::Kind::FingerMove, centre + Direction(way, walker->GetPixelPosition(), *goal) * reach);
    Touch(InputEvent::Kind::FingerUp, centre);
    return Clock::RealTime() < end ? "" : line.text + " is too far away";
}

// Where a finger meets him, if any part of him can be seen.
std::optional<glm::vec2> PlaceOf(const Ref<IGameEntity>& person)
{
    const Camera& camera = *Camera::Main();
    const float height = person->GetActor()->GetBounds().Center.y;
    const glm::vec3 right = camera.Host()->Rotation() * glm::vec3(1, 0, 0);
    for (const float aside : {0.0f, -0.6f, 0.6f, -1.2f, 1.2f})
        for (const float up : {1.0f, 0.6f, 0.3f, 1.4f}) // of half his height
        {
            const glm::vec3 place = camera.ToSurface(person->GetPixelPosition() + right * aside + glm::vec3(0, height * up, 0));
            const Ref<Object> cover = EventSystem::HitTop(glm::vec2(place));
            const bool isOpen = place.z > 0 && (!cover || cover->InParents<TouchPad>());
            if (isOpen && CharacterManager::Instance().PickFromPosition({glm::vec2(place), 0}) == person) return glm::vec2(place);
        }
    return {};
}

// A finger on somebody.
std::string Choose(const ScriptLine& line)
{
    const Ref<IGameEntity> person = FindPerson(line.text);
    if (!person || !person->GetActor() || !Camera::Main()) return line.text + " isn't here";
    const auto place = PlaceOf(person);
    if (!place) return "no finger reaches " + line.text;
    for (const auto kind : {InputEvent::Kind::FingerDown, InputEvent::Kind::FingerUp}) Touch(kind, *place);
    return {};
}

std::string Tell(const ScriptLine& line) { return LocalServer::Tell(line.text); }
}

void PlayCommands::Add()
{
    Script::AddCommand("server", Tell);
    Script::AddCommand("walk", Walk);
    Script::AddCommand("choose", Choose);
    AddForScreens();
}
