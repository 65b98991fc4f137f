#include "Pages.h"
#include "actors/ActorMotionController.h"
#include "actors/ActorStepper.h"
#include "actors/Outfit.h"
#include "core/Log.h"
#include "drawing/Backdrop.h"
#include "drawing/Camera.h"
#include "drawing/LowPoly.h"
#include "machine/Options.h"
#include "model/GameData.h"
#include "ui/Dropdown.h"
#include "ui/Label.h"
#include "ui/Slider.h"
#include <sstream>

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
        for (int i = -20; i <= 20; ++i) // a line each metre, to see steps by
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

namespace
{
// Shapes that are drawn over a body: its bones, its collision spheres, or the path of the weapon.
enum Shapes { NoShapes, BoneShapes, SphereShapes, CapsuleShapes };

struct Marks
{
    Ref<Object> parent;
    std::vector<Ref<Object>> all;
    void Clear()
    {
        for (const Ref<Object>& mark : std::exchange(all, {}))
            Destroy(mark);
    }
    void Add(glm::vec3 place, float radius, Colour colour)
    {
        static const Asset<Mesh> ball = [] {
            LowPoly shape;
            shape.Ball({0, 0, 0}, glm::vec3(1), Colour(), 10, 6);
            return Asset<Mesh>(shape.Take("Mark"));
        }();
        static const auto air =
            Asset<Material>::Make(Material{.name = "Mark", .blend = Material::Blend::Transparent, .glows = true});
        const Ref<Object> mark = all.emplace_back(Object::Create("Mark", parent));
        mark->SetPosition(place);
        mark->SetLocalScale(glm::vec3(radius));
        const Ref<MeshView> view = mark->Add<MeshView>();
        view->Mesh = ball;
        view->Material = air;
        view->Tint = colour;
        view->CastsShadow = false;
    }
};

struct Entry
{
    std::string name;
    uint32_t number;
};

// Tells whether an item is the first of those that look alike; its upgrades follow it.
bool IsPlain(const ItemData& item)
{
    return item.Type == ITEM_TYPE_COSTUME || item.GetRefine() == 0 ||
           !ItemData::GetEntityByKeyKey_Id(item.Id - int32_t(item.GetRefine()));
}

std::vector<Entry> ItemsOf(uint32_t race, auto fits)
{
    std::vector<Entry> found{{"none", 0}};
    for (int32_t i = 0; i < ItemData::CountEntities(); ++i)
        if (const ItemData* item = ItemData::GetEntity(i);
            fits(*item) && IsPlain(*item) && item->CanBeUsedBy(race, 200))
            found.push_back({fmt::format("{} {}", item->Id, item->ModelReference), uint32_t(item->Id)});
    return found;
}

// Keeps a walking body in its place, like on a treadmill.
struct StaysThere final : Component
{
    void Started() override { _place = Host()->Get<Actor>()->GetInternalPosition(); }
    void Update(float) override { Host()->Get<Actor>()->SetPixelPosition(_place); }
    glm::vec3 _place{0};
};

// Holds a pose, for pictures.
struct Still final : Component
{
    void Update(float) override { Host()->Get<Actor>()->EntityTransform(); }
    void LateUpdate(float) override { Host()->Get<Actor>()->OnLateUpdate(); }
};
}

class Wardrobe final : public Component
{
public:
    void Widgets(auto&& bind)
    {
        bind("Chest/Rows/Race", _race);
        bind("Chest/Rows/Armor", _armor);
        bind("Chest/Rows/Hair", _hair);
        bind("Chest/Rows/Weapon", _weapon);
        bind("Chest/Rows/Acce", _acce);
        bind("Chest/Rows/Mode", _mode);
        bind("Chest/Rows/Motion", _motion);
        bind("Chest/Rows/Shapes", _shapes);
        bind("Chest/Speed", _speed);
        bind("Chest/Events", _events);
    }

