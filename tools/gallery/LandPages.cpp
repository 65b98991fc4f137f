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

Task<> EnterMap(std::string name, glm::vec2 place)
{
    OpenGameData();
    CreateShared<GameSceneManager, SceneEvents, MapManager, CharacterManager>();
    const auto maps = MetaData::AtlasInfo::All();
    // one has a prefix.
    const auto row = std::ranges::find_if(maps, [&](const auto& one) { return one.MapName.ends_with(name); });
    if (row == maps.end()) co_return VuriZaz::Log::Error("There is no map {}", name);
    MapManager::Instance().Create();
    co_await MapManager::Instance().Warp(row->BaseX + int32_t(place.x), row->BaseY + int32_t(place.y));
}
void LeaveMap() { MapManager::Instance().Destroy(); }

namespace
{
// A player on a map, seen through the game's camera. Keys move the player, a finger or the mouse turns the camera, and
// the wheel zooms.
class Walker final : public Component
{
public:
    std::string Map;
    glm::vec2 Place{0}; // on the map
    float Turn = 0;     // where the camera looks: degrees, clockwise from the north
    struct FixedEye
    {
        float high, tilt, back;
    };
    std::optional<FixedEye> Eye; // instead of that camera
    bool IsNight = false, IsSnow = false;
    std::vector<glm::vec2> Road; // the player runs along it automatically

    void Started() override { Start(*this, Open()); }
    void Update(float dt) override
    {
        if (!_hero) return;
        if (_look) Look();
        if (!Road.empty() && Pathfinding::Instance().Path().IsPathActive()) _pending.reset();
        for (const Ref<MapAmbientSound>& sound : _sounds)
            if (sound) sound->UpdateSound(_hero->GetInternalPosition());
        const glm::vec2 way = Road.empty() ? WayOfKeys() : WayOfRoad(dt);
        const bool runs = way != glm::vec2(0);
        if (runs != std::exchange(_runs, runs)) _hero->SetLoopMotion(runs ? NAME_RUN : NAME_WAIT, 0.15f, 1);
        if (runs) Step(way, dt);
    }
    void Destroyed() override { LeaveMap(); }

private:
    Routine Open()
    {
        co_await EnterMap(Map, Place);
        if (Road.empty()) _pending.reset();
        MapManager& maps = MapManager::Instance();
        if (!maps.IsMapReady()) co_return;
        // Its scene follows.
        maps.SetNight(IsNight);
        maps.SetSnow(IsSnow);
        _hero = CreateDisplayActor("Hero", Host(), {MAIN_RACE_WARRIOR_M, 11210, 0, 10, 1});
        _hero->SetPixelPosition({-Place.x, maps.GetHeight(-Place.x, Place.y), Place.y});
        _hero->SetRotation(Turn);
        _hero->SetAdvancingRotation(Turn);
        _hero->EntityTransform();
        _sounds = Scene::FindAll<MapAmbientSound>();
        if (!Road.empty())
        {
            _people.emplace();
            _people->Main = _self;
            ShowWay();
        }
        if (Eye) co_return ShowFrom(*Eye);
        const Ref<Object> rig = Instantiate(Assets::LoadNow<Template>("GamePlay/Camera/FollowRig.xml"), Host());
        _look = rig->FindInChildren<FreeLook>();
        _look->Follow = _hero->Host();
        _look->X.Value = Turn + 180;
        Zoom(0);
    }
    void ShowFrom(const FixedEye& eye)
    {
        const glm::vec2 back = Place - Ahead(Turn) * eye.back;
        const float high =
            std::max(MapManager::Instance().GetHeight(-back.x, back.y) + 1, _hero->GetInternalPosition().y + eye.high);
        const Ref<Object> camera = Object::Create("Eye", Host());
        camera->SetPosition({-back.x, high, back.y});
        camera->SetAngles({eye.tilt, Turn + 180, 0});
        const Ref<Camera> lens = camera->Add<Camera>();
        lens->Near = 0.4f;
        lens->Far = 3000;
    }
    // On the map.
    static glm::vec2 Ahead(float turn) { return {std::sin(glm::radians(turn)), -std::cos(glm::radians(turn))}; }

