#pragma once
#include "ui/ScrollArea.h"
#include "ui/Tween.h"

namespace Platform
{
class Scroller;

// A cell of a scroller, reused for one item after another. Derive your cells from it.
class ScrollerCell : public Component
{
public:
    int DataIndex = -1;            // -1 while the cell is unused
    virtual void MovedToCache() {} // the cell is no longer shown

private:
    friend class Scroller;
    int32_t _template = 0; // ID of the object that it was copied from
};

// Provides the data of a scroller: sizes when it reloads, and cells when they come into view.
struct ScrollerDelegate
{
    virtual int NumberOfCells(Scroller& scroller) = 0;
    virtual float CellSize(Scroller& scroller, int index) = 0;             // height in units
    virtual Ref<ScrollerCell> CellView(Scroller& scroller, int index) = 0; // get it from Scroller::TakeCell and fill it

protected:
    ~ScrollerDelegate() = default;
};

// A list of any length in a scroll area. Only the cells in view and one more row on each side exist. Attached() adds
// the scroll area and its "Content".
class Scroller final : public Component
{
public:
    float Spacing = 0;
    glm::vec2 Padding{0}; // above the first row, and below the last
    int Columns = 1;      // cells side by side

    void SetDelegate(Ref<ScrollerDelegate> delegate); // reloads
    void Reload(float fraction = 0);                  // scrolls to the top (0), the end (1) or between
    void Refresh();                                   // reloads without scrolling; each cell object keeps its position
    void Extend();                                    // adds new cells at the end; all others stay as they are

    Ref<ScrollerCell> TakeCell(Ref<Object> original); // an unused cell, or a new copy of `original`
    template<class Visit> void ForEachCell(Visit visit) const
    {
        for (const auto& cell : std::vector(_cells))
            if (cell) visit(*cell);
    }

    float Position() const; // units from the top
    void SetPosition(float units);
    bool IsJumping() const { return _jump.IsRunning(); }
    float ContentSize() const { return _contentSize; }
    float ViewportSize() const { return Area().Area().Size().y; }

    // Scrolls until a point of the cell (`cellOffset`, 0 = its upper edge, 1 = its lower one) is at a point of the view
    // (`scrollerOffset`).
    void JumpTo(int index, float scrollerOffset = 0, float cellOffset = 0, bool withSpacing = true,
                Ease ease = Ease::Linear, float seconds = 0)
    {
        StartJump(FindPosition(index, scrollerOffset, cellOffset, withSpacing), ease, seconds);
    }
    template<Owner O, class F>
    void JumpTo(int index, float scrollerOffset, float cellOffset, bool withSpacing, Ease ease, float seconds,
                const O& owner, F done)
    {
        StartJump(FindPosition(index, scrollerOffset, cellOffset, withSpacing), ease, seconds)
            .Then(owner, std::move(done));
    }

    ScrollArea& Area() const { return *_area; }
    void Attached() override;
    static void Fields(auto& self, auto&& field)
    {
        field("Spacing", self.Spacing);
        field("Padding", self.Padding);
        field("Columns", self.Columns);
    }

private:
    struct Row
    {
        float top, bottom; // from the upper edge of the content
    };
    void MeasureNewRows();
    float FindPosition(int index, float scrollerOffset, float cellOffset, bool withSpacing) const;
    Tween StartJump(float goal, Ease ease, float seconds);
    void UpdateCells(); // creates the cells that come into view, and removes others
    void ShowCell(int index);
    void MoveToCache(ScrollerCell& cell);
    int RowAt(float offset) const; // index of the first row that ends below this offset from the top

    Ref<ScrollerDelegate> _delegate;
    Ref<ScrollArea> _area;
    std::vector<Row> _rows;
    std::vector<Ref<ScrollerCell>> _cells, _unusedCells; // _cells: in and near the view
    float _contentSize = 0;
    int _cellCount = 0;               // including those out of view
    int _firstCell = 0, _endCell = 0; // range of the existing ones
    bool _isUpdating = false;
    Tween _jump;
};
}
