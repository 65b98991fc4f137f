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
Ref<IGameEntity> FindBody()
{
    for (const Ref<IGameEntity>& one : CharacterManager::Instance().GetEntities())
        if (one->IsPC() && one->IsDead() && one->GetName() == GamePlayer::Instance().GetName()) return one;
    return {};
}

// Finds characters and shops by name, or characters by race, as names depend on the language.
std::vector<Ref<IGameEntity>> FindPeople(const std::string& who)
{
    const CharacterManager& all = CharacterManager::Instance();
    std::vector<Ref<IGameEntity>> found;
    for (const Ref<IGameEntity>& one : all.GetEntities())
        if (!one->IsDead() && (fmt::to_string(one->GetRace()) == who || one->GetName() == who)) found.push_back(one);
    for (const auto& stand : all.GetShops())
        if (stand->GetName() == who) found.emplace_back(*stand);
    return found;
}

std::optional<glm::vec3> FindGoal(const std::string& name) // in the scene
{
    if (name == "body")
    {
        const Ref<IGameEntity> body = FindBody();
        return body ? std::optional(body->GetPixelPosition()) : std::nullopt;
    }
    if (const auto people = FindPeople(name); !people.empty()) return people[0]->GetPixelPosition();
    const auto global = LocalServer::FindPlace(name);
    if (!global) return {};
    const glm::vec2 place = MapManager::Instance().GlobalToLocalPosition(*global);
    return glm::vec3(place.x, 0, place.y);
}

glm::vec2 Ground(glm::vec3 place) { return {place.x, place.z}; }

// Returns the direction for the stick: right and up in the camera's view, towards a place a few steps ahead on the way.
glm::vec2 Direction(const DistanceField& way, glm::vec3 here, glm::vec3 goal)
{
    constexpr int Ahead = 3;
    glm::ivec2 cell = CellAt(here);
    for (int i = 0; i < Ahead; ++i)
        cell += Movements[size_t(way.FlowAt(cell))];
    const bool isThere = way.StepsAt(CellAt(here)) <= Ahead;
    const glm::vec2 next = isThere ? Ground(goal) : glm::vec2(-(float(cell.x) + 0.5f), float(cell.y) + 0.5f),
                    step = next - Ground(here);
    const Object& camera = *Camera::Main()->Host();
    const glm::vec2 right = Ground(camera.Rotation() * glm::vec3(1, 0, 0)), ahead = Ground(camera.Forward());
    const glm::vec2 seen(glm::dot(step, glm::normalize(right)), glm::dot(step, glm::normalize(ahead)));
    return seen / std::max(glm::length(seen), 0.01f);
}

void Touch(InputEvent::Kind kind, glm::vec2 place)
{
    Input::Post({.kind = kind, .position = place});
    Application::RunFrame();
}

// Passes an obstacle on one side, and on the other if that doesn't help.
class Detour
{
public:
    glm::vec2 Around(glm::vec2 way, glm::vec2 here)
    {
        constexpr double Glance = 0.5;
        constexpr float Least = 0.5f, Aside = 1.2f;
        const double now = Clock::RealTime();
        if (now > _next)
        {
            _turn = glm::distance(here, _here) < Least ? (_turn > 0 ? -Aside : Aside) : 0;
            _here = here;
            _next = now + Glance;
        }
        return {way.x * std::cos(_turn) - way.y * std::sin(_turn), way.x * std::sin(_turn) + way.y * std::cos(_turn)};
    }

private:
    glm::vec2 _here{0};
    double _next = 0;
    float _turn = 0;
};

