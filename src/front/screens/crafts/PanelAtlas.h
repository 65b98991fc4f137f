#pragma once
#include "core/UpdateManager.h"
#include "ui/Button.h"
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/ListView.h"
#include "world/Pathfinding.h"

namespace GameMain
{
ENUMERATION(EnumAtlasMarkType, int32_t, None, Npc, Warp, Land, Target)

// A mark on the map: an NPC, a gate, a land of a guild or a target.
struct AtlasEntity
{
    EnumAtlasMarkType Type = EnumAtlasMarkType::Npc;
    std::string Name{};
    float X = 0, Y = 0;             // map coordinates; those of a target are global: see MapManager
    uint32_t VID = 0, Id = 0;       // Id: of a guild's land or of a target
    Ref<Rectangle> RectTransform{}; // the mark; null after the marks were cleared
};

// A row of the list beside the map: an NPC or a gate to another map.
struct AtlasListItem
{
    bool IsNpc = true; // false: a gate
    std::string Name;
    int32_t Value = 0; // index in CharacterManager::GetNPCPositions()
    bool operator==(const AtlasListItem&) const = default;
};

class AtlasListRow final : public ListRow<AtlasListItem>
{
public:
    void SetData(const AtlasListItem& item) override;
    void Widgets(auto&& bind)
    {
        bind("Person", _person);
        bind("Warp", _warp);
        bind("Name", _name);
    }

private:
    Ref<Object> _person, _warp;
    Ref<Label> _name;
};

class AtlasList final : public ListView<AtlasListItem>
{
};

// The large map with its marks and a list of the NPCs and gates on it. If the player selects one of them, arrows on the
// ground lead there, and while the map is closed, a small panel shows the name and the distance.
class PanelAtlas final : public UpdateableBehaviour, public DragHandler
{
public:
    static constexpr auto Template = "UserInterface/GUI/Character/PanelAtlas";

    void ShowCanvas() { SetCanvasEnabled(true); }
    void HideCanvas() { SetCanvasEnabled(false); }
    void SetCanvasEnabled(bool isEnabled) { _canvas->SetActive(isEnabled && HasPicture()); }
    bool IsCanvasEnabled() const { return _canvas->Active(); }
    glm::vec2 MapToAtlas(float x, float y) const; // converts map coordinates to a position on the picture
    // Returns the position for the path's panel, in units from the upper edge of the screen. Without it, the panel
    // doesn't move.
    std::function<float()> GetTop;
    float GetBottom() const; // units from the upper edge to what may stand below the path's panel

    void Created() override;
    void OnEnabled() override { SetCanvasEnabled(IsCanvasEnabled()); }
    void OnUpdate(float time) override;
    void Drag(const PointerEvent& event) override;
    void Widgets(auto&& bind)
    {
        bind("Canvas", _canvas);
        bind("Canvas/Title", _textTitle);
        bind("Canvas/Close", _buttonClose);
        bind("Canvas/View/Atlas", _imageAtlas);
        bind("Canvas/View/Atlas/Marks", _atlasMarkRoot);
        bind("Canvas/View/Atlas/Samples/Mark", _atlasMarkPrefab);
        bind("Canvas/View/Atlas/Samples/Land", _landMark);
        bind("Canvas/View/Atlas/Samples/Target", _atlasTarget);
        bind("Canvas/View/Atlas/Self", _selfMark);
        bind("Canvas/View/Atlas/Selected", _atlasSelectedNPC);
        bind("Canvas/People", _panelEntityList);
        bind("Canvas/People/ButtonOpen", _buttonEntityListOpen);
        bind("Canvas/People/ButtonClose", _buttonEntityListClose);
        bind("Canvas/People/List", _pathListView);
        bind("PanelPath", _panelPath);
        bind("PanelPath/Name", _textPathName);
        bind("PanelPath/Distance", _textPathDistance);
        bind("PanelPath/Image/Person", _pathPerson);
        bind("PanelPath/Image/Warp", _pathWarp);
        bind("PanelPath/Close", _buttonPathClose);
    }
    static void Fields(auto& self, auto&& field) { field("PathMaterial", self._pathMaterial); }

private:
    void ListenToMap();
    void OnMapLeave();
    void OnMapEnter();
    bool HasPicture() const;
    std::string GetPicturePath() const { return "ui/Atlas/" + _mapName + "_atlas.png"; }
    Ref<Rectangle> CreateMark(const Ref<Object>& markTemplate, float size);
    void MoveMark(Rectangle& mark, float x, float y) const { mark.SetPosition(MapToAtlas(x, y)); }

    void OnAtlasMarkClear();
    void OnAtlasMarkRegister(uint8_t type, float x, float y);
    void OnLandListReceive();
    void OnTargetCreate(uint32_t id, const std::string& name, uint32_t vid);
    void OnTargetUpdate(uint32_t id, glm::vec2 position);
    void OnTargetDelete(uint32_t id);

    void OnNPCListReceived();
    void OnSelected(const AtlasListItem& item);
    void SetEntityListOpened(bool isOpened);
    void ClosePath();
    void UpdatePath(); // each frame while there is a path
    void UpdatePathPanel() const;
    void AnimateTargets(float time); // lets their marks grow and shrink

    std::string _mapName;
    float _mapWidth = 1, _mapHeight = 1;
    glm::vec2 _atlasSize{1};
    std::vector<AtlasEntity> _atlasEntities, _atlasEntitiesGuildLand, _atlasEntitiesTarget;
    std::unique_ptr<CustomPathfinding> _pathfinding;
    Asset<Material> _pathMaterial;
    glm::vec2 _pathEnd{0};                             // scene coordinates
    bool _isUp = true;                                 // the marks of targets are growing
    static constexpr float _maxSize = 2, _minSize = 1; // scale of these marks
    static constexpr Colour NpcColour{0, 255, 0}, WarpColour{0, 255, 255};

    Ref<Object> _canvas, _atlasMarkRoot, _atlasMarkPrefab, _landMark, _atlasTarget, _panelEntityList, _panelPath,
        _pathPerson, _pathWarp;
    Ref<Rectangle> _selfMark, _atlasSelectedNPC;
    Ref<Image> _imageAtlas;
    Ref<Label> _textTitle, _textPathName, _textPathDistance;
    Ref<AtlasList> _pathListView;
    Ref<Button> _buttonClose, _buttonPathClose, _buttonEntityListOpen, _buttonEntityListClose;
};
}
