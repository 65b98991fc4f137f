#pragma once
#include "ui/Panel.h"
#include "ui/slots/UISlotList.h"

namespace GameMain
{
// Rows of slots in which items cover several cells downwards. While something is dragged over them, markers show where it would lie.
class UIGridSlotList final : public UISlotList
{
public:
    const std::vector<Ref<UISlot>>& GetSlots() override; // made when somebody needs them first
    Ref<UISlot> GetGridSlot(int32_t column, int32_t row);
    int32_t GetRows() const { return _rows; }

    void Initialize() override;  // makes the markers; may be called before
    void RefreshSlot() override; // in each frame, too
    Ref<UISlot> GetPickedSlot2(glm::vec2 position) override;

    // Which cells of its window are shown, from this one on, so that the cells of the dragged item itself count as free.
    void SetFirstCell(int32_t cell) { _firstCell = cell; }
    void SetCellCount(int32_t count); // shows only so many, for storages that end before their page does

    static void Fields(auto& self, auto&& field)
    {
        UISlotList::Fields(self, field);
        field("Columns", self._columns);
        field("Rows", self._rows);
    }

protected:
    void OnUpdatePickingSlot() override;

private:
    static constexpr size_t TempSlotCount = 10;
    struct Footprint // of what is dragged: cells of one column
    {
        int32_t column = 0, first = 0, count = 0; // 0: it isn't over the grid
    };
    Footprint GetPickedSlotList(int32_t height);
    bool IsItsOwn(const UISlot& cell) const; // what is dragged lies there itself
    bool CheckMoving(Footprint cells);
    void ShowMarker(size_t index, UISlot& at, glm::vec2 size, const char* state);

    int32_t _columns = 6, _rows = 6, _firstCell = 0;
    std::vector<Ref<Panel>> _tempSlots;
};
}
