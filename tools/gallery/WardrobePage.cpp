#include "Pages.h"
#include "actors/ActorMotionController.h"
#include "actors/ActorStepper.h"
#include "actors/Outfit.h"
#include "core/Log.h"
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

namespace
{
// Shapes over a body: its bones, its collision spheres, or the path of the weapon. The page has a list of them.
enum Shapes { NoShapes, BoneShapes, SphereShapes, CapsuleShapes };

// Transparent balls in the world.
struct Balls
{
    Ref<Object> parent;
    std::vector<Ref<Object>> all;
    void Clear()
    {
        for (const Ref<Object>& ball : std::exchange(all, {}))
            Destroy(ball);
    }
    void Add(glm::vec3 position, float radius, Colour colour)
    {
        static const Asset<Mesh> mesh = [] {
            LowPoly shape;
            shape.Ball({0, 0, 0}, glm::vec3(1), Colour(), 10, 6);
            return Asset<Mesh>(shape.Take("Mark"));
        }();
        static const auto material =
            Asset<Material>::Make(Material{.name = "Mark", .blend = Material::Blend::Transparent, .glows = true});
        const Ref<Object> ball = all.emplace_back(Object::Create("Mark", parent));
        ball->SetPosition(position);
        ball->SetLocalScale(glm::vec3(radius));
        const Ref<MeshView> view = ball->Add<MeshView>();
        view->Mesh = mesh;
        view->Material = material;
        view->Tint = colour;
        view->CastsShadow = false;
    }
};

struct Choice // an entry of a list
{
    std::string name;
    uint32_t id; // of a race, an item, a hair or an acce's model
};

// Refined items look like the unrefined one, whose ID is lower by their grade. So only that one is listed.
bool IsUnrefined(const ItemData& item)
{
    return item.Type == ITEM_TYPE_COSTUME || item.GetRefine() == 0 ||
           !ItemData::GetEntityByKeyKey_Id(item.Id - int32_t(item.GetRefine()));
}

std::vector<Choice> ListItems(uint32_t race, auto isWanted)
{
    constexpr int32_t MaxLevel = 200; // above the limits of all items, so that only the race counts
    std::vector<Choice> items{{"none", 0}};
    for (int32_t i = 0; i < ItemData::CountEntities(); ++i)
        if (const ItemData* item = ItemData::GetEntity(i);
            isWanted(*item) && IsUnrefined(*item) && item->CanBeUsedBy(race, MaxLevel))
            items.push_back({fmt::format("{} {}", item->Id, item->ModelReference), uint32_t(item->Id)});
    return items;
}

// Draws an actor without moving its motion on, for pictures.
struct FrozenPose final : Component
{
    void Update(float) override { Host()->Get<Actor>()->EntityTransform(); }
    void LateUpdate(float) override { Host()->Get<Actor>()->OnLateUpdate(); }
};
}

// Shows a character of any race with any equipment and motion, which are chosen in lists.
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

    void Open()
    {
        _world = OpenTestFloor(Host());
        _balls.parent = _world;
        for (int32_t i = 0; i < RaceList::CountEntities(); ++i)
            if (const RaceList* row = RaceList::GetEntity(i);
                Assets::Exists(fmt::format("RaceData/{}.asset", row->Path)))
                _races.push_back({fmt::format("{} {}", row->RaceId, row->Path), uint32_t(row->RaceId)});
        SetChoices(_race, _races);
        _race->Changed.Add(*this, [this](int) { UpdateRace(); });
        for (const auto& part : {_armor, _hair, _weapon, _acce})
            part->Changed.Add(*this, [this](int) { CreateActor(); });
        _mode->Changed.Add(*this, [this](int) { UpdateMode(); });
        _motion->Changed.Add(*this, [this](int) { PlayMotion(); });
        _speed->Changed.Add(*this, [this](float) { PlayMotion(); });
        _shapes->SetOptions({"Nothing over it", "Bones", "Spheres", "Way of the weapon"}); // by Shapes
        SelectArguments();
        if (!Options::Given.picture.empty()) ShowMotionSheet();
    }

    void Update(float) override
    {
        _balls.Clear();
        if (!_actor || !_actor->GetMotionData()) return;
        ListEvents(*_actor->GetMotionData());
        if (_shapes->Index() == BoneShapes) DrawBones();
        if (_shapes->Index() == SphereShapes) DrawSpheres();
        if (_shapes->Index() == CapsuleShapes) DrawCapsules(*_actor->GetMotionData());
    }

