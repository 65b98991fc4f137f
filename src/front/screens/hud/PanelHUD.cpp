#include "screens/hud/PanelHUD.h"
#include "actors/Actor.h"
#include "app/GameSetting.h"
#include "assets/Template.h"
#include "drawing/Camera.h"
#include "entities/CharacterManager.h"
#include "model/GamePlayer.h"
#include "model/events/ConnectionEvents.h"
#include "model/events/SceneEvents.h"
#include "model/events/TargetEvents.h"
#include "runtime/Layers.h"
#include "ui/ScreenPart.h"
#include "ui/Widget.h"

namespace GameMain
{
struct PanelHUD::View
{
    glm::vec3 camera, player; // positions in the world
    glm::mat4 toClip;         // from the world to clip space
    glm::vec2 screenSize;     // pixels
};

void PanelHUD::Created()
{
    Host()->MoveFirst(); // below the buttons of the playing view
    TargetEvents& targets = TargetEvents::Instance();
    targets.EventCreateEntityHUD.Add(*this, [this](const Ref<IGameEntity>& entity) { return CreateActorHUD(entity); });
    targets.EventDeleteEntityHUD.Add(*this, [this](int32_t key) { DeleteEntityHUD(key); });
    ConnectionEvents::Instance().EventPhaseChanged.Add(*this, [this](EnumPhaseNetwork phase) {
        if (phase == Phase_Loading) DeleteAllEntityHUD();
    });
    SceneEvents::Instance().EventOnCullChange.Add(*this, [this] { OnCullChange(); });
    // The view range is shorter in the tower than on other maps.
    SceneEvents::Instance().EventOnMapEnter.Add(
        *this, [this] { OnSettingViewRange(GameSetting::Instance().GetSettingInt(EnumSetting::Game_ViewRange)); });
    ListenToSettings();

    FillPool();
}

// Creates the first plates in advance, so that entering a crowd doesn't cost time.
void PanelHUD::FillPool()
{
    _list.reserve(MaxPooledPlates);
    std::vector<Ref<NamePlate>> plates(InitialPlates);
    for (Ref<NamePlate>& plate : plates)
        plate = _pool.Take();
    for (const Ref<NamePlate>& plate : plates)
        _pool.Return(plate);
}

// ---- settings

void PanelHUD::ListenToSettings()
{
    GameSetting& settings = GameSetting::Instance();
    // Both apply the current value at once, and each later change.
    const auto followNumber = [&](EnumSetting setting, auto apply) {
        settings.Changed<int32_t>(setting).Add(*this, apply);
        apply(settings.GetSettingInt(setting));
    };
    const auto followFlag = [&](EnumSetting setting, bool& value) {
        settings.Changed<bool>(setting).Add(*this, [&value](bool isOn) { value = isOn; });
        value = settings.GetSettingBool(setting);
    };
    followNumber(EnumSetting::Game_ViewRange, [this](int32_t range) { OnSettingViewRange(range); });
    followNumber(EnumSetting::Game_ViewRangeShop, [this](int32_t range) { OnSettingViewRangeShop(range); });
    followFlag(EnumSetting::Interface_ShowCharacterName, _showCharacterName);
    followFlag(EnumSetting::Interface_ShowMonsterName, _showMonsterName);
    followFlag(EnumSetting::Interface_ShowNpcName, _showNpcName);
    // OnSettingViewRangeShop() sets the same flag: the later change wins.
    followFlag(EnumSetting::Interface_ShowShopName, _showShopName);
    constexpr float NormalSize = 5; // the setting's value for plates at their own size
    followNumber(EnumSetting::Interface_NameplateSize,
                 [this](int32_t size) { _nameplateSize = float(size) / NormalSize; });
}

// Plates are shown only in a part of the view range: see GetCullingDistance().
void PanelHUD::OnSettingViewRange(int32_t range) { _cullingDistance = Actor::GetEntityCullRange(float(range) * 0.7f); }

void PanelHUD::OnSettingViewRangeShop(int32_t range)
{
    _showShopName = range > 0;
    _cullingDistanceShop = _showShopName ? float(range) * 0.7f : 0;
}

// Nothing raises the event for this yet: the settings decide.
void PanelHUD::OnCullChange()
{
    const auto layer = Layers::Find("GameEntity");
    if (const Ref<Camera> camera = Camera::Main(); camera && layer)
        _cullingDistance = camera->CullDistances.at(size_t(*layer)) * 0.5f;
}

// ---- owners

Ref<NamePlate> PanelHUD::CreatePlate()
{
    const auto plateTemplate =
        Assets::LoadNow<Platform::Template>(NamePlate::Template + std::string(TemplateExtension));
    const Ref<NamePlate> plate = Instantiate(plateTemplate, Host())->Get<NamePlate>();
    plate->Hide();
    return plate;
}

Ref<EntityHUD> PanelHUD::CreateActorHUD(const Ref<IGameEntity>& entity)
{
    const Ref<IActor> actor = entity->GetActor();
    const bool isShop = entity->GetActorType() == TYPE_SHOP;
    const auto [found, isNew] = (isShop ? _dicShopHUD : _dicEntityHUD).try_emplace(actor.Id());
    if (!isNew) return found->second;
    const Ref<NamePlate> plate = found->second = _pool.Take();
    plate->SetType(entity->GetRace(), entity->GetActorType());
    plate->SetOwner(actor);
    plate->Host()->Name = fmt::to_string(entity->GetVID());
    if (isShop) plate->SetVisibleName(entity->GetVisibleName());
    _list.push_back(plate);
    return plate;
}

void PanelHUD::Release(const Ref<NamePlate>& plate)
{
    const auto found = std::ranges::find(_list, plate);
    if (found == _list.end()) return;
    *found = _list.back(); // the order in the list doesn't matter
    _list.pop_back();
    _pool.Return(plate);
}

void PanelHUD::DeleteEntityHUD(int32_t key)
{
    for (Plates* plates : {&_dicEntityHUD, &_dicShopHUD})
    {
        const auto found = plates->find(key);
        if (found == plates->end()) continue;
        Release(found->second);
        plates->erase(found);
    }
}

void PanelHUD::DeleteAllEntityHUD()
{
    for (Plates* plates : {&_dicEntityHUD, &_dicShopHUD})
    {
        for (const auto& [id, plate] : *plates)
            Release(plate);
        plates->clear();
    }
}

// ---- positions

void PanelHUD::LateUpdate(float)
{
    const Ref<IGameEntity> main = CharacterManager::Instance().GetMainEntity();
    const Ref<Camera> camera = Camera::Main();
    if (!main || !camera) return;
    const glm::vec2 size = camera->Size();
    constexpr float TopBarsHeight = 0.17f; // share of the screen's height
    LabelPlacement::MaxY = size.y * (1 - TopBarsHeight);
    UpdateButtonAreas();
    const View view{.camera = camera->Host()->Position(),
                    .player = main->GetPixelPosition(),
                    .toClip = camera->ToClip(size),
                    .screenSize = size};
    for (const Ref<NamePlate>& plate : _list)
        UpdatePlate(*plate, view);
    SortPlatesByDistance();
}

namespace
{
// Adds the areas of all visible buttons to LabelPlacement::ButtonAreas, except those on the plates.
struct ButtonAreaCollector final : CanvasPass
{
    explicit ButtonAreaCollector(const Object& plateParent) : plates(plateParent) {}
    bool EnterCanvas(Canvas& canvas) override { return !canvas.InWorld; }
    void VisitGraphic(Graphic& graphic, const GroupState& state) override
    {
        const bool isButton = dynamic_cast<const Widget*>(&graphic);
        if (state.alpha <= 0 || !isButton || IsWithin(*graphic.Host(), plates)) return;
        const auto corners = Rectangle::GetOrAdd(*graphic.Host()).Corners();
        LabelPlacement::ButtonAreas.push_back({corners[0], corners[2]});
    }
    const Object& plates; // parent of all plates
};
}

// Keeps the texts of the plates off the buttons on the screen.
void PanelHUD::UpdateButtonAreas()
{
    constexpr double Interval = 0.25; // seconds
    if (Clock::Time() < _nextButtonUpdate) return;
    _nextButtonUpdate = Clock::Time() + Interval;
    LabelPlacement::ButtonAreas.clear();
    ButtonAreaCollector collector(*Host());
    Canvas::Visit(collector);
}

// Get() would also compare the type names of other components, which is too slow for thousands of plates.
static NamePlate* PlateOn(const Object& child)
{
    for (const auto& c : child.Components())
        if (&c->Type() == &TypeOf<NamePlate>) return static_cast<NamePlate*>(c.get());
    return nullptr;
}

// Draws near plates above far ones. Moves only a few each frame, as the order rarely changes.
void PanelHUD::SortPlatesByDistance()
{
    constexpr int MaxMoves = 16;
    constexpr float MinDifference = 0.3f; // units; avoids constant swaps at similar distances
    _shown.clear();
    const auto& children = Host()->Children();
    int moves = 0;
    for (size_t i = 0; i < children.size() && moves < MaxMoves; ++i)
    {
        NamePlate* plate = PlateOn(*children[i]);
        if (!plate || !plate->IsShown()) continue;
        // An insertion sort: the plate goes before the first one that is nearer to the camera.
        auto nearer = _shown.end();
        while (nearer != _shown.begin() && std::prev(nearer)->plate->Distance() + MinDifference < plate->Distance())
            --nearer;
        const size_t newIndex = nearer == _shown.end() ? i : nearer->index;
        for (auto next = nearer; next != _shown.end(); ++next)
            ++next->index;
        _shown.insert(nearer, {plate, newIndex});
        if (newIndex == i) continue;
        children[i]->MoveTo(newIndex);
        ++moves;
    }
}

static constexpr float TalkRange = 3; // units within which the player can talk to an NPC

bool PanelHUD::ShouldShow(const IActor& actor, const IGameEntity& entity, float distance) const
{
    const bool isShop = entity.GetActorType() == TYPE_SHOP;
    const bool isNear = distance <= (isShop ? GetCullingDistanceShop() : GetCullingDistance()) && !actor.IsDead() &&
                        !actor.IsWall() && !actor.IsStoneDoor() && !actor.IsDoor();
    if (!isNear && !entity.IsSelected() && !entity.IsTargeted()) return false;
    if (!_showMonsterName && (actor.IsEnemy() || actor.IsStone())) return false;
    if (!_showNpcName && actor.IsNPC() && distance >= TalkRange) return false; // near ones show the button to talk
    if (!_showCharacterName && actor.IsPC()) return false;
    return (_showShopName || !isShop) && entity.CanSee();
}

// Returns the position of `top` as a share of the screen's size; nullopt if it or the shoulders are off the screen.
static std::optional<glm::vec2> FindScreenPosition(glm::vec3 feet, glm::vec3 top, const glm::mat4& toClip)
{
    constexpr float ShoulderHeight = 0.75f; // share of the body's height
    const glm::vec4 clip = toClip * glm::vec4(top, 1);
    const glm::vec4 shoulders = toClip * glm::vec4(glm::mix(feet, top, ShoulderHeight), 1);
    const glm::vec2 position = glm::vec2(clip) / clip.w * 0.5f + 0.5f;
    const bool isInFront = clip.w >= 0;
    const bool isOnScreen = position.x >= 0 && position.x <= 1 && position.y <= 1 && shoulders.y >= -shoulders.w;
    return isInFront && isOnScreen ? std::optional(position) : std::nullopt;
}

void PanelHUD::UpdatePlate(NamePlate& plate, const View& view) const
{
    constexpr float HorseHeight = 0.7f, PlayerHeight = 1.7f; // units
    constexpr float MinCameraDistance = 3.5f;                // nearer plates would fill the screen
    constexpr float FullSizeDistance = 10;                   // plates farther from the camera shrink
    constexpr float TargetPriority = 100;                    // for LabelPlacement
    const IActor* actor = plate.GetOwner();
    const IGameEntity* entity = actor ? actor->GetEntity().Get() : nullptr;
    if (!entity) return;
    const glm::vec3 feet = entity->GetPixelPosition();
    const float playerDistance = glm::distance(view.player, feet);
    if (!ShouldShow(*actor, *entity, playerDistance)) return plate.Hide();

    const float height = 2 * actor->GetBounds().Extents.y + (actor->IsMountingHorse() ? HorseHeight : 0);
    const glm::vec3 top = feet + glm::vec3(0, height, 0);
    const std::optional<glm::vec2> position = FindScreenPosition(feet, top, view.toClip);
    if (!position) return plate.Hide();

    const bool isPlayer = entity->IsMain();
    const bool isTarget = entity->IsSelected() || entity->IsTargeted();
    // Nothing hides the plate of such an NPC, as it has the button to talk.
    const bool canTalk = entity->IsNPC() && entity->IsClickable() && playerDistance < TalkRange;
    const float cameraDistance = glm::distance(view.camera, top);
    if (!isPlayer && !canTalk && (cameraDistance < MinCameraDistance || actor->IsFadedOut())) return plate.Hide();

    const bool isSeenThroughBuildings =
        isPlayer || isTarget || canTalk || GamePlayer::Instance().IsPartyMemberByVID(entity->GetVID());
    // The middle of a gate, because its top is higher than the roofs.
    const glm::vec3 visiblePoint = entity->GetActorType() == TYPE_WARP ? (feet + top) * 0.5f : top;
    const glm::vec3 playerHead = view.player + glm::vec3(0, PlayerHeight, 0);
    if (!isSeenThroughBuildings && plate.IsBehindBuilding(view.camera, playerHead, visiblePoint)) return plate.Hide();

    const float scale = std::clamp(FullSizeDistance / cameraDistance, 0.1f, 1.0f) * _nameplateSize;
    plate.ShowAt(*position * view.screenSize, scale, cameraDistance);
    plate.PlaceTexts(top, isPlayer ? LabelPlacement::PlayerPriority : isTarget ? TargetPriority : 0);
    if (entity->IsBuilding()) plate.SelfUpdate(); // the button to tear it down
    plate.SetInteractionButtonActive(canTalk);
}
}
