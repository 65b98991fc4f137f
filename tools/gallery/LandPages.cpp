#include "Land.h"
#include "Pages.h"
#include "actors/Outfit.h"
#include "app/FollowCamera.h"
#include "assets/Template.h"
#include "core/Log.h"
#include "data/WorldTables.h"
#include "drawing/World.h"
#include "entities/CharacterManager.h"
#include "model/events/SceneEvents.h"
#include "runtime/Routine.h"
#include "testing/FakeWorld.h"
#include "ui/Input.h"
#include "ui/InputAction.h"
#include "world/GameSceneManager.h"
#include "world/MapAmbientSound.h"
#include "world/Pathfinding.h"
#include <sstream>

using namespace GameMain;

Task<> EnterMap(std::string name, glm::vec2 position)
{
    OpenGameData();
    CreateShared<GameSceneManager, SceneEvents, MapManager, CharacterManager>();
    const auto maps = MetaData::AtlasInfo::All();
    // ends_with: tables may have the prefix "ruvek2_" before a map's name.
    const auto row = std::ranges::find_if(maps, [&](const auto& map) { return map.MapName.ends_with(name); });
    if (row == maps.end()) co_return VuriZaz::Log::Error("There is no map {}", name);
    MapManager::Instance().Create();
    co_await MapManager::Instance().Warp(row->BaseX + int32_t(position.x), row->BaseY + int32_t(position.y));
}
void LeaveMap() { MapManager::Instance().Destroy(); }

namespace
{
// A character on a map, seen through the game's camera. Keys move the character, a finger or the mouse turns the
// camera, and the wheel zooms.
//
// Positions and directions on the map are 2D vectors: x to the east, y to the south. The scene's x axis points west,
// and its z axis south.
class Walker final : public Component
{
public:
    std::string Map;
    glm::vec2 StartPosition{0}; // on the map
    float StartAngle = 0;       // direction of the camera in degrees, clockwise from the north
    struct FixedCamera
    {
        float height, tilt, distance; // from the character; tilt in degrees
    };
    std::optional<FixedCamera> Fixed; // replaces the game's camera
    bool IsNight = false, IsSnow = false;
    std::vector<glm::vec2> Road; // the character runs along these positions automatically; empty = keys move it

    void Started() override { Start(*this, Open()); }
    void Update(float dt) override
    {
        if (!_character) return;
        if (_camera) MoveCamera();
        if (!Road.empty() && Pathfinding::Instance().Path().IsPathActive()) _pending.reset();
        for (const Ref<MapAmbientSound>& sound : _sounds)
            if (sound) sound->UpdateSound(_character->GetInternalPosition());
        const glm::vec2 direction = Road.empty() ? DirectionOfKeys() : FollowRoad(dt);
        const bool isRunning = direction != glm::vec2(0);
        if (isRunning != std::exchange(_isRunning, isRunning))
            _character->SetLoopMotion(isRunning ? NAME_RUN : NAME_WAIT, 0.15f, 1);
        if (isRunning) Run(direction, dt);
    }
    void Destroyed() override { LeaveMap(); }

private:
    Routine Open()
    {
        co_await EnterMap(Map, StartPosition);
        if (Road.empty()) _pending.reset();
        MapManager& maps = MapManager::Instance();
        if (!maps.IsMapReady()) co_return;
        maps.SetNight(IsNight); // the map's scene follows
        maps.SetSnow(IsSnow);
        _character =
            CreateDisplayActor("Hero", Host(), {.Race = MAIN_RACE_WARRIOR_M, .Armor = 11210, .Weapon = 10, .Acce = 1});
        _character->SetPixelPosition(
            {-StartPosition.x, maps.GetHeight(-StartPosition.x, StartPosition.y), StartPosition.y});
        _character->SetRotation(StartAngle);
        _character->SetAdvancingRotation(StartAngle);
        _character->EntityTransform();
        _sounds = Scene::FindAll<MapAmbientSound>();
        if (!Road.empty())
        {
            _characters.emplace();
            _characters->Main = _entity;
            ShowPath();
        }
        if (Fixed) co_return AddFixedCamera(*Fixed);
        const Ref<Object> rig = Instantiate(Assets::LoadNow<Template>("GamePlay/Camera/FollowRig.xml"), Host());
        _camera = rig->FindInChildren<FreeLook>();
        _camera->Follow = _character->Host();
        _camera->X.Value = StartAngle + 180;
        Zoom(0);
    }
    void AddFixedCamera(const FixedCamera& fixed)
    {
        const glm::vec2 position = StartPosition - DirectionOf(StartAngle) * fixed.distance;
        const float minHeight = MapManager::Instance().GetHeight(-position.x, position.y) + 1;
        const float height = std::max(minHeight, _character->GetInternalPosition().y + fixed.height);
        const Ref<Object> object = Object::Create("Eye", Host());
        object->SetPosition({-position.x, height, position.y});
        object->SetAngles({fixed.tilt, StartAngle + 180, 0});
        const Ref<Camera> camera = object->Add<Camera>();
        camera->Near = 0.4f;
        camera->Far = 3000;
    }
    static glm::vec2 DirectionOf(float angle) // on the map
    {
        return {std::sin(glm::radians(angle)), -std::cos(glm::radians(angle))};
    }