private:
    // ---- lists

    // The arguments are race, armour, hair, weapon, mode and motion. The last ones may be missing:
    // "0 11210 1 10 MODE_ONEHAND_SWORD NAME_COMBO_ATTACK_1".
    void SelectArguments()
    {
        std::istringstream arguments(PageArguments);
        std::string mode, motion;
        uint32_t race = 0, armor = 0, hair = 0, weapon = 0;
        arguments >> race >> armor >> hair >> weapon >> mode >> motion;
        SelectId(_race, _races, race);
        UpdateRace();
        SelectId(_armor, _armors, armor);
        SelectId(_hair, _hairs, hair);
        SelectId(_weapon, _weapons, weapon);
        CreateActor();
        SelectName(_mode, mode);
        UpdateMode();
        SelectName(_motion, motion);
        PlayMotion();
    }
    static void SetChoices(const Ref<Dropdown>& list, const std::vector<Choice>& choices) // selects the first one
    {
        std::vector<std::string> names;
        for (const Choice& choice : choices)
            names.push_back(choice.name);
        list->SetOptions(names);
        list->SetQuiet(0);
    }
    static void SelectId(const Ref<Dropdown>& list, const std::vector<Choice>& choices, uint32_t id)
    {
        const auto found = std::ranges::find(choices, id, &Choice::id);
        if (found != choices.end()) list->SetQuiet(int(found - choices.begin()));
    }
    static void SelectName(const Ref<Dropdown>& list, const std::string& name)
    {
        const auto found = std::ranges::find(list->Options(), name);
        if (found != list->Options().end()) list->SetQuiet(int(found - list->Options().begin()));
    }
    static uint32_t SelectedId(const Ref<Dropdown>& list, const std::vector<Choice>& choices)
    {
        return choices.at(size_t(list->Index())).id;
    }

    Outfit SelectedOutfit() const
    {
        return {.Race = SelectedId(_race, _races),
                .Armor = SelectedId(_armor, _armors),
                .Hair = SelectedId(_hair, _hairs),
                .Weapon = SelectedId(_weapon, _weapons),
                .Acce = SelectedId(_acce, _acces)};
    }

    // Fills all other lists with what suits the selected race.
    void UpdateRace()
    {
        const uint32_t race = SelectedId(_race, _races);
        _armors = ListItems(race, [](const ItemData& i) {
            return (i.Type == ITEM_TYPE_ARMOR && i.SubType == ARMOR_BODY) ||
                   (i.Type == ITEM_TYPE_COSTUME && i.SubType == COSTUME_BODY);
        });
        _armors[0] = {"clothes, first cut", 0};
        _armors.insert(_armors.begin() + 1, {"clothes, second cut", 1});
        _weapons = ListItems(race, [](const ItemData& i) {
            return i.Type == ITEM_TYPE_WEAPON || i.Type == ITEM_TYPE_ROD || i.Type == ITEM_TYPE_PICK;
        });
        _acces =
            ListItems(race, [](const ItemData& i) { return i.Type == ITEM_TYPE_COSTUME && i.SubType == COSTUME_ACCE; });
        constexpr uint32_t FirstAcce = 85000; // item ID; models are numbered from there
        for (Choice& acce : _acces)
            acce.id = acce.id ? acce.id - FirstAcce : 0;
        _hairs.clear();
        const Asset<RaceData> data = GameData::Instance().raceManager.Get(race);
        if (data)
            for (const auto& [id, hair] : data->Hairs)
                _hairs.push_back({fmt::format("hair {}", id), id});
        if (_hairs.empty()) _hairs.push_back({"no hair", 0});
        SetChoices(_armor, _armors);
        SetChoices(_hair, _hairs);
        SetChoices(_weapon, _weapons);
        SetChoices(_acce, _acces);
        std::vector<std::string> modes;
        if (data)
            for (const auto& [mode, motions] : data->MotionModeData)
                modes.emplace_back(EnumName(mode));
        _mode->SetOptions(modes);
        _mode->SetQuiet(0);
        CreateActor();
        UpdateMode();
    }

    void CreateActor()
    {
        if (_actor) Destroy(_actor->Host());
        _actor = CreateDisplayActor("Shown", _world, SelectedOutfit());
        _actor->SetRotation(30);
        _actor->SetAdvancingRotation(30);
        PlayMotion();
    }

    // Lists the motions of the selected mode.
    void UpdateMode()
    {
        std::vector<std::string> motions;
        if (const Asset<RaceData>& data = _actor->GetRaceData())
            if (const auto mode = data->MotionModeData.find(Mode()); mode != data->MotionModeData.end())
                for (const auto& [name, variants] : mode->second.Motions)
                    motions.push_back(EnumName(name).empty() ? fmt::format("{}", int32_t(name))
                                                             : std::string(EnumName(name)));
        _motion->SetOptions(motions);
        _motion->SetQuiet(0);
        PlayMotion();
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

    // ---- the motion

    void PlayMotion()
    {
        if (!_actor) return;
        _actor->SetPixelPosition({0, 0, 0});
        _actor->SetMotionMode(Mode());
        _actor->InterceptOnceMotion(Motion(), 0.1f, 0, _speed->Value());
        _lastTime = -1;
    }

    // Lists the motion's events when they happen, the latest first.
    void ListEvents(const RaceMotionData& motion)
    {
        constexpr float FramesPerSecond = 60;
        constexpr size_t PrefixLength = std::string_view("MOTION_EVENT_TYPE_").size(), MaxLength = 400;
        const float now = _actor->GetAttackingElapsedTime();
        const auto listIfNew = [&](const MotionEventData& event) {
            const float time = float(event.Frame) / FramesPerSecond;
            if (time <= _lastTime || time > now) return;
            const std::string_view name = EnumName(event.Type).substr(PrefixLength);
            _pastEvents = fmt::format("{:.2f}  {}\n", time, name) + _pastEvents.substr(0, MaxLength);
        };
        for (const auto& event : motion.MotionEventDataList)
            listIfNew(*event);
        for (const SoundData& sound : motion.SoundDataList)
            listIfNew(sound);
        _lastTime = now;
        _events->SetText(
            fmt::format("{} {:.2f} s of {:.2f}\n{}", EnumName(motion.Name), now, motion.MotionDuration, _pastEvents));
    }

    // ---- shapes

    void DrawBones()
    {
        const Ref<BoneAnimator> animator = _actor->Host()->FindInChildren<BoneAnimator>();
        if (!animator) return;
        for (const auto& bone : animator->Bones().bones)
            _balls.Add(animator->Bone(bone.name)->Position(), 0.02f, Colour(255, 210, 60));
    }
    void DrawSpheres()
    {
        for (const AttachingData& data : _actor->GetRaceData()->AttachingData)
            for (const SphereData& sphere : data.CollisionData.SphereData)
            {
                const Ref<Object> bone =
                    data.IsAttaching ? _actor->FindBoneTransform(PART_MAIN, data.AttachingBoneName) : nullptr;
                const bool isBody = data.CollisionData.CollisionType == COLLISION_TYPE_BODY;
                const Transform& transform = bone ? static_cast<Transform&>(*bone) : _actor->GetLocalTransform();
                _balls.Add(transform.PointToWorld(sphere.Position), sphere.Radius,
                           isBody ? Colour(80, 230, 100, 70) : Colour(80, 130, 255, 70));
            }
    }
    void DrawCapsules(const RaceMotionData& motion)
    {
        constexpr float Centimetre = 0.01f; // the unit of capsules
        for (const HitData& hit : motion.MotionAttackData.HitDataContainer)
            for (const HitDataCapsule& capsule : hit.HitCapsules)
                for (const float share : {0.0f, 0.5f, 1.0f}) // its start, middle and end
                {
                    const glm::vec3 point = glm::mix(capsule.Start, capsule.End, share) * Centimetre;
                    _balls.Add(_actor->GetLocalTransform().PointToWorld(point), 0.03f, Colour(255, 80, 60, 160));
                }
    }

    // ---- sheet of a motion, for pictures

    // Shows a pose every 0.1 seconds, each from the side and in the row below from behind.
    void ShowMotionSheet()
    {
        constexpr int MaxColumns = 12, MaxPoses = 3 * MaxColumns;
        constexpr float Width = 1.7f, Height = 2.3f; // of a tile
        constexpr float Interval = 0.1f;
        constexpr float SideAngle = 60, BackAngle = 200;
        const int poses = std::clamp(int(_actor->GetMotionDuration() / Interval) + 1, 1, MaxPoses);
        const int columns = std::min(poses, MaxColumns);
        const int rows = 2 * ((poses + columns - 1) / columns);
        Host()->Find("Chest")->SetActive(false);
        _world->Find("Land")->SetActive(false);
        Destroy(std::exchange(_actor, {})->Host());
        for (int pose = 0; pose < poses; ++pose)
        {
            const int sideRow = pose / columns * 2;
            const float x = (float(pose % columns) - float(columns - 1) / 2) * Width, time = float(pose) * Interval;
            AddPose({x, float(rows - 1 - sideRow) * Height, 0}, time, SideAngle);
            AddPose({x, float(rows - 2 - sideRow) * Height, 0}, time, BackAngle);
        }
        const Ref<Object> eye = _world->Find("Eye");
        const Ref<Camera> camera = eye->Get<Camera>();
        camera->FieldOfView = 29;
        // The camera goes back until the whole sheet is visible, with a small margin.
        const glm::vec2 viewSize = camera->HalfViewSize(camera->Size()) * 2.0f; // at a distance of 1
        const glm::vec2 sheetSize(float(columns) * Width, float(rows) * Height);
        const float distance = std::max(sheetSize.x / viewSize.x, sheetSize.y / viewSize.y) * 1.04f + 0.5f;
        eye->SetPosition({0, sheetSize.y / 2, -distance});
        eye->SetAngles({0, 0, 0});
    }

    void AddPose(glm::vec3 position, float time, float rotation)
    {
        const Ref<Actor> actor = CreateDisplayActor("Tile", _world, SelectedOutfit());
        Destroy(actor->Host()->Get<ActorStepper>());
        actor->Host()->Add<FrozenPose>();
        actor->SetMotionMode(Mode());
        actor->SetPixelPosition(position);
        actor->SetAdvancingRotation(rotation);
        actor->InterceptOnceMotion(Motion(), 0, 0, 0);
        if (const auto controller = actor->GetModel(PART_MAIN)->GetMotionController()) controller->PlayAt(time);
    }

    Ref<Dropdown> _race, _armor, _hair, _weapon, _acce, _mode, _motion, _shapes;
    Ref<Slider> _speed;
    Ref<Label> _events;
    std::vector<Choice> _races, _armors, _hairs, _weapons, _acces;
    Ref<Object> _world;
    Ref<Actor> _actor;
    Balls _balls;
    std::string _pastEvents; // a line for each
    float _lastTime = -1;    // of the motion in the last update, in seconds
};

void RegisterWardrobe() { RegisterComponent<Wardrobe>("Wardrobe"); }
void BuildWardrobe(Ref<Object> page) { page->Get<Wardrobe>()->Open(); }
