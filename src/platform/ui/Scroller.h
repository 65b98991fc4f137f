#pragma once
#include "ui/ScrollArea.h"
#include "ui/Tween.h"

namespace Platform
{
class Scroller;

// A row on its way through a scroller: shown for one index after another. Derive your row from it.
class ScrollerCell : public Component
{
public:
    int DataIndex = -1;            // -1 while it waits for its next use
    virtual void MovedToCache() {} // it is shown no longer

private:
    friend class Scroller;
    int32_t _template = 0;
};

// Who knows the rows. A scroller asks for sizes when it reloads, and for cells when they come into view.
struct ScrollerDelegate
{
    virtual int NumberOfCells(Scroller& scroller) = 0;
    virtual float CellSize(Scroller& scroller, int index) = 0;             // height in units
    virtual Ref<ScrollerCell> CellView(Scroller& scroller, int index) = 0; // take it from the scroller and fill it

protected:
    ~ScrollerDelegate() = default;
};

// A list of any length in a scroll area: only the cells in view and one on each side exist. It brings the area and its
// "Content".
class Scroller final : public Component
{
public:
    float Spacing = 0;
    glm::vec2 Padding{0}; // above and below all
    int Columns = 1;      // cells side by side

    void SetDelegate(Ref<ScrollerDelegate> delegate); // reloads
    void Reload(float fraction = 0);                  // 0: stands at the top, 1: at the end
    void Refresh();                                   // the same where it stands, and each cell stays in its place
    void Extend();                                    // cells have come at the end: all others stay as they are

    Ref<ScrollerCell> TakeCell(Ref<Object> original); // one that waits, or a new copy
    template<class Visit> void ForEachCell(Visit visit) const
    {
        for (const auto& cell : std::vector(_cells))
            if (cell) visit(*cell);
    }

    float Position() const; // units from the top
    void SetPosition(float units);
    bool IsJumping() const { return _jump.IsRunning(); }
    float ContentSize() const { return _content; }
    float ViewportSize() const { return Area().Area().Size().y; }

    // Puts a point of a cell (0 = its upper edge, 1 = its lower one) on a point of the view.
    void JumpTo(int index, float scrollerOffset = 0, float cellOffset = 0, bool withSpacing = true, Ease ease = Ease::Linear, float seconds = 0)
    { Jump(Goal(index, scrollerOffset, cellOffset, withSpacing), ease, seconds); }
    template<Owner O, class F>
    void JumpTo(int index, float scrollerOffset, float cellOffset, bool withSpacing, Ease ease, float seconds, const O& owner, F done)
    { Jump(Goal(index, scrollerOffset, cellOffset, withSpacing), ease, seconds).Then(owner, std::move(done)); }

    ScrollArea& Area() const { return *_area; }
    void Attached() override;
    static void Fields(auto& self, auto&& field)
    {
        field("Spacing", self.Spacing);
        field("Padding", self.Padding);
        field("Columns", self.Columns);
    }

private:
    struct Place
    {
        float top, bottom; // from the upper edge of the content
    };
    void Measure(); // the rows that aren't known yet
    float Goal(int index, float scrollerOffset, float cellOffset, bool withSpacing) const;
    Tween Jump(float goal, Ease ease, float seconds);
    void Show(); // the cells that belong into the view now
    void ShowCell(int index);
    void Cache(ScrollerCell& cell);
    int RowAt(float from) const;

    Ref<ScrollerDelegate> _delegate;
    Ref<ScrollArea> _area;
    std::vector<Place> _rows;
    std::vector<Ref<ScrollerCell>> _cells, _waiting;
    float _content = 0;
    int _count = 0, _first = 0, _end = 0; // shown indexes
    bool _showing = false;
    Tween _jump;
};
}