    // "0 11210 1 10 MODE_ONEHAND_SWORD NAME_COMBO_ATTACK_1": race, armour, hair, weapon, mode and motion to begin with.
    void Begin()
    {
        _world = OpenTestFloor(Host());
        _marks.parent = _world;
        for (int32_t i = 0; i < RaceList::CountEntities(); ++i)
            if (const RaceList* row = RaceList::GetEntity(i);
                Assets::Exists(fmt::format("RaceData/{}.asset", row->Path)))
                _races.push_back({fmt::format("{} {}", row->RaceId, row->Path), uint32_t(row->RaceId)});
        Fill(_race, _races, 0);
        _race->Changed.Add(*this, [this](int) { ChooseRace(); });
        for (const auto& part : {_armor, _hair, _weapon, _acce})
            part->Changed.Add(*this, [this](int) { Dress(); });
        _mode->Changed.Add(*this, [this](int) { ChooseMode(); });
        _motion->Changed.Add(*this, [this](int) { Play(); });
        _speed->Changed.Add(*this, [this](float) { Play(); });
        _shapes->SetOptions({"Nothing over it", "Bones", "Spheres", "Way of the weapon"});
        std::istringstream words(PageArguments);
        std::string mode, motion;
        uint32_t race = 0, armor = 0, hair = 0, weapon = 0;
        words >> race >> armor >> hair >> weapon >> mode >> motion;
        Pick(_race, _races, race);
        ChooseRace();
        Pick(_armor, _armors, armor);
        Pick(_hair, _hairs, hair);
        Pick(_weapon, _weapons, weapon);
        Dress();
        PickNamed(_mode, mode);
        ChooseMode();
        PickNamed(_motion, motion);
        Play();
        if (!Options::Given.picture.empty()) ShowSheet();
    }

    void Update(float) override
    {
        _marks.Clear();
        if (!_actor || !_actor->GetMotionData()) return;
        NameEvents(*_actor->GetMotionData());
        if (_shapes->Index() == BoneShapes) MarkBones();
        if (_shapes->Index() == SphereShapes) MarkSpheres();
        if (_shapes->Index() == CapsuleShapes) MarkCapsules(*_actor->GetMotionData());
    }

private:
    static void Fill(const Ref<Dropdown>& list, const std::vector<Entry>& entries, int index)
    {
        std::vector<std::string> names;
        for (const Entry& entry : entries)
            names.push_back(entry.name);
        list->SetOptions(names);
        list->SetQuiet(index);
    }
    static void Pick(const Ref<Dropdown>& list, const std::vector<Entry>& entries, uint32_t number)
    {
        const auto found = std::ranges::find(entries, number, &Entry::number);
        if (found != entries.end()) list->SetQuiet(int(found - entries.begin()));
    }
    static void PickNamed(const Ref<Dropdown>& list, const std::string& name)
    {
        const auto found = std::ranges::find(list->Options(), name);
        if (found != list->Options().end()) list->SetQuiet(int(found - list->Options().begin()));
    }
    static uint32_t Chosen(const Ref<Dropdown>& list, const std::vector<Entry>& entries)
    {
        return entries.at(size_t(list->Index())).number;
    }

    Outfit Chosen() const
    {
        return {Chosen(_race, _races), Chosen(_armor, _armors), Chosen(_hair, _hairs), Chosen(_weapon, _weapons),
                Chosen(_acce, _acces)};
    }

    void ChooseRace()
    {
        const uint32_t race = Chosen(_race, _races);
        _armors = ItemsOf(race, [](const ItemData& i) {
            return (i.Type == ITEM_TYPE_ARMOR && i.SubType == ARMOR_BODY) ||
                   (i.Type == ITEM_TYPE_COSTUME && i.SubType == COSTUME_BODY);
        });
        _armors[0] = {"clothes, first cut", 0};
        _armors.insert(_armors.begin() + 1, {"clothes, second cut", 1});
        _weapons = ItemsOf(race, [](const ItemData& i) {
            return i.Type == ITEM_TYPE_WEAPON || i.Type == ITEM_TYPE_ROD || i.Type == ITEM_TYPE_PICK;
        });
        _acces =
            ItemsOf(race, [](const ItemData& i) { return i.Type == ITEM_TYPE_COSTUME && i.SubType == COSTUME_ACCE; });
        for (Entry& acce : _acces)
            acce.number = acce.number ? acce.number - 85000 : 0;
        _hairs.clear();
        const Asset<RaceData> data = GameData::Instance().raceManager.Get(race);
        if (data)
            for (const auto& [id, hair] : data->Hairs)
                _hairs.push_back({fmt::format("hair {}", id), id});
        if (_hairs.empty()) _hairs.push_back({"no hair", 0});
        Fill(_armor, _armors, 0);
        Fill(_hair, _hairs, 0);
        Fill(_weapon, _weapons, 0);
        Fill(_acce, _acces, 0);
        std::vector<std::string> modes;
        if (data)
            for (const auto& [mode, motions] : data->MotionModeData)
                modes.emplace_back(EnumName(mode));
        _mode->SetOptions(modes);
        _mode->SetQuiet(0);
        Dress();
        ChooseMode();
    }

