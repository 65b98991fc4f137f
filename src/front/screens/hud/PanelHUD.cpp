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
struct PanelHUD::Sight
{
    glm::vec3 eye, main;
    glm::mat4 toClip;
    glm::vec2 pixels; // size of the screen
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

    constexpr size_t AtStart = 256;
    _list.reserve(2048);
    std::vector<Ref<NamePlate>> plates(AtStart);
    for (Ref<NamePlate>& plate : plates)
        plate = _pool.Take();
    for (const Ref<NamePlate>& plate : plates)
        _pool.Return(plate);
}

// ---- settings

void PanelHUD::ListenToSettings()
{
    GameSetting& settings = GameSetting::Instance();
    const auto number = [&](EnumSetting setting, auto take) {
        settings.Changed<int32_t>(setting).Add(*this, take);
        take(settings.GetSettingInt(setting));
    };
    const auto flag = [&](EnumSetting setting, bool& value) {
        settings.Changed<bool>(setting).Add(*this, [&value](bool isShown) { value = isShown; });
        value = settings.GetSettingBool(setting);
    };
    number(EnumSetting::Game_ViewRange, [this](int32_t range) { OnSettingViewRange(range); });
    number(EnumSetting::Game_ViewRangeShop, [this](int32_t range) { OnSettingViewRangeShop(range); });
    flag(EnumSetting::Interface_ShowCharacterName, _showCharacterName);
    flag(EnumSetting::Interface_ShowMonsterName, _showMonsterName);
    flag(EnumSetting::Interface_ShowNpcName, _showNpcName);
    // The shops' view range also sets it: the later change wins.
    flag(EnumSetting::Interface_ShowShopName, _showShopName);
    number(EnumSetting::Interface_NameplateSize, [this](int32_t size) { _nameplateSize = float(size) / 10 * 2; });
}

void PanelHUD::OnSettingViewRange(int32_t range) { _cullingDistance = Actor::GetEntityCullRange(float(range) * 0.7f); }

void PanelHUD::OnSettingViewRangeShop(int32_t range)
{
    _showShopName = range > 0;
    _cullingDistanceShop = _showShopName ? float(range) * 0.7f : 0;
}

void PanelHUD::OnCullChange()
{
    const auto layer = Layers::Find("GameEntity");
    if (const Ref<Camera> camera = Camera::Main(); camera && layer)
        _cullingDistance = camera->CullDistances.at(size_t(*layer)) * 0.5f;
}

// ---- owners

Ref<NamePlate> PanelHUD::MakePlate()
{
    const Ref<Object> made =
        Instantiate(Assets::LoadNow<Platform::Template>(NamePlate::Template + std::string(TemplateExtension)), Host());
    const Ref<NamePlate> plate = made->Get<NamePlate>();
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
    *found = _list.back();
    _list.pop_back();
    _pool.Return(plate);
}