std::string Walk(const ScriptLine& line)
{
    constexpr double Patience = 150;
    const Ref<Object> main = Scene::Find("MainUI"),
                      stick = main ? main->Find("CanvasTouch/Controls/Joystick") : Ref<Object>();
    const Ref<IGameEntity> walker = CharacterManager::Instance().GetMainEntity();
    const auto goal = stick && walker ? FindGoal(line.text) : std::nullopt;
    if (!goal || !MapManager::Instance().GetMap()) return "nobody can walk to " + line.text;
    DistanceField way = DijkstraMap(*MapManager::Instance().GetMap()->Grids(), walker->GetPixelPosition(), *goal, {});
    way.MakeFlow(0, way.size.y);

    const glm::vec2 centre = stick->PointToWorld(glm::vec3(Rectangle::Of(*stick)->Local().Centre(), 0));
    const float reach = Rectangle::Of(*stick)->Size().y * 0.5f;
    // People stand in the way.
    const auto near = [&, isPerson = !FindPeople(line.text).empty()] {
        return isPerson || IsOccupied(goal->x, goal->z) ? 2.5f : 1;
    };
    const auto isUnderWay = [&] {
        return !Application::Quitting() && walker && GameNetworkStream::Instance().GetPhase() == Phase_Game;
    };
    Touch(InputEvent::Kind::FingerDown, centre);
    const double end = Clock::RealTime() + Patience;
    Detour detour;
    while (isUnderWay() && Clock::RealTime() < end &&
           glm::distance(Ground(walker->GetPixelPosition()), Ground(*goal)) > near())
    {
        const glm::vec3 here = walker->GetPixelPosition();
        Touch(InputEvent::Kind::FingerMove, centre + detour.Around(Direction(way, here, *goal), Ground(here)) * reach);
    }
    Touch(InputEvent::Kind::FingerUp, centre);
    return Clock::RealTime() < end ? "" : line.text + " is too far away";
}

// Returns a point where a finger can touch the character; none if no part of it can be seen.
std::optional<glm::vec2> PlaceOf(const Ref<IGameEntity>& person)
{
    const Camera& camera = *Camera::Main();
    const float height = person->GetActor()->GetBounds().Center.y;
    const glm::vec3 drawn = person->GetActor()->GetLocalTransform().Position(); // maybe a little aside
    const glm::vec3 right = camera.Host()->Rotation() * glm::vec3(1, 0, 0);
    for (const float aside : {0.0f, -0.6f, 0.6f, -1.2f, 1.2f})
        for (const float up : {1.0f, 0.6f, 0.3f, 1.4f}) // in halves of the height
        {
            const glm::vec3 place = camera.ToSurface(drawn + right * aside + glm::vec3(0, height * up, 0));
            const Ref<Object> cover = EventSystem::HitTop(glm::vec2(place));
            const bool isOpen = place.z > 0 && cover && cover->InParents<TouchPad>();
            if (isOpen && CharacterManager::Instance().PickFromPosition({glm::vec2(place), 0}) == person)
                return glm::vec2(place);
        }
    return {};
}

std::optional<glm::vec2> PlaceOfAny(const std::string& who)
{
    auto people = FindPeople(who);
    std::ranges::stable_partition(
        people, [](const auto& one) { return one->GetVID() == CharacterManager::Instance().GetPickedEntityVID(); });
    for (const Ref<IGameEntity>& person : people)
        if (const auto place = person->GetActor() && Camera::Main() ? PlaceOf(person) : std::nullopt) return place;
    return {};
}

// Taps a character; among several, the selected one, or else one that can be seen. Waits while all are hidden. The tap
// takes one frame without time, so that nobody walks away from under the finger, however slow the program is.
std::string Choose(const ScriptLine& line)
{
    constexpr double Patience = 30;
    const double end = Clock::RealTime() + Patience;
    auto place = PlaceOfAny(line.text);
    for (; !place && Clock::RealTime() < end && !Application::Quitting(); place = PlaceOfAny(line.text))
        Application::RunFrame();
    if (!place) return (FindPeople(line.text).empty() ? "nobody here is " : "no finger reaches ") + line.text;
    Input::Post({.kind = InputEvent::Kind::FingerDown, .position = *place});
    Input::Post({.kind = InputEvent::Kind::FingerUp, .position = *place});
    Application::SkipFrame(0);
    return {};
}

