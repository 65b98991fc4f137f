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
    static constexpr uint32_t Materials[] = {90010, 90011, 90012}; // item IDs of stones, beams and planks

    int32_t Id = 0;                 // of the building, which is also the race ID of its model
    uint32_t MaterialCount[3] = {}; // required number of each of the Materials
    bool MaterialAvailable[3] = {}; // whether the player's bag has enough
    int64_t GoldAmount = 0;
    bool GoldAvailable = false;
    bool operator==(const BuildingMaterialData&) const = default;

    void ReadMaterials(std::string_view text); // "90010,20/90012,15": item IDs with their counts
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

// Lets the guild's master place a building on the guild's land. Meanwhile the HUD is hidden, and the player moves and
// turns a model of the building with the fingers. The server then builds it, or refuses with a message.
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
    void SetBounds();                  // limits the camera to the guild's land, and outlines it
    void OutlineLand();
    void ListBuildings(size_t category);
    void SelectBuilding(int index);
    void ShowModel(int32_t buildingId);
    void OnOk();
    void RequestBuilding(int32_t buildingId) const; // at the position of the model
    void ShowError(const char* textKey) const;
    void Close() const { Host()->SetActive(false); }

    std::vector<glm::vec3> _border; // outline of the land, just above the ground
    Ref<Object> _selectedObject;    // model of the selected building; null without one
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
