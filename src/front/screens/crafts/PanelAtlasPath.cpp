#include "entities/CharacterManager.h"
#include "locale/TR.h"
#include "net/packets/GCWorld.h"
#include "runtime/Clock.h"
#include "screens/crafts/PanelAtlas.h"
#include "world/MapManager.h"
#include <glm/geometric.hpp>

// The list of people and gates, and the path to one of them.
namespace GameMain
{
namespace
{
constexpr float Arrived = 5;
constexpr Colour WayToGate{0x7C, 0xE0, 0xD6, 0xF0};

std::string NameOf(const PacketNpcPosition& npc) { return TR::LocalizeMob(fmt::to_string(npc.NpcId)); }
glm::vec2 SceneOf(const PacketNpcPosition& npc) { return {-float(npc.X), float(npc.Y)}; }
}

void AtlasListRow::SetData(const AtlasListItem& item)
{
    _person->SetActive(item.IsNpc);
    _warp->SetActive(!item.IsNpc);
    _name->SetText(item.Name);
}

void PanelAtlas::OnNPCListReceived()
{
    const auto& people = CharacterManager::Instance().GetNPCPositions();
    std::vector<AtlasListItem> rows;
    for (size_t i = 0; i < people.size(); ++i)
        rows.push_back({people[i].Type == uint8_t(EnumAtlasMarkType::Npc), NameOf(people[i]), int32_t(i)});
    std::ranges::stable_sort(rows, {}, &AtlasListItem::Name);
    _panelEntityList->SetActive(!people.empty());
    _pathListView->ShowSelected(-1);
    _pathListView->SetDataSource(std::make_shared<ObservableList<AtlasListItem>>(std::move(rows)));
}

void PanelAtlas::OnSelected(const AtlasListItem& item)
{
    const auto& people = CharacterManager::Instance().GetNPCPositions();
    const auto main = CharacterManager::Instance().GetMainEntity();
    if (!main || size_t(item.Value) >= people.size()) return;
    const PacketNpcPosition& npc = people[size_t(item.Value)];
    _goal = SceneOf(npc);
    _pathfinding = std::make_unique<CustomPathfinding>(_pathMaterial);
    if (const auto& ribbon = _pathfinding->GetMaterial(); ribbon && !item.IsNpc)
        ribbon->colour = WayToGate; // paths to people stay golden, like all others
    const glm::vec3 from = main->GetPixelPosition();
    _pathfinding->OnCreatePath({from.x, 0, from.z}, {_goal.x, 0, _goal.y}, npc.NpcId);

    UpdatePathPanel();
    _textPathName->SetText(item.Name);
    _textPathDistance->SetText(fmt::format("{:.1f} m", glm::distance(glm::vec2(from.x, from.z), _goal)));
    _pathPerson->SetActive(item.IsNpc);
    _pathWarp->SetActive(!item.IsNpc);
    _atlasSelectedNPC->Host()->SetActive(true);
    _atlasSelectedNPC->Host()->SetParent(_atlasMarkRoot, false);
    constexpr glm::vec2 OverHead{0, 20};
    _atlasSelectedNPC->SetPosition(MapToAtlas(float(npc.X), float(npc.Y)) + OverHead);
}

void PanelAtlas::ClosePath()
{
    _panelPath->SetActive(false);
    _pathfinding.reset();
    _atlasSelectedNPC->Host()->SetActive(false);
    _pathListView->ShowSelected(-1);
}

float PanelAtlas::GetBottom() const
{
    constexpr float Height = 64;
    return (GetTop ? GetTop() : 0) + (_panelPath->Active() ? Height : 0);
}

void PanelAtlas::UpdatePathPanel() const
{
    _panelPath->SetActive(!IsCanvasEnabled()); // an open map shows the goal itself
    if (!GetTop) return;
    Rectangle& place = Rectangle::GetOrAdd(*_panelPath);
    if (const float from = GetTop(); place.Position().y != -from) place.SetPosition({place.Position().x, -from});
}

void PanelAtlas::FollowPath()
{
    UpdatePathPanel();
    _pathfinding->LateUpdate();
    const auto main = CharacterManager::Instance().GetMainEntity();
    if (!main || Clock::Frame() % 10) return;
    const glm::vec3 place = main->GetPixelPosition();
    const float distance = glm::distance(glm::vec2(place.x, place.z), _goal);
    _textPathDistance->SetText(fmt::format("{:.1f} m", distance));
    if (distance <= Arrived) ClosePath();
}

void PanelAtlas::OnUpdate(float time)
{
    if (!MapManager::Instantiated() || !CharacterManager::Instantiated()) return;
    if (_pathfinding) FollowPath();
    if (!IsCanvasEnabled()) return;
    const auto main = CharacterManager::Instance().GetMainEntity();
    if (!main) return;
    const glm::vec3 place = main->GetPixelPosition();
    _selfMark->Host()->SetLocalScale({0.7f, 0.7f, 0});
    PlaceMark(*_selfMark, std::abs(place.x), place.z);
    _selfMark->SetRotation(360 - main->GetRotation());
    Pulse(time);
}
}