// "thumb down" keeps a second finger on the stick until "thumb up"; "thumb ahead" pushes the stick forward.
std::string RestThumb(const ScriptLine& line)
{
    constexpr int64_t Thumb = 1;
    const Ref<Object> main = Scene::Find("MainUI"),
                      stick = main ? main->Find("CanvasTouch/Controls/Joystick") : Ref<Object>();
    if (!stick) return "there is no stick";
    const Rect area = Rectangle::Of(*stick)->Local();
    const bool isAhead = line.text == "ahead";
    const glm::vec2 place =
        stick->PointToWorld(glm::vec3(area.Centre() + glm::vec2(0, isAhead ? area.Size().y / 2 : 0), 0));
    Input::Post({.kind = isAhead             ? InputEvent::FingerMove
                         : line.text == "up" ? InputEvent::FingerUp
                                             : InputEvent::FingerDown,
                 .id = Thumb,
                 .position = place});
    Application::RunFrame();
    return {};
}

// Returns the point where a finger can touch an item in an open window.
std::optional<glm::vec2> PlaceOfItem(std::string_view name)
{
    const Ref<Object> main = Scene::Find("MainUI");
    if (!main) return {};
    for (const Ref<UISlot>& slot : main->AllInChildren<UISlot>())
        if (slot->IsItem() && TR::LocalizeItem(fmt::to_string(slot->GetItemIndex()), true) == name &&
            EventSystem::IsReachable(*slot->Host()))
            return slot->Host()->PointToWorld(glm::vec3(slot->GetRectTransform().Local().Centre(), 0));
    return {};
}

// "touch Pickaxe", in a window
std::string TouchItem(const ScriptLine& line)
{
    const auto place = PlaceOfItem(line.text);
    if (!place) return line.text + " is in no window";
    Touch(InputEvent::Kind::FingerDown, *place);
    Touch(InputEvent::Kind::FingerUp, *place);
    return {};
}

// "lay Apprentice's Scroll on Iron Cap +0"
std::string Lay(const ScriptLine& line)
{
    constexpr std::string_view On = " on ";
    constexpr int Steps = 15;
    const size_t on = line.text.find(On);
    const std::string what = line.text.substr(0, on),
                      under = on == std::string::npos ? "" : line.text.substr(on + On.size());
    const auto from = PlaceOfItem(what), to = PlaceOfItem(under);
    if (!from || !to) return (from ? under : what) + " is in no window";
    Touch(InputEvent::Kind::FingerDown, *from);
    for (int i = 1; i <= Steps; ++i)
        Touch(InputEvent::Kind::FingerMove, glm::mix(*from, *to, float(i) / Steps));
    Touch(InputEvent::Kind::FingerUp, *to);
    return {};
}

// "finish 300 Strays": waits until the list of quests shows the reward of "Strays", for at most 300 seconds.
std::string Finish(const ScriptLine& line)
{
    const size_t space = std::min(line.text.find(' '), line.text.size() - 1);
    const std::string title = line.text.substr(space + 1);
    LocalizationManager& texts = LocalizationManager::Instance();
    const GameQuest& quests = GameQuest::Instance();
    for (const double end = Clock::RealTime() + std::atof(line.text.c_str());
         Clock::RealTime() < end && !Application::Quitting(); Application::RunFrame())
        for (size_t i = 0; i < quests.GetQuestCount(); ++i)
            if (const Quest& quest = quests.GetQuestData(i);
                texts.ParseLocalized(quest.Title) == title && quest.CounterName == "<{QUEST_PAY}>")
                return {};
    return title + " isn't done";
}

std::string Tell(const ScriptLine& line) { return LocalServer::Tell(line.text); }
}

void PlayCommands::Add()
{
    Script::AddCommand("server", Tell);
    Script::AddCommand("walk", Walk);
    Script::AddCommand("choose", Choose);
    Script::AddCommand("touch", TouchItem);
    Script::AddCommand("lay", Lay);
    Script::AddCommand("finish", Finish);
    Script::AddCommand("thumb", RestThumb);
    AddForScreens();
}