    void Dress()
    {
        if (_actor) Destroy(_actor->Host());
        _actor = CreateDisplayActor("Shown", _world, Chosen());
        _actor->SetRotation(30);
        _actor->SetAdvancingRotation(30);
        Play();
    }

    void ChooseMode()
    {
        std::vector<std::string> motions;
        if (const Asset<RaceData>& data = _actor->GetRaceData())
            if (const auto mode = data->MotionModeData.find(Mode()); mode != data->MotionModeData.end())
                for (const auto& [name, variants] : mode->second.Motions)
                    motions.push_back(EnumName(name).empty() ? fmt::format("{}", int32_t(name))
                                                             : std::string(EnumName(name)));
        _motion->SetOptions(motions);
        _motion->SetQuiet(0);
        Play();
    }

    EnumAnimationMode Mode() const
    {
        EnumAnimationMode mode = MODE_GENERAL;
        if (!_mode->Options().empty()) ReadEnum(_mode->Options()[size_t(_mode->Index())], mode);
        return mode;
    }
    EnumAnimationName Motion() const
    {
        EnumAnimationName name = NAME_WAIT;
        if (_motion->Options().empty()) return name;
        const std::string& text = _motion->Options()[size_t(_motion->Index())];
        return ReadEnum(text, name) ? name : EnumAnimationName(std::atoi(text.c_str()));
    }

    void Play()
    {
        if (!_actor) return;
        _actor->SetPixelPosition({0, 0, 0});
        _actor->SetMotionMode(Mode());
        _actor->InterceptOnceMotion(Motion(), 0.1f, 0, _speed->Value());
        _last = -1;
    }

    // Shows the names of events when they happen; the latest ones stay.
    void NameEvents(const RaceMotionData& motion)
    {
        const float now = _actor->GetAttackingElapsedTime();
        const auto tell = [&](const MotionEventData& event) {
            const float time = float(event.Frame) / 60;
            if (time > _last && time <= now)
                _heard = fmt::format("{:.2f}  {}\n", time, EnumName(event.Type).substr(18)) + _heard.substr(0, 400);
        };
        for (const auto& event : motion.MotionEventDataList)
            tell(*event);
        for (const SoundData& sound : motion.SoundDataList)
            tell(sound);
        _last = now;
        _events->SetText(
            fmt::format("{} {:.2f} s of {:.2f}\n{}", EnumName(motion.Name), now, motion.MotionDuration, _heard));
    }

    void MarkBones()
    {
        const Ref<BoneAnimator> animator = _actor->Host()->FindInChildren<BoneAnimator>();
        if (!animator) return;
        for (const auto& bone : animator->Bones().bones)
            _marks.Add(animator->Bone(bone.name)->Position(), 0.02f, Colour(255, 210, 60));
    }
    void MarkSpheres()
    {
        for (const AttachingData& data : _actor->GetRaceData()->AttachingData)
            for (const SphereData& sphere : data.CollisionData.SphereData)
            {
                const Ref<Object> bone =
                    data.IsAttaching ? _actor->FindBoneTransform(PART_MAIN, data.AttachingBoneName) : nullptr;
                const bool isBody = data.CollisionData.CollisionType == COLLISION_TYPE_BODY;
                _marks.Add(
                    (bone ? static_cast<Transform&>(*bone) : _actor->GetLocalTransform()).PointToWorld(sphere.Position),
                    sphere.Radius, isBody ? Colour(80, 230, 100, 70) : Colour(80, 130, 255, 70));
            }
    }
    void MarkCapsules(const RaceMotionData& motion)
    {
        for (const HitData& hit : motion.MotionAttackData.HitDataContainer)
            for (const HitDataCapsule& capsule : hit.HitCapsules)
                for (const float share : {0.0f, 0.5f, 1.0f})
                    _marks.Add(
                        _actor->GetLocalTransform().PointToWorld(glm::mix(capsule.Start, capsule.End, share) * 0.01f),
                        0.03f, Colour(255, 80, 60, 160));
    }

