#include "entities/CharacterManager.h"
#include "locale/TR.h"
#include "net/packets/GCWorld.h"
#include "runtime/Clock.h"
#include "screens/crafts/PanelAtlas.h"
#include "text/SortingKey.h"
#include "world/MapManager.h"
#include <glm/geometric.hpp>

// The list of NPCs and gates, and the path to one of them.
namespace GameMain
{
namespace
{
constexpr Colour NpcPathColour{0x8C, 0xE8, 0x78, 0xF0}, GatePathColour{0x7C, 0xE0, 0xD6, 0xF0};

std::string GetName(const PacketNpcPosition& npc) { return TR::LocalizeMob(fmt::to_string(npc.NpcId)); }
glm::vec2 GetScenePosition(const PacketNpcPosition& npc) { return {-float(npc.X), float(npc.Y)}; }
std::string DistanceText(float distance) { return fmt::format("{:.1f} m", distance); }
}

void AtlasListRow::SetData(const AtlasListItem& item)
{
    _person->SetActive(item.IsNpc);
    _warp->SetActive(!item.IsNpc);
    _name->SetText(item.Name);
}

void PanelAtlas::OnNPCListReceived()
{
    const auto& npcs = CharacterManager::Instance().GetNPCPositions();
    std::multimap<std::string, AtlasListItem> sorted; // equal names keep their order
    for (size_t i = 0; i < npcs.size(); ++i)
    {
        const std::string name = GetName(npcs[i]);
        const bool isNpc = npcs[i].Type == uint8_t(EnumAtlasMarkType::Npc);
        sorted.emplace(SortingKey(name), AtlasListItem{.IsNpc = isNpc, .Name = name, .Value = int32_t(i)});
    }
    std::vector<AtlasListItem> rows;
    for (auto& [key, row] : sorted)
        rows.push_back(std::move(row));
    _panelEntityList->SetActive(!npcs.empty());
    _pathListView->ShowSelected(-1);
    _pathListView->SetDataSource(std::make_shared<ObservableList<AtlasListItem>>(std::move(rows)));
}

void PanelAtlas::OnSelected(const AtlasListItem& item)
{
    const auto& npcs = CharacterManager::Instance().GetNPCPositions();
    const auto player = CharacterManager::Instance().GetMainEntity();
    if (!player || size_t(item.Value) >= npcs.size()) return;
    const PacketNpcPosition& npc = npcs[size_t(item.Value)];
    _pathEnd = GetScenePosition(npc);
    _pathfinding = std::make_unique<CustomPathfinding>(_pathMaterial);
    const std::shared_ptr<Material>& material = _pathfinding->GetMaterial();
    if (material) material->colour = item.IsNpc ? NpcPathColour : GatePathColour; // paths to quests are yellow
    const glm::vec3 start = player->GetPixelPosition();
    _pathfinding->OnCreatePath({start.x, 0, start.z}, {_pathEnd.x, 0, _pathEnd.y}, npc.NpcId);

    UpdatePathPanel();
    _textPathName->SetText(item.Name);
    _textPathDistance->SetText(DistanceText(glm::distance(glm::vec2(start.x, start.z), _pathEnd)));
    _pathPerson->SetActive(item.IsNpc);
    _pathWarp->SetActive(!item.IsNpc);
    _atlasSelectedNPC->Host()->SetActive(true);
    _atlasSelectedNPC->Host()->SetParent(_atlasMarkRoot, false);
    constexpr glm::vec2 AboveMark{0, 20}; // units
    _atlasSelectedNPC->SetPosition(MapToAtlas(float(npc.X), float(npc.Y)) + AboveMark);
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
    constexpr float PanelHeight = 64; // units
    const float top = GetTop ? GetTop() : 0;
    return _panelPath->Active() ? top + PanelHeight : top;
}

void PanelAtlas::UpdatePathPanel() const
{
    _panelPath->SetActive(!IsCanvasEnabled()); // an open map shows the end of the path itself
    if (!GetTop) return;
    Rectangle& panel = Rectangle::GetOrAdd(*_panelPath);
    const float y = -GetTop();
    if (panel.Position().y != y) panel.SetPosition({panel.Position().x, y});
}

void PanelAtlas::UpdatePath()
{
    constexpr float ArrivalDistance = 5;       // units
    constexpr int FramesBetweenDistances = 10; // the text needn't change each frame
    UpdatePathPanel();
    const bool isQuestPath = Pathfinding::Instantiated() && Pathfinding::Instance().Path().IsPathTo(_pathEnd);
    if (!isQuestPath) _pathfinding->LateUpdate(); // else a second row of arrows would run beside that of the quest
    const auto player = CharacterManager::Instance().GetMainEntity();
    if (!player || Clock::Frame() % FramesBetweenDistances) return;
    const glm::vec3 position = player->GetPixelPosition();
    const float distance = glm::distance(glm::vec2(position.x, position.z), _pathEnd);
    _textPathDistance->SetText(DistanceText(distance));
    if (distance <= ArrivalDistance) ClosePath();
}

void PanelAtlas::OnUpdate(float time)
{
    if (!MapManager::Instantiated() || !CharacterManager::Instantiated()) return;
    if (_pathfinding) UpdatePath();
    if (!IsCanvasEnabled()) return;
    const auto player = CharacterManager::Instance().GetMainEntity();
    if (!player) return;
    const glm::vec3 position = player->GetPixelPosition();
    _selfMark->Host()->SetLocalScale({0.7f, 0.7f, 0});      // the layout has it larger
    MoveMark(*_selfMark, std::abs(position.x), position.z); // X is negative in the scene, but positive on maps
    _selfMark->SetRotation(360 - player->GetRotation());    // headings turn clockwise, rectangles counter-clockwise
    AnimateTargets(time);
}
}
