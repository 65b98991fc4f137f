#include "Pages.h"
#include "actors/ActorView.h"
#include "assets/Assets.h"
#include "assets/Scenes.h"
#include "drawing/Camera.h"
#include "drawing/Model.h"
#include "drawing/Snowfall.h"
#include "drawing/World.h"
#include "entities/CharacterManager.h"
#include "land/LandView.h"
#include "physics/Queries.h"
#include "runtime/Routine.h"
#include "ui/Input.h"
#include "world/MapManager.h"
#include <sstream>

using namespace Platform;

namespace
{
// Somebody on a map, seen from behind. Keys move him, the mouse turns him.
class Walker final : public Component
{
public:
    std::string Map;
    glm::vec2 Place{0}; // on the map
    float Turn = 0;     // degrees, clockwise from the north
    float High = 5, Tilt = 6, Back = 12;

    bool IsNight = false;
    std::vector<glm::vec2> Road; // he flies along it by himself

    void Started() override { Start(*this, Open()); }
    void Update(float dt) override
    {
        if (!_land) return;
        const float radians = glm::radians(Turn);
        const glm::vec2 ahead(std::sin(radians), -std::cos(radians)), right(-ahead.y, ahead.x);
        const auto held = [](Key a, Key b) { return float(Input::Held(a) || Input::Held(b)); };
        const glm::vec2 way = ahead * (held(Key::W, Key::Up) - held(Key::S, Key::Down)) + right * (held(Key::D, Key::Right) - held(Key::A, Key::Left));
        const float speed = Input::Held(Key::Shift) ? 60 : 8;
        Place = glm::clamp(Place + way * dt * speed, glm::vec2(1), glm::vec2(_land->size) - 1.0f);
        if (!Road.empty()) Fly(dt);
        if (Input::TouchCount()) Turn += (Input::Touch(0).current.x - Input::Touch(0).last.x) * 0.2f;
        Stand();
    }
    void Destroyed() override
    {
        if (_scene) static_cast<void>(Scenes::Unload(_scene));
    }

private:
    Routine Open()
    {
        GameMain::MapManager::Instance().SetNight(IsNight); // its scene follows
        _scene = co_await Scenes::Load(fmt::format("{0}/{0}.scene", Map), SceneMode::Additive);
        if (!_scene) co_return _work.reset();
        _drawn = Assets::LoadNow<DrawnLand>(fmt::format("{0}/{0}.land", Map));
        _land = &_drawn->land;
        _hero = Object::Create("Hero", Host());
        _hero->Add<GameMain::ActorView>()->Wear({.Armor = 11210, .Hair = 1});
        _eye = Object::Create("Eye", Host());
        const Ref<Camera> camera = _eye->Add<Camera>();
        camera->Near = 0.4f, camera->Far = 3000;
        Stand();
        _work.reset();
    }
    // Round and round, turning gently.
    void Fly(float dt)
    {
        const glm::vec2 way = Road[_next] - Place;
        if (glm::length(way) < 8)
        {
            _next = (_next + 1) % Road.size();
            return;
        }
        Place += glm::normalize(way) * dt * 14.0f;
        const float turn = std::remainder(glm::degrees(std::atan2(way.x, -way.y)) - Turn, 360.0f);
        Turn += turn * std::min(1.0f, dt * 1.5f);
    }
    float HeightAt(glm::vec2 at) const // on bridges, too
    {
        const float ground = _land->Height(at);
        RayHit hit[1];
        const uint32_t decks = 1u << Layers::Find("Object_Terrain").value_or(0);
        return RayCast(ToScene(at, ground + 20), {0, -1, 0}, 20, {decks}, hit) ? hit[0].point.y : ground;
    }
    void Stand()
    {
        const float radians = glm::radians(Turn);
        const glm::vec2 ahead(std::sin(radians), -std::cos(radians)), eye = Place - ahead * Back;
        _hero->SetPosition(ToScene(Place, HeightAt(Place)));
        _hero->SetRotation(glm::quat(glm::vec3(0, radians, 0)));
        _eye->SetPosition(ToScene(eye, std::max(HeightAt(eye) + 1, HeightAt(Place) + High)));
        _eye->SetRotation(glm::quat(glm::vec3(0, glm::radians(180 + Turn), 0)) * glm::quat(glm::vec3(glm::radians(Tilt), 0, 0)));
    }

    std::optional<AtWork> _work{std::in_place}; // until it is there
    Asset<DrawnLand> _drawn;
    const Landscape* _land = nullptr;
    Ref<Scene> _scene;
    Ref<Object> _hero, _eye;
    size_t _next = 0; // place of the road
};
}

void ShowLand(Ref<Object> page, std::string_view view)
{
    World::SmoothEdges = true;
    OpenGameData();
    static GameMain::MapManager maps;
    static GameMain::CharacterManager people;
    if (!GameMain::MapManager::Instantiated()) GameMain::MapManager::Create(maps);
    if (!GameMain::CharacterManager::Instantiated()) GameMain::CharacterManager::Create(people);
    const Ref<Walker> walker = page->Add<Walker>();
    std::istringstream words{std::string(view)};
    words >> walker->Map >> walker->Place.x >> walker->Place.y >> walker->Turn >> walker->High >> walker->Tilt >> walker->Back;
}

void BuildRavenmoor(Ref<Object> page) { ShowLand(page, "map_a1 484 538 -26 5.5 3 12"); }
void BuildAmberfall(Ref<Object> page) { ShowLand(page, "map_b1 420 548 20 5.5 3 12"); }
void BuildSilverbrook(Ref<Object> page) { ShowLand(page, "map_c1 752 706 150 6 3 12"); }
void BuildLandFlight(Ref<Object> page)
{
    ShowLand(page, "map_a1 482 580 -10 6 4 12");
    page->Get<Walker>()->Road = {{482, 580}, {470, 540}, {540, 506}, {600, 492}, {643, 485}, {690, 490}, {740, 506}, {812, 540}, {900, 540},
                                 {812, 540}, {804, 620}, {764, 740}, {700, 806}, {604, 880}, {556, 780}, {528, 690}, {512, 640}};
}
void BuildLandAtNight(Ref<Object> page)
{
    ShowLand(page, "map_a1 484 538 -26 5.5 3 12");
    page->Get<Walker>()->IsNight = true;
}
void BuildLandInSnow(Ref<Object> page)
{
    ShowLand(page, "map_a1 484 538 -26 5.5 3 12");
    page->Add<Snowfall>();
}
