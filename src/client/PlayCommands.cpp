#include "PlayCommands.h"
#include "LocalServer.h"
#include "actors/IActor.h"
#include "drawing/Camera.h"
#include "entities/CharacterManager.h"
#include "entities/GameEntity.h"
#include "entities/ObstacleAvoidance.h"
#include "locale/LocalizationManager.h"
#include "locale/TR.h"
#include "machine/Application.h"
#include "machine/Script.h"
#include "model/GamePlayer.h"
#include "model/GameQuest.h"
#include "runtime/Clock.h"
#include "runtime/Scene.h"
#include "session/GameNetworkStream.h"
#include "ui/EventSystem.h"
#include "ui/Input.h"
#include "ui/Rectangle.h"
#include "ui/TouchPad.h"
#include "ui/slots/UISlot.h"
#include "world/DistanceField.h"
#include "world/GameMap.h"
#include "world/MapManager.h"
#include <fmt/format.h>
#include <glm/geometric.hpp>

using namespace Platform;
using namespace GameMain;

namespace
{
// All commands return an empty text, or why they failed.

void SendTouch(InputEvent::Kind kind, glm::vec2 position) // and runs a frame
{
    Input::Post({.kind = kind, .position = position});
    Application::RunFrame();
}

Ref<Object> FindStick()
{
    const Ref<Object> scene = Scene::Find("MainUI");
    return scene ? scene->Find("CanvasTouch/Controls/Joystick") : Ref<Object>();
}

// ---- walking

Ref<IGameEntity> FindOwnBody() // of a dead character
{
    for (const Ref<IGameEntity>& entity : CharacterManager::Instance().GetEntities())
        if (entity->IsPC() && entity->IsDead() && entity->GetName() == GamePlayer::Instance().GetName()) return entity;
    return {};
}

// Finds characters and shops by name, or characters by race, as names depend on the language.
std::vector<Ref<IGameEntity>> FindCharacters(const std::string& nameOrRace)
{
    const CharacterManager& manager = CharacterManager::Instance();
    std::vector<Ref<IGameEntity>> found;
    for (const Ref<IGameEntity>& entity : manager.GetEntities())
        if (!entity->IsDead() && (fmt::to_string(entity->GetRace()) == nameOrRace || entity->GetName() == nameOrRace))
            found.push_back(entity);
    for (const auto& shop : manager.GetShops())
        if (shop->GetName() == nameOrRace) found.emplace_back(*shop);
    return found;
}

// Returns the position in the scene of "body", a character or a place of the map.
std::optional<glm::vec3> FindDestination(const std::string& name)
{
    if (name == "body")
    {
        const Ref<IGameEntity> body = FindOwnBody();
        return body ? std::optional(body->GetPixelPosition()) : std::nullopt;
    }
    if (const auto characters = FindCharacters(name); !characters.empty()) return characters[0]->GetPixelPosition();
    const auto globalPosition = LocalServer::FindPlace(name);
    if (!globalPosition) return {};
    const glm::vec2 position = MapManager::Instance().GlobalToLocalPosition(*globalPosition);
    return glm::vec3(position.x, 0, position.y);
}

glm::vec2 WithoutHeight(glm::vec3 position) { return {position.x, position.z}; }

// Returns the direction for the stick: right and up in the camera's view, towards a cell a few steps ahead on the path.
glm::vec2 GetStickDirection(const DistanceField& path, glm::vec3 position, glm::vec3 destination)
{
    constexpr int StepsAhead = 3;
    glm::ivec2 cell = CellAt(position);
    for (int i = 0; i < StepsAhead; ++i)
        cell += Movements[size_t(path.FlowAt(cell))];
    const bool isNearDestination = path.StepsAt(CellAt(position)) <= StepsAhead;
    // X is negative in the scene, but positive on maps.
    const glm::vec2 centreOfCell(-(float(cell.x) + 0.5f), float(cell.y) + 0.5f);
    const glm::vec2 target = isNearDestination ? WithoutHeight(destination) : centreOfCell;
    const glm::vec2 toTarget = target - WithoutHeight(position);
    const Object& camera = *Camera::Main()->Host();
    const glm::vec2 right = WithoutHeight(camera.Rotation() * glm::vec3(1, 0, 0));
    const glm::vec2 forward = WithoutHeight(camera.Forward());
    const glm::vec2 inView(glm::dot(toTarget, glm::normalize(right)), glm::dot(toTarget, glm::normalize(forward)));
    return inView / std::max(glm::length(inView), 0.01f);
}

// Leads around obstacles: when the character hardly moves, it turns to one side, and to the other if that doesn't help.
class Detour
{
public:
    glm::vec2 Apply(glm::vec2 stickDirection, glm::vec2 position)
    {
        constexpr double CheckInterval = 0.5;             // seconds
        constexpr float MinProgress = 0.5f, Angle = 1.2f; // units in this time; radians
        const double now = Clock::RealTime();
        if (now > _nextCheck)
        {
            const bool isStuck = glm::distance(position, _lastPosition) < MinProgress;
            _angle = !isStuck ? 0 : _angle > 0 ? -Angle : Angle;
            _lastPosition = position;
            _nextCheck = now + CheckInterval;
        }
        const float c = std::cos(_angle), s = std::sin(_angle);
        return {stickDirection.x * c - stickDirection.y * s, stickDirection.x * s + stickDirection.y * c};
    }

private:
    glm::vec2 _lastPosition{0};
    double _nextCheck = 0;
    float _angle = 0;
};

std::string Walk(const ScriptLine& line)
{
    constexpr double MaxSeconds = 150;
    const Ref<Object> stick = FindStick();
    const Ref<IGameEntity> walker = CharacterManager::Instance().GetMainEntity();
    const auto destination = stick && walker ? FindDestination(line.text) : std::nullopt;
    if (!destination || !MapManager::Instance().GetMap()) return "nobody can walk to " + line.text;
    DistanceField path =
        DijkstraMap(*MapManager::Instance().GetMap()->Grids(), walker->GetPixelPosition(), *destination, {});
    path.MakeFlow(0, path.size.y);

    const glm::vec2 centre = stick->PointToWorld(glm::vec3(Rectangle::Of(*stick)->Local().Centre(), 0));
    const float radius = Rectangle::Of(*stick)->Size().y * 0.5f;
    const bool isCharacter = !FindCharacters(line.text).empty();
    const auto hasArrived = [&] {
        const bool isDestinationOccupied = isCharacter || IsOccupied(destination->x, destination->z);
        const float maxDistance = isDestinationOccupied ? 2.5f : 1; // units
        return glm::distance(WithoutHeight(walker->GetPixelPosition()), WithoutHeight(*destination)) <= maxDistance;
    };
    const auto isPlaying = [&] {
        return !Application::Quitting() && walker && GameNetworkStream::Instance().GetPhase() == Phase_Game;
    };
    SendTouch(InputEvent::Kind::FingerDown, centre);
    const double end = Clock::RealTime() + MaxSeconds;
    Detour detour;
    while (isPlaying() && Clock::RealTime() < end && !hasArrived())
    {
        const glm::vec3 position = walker->GetPixelPosition();
        const glm::vec2 direction =
            detour.Apply(GetStickDirection(path, position, *destination), WithoutHeight(position));
        SendTouch(InputEvent::Kind::FingerMove, centre + direction * radius);
    }
    SendTouch(InputEvent::Kind::FingerUp, centre);
    return Clock::RealTime() < end ? "" : line.text + " is too far away";
}

// Puts a thumb on the stick ("down"), pushes the stick forward ("ahead") or lets go ("up").
std::string MoveThumb(const ScriptLine& line)
{
    constexpr int64_t SecondFinger = 1;
    const Ref<Object> stick = FindStick();
    if (!stick) return "there is no stick";
    const bool isAhead = line.text == "ahead";
    const Rect area = Rectangle::Of(*stick)->Local();
    const glm::vec2 position = area.Centre() + glm::vec2(0, isAhead ? area.Size().y / 2 : 0);
    InputEvent::Kind kind = InputEvent::FingerDown;
    if (isAhead) kind = InputEvent::FingerMove;
    if (line.text == "up") kind = InputEvent::FingerUp;
    Input::Post({.kind = kind, .id = SecondFinger, .position = stick->PointToWorld(glm::vec3(position, 0))});
    Application::RunFrame();
    return {};
}

// ---- characters

// Returns a point on the screen where a finger can touch the character; none if no part of it is visible.
std::optional<glm::vec2> FindTouchPoint(const Ref<IGameEntity>& character)
{
    const Camera& camera = *Camera::Main();
    const float halfHeight = character->GetActor()->GetBounds().Center.y;
    // The actor may be drawn a little beside the character's position.
    const glm::vec3 feet = character->GetActor()->GetLocalTransform().Position();
    const glm::vec3 right = camera.Host()->Rotation() * glm::vec3(1, 0, 0);
    for (const float aside : {0.0f, -0.6f, 0.6f, -1.2f, 1.2f}) // units
        for (const float up : {1.0f, 0.6f, 0.3f, 1.4f})        // in halves of the height
        {
            const glm::vec3 point = camera.ToSurface(feet + right * aside + glm::vec3(0, halfHeight * up, 0));
            const bool isBeforeCamera = point.z > 0;
            const Ref<Object> top = EventSystem::HitTop(glm::vec2(point));
            const bool isCoveredByWindow = !top || !top->FindInParents<TouchPad>();
            if (isBeforeCamera && !isCoveredByWindow &&
                CharacterManager::Instance().PickFromPosition({glm::vec2(point), 0}) == character)
                return glm::vec2(point);
        }
    return {};
}

// Among several characters, prefers the selected one, then any that is visible.
std::optional<glm::vec2> FindTouchPointOfAny(const std::string& nameOrRace)
{
    if (!Camera::Main()) return {};
    auto characters = FindCharacters(nameOrRace);
    std::ranges::stable_partition(characters, [](const Ref<IGameEntity>& character) {
        return character->GetVID() == CharacterManager::Instance().GetPickedEntityVID();
    });
    for (const Ref<IGameEntity>& character : characters)
        if (const auto point = character->GetActor() ? FindTouchPoint(character) : std::nullopt) return point;
    return {};
}

// Taps a character. Waits while all with this name are hidden. The tap takes one frame without time, so that nobody
// walks away from under the finger, however slow the program is.
std::string Choose(const ScriptLine& line)
{
    constexpr double MaxSeconds = 30;
    const double end = Clock::RealTime() + MaxSeconds;
    auto point = FindTouchPointOfAny(line.text);
    while (!point && Clock::RealTime() < end && !Application::Quitting())
    {
        Application::RunFrame();
        point = FindTouchPointOfAny(line.text);
    }
    if (!point) return (FindCharacters(line.text).empty() ? "nobody here is " : "no finger reaches ") + line.text;
    Input::Post({.kind = InputEvent::Kind::FingerDown, .position = *point});
    Input::Post({.kind = InputEvent::Kind::FingerUp, .position = *point});
    Application::SkipFrame(0);
    return {};
}

// ---- items and quests

// Returns the point where a finger can touch an item in an open window.
std::optional<glm::vec2> FindItem(std::string_view name)
{
    const Ref<Object> scene = Scene::Find("MainUI");
    if (!scene) return {};
    for (const Ref<UISlot>& slot : scene->AllInChildren<UISlot>())
        if (slot->IsItem() && TR::LocalizeItem(fmt::to_string(slot->GetItemIndex()), true) == name &&
            EventSystem::IsReachable(*slot->Host()))
            return slot->Host()->PointToWorld(glm::vec3(slot->GetRectTransform().Local().Centre(), 0));
    return {};
}

std::string TouchItem(const ScriptLine& line)
{
    const auto point = FindItem(line.text);
    if (!point) return line.text + " is in no window";
    SendTouch(InputEvent::Kind::FingerDown, *point);
    SendTouch(InputEvent::Kind::FingerUp, *point);
    return {};
}

// "lay Apprentice's Scroll on Iron Cap +0"
std::string DragItem(const ScriptLine& line)
{
    constexpr std::string_view Separator = " on ";
    constexpr int Steps = 15;
    const size_t separator = line.text.find(Separator);
    const std::string item = line.text.substr(0, separator);
    const std::string target = separator == std::string::npos ? "" : line.text.substr(separator + Separator.size());
    const auto from = FindItem(item), to = FindItem(target);
    if (!from || !to) return (from ? target : item) + " is in no window";
    SendTouch(InputEvent::Kind::FingerDown, *from);
    for (int i = 1; i <= Steps; ++i)
        SendTouch(InputEvent::Kind::FingerMove, glm::mix(*from, *to, float(i) / Steps));
    SendTouch(InputEvent::Kind::FingerUp, *to);
    return {};
}

bool IsQuestFinished(const std::string& title)
{
    const GameQuest& quests = GameQuest::Instance();
    for (size_t i = 0; i < quests.GetQuestCount(); ++i)
    {
        const Quest& quest = quests.GetQuestData(i);
        const bool showsReward = quest.CounterName == "<{QUEST_PAY}>";
        if (showsReward && LocalizationManager::Instance().ParseLocalized(quest.Title) == title) return true;
    }
    return false;
}

// "finish 300 Strays"
std::string FinishQuest(const ScriptLine& line)
{
    const size_t space = std::min(line.text.find(' '), line.text.size() - 1);
    const std::string title = line.text.substr(space + 1);
    const double end = Clock::RealTime() + std::atof(line.text.c_str()); // the number at the start
    for (; Clock::RealTime() < end && !Application::Quitting(); Application::RunFrame())
        if (IsQuestFinished(title)) return {};
    return title + " isn't done";
}

std::string RunServerCommand(const ScriptLine& line) { return LocalServer::RunCommand(line.text); }
}

void PlayCommands::Add()
{
    Script::AddCommand("server", RunServerCommand);
    Script::AddCommand("walk", Walk);
    Script::AddCommand("choose", Choose);
    Script::AddCommand("touch", TouchItem);
    Script::AddCommand("lay", DragItem);
    Script::AddCommand("finish", FinishQuest);
    Script::AddCommand("thumb", MoveThumb);
    AddForScreens();
}