    void Look()
    {
        if (const float notches = Input::Wheel().y) Zoom(notches);
        if (Input::TouchCount() != 1) return;
        const Touch& finger = Input::Touch(0);
        _look->X.Value += (finger.current.x - finger.last.x) * 0.25f;
        _look->Y.Value -= (finger.current.y - finger.last.y) * 0.003f;
    }
    void Zoom(float notches)
    {
        _zoom = std::clamp(_zoom - notches * 2, 0.0f, 40.0f);
        _look->Host()->Get<CameraRigZoom>()->SetCameraZoom(_zoom);
    }
    glm::vec2 WayOfKeys() const
    {
        const float turn = _look ? _look->X.Value - 180 : Turn, right = InputAction::Find("Horizontal")->Value(),
                    ahead = InputAction::Find("Vertical")->Value();
        return Ahead(turn) * ahead + Ahead(turn + 90) * right;
    }
    // Runs around the road; the camera turns with the player.
    glm::vec2 WayOfRoad(float dt)
    {
        const glm::vec3 at = _hero->GetInternalPosition();
        _self.AnswerGetPixelPosition = at;
        const glm::vec2 way = Road[_next] - glm::vec2(-at.x, at.z);
        if (glm::length(way) < 4)
        {
            _next = (_next + 1) % Road.size();
            ShowWay();
        }
        const float turn = std::remainder(glm::degrees(std::atan2(way.x, -way.y)) + 180 - _look->X.Value, 360.0f);
        _look->X.Value += turn * std::min(1.0f, dt * 1.5f);
        return way;
    }
    void ShowWay()
    {
        const glm::vec2 goal = Road[_next];
        Pathfinding::Instance().OnCreatePath(_hero->GetInternalPosition(), {-goal.x, 0, goal.y}, 1);
    }
    void Step(glm::vec2 way, float dt)
    {
        const float turn = glm::degrees(std::atan2(way.x, -way.y)),
                    faster = Input::Held(Key::Shift) || !Road.empty() ? 12.0f : 0.0f;
        _hero->SetRotation(turn);
        _hero->SetAdvancingRotation(turn);
        glm::vec3 at = _hero->GetInternalPosition();
        at += glm::vec3(-way.x, 0, way.y) * (faster * dt / glm::length(way));
        if (Road.empty() && MapManager::Instance().IsPhysicalCollision(at)) at = _free;
        _free = at;
        _hero->SetPixelPosition(at);
    }

    std::optional<PendingPage> _pending{std::in_place}; // until it is there
    Ref<Actor> _hero;
    Ref<FreeLook> _look;
    glm::vec3 _free{0}; // the last free position
    float _zoom = 20;
    bool _runs = false;
    size_t _next = 0; // index of the next position on the road
    GameMain::Testing::FakeEntity _self{1};
    std::optional<GameMain::Testing::FakeCharacters> _people; // only the player
    std::vector<Ref<MapAmbientSound>> _sounds;
};
}

void ShowLand(Ref<Object> page, std::string_view view)
{
    World::SmoothEdges = true;
    const Ref<Walker> walker = page->Add<Walker>();
    std::istringstream words{std::string(view)};
    words >> walker->Map >> walker->Place.x >> walker->Place.y >> walker->Turn;
    if (Walker::FixedEye eye{}; words >> eye.high >> eye.tilt >> eye.back) walker->Eye = eye;
}

// Returns the position and direction after the page's name, or the default.
static std::string Wanted(const char* otherwise) { return PageArguments.empty() ? otherwise : PageArguments; }
void BuildRavenmoor(Ref<Object> page) { ShowLand(page, "map_a1 " + Wanted("484 538 -26")); }
void BuildAmberfall(Ref<Object> page) { ShowLand(page, "map_b1 " + Wanted("420 548 20")); }
void BuildSilverbrook(Ref<Object> page) { ShowLand(page, "map_c1 " + Wanted("752 706 150")); }
void BuildLandFlight(Ref<Object> page)
{
    ShowLand(page, "map_a1 482 580 -10");
    page->Get<Walker>()->Road = {{470, 540}, {540, 506}, {600, 492}, {643, 485}, {690, 490}, {740, 506},
                                 {812, 540}, {900, 540}, {812, 540}, {804, 620}, {764, 740}, {700, 806},
                                 {604, 880}, {556, 780}, {528, 690}, {512, 640}, {482, 580}};
}
void BuildLandAtNight(Ref<Object> page)
{
    ShowLand(page, Wanted("map_a1 484 538 -26"));
    page->Get<Walker>()->IsNight = true;
}
void BuildLandInSnow(Ref<Object> page)
{
    ShowLand(page, Wanted("map_a1 484 538 -26"));
    page->Get<Walker>()->IsSnow = true;
}
