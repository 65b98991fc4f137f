#pragma once
#include "model/CustomInventory.h"
#include "screens/crafts/CubeRecipes.h"
#include "screens/items/PanelRefineInformation.h"
#include "ui/ListView.h"
#include "ui/LiveView.h"
#include "ui/Particles.h"

namespace GameMain
{
struct CubeItemData // the product of a recipe, as a row shows it
{
    uint32_t ItemId = 0, ItemCount = 0;
    bool operator==(const CubeItemData&) const = default;
};

class CubeRowCellView final : public ListRow<CubeItemData>
{
public:
    void SetData(const CubeItemData& item) override;
    void Widgets(auto&& bind)
    {
        bind("Item", _item);
        bind("Name", _textName);
        bind("Count", _textCount);
    }

private:
    Ref<UISlot> _item;
    Ref<Label> _textName, _textCount;
};

class CubeRowList final : public ListView<CubeItemData>
{
protected:
    float HeightOf(int index) const override; // a row is as high as its product
};

// The crafting window of an NPC: recipes with their materials, and buttons to craft them.
//
// The server has a grid for the materials. Before crafting, the window puts stacks of the bag into it with the command
// "/cube add GRID_CELL BAG_CELL". Nothing shows this grid.
class PopupCube final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Character/PopupCube";

    void SetNpcId(uint32_t npcId) { _npcId = npcId; } // call it before the window is shown

    // Replies of the server.
    void OnCubeResult(uint32_t npcId, std::string_view result);
    void OnCubeMaterialInfo(uint32_t requestStartIndex, uint32_t resultCount, std::string_view result);
    void OnCubeSuccess(uint32_t itemId, uint32_t itemCount);
    void OnCubeFailed();
    void OnCubeInfo(uint32_t gold, uint32_t itemId, uint32_t itemCount);

    void Created() override;
    void Activated() override;
    void Deactivated() override;
    void Widgets(auto&& bind)
    {
        bind("Frame", _canvasGroup);
        bind("Frame/GridH/Recipes/List", _recipes);
        bind("Frame/GridH/TooltipArea/TooltipScroller", _tooltipScroller);
        bind("Frame/GridH/TooltipArea/Item", _product);
        bind("Frame/GridH/TooltipArea/Hint", _hint);
        bind(UITooltip::PathBelow("Frame/GridH/TooltipArea"), _tooltip);
        bind("Frame/GridH/TooltipArea/Head", _hideables[0]);
        bind("Frame/GridH/TooltipArea/Item", _hideables[1]);
        bind("Frame/GridH/Requirements/Content", _hideables[2]);
        bind("Frame/GridH/Requirements/Content/Cost/Amount", _textCost);
        bind("Frame/GridH/Requirements/Content/List/Content/Alternatives", _alternatives);
        bind("Frame/GridH/Requirements/Content/List/Content/Alternatives/Frame/Icon", _alternativesIcon);
        bind("Frame/GridH/Requirements/Content/List/Content/Alternatives/Lines/Line", _alternativeLine);
        static constexpr const char* materials[] = {"Frame/GridH/Requirements/Content/List/Content/Material0",
                                                    "Frame/GridH/Requirements/Content/List/Content/Material1",
                                                    "Frame/GridH/Requirements/Content/List/Content/Material2",
                                                    "Frame/GridH/Requirements/Content/List/Content/Material3",
                                                    "Frame/GridH/Requirements/Content/List/Content/Material4",
                                                    "Frame/GridH/Requirements/Content/List/Content/Material5",
                                                    "Frame/GridH/Requirements/Content/List/Content/Material6"};
        for (size_t i = 0; i < std::size(materials); ++i)
            bind(materials[i], _materials[i]);
        bind("Frame/GridH/Effects/Wait", _effectWait);
        bind("Frame/GridH/Effects/Success", _effectSuccess);
        bind("Frame/GridH/Effects/Failure", _effectFailure);
        bind("Frame/GridH/Effects/Result", _textResult);
        bind("Frame/GridH/Effects/Product", _productEffect);
        static constexpr const char* effects[] = {
            "Frame/GridH/Effects/Materials/Material1", "Frame/GridH/Effects/Materials/Material2",
            "Frame/GridH/Effects/Materials/Material3", "Frame/GridH/Effects/Materials/Material4",
            "Frame/GridH/Effects/Materials/Material5"};
        for (size_t i = 0; i < std::size(effects); ++i)
            bind(effects[i], _materialEffects[i]);
        bind("Frame/GridH/ButtonCancel", _buttonCancel);
        bind("Frame/GridH/ButtonMakeAll", _buttonMakeAll);
        bind("Frame/GridH/ButtonMake", _buttonMake);
        bind("Frame/Close", _buttonClose);
    }

private:
    static constexpr uint8_t GridPages = 1, GridColumns = 8, GridRows = 3; // the server's grid
    static constexpr size_t MaxMaterials = 7; // rows for materials; further ones aren't shown

    static bool HasInBag(const CubeMaterial& material);
    void RequestRecipes() const;
    void HideAll(); // everything about the selected recipe
    void ShowAll();
    void Refresh();
    void CellViewSelected(int index);
    void RefreshSelected();
    void ShowCost(uint32_t gold);
    void ShowAlternatives(const std::vector<CubeMaterial>& alternatives);
    void ShowMaterials(const std::vector<CubeMaterial>& materials, size_t firstRow);

    void MakeSingle() { _makeAll = false; } // OnMake() then crafts once
    void MakeAll() { _makeAll = true; }     // OnMake() then crafts as often as the materials allow
    void OnMake();
    void OnCancel() { Host()->SetActive(false); }
    // Returns the materials that the selected recipe uses up; nullopt if the player lacks one of them or the gold.
    std::optional<std::vector<CubeMaterial>> FindMaterials() const;
    void FillMaterials(); // puts the materials of the selected recipe into the server's grid
    // Finds a grid cell for a stack of the bag and adds it to _tempSlots. Returns the size of the stack in any case.
    int32_t AddToGrid(int32_t bagCell);
    Routine Make();

    void ShowResult(const Ref<Object>& effect, std::string_view colour, const char* text);
    void HideEffects();
    void StopEffects(); // after a second, in which the player sees them
    Routine HideEffectsLater();

    uint32_t _npcId = 0;
    CubeItem _selectedItem;
    CustomInventory _inventory{GridPages, GridColumns, GridRows}; // what is in the server's grid
    std::vector<uint16_t> _tempSlots;   // its filled cells; kept on closing, for the next "/cube del"
    double _time = 0;                   // game time until which the buttons are ignored
    bool _makeAll = false;              // craft as often as the materials allow
    RoutineHandle _making, _enumerator; // run Make() and HideEffectsLater()

    Ref<Group> _canvasGroup;
    Ref<CubeRowList> _recipes;
    Ref<Object> _tooltipScroller, _hideables[3], _hint, _alternatives, _alternativeLine, _effectWait, _effectSuccess,
        _effectFailure;
    Rows _alternativeLines;
    Ref<UITooltip> _tooltip;
    Ref<UISlot> _product;
    Ref<Image> _alternativesIcon;
    Ref<UIRefineMaterial> _materials[MaxMaterials];
    Ref<Label> _textCost, _textResult;
    Ref<Particles> _productEffect, _materialEffects[5];
    Ref<Button> _buttonMake, _buttonMakeAll, _buttonCancel, _buttonClose;
};
}
