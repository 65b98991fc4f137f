#pragma once
#include "core/UpdateManager.h"
#include "ui/Button.h"
#include "ui/Canvas.h"
#include "ui/Image.h"

namespace GameMain
{
class IGameEntity;

// The part of the map's picture around the player, clipped to the widget's area. The caller sets two vectors:
// "_Size" = width and height of the widget, width and height of the map in map units;
// "_Padding" = the player's X and Y on the map, screen units per map unit, unused.
class MiniMapPicture final : public Image
{
public:
    void Draw(Painter& painter) override;
};

// A character's dot on the small map.
struct MinimapEntity
{
    Ref<IGameEntity> entity; // looked up again while null
    uint32_t vid = 0;
    glm::vec2 position{0}; // from the middle, y up
    float scale = 0;       // 1 = a dot with a diameter of 4 units
    Colour colour;         // transparent: not drawn, because it is too far away or the player's own
};

// Draws all dots. A dot costs no more than its record, so there may be thousands.
class MiniMapDots final : public Graphic
{
public:
    MiniMapDots() { PointerTarget = false; }
    std::vector<MinimapEntity> All;
    MinimapEntity* Find(uint32_t vid); // null without one
    void Draw(Painter& painter) override;
    static void Fields(auto& self, auto&& field) { Graphic::Fields(self, field); }
};

// The small map in the corner, with the player in its middle.
class PanelMiniMap final : public UpdateableBehaviour
{
public:
    static constexpr auto Template = "UserInterface/GUI/MainUI/PanelMiniMap";
    static constexpr int Order = 1100; // of LateUpdate: after the cameras, which have 1000

    void ShowCanvas() { SetCanvasEnabled(true); }
    void HideCanvas() { SetCanvasEnabled(false); }
    void SetCanvasEnabled(bool isShown) { _canvas->SetEnabled(isShown); }
    bool IsCanvasEnabled() const { return _canvas->Enabled(); }
    float GetMagnification() const { return _minimapMagnification; }

    void Created() override;
    void OnUpdate(float time) override;
    void LateUpdate(float) override;
    void Widgets(auto&& bind)
    {
        bind("Canvas", _canvas);
        bind("Canvas/Map/Picture", _imageMiniMap);
        bind("Canvas/Map/Dots", _dots);
        bind("Canvas/Map/Self", _imageEntitySelf);
        bind("Canvas/ButtonPlus", _btnMinimapMagnificationPlus);
        bind("Canvas/ButtonMinus", _btnMinimapMagnificationMinus);
    }
    static void Fields(auto& self, auto&& field) { field("Magnification", self._minimapMagnification); }

private:
    void Zoom(float step);
    void OnMapEnter();
    void OnEntityCreate(const Ref<IGameEntity>& entity);
    void OnEntityDestroy(const Ref<IGameEntity>& entity);
    void UpdatePosition(MinimapEntity& dot, glm::vec3 player) const; // player: the player's position in the scene

    Ref<Canvas> _canvas;
    Ref<MiniMapPicture> _imageMiniMap;
    Ref<MiniMapDots> _dots;
    Ref<Object> _imageEntitySelf;
    Ref<Button> _btnMinimapMagnificationPlus, _btnMinimapMagnificationMinus;
    float _minimapMagnification = 5; // screen units per map unit
    glm::vec2 _mapSize{4, 5};        // in terrains, squares of 256 x 256 map units; set on entering a map
};
}