void PanelHUD::DeleteEntityHUD(int32_t key)
{
    for (Plates* plates : {&_dicEntityHUD, &_dicShopHUD})
    {
        const auto found = plates->find(key);
        if (found == plates->end()) continue;
        if (found->second->IsShop() != (plates == &_dicShopHUD)) return;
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
    constexpr float Bars = 0.17f; // share of the screen's height, at the upper edge
    LabelPlacement::MaxY = size.y * (1 - Bars);
    KeepTextsOffButtons();
    const Sight sight{camera->Host()->Position(), main->GetPixelPosition(), camera->ToClip(size), size};
    for (const Ref<NamePlate>& plate : _list)
        Place(*plate, sight);
    PutNearOnesOnTop();
}

namespace
{
struct ButtonsPass final : CanvasPass
{
    explicit ButtonsPass(const Object& without) : plates(without) { LabelPlacement::ButtonAreas.clear(); }
    bool EnterCanvas(Canvas& canvas) override { return !canvas.InWorld; }
    void VisitGraphic(Graphic& graphic, const GroupState& state) override
    {
        if (state.alpha <= 0 || !dynamic_cast<const Widget*>(&graphic) || IsWithin(*graphic.Host(), plates)) return;
        const auto corners = Rectangle::GetOrAdd(*graphic.Host()).Corners();
        LabelPlacement::ButtonAreas.push_back({corners[0], corners[2]});
    }
    const Object& plates;
};
}

void PanelHUD::KeepTextsOffButtons()
{
    constexpr double Pause = 0.25;
    if (Clock::Time() < _nextLook) return;
    _nextLook = Clock::Time() + Pause;
    ButtonsPass pass(*Host());
    Canvas::Visit(pass);
}

// Get() would also compare the type names of other components, which is too slow for thousands of plates.
static NamePlate* PlateOn(const Object& child)
{
    for (const auto& c : child.Components())
        if (&c->Type() == &TypeOf<NamePlate>) return static_cast<NamePlate*>(c.get());
    return nullptr;
}

// Draws near plates above far ones. Moves only a few each frame, as the order rarely changes.
void PanelHUD::PutNearOnesOnTop()
{
    constexpr int Most = 16;
    constexpr float Alike = 0.3f; // units; avoids constant swaps at similar distances
    _shown.clear();
    const auto& children = Host()->Children();
    int moved = 0;
    for (size_t i = 0; i < children.size() && moved < Most; ++i)
    {
        NamePlate* plate = PlateOn(*children[i]);
        if (!plate || !plate->IsShown()) continue;
        auto above = _shown.end(); // the lowest of those that are nearer
        while (above != _shown.begin() && std::prev(above)->plate->Distance() + Alike < plate->Distance())
            --above;
        const size_t index = above == _shown.end() ? i : above->index;
        for (auto next = above; next != _shown.end(); ++next)
            ++next->index;
        _shown.insert(above, {plate, index});
        if (index == i) continue;
        children[i]->MoveTo(index);
        ++moved;
    }
}

static constexpr float TalkRange = 3;

bool PanelHUD::IsShown(const IActor& actor, const IGameEntity& entity, float distance) const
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

void PanelHUD::Place(NamePlate& plate, const Sight& sight) const
{
    // Nearest: no plates closer to the camera.
    constexpr float Rider = 0.7f, WholeSize = 10, Head = 1.7f, Nearest = 3.5f;
    // Chosen: priority of a target's name; Shoulders: must be on the screen.
    constexpr float Chosen = 100, Shoulders = 0.75f;
    const IActor* actor = plate.GetOwner();
    const IGameEntity* entity = actor ? actor->GetEntity().Get() : nullptr;
    if (!entity) return;
    const glm::vec3 feet = entity->GetPixelPosition();
    const float distance = glm::distance(sight.main, feet);
    if (!IsShown(*actor, *entity, distance)) return plate.Hide();

    const glm::vec3 top =
        feet + glm::vec3(0, 2 * actor->GetBounds().Extents.y + (actor->IsMountingHorse() ? Rider : 0), 0);
    const glm::vec4 clip = sight.toClip * glm::vec4(top, 1);
    const glm::vec2 seen = glm::vec2(clip) / clip.w * 0.5f + 0.5f;
    const glm::vec4 shoulders = sight.toClip * glm::vec4(glm::mix(feet, top, Shoulders), 1);
    if (clip.w < 0 || !(seen.x >= 0 && seen.x <= 1 && shoulders.y >= -shoulders.w && seen.y <= 1)) return plate.Hide();

    const float away = glm::distance(sight.eye, top);
    // Such an NPC always has its plate.
    const bool canTalk = entity->IsNPC() && entity->IsClickable() && distance < TalkRange;
    if (away < Nearest && !entity->IsMain() && !canTalk) return plate.Hide();
    const bool isChosen = entity->IsSelected() || entity->IsTargeted();
    const bool isKnown = entity->IsMain() || isChosen || GamePlayer::Instance().IsPartyMemberByVID(entity->GetVID());
    if (actor->IsFadedOut() && !entity->IsMain() && !canTalk) return plate.Hide();
    // Gates are higher than roofs.
    const glm::vec3 middle = entity->GetActorType() == TYPE_WARP ? (feet + top) * 0.5f : top;
    if (!isKnown && !canTalk && plate.IsBehindHouse(sight.eye, sight.main + glm::vec3(0, Head, 0), middle))
        return plate.Hide();
    const float scale = std::clamp(WholeSize / away, 0.1f, 1.0f) * _nameplateSize;
    plate.ShowAt(seen * sight.pixels, scale, away);
    plate.FadeName(top, entity->IsMain() ? LabelPlacement::PlayerPriority : isChosen ? Chosen : 0);
    if (entity->IsBuilding()) plate.SelfUpdate();
    plate.SetInteractionButtonActive(entity->IsNPC() && entity->IsClickable() && distance < TalkRange);
}
}
