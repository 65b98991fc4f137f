#include "Pages.h"
#include "actors/ActorStepper.h"
#include "actors/Outfit.h"
#include "data/MobTables.h"
#include "drawing/Backdrop.h"
#include "drawing/Camera.h"
#include "drawing/LowPoly.h"

// Bodies of all races, and riders.
using namespace GameMain;
using namespace GameMain::MetaData;

Ref<Object> OpenTestFloor(Ref<Object> page)
{
    OpenGameData();
    const Ref<Backdrop> backdrop = page->Add<Backdrop>();
    backdrop->Show(Assets::LoadNow<Template>("gallery/stand.xml"));
    static const Asset<Mesh> floor = [] {
        LowPoly shape;
        shape.Box({0, -0.5f, 30}, {240, 1, 140}, Colour::Hex(0x7C8C78));
        for (int i = -20; i <= 20; ++i) // a line each metre, to judge distances
        {
            shape.Box({i, 0, 0}, {0.02f, 0.004f, 40}, Colour::Hex(0x66755F));
            shape.Box({0, 0, i}, {40, 0.004f, 0.02f}, Colour::Hex(0x66755F));
        }
        return Asset<Mesh>(shape.Take("Floor"));
    }();
    const Ref<MeshView> view = backdrop->World()->Find("Land")->Add<MeshView>();
    view->Mesh = floor;
    view->Material = Asset<Material>::Make(Material{.name = "Floor"});
    return backdrop->World();
}

// All races side by side in rows as long as the picture is wide, with the characters of players in front.
void BuildRaces(Ref<Object> page)
{
    const Ref<Object> world = OpenTestFloor(page);
    constexpr float RowWidth = 26;
    const int32_t firstRace = std::atoi(PageArguments.c_str()); // 0 without arguments
    glm::vec2 next(0);                                          // position of the next body
    float maxRadius = 0;                                        // of the bodies in this row
    for (int32_t i = 0; i < RaceList::CountEntities(); ++i)
    {
        const RaceList* row = RaceList::GetEntity(i);
        if (row->RaceId && row->RaceId < firstRace) continue; // always shows race 0, to compare the sizes
        const bool isPlayerRace = row->RaceId < int32_t(MAIN_RACE_MAX_NUM);
        // Players wear the model shape_2: no item has the ID 2, and then Outfit takes it for a shape's number.
        const Ref<Actor> actor = CreateDisplayActor(std::string(row->Path), world,
                                                    {.Race = uint32_t(row->RaceId), .Armor = isPlayerRace ? 2u : 0u});
        float radius = 0.8f;
        for (const Ref<ActorModel>& model : actor->GetModels())
            for (const Ref<MeshView>& view : model->GetRenderers())
                radius = std::clamp(view->Mesh->Radius(), radius, 7.0f);
        if (next.x + 2 * radius > RowWidth)
        {
            next = {0, next.y + maxRadius + radius + 0.6f};
            maxRadius = 0;
        }
        actor->SetPixelPosition({next.x + radius - RowWidth / 2, 0, next.y});
        next.x += 2 * radius;
        maxRadius = std::max(maxRadius, radius);
        actor->SetRotation(30);
        actor->SetAdvancingRotation(30);
        actor->InterceptLoopMotion(NAME_WAIT, 0);
    }
    const Ref<Object> eye = world->Find("Eye");
    eye->SetPosition({0, 12, -18});
    eye->SetAngles({24, 0, 0});
    eye->Get<Camera>()->FieldOfView = 44;
}

namespace
{
// Keeps a walking body at its position, like on a treadmill.
struct Treadmill final : Component
{
    void Started() override { _position = Host()->Get<Actor>()->GetInternalPosition(); }
    void Update(float) override { Host()->Get<Actor>()->SetPixelPosition(_position); }
    glm::vec3 _position{0};
};
}

// A rider with a horse in all gaits, and one that attacks from the saddle.
void BuildRiding(Ref<Object> page)
{
    const Ref<Object> world = OpenTestFloor(page);
    constexpr EnumAnimationName Gaits[] = {NAME_WAIT, NAME_WALK, NAME_RUN, NAME_NORMAL_ATTACK};
    for (size_t i = 0; i < std::size(Gaits); ++i)
    {
        const Ref<Actor> horse = CreateDisplayActor("Horse", world, {.Race = Actor::HorseRace});
        Destroy(horse->Host()->Get<ActorStepper>()); // its rider steps it
        // The outfit is race, armour, hair and weapon.
        const Ref<Actor> rider = CreateDisplayActor("Rider", world, {MAIN_RACE_WARRIOR_M, 11210, 1, 10});
        rider->SetPixelPosition({(float(i) - 1.5f) * 3, 0, 2});
        rider->MountHorse(horse);
        rider->AttachActor("saddle", *horse, PART_MAIN);
        rider->SetMotionMode(MODE_HORSE_ONEHAND_SWORD);
        rider->SetRotation(60);
        rider->SetAdvancingRotation(60);
        if (Gaits[i] == NAME_WAIT)
            rider->InterceptLoopMotion(NAME_WAIT, 0);
        else
            rider->SetLoopMotion(Gaits[i], 0, 1);
        rider->SetMoveSpeed(1);
        rider->Host()->Add<Treadmill>();
    }
    const Ref<Object> eye = world->Find("Eye");
    eye->SetPosition({0, 2.6f, -9});
    eye->SetAngles({8, 0, 0});
}