    // One motion, a tile every 0.1 seconds: from the side, and below from behind.
    void ShowSheet()
    {
        constexpr int Most = 12;
        constexpr float Width = 1.7f, Height = 2.3f, Step = 0.1f, Side = 60, Behind = 200;
        const int count = std::clamp(int(_actor->GetMotionDuration() / Step) + 1, 1, 3 * Most),
                  columns = std::min(count, Most);
        const int rows = 2 * ((count + columns - 1) / columns);
        Host()->Find("Chest")->SetActive(false);
        _world->Find("Land")->SetActive(false);
        Destroy(std::exchange(_actor, {})->Host());
        for (int i = 0; i < 2 * count; ++i)
        {
            const int tile = i / 2, row = tile / columns * 2 + i % 2;
            ShowTile({(float(tile % columns) - float(columns - 1) / 2) * Width, float(rows - 1 - row) * Height, 0},
                     float(tile) * Step, i % 2 ? Behind : Side);
        }
        const Ref<Object> eye = _world->Find("Eye");
        const Ref<Camera> camera = eye->Get<Camera>();
        camera->FieldOfView = 29;
        const glm::vec2 sight = camera->HalfViewSize(camera->Size()) * 2.0f,
                        sheet(float(columns) * Width, float(rows) * Height);
        eye->SetPosition({0, sheet.y / 2, -std::max(sheet.x / sight.x, sheet.y / sight.y) * 1.04f - 0.5f});
        eye->SetAngles({0, 0, 0});
    }

    void ShowTile(glm::vec3 place, float time, float rotation)
    {
        const Ref<Actor> tile = CreateDisplayActor("Tile", _world, Chosen());
        Destroy(tile->Host()->Get<ActorStepper>());
        tile->Host()->Add<Still>();
        tile->SetMotionMode(Mode());
        tile->SetPixelPosition(place);
        tile->SetAdvancingRotation(rotation);
        tile->InterceptOnceMotion(Motion(), 0, 0, 0);
        if (const auto controller = tile->GetModel(PART_MAIN)->GetMotionController()) controller->PlayAt(time);
    }

    Ref<Dropdown> _race, _armor, _hair, _weapon, _acce, _mode, _motion, _shapes;
    Ref<Slider> _speed;
    Ref<Label> _events;
    std::vector<Entry> _races, _armors, _hairs, _weapons, _acces;
    Ref<Object> _world;
    Ref<Actor> _actor;
    Marks _marks;
    std::string _heard;
    float _last = -1;
};

void RegisterWardrobe() { RegisterComponent<Wardrobe>("Wardrobe"); }
void BuildWardrobe(Ref<Object> page) { page->Get<Wardrobe>()->Begin(); }

// All races side by side, with the heroes in front, in rows as long as the picture is wide.
void BuildRaces(Ref<Object> page)
{
    const Ref<Object> world = OpenTestFloor(page);
    constexpr float RowWidth = 26;
    const int32_t first = std::atoi(PageArguments.c_str());
    glm::vec2 next(0);
    float deepest = 0;
    for (int32_t i = 0; i < RaceList::CountEntities(); ++i)
    {
        const RaceList* row = RaceList::GetEntity(i);
        if (row->RaceId && row->RaceId < first) continue;
        const bool isHero = row->RaceId < int32_t(MAIN_RACE_MAX_NUM);
        const Ref<Actor> actor = CreateDisplayActor(std::string(row->Path), world,
                                                    {.Race = uint32_t(row->RaceId), .Armor = isHero ? 2u : 0u});
        float radius = 0.8f;
        for (const Ref<ActorModel>& model : actor->GetModels())
            for (const Ref<MeshView>& view : model->GetRenderers())
                radius = std::clamp(view->Mesh->Radius(), radius, 7.0f);
        if (next.x + 2 * radius > RowWidth)
        {
            next = {0, next.y + deepest + radius + 0.6f};
            deepest = 0;
        }
        actor->SetPixelPosition({next.x + radius - RowWidth / 2, 0, next.y});
        next.x += 2 * radius;
        deepest = std::max(deepest, radius);
        actor->SetRotation(30);
        actor->SetAdvancingRotation(30);
        actor->InterceptLoopMotion(NAME_WAIT, 0);
    }
    const Ref<Object> eye = world->Find("Eye");
    eye->SetPosition({0, 12, -18});
    eye->SetAngles({24, 0, 0});
    eye->Get<Camera>()->FieldOfView = 44;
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
        rider->Host()->Add<StaysThere>();
    }
    const Ref<Object> eye = world->Find("Eye");
    eye->SetPosition({0, 2.6f, -9});
    eye->SetAngles({8, 0, 0});
}