    void MoveCamera()
    {
        if (const float notches = Input::Wheel().y) Zoom(notches);
        if (Input::TouchCount() != 1) return;
        const Touch& finger = Input::Touch(0);
        _camera->X.Value += (finger.current.x - finger.last.x) * 0.25f;
        _camera->Y.Value -= (finger.current.y - finger.last.y) * 0.003f;
    }
    void Zoom(float notches)
    {
        _zoom = std::clamp(_zoom - notches * 2, 0.0f, 40.0f);
        _camera->Host()->Get<CameraRigZoom>()->SetCameraZoom(_zoom);
    }
    glm::vec2 DirectionOfKeys() const
    {
        const float angle = _camera ? _camera->X.Value - 180 : StartAngle;
        const float right = InputAction::Find("Horizontal")->Value(), ahead = InputAction::Find("Vertical")->Value();
        return DirectionOf(angle) * ahead + DirectionOf(angle + 90) * right;
    }
    // Returns the direction to the next position of the road, which is a circuit, and turns the camera there.
    glm::vec2 FollowRoad(float dt)
    {
        constexpr float ArrivalDistance = 4;
        constexpr float TurnRate = 1.5f; // share of the remaining turn per second
        const glm::vec3 position = _character->GetInternalPosition();
        _entity.AnswerGetPixelPosition = position;
        const glm::vec2 direction = Road[_next] - glm::vec2(-position.x, position.z);
        if (glm::length(direction) < ArrivalDistance)
        {
            _next = (_next + 1) % Road.size();
            ShowPath();
        }
        const float turn = std::remainder(AngleOf(direction) + 180 - _camera->X.Value, 360.0f);
        _camera->X.Value += turn * std::min(1.0f, dt * TurnRate);
        return direction;
    }
    static float AngleOf(glm::vec2 direction) { return glm::degrees(std::atan2(direction.x, -direction.y)); }
    void ShowPath()
    {
        const glm::vec2 goal = Road[_next];
        Pathfinding::Instance().OnCreatePath(_character->GetInternalPosition(), {-goal.x, 0, goal.y}, /*targetId=*/1);
    }
    void Run(glm::vec2 direction, float dt)
    {
        _character->SetRotation(AngleOf(direction));
        _character->SetAdvancingRotation(AngleOf(direction));
        // The running motion itself moves the character at its usual speed.
        const float extraSpeed = Input::Held(Key::Shift) || !Road.empty() ? 12.0f : 0.0f;
        glm::vec3 position = _character->GetInternalPosition();
        position += glm::vec3(-direction.x, 0, direction.y) * (extraSpeed * dt / glm::length(direction));
        if (Road.empty() && MapManager::Instance().IsPhysicalCollision(position)) position = _lastFreePosition;
        _lastFreePosition = position;
        _character->SetPixelPosition(position);
    }

    std::optional<PendingPage> _pending{std::in_place};
    Ref<Actor> _character;          // null until the map is ready
    Ref<FreeLook> _camera;          // null with a fixed camera
    glm::vec3 _lastFreePosition{0}; // without a collision
    float _zoom = 20;
    bool _isRunning = false;
    size_t _next = 0; // index of the next position on the road
    GameMain::Testing::FakeEntity _entity{1};
    std::optional<GameMain::Testing::FakeCharacters> _characters; // for the path, which begins at the main character
    std::vector<Ref<MapAmbientSound>> _sounds;
};
}

void ShowLand(Ref<Object> page, std::string_view view)
{
    World::SmoothEdges = true;
    const Ref<Walker> walker = page->Add<Walker>();
    std::istringstream values{std::string(view)};
    values >> walker->Map >> walker->StartPosition.x >> walker->StartPosition.y >> walker->StartAngle;
    if (Walker::FixedCamera fixed{}; values >> fixed.height >> fixed.tilt >> fixed.distance) walker->Fixed = fixed;
}

// Returns the page's arguments, which have the position and direction, or else the default.
static std::string ArgumentsOr(const char* defaultView) { return PageArguments.empty() ? defaultView : PageArguments; }
void BuildRavenmoor(Ref<Object> page) { ShowLand(page, "map_a1 " + ArgumentsOr("484 538 -26")); }
void BuildAmberfall(Ref<Object> page) { ShowLand(page, "map_b1 " + ArgumentsOr("420 548 20")); }
void BuildSilverbrook(Ref<Object> page) { ShowLand(page, "map_c1 " + ArgumentsOr("752 706 150")); }
void BuildLandRun(Ref<Object> page)
{
    ShowLand(page, "map_a1 482 580 -10");
    page->Get<Walker>()->Road = {{470, 540}, {540, 506}, {600, 492}, {643, 485}, {690, 490}, {740, 506},
                                 {812, 540}, {900, 540}, {812, 540}, {804, 620}, {764, 740}, {700, 806},
                                 {604, 880}, {556, 780}, {528, 690}, {512, 640}, {482, 580}};
}
void BuildLandAtNight(Ref<Object> page)
{
    ShowLand(page, ArgumentsOr("map_a1 484 538 -26"));
    page->Get<Walker>()->IsNight = true;
}
void BuildLandInSnow(Ref<Object> page)
{
    ShowLand(page, ArgumentsOr("map_a1 484 538 -26"));
    page->Get<Walker>()->IsSnow = true;
}
