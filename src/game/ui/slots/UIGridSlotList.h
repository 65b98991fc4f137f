#pragma once
#include "ui/Panel.h"
#include "ui/slots/UISlotList.h"

namespace GameMain
{
// Rows of slots in which an item can cover several cells downwards. Markers show where a dragged item would be placed.
class UIGridSlotList final : public UISlotList
{
public:
    const std::vector<Ref<UISlot>>& GetSlots() override; // creates them with the first call
    Ref<UISlot> GetGridSlot(int32_t column, int32_t row);
    int32_t GetRows() const { return _rows; }

    void Initialize() override;                              // creates the markers; calling it again does nothing
    void RefreshSlot() override;                             // also runs each frame
    Ref<UISlot> GetPickedSlot2(glm::vec2 position) override; // during a drag, where the markers are

    // Sets which cell of the whole inventory the first slot shows. This identifies the cells of the dragged item, which
    // count as free.
    void SetFirstCell(int32_t cell) { _firstCell = cell; }
    void SetCellCount(int32_t count); // shows only this many, for storages that end within a page

    static void Fields(auto& self, auto&& field)
    {
        UISlotList::Fields(self, field);
        field("Columns", self._columns);
        field("Rows", self._rows);
    }

protected:
    void OnUpdatePickingSlot() override;

private:
    static constexpr size_t TempSlotCount = 10; // more than needed: one for use mode, three for the cells of an item
    struct Footprint // the cells that the dragged item would cover if the player dropped it now
    {
        int32_t column = 0, firstRow = 0;
        int32_t rowCount = 0; // 0 = the finger isn't over the grid
    };
    Footprint GetPickedSlotList(int32_t itemHeight);
    bool IsCoveredByDraggedItem(const UISlot& slot) const;
    bool CheckMoving(Footprint cells); // whether the item can be placed there
    void ShowMarker(size_t index, UISlot& slot, glm::vec2 size, const char* state);

    int32_t _columns = 6, _rows = 6, _firstCell = 0;
    std::vector<Ref<Panel>> _tempSlots; // the markers; the first one is for use mode
};
}
