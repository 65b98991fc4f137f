#pragma once
#include "app/RTSCameraTargetController.h"
#include "ui/Button.h"
#include "ui/Canvas.h"
#include "ui/ListView.h"
#include "ui/Toggle.h"
#include "ui/UIQuestionDialog.h"

namespace GameMain
{
struct BuildingMaterialData // a row of the list
{
    static constexpr uint32_t Materials[] = {90010, 90011, 90012};

    int32_t Id = 0; // also the race ID of its model
    uint32_t MaterialCount[3] = {};
    bool MaterialAvailable[3] = {}; // whether the player's bag has enough
    int64_t GoldAmount = 0;
    bool GoldAvailable = false;
    bool operator==(const BuildingMaterialData&) const = default;

    void ReadMaterials(std::string_view text); // "90010,20/90012,15"
};

class BuildingMaterialCellView final : public ListRow<BuildingMaterialData>
{
public:
    void SetData(const BuildingMaterialData& building) override;
    void Widgets(auto&& bind)
    {
        bind("Name", _textName);
        bind("Gold/Amount", _textGold);
        bind("Materials/Stones", _textMaterials[0]);
        bind("Materials/Beams", _textMaterials[1]);
        bind("Materials/Planks", _textMaterials[2]);
    }

private:
    Ref<Label> _textName, _textGold, _textMaterials[3];
};

using BuildingMaterialList = ListView<BuildingMaterialData>;

// Lets the guild's master place a building on the guild's land. The HUD is hidden meanwhile, and the model follows the
// player's fingers. The server then builds it, or says why not.
class PopupGuildBuilding final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Quest/PopupGuildBuilding";

    void Created() override;
    void Activated() override;
    void Update(float dt) override;
    void Deactivated() override;
    void Widgets(auto&& bind)
    {
        bind("Camera", _cameraTargetController);
        bind("Camera/Shot", _virtualCamera);
        bind("Controls", _canvasBuilding);
        bind("Controls/Buildings", _panel);
        bind("Controls/Buildings/List", _list);
        bind("Controls/Buildings/Categories/Headquarter", _categories[0]);
        bind("Controls/Buildings/Categories/Facility", _categories[1]);
        bind("Controls/Buildings/Categories/Object", _categories[2]);
        bind("Controls/Ways/Move", _togglePosition);
        bind("Controls/Ways/Turn", _toggleRotation);
        bind("Controls/ButtonOk", _buttonOk);
        bind("Controls/ButtonCancel", _buttonCancel);
        bind("Controls/QuestionDialog", _questionDialog);
    }

private:
    void SetMode(bool isMoving) const; // false = rotating the building
    void SetBounds();
    void Reload(size_t category);
    void SelectBuilding(int index);
    void ShowModel(int32_t building);
    void OnOk();
    void Complain(const char* text) const;
    void Close() const { Host()->SetActive(false); }

    std::vector<glm::vec3> _border; // outline of the land, just above the ground
    Ref<Object> _selectedObject;
    Ref<Rectangle> _panel;
    Ref<RTSCameraTargetController> _cameraTargetController;
    Ref<Framing> _virtualCamera;
    Ref<Canvas> _canvasBuilding;
    Ref<BuildingMaterialList> _list;
    Ref<Toggle> _categories[3], _togglePosition, _toggleRotation;
    Ref<Button> _buttonOk, _buttonCancel;
    Ref<UIQuestionDialog> _questionDialog;
};
}
