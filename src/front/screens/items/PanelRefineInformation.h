#pragma once
#include "net/packets/GCItems.h"
#include "screens/items/BagItemSnapshot.h"
#include "screens/items/PanelRefineResult.h"
#include "screens/items/UITooltip.h"
#include "ui/Image.h"
#include "ui/UIQuestionDialog.h"

namespace GameMain
{
// A required material, with a sign that shows whether the player has enough of it.
class UIRefineMaterial final : public Component
{
public:
    void Initialize(std::string_view icon, std::string_view materialName);
    void SetAvailable(bool isHeld);
    void Widgets(auto&& bind)
    {
        bind("Frame/Icon", _imageIcon);
        bind("Name", _textMaterialName);
        bind("Held", _held);
        bind("Missing", _missing);
    }

private:
    Ref<Image> _imageIcon;
    Ref<Label> _textMaterialName;
    Ref<Object> _held, _missing;
};

// The server's offer to refine an item: the next grade, the chance, the cost and the materials.
class PanelRefineInformation final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Item/PanelRefineInformation";

    // Shows the panel with the offer for the item in bag cell `pos`. `type` is sent back with the request.
    void SetRefineInformation(uint8_t type, uint8_t pos, const RefineTable& table);
    // Shows a progress bar and then sends the request. The game doesn't use it yet: the OK button sends it at once.
    void StartRefine();

    void Created() override;
    void Widgets(auto&& bind)
    {
        bind("Window/Tooltip/Item", _itemIcon);
        bind(UITooltip::PathBelow("Window/Tooltip"), _tooltip);
        bind("Window/Requirements/Chance", _textProbality);
        bind("Window/Requirements/Cost/Amount", _textCost);
        static constexpr const char* materials[] = {
            "Window/Requirements/Materials/Material1", "Window/Requirements/Materials/Material2",
            "Window/Requirements/Materials/Material3", "Window/Requirements/Materials/Material4",
            "Window/Requirements/Materials/Material5"};
        for (size_t i = 0; i < std::size(materials); ++i)
            bind(materials[i], _materials[i]);
        bind("Window/Buttons/ButtonOk", _btnOk);
        bind("Window/Buttons/ButtonCancel", _btnCancel);
        bind("Window/Close", _btnClose);
        bind("Window/Requirements", _trRequirements);
        bind("Window/Buttons", _buttons);
        bind("Window/Result", _refineResult);
        bind("QuestionDialog", _questionDialog);
    }

private:
    std::span<const RefineMaterial> GetMaterials() const;
    static bool HasEnough(const RefineMaterial& material);
    bool HasEnoughGold() const;
    void ShowMaterials();
    void ShowOffer(bool isShown); // false = shows the result instead
    void OpenQuestionWindow();
    void Accept();
    void SendRequest();
    void CancelRefine();
    void Close() { Host()->SetActive(false); }

    uint8_t _type = 0;
    uint8_t _percentage = 0; // chance of success
    BagItemSnapshot _target; // the item to refine
    RefineTable _table;
    Ref<UITooltip> _tooltip;
    Ref<UISlot> _itemIcon;
    Ref<Label> _textCost, _textProbality;
    Ref<Button> _btnOk, _btnCancel, _btnClose;
    std::array<Ref<UIRefineMaterial>, 5> _materials;
    Ref<UIQuestionDialog> _questionDialog;
    Ref<Object> _trRequirements, _buttons;
    Ref<PanelRefineResult> _refineResult;
};
}
