#pragma once
#include "runtime/Enumeration.h"
#include "ui/Rectangle.h"

namespace Platform
{
// The size that an object requests from its layout along one axis, in units. Flexible items share the remaining space
// in proportion to `flexible`.
struct SizeRequest
{
    float minimum = 0, preferred = 0, flexible = 0;
};

// The interface of components whose content has a size of its own. They set LayoutFlag and call Layout::ContentChanged.
// Layouts set all widths (axis 0) first, so that heights (axis 1) may depend on them.
struct SizedContent
{
    virtual SizeRequest GetSizeRequest(int axis) const = 0;

protected:
    ~SizedContent() = default;
};

// Places the rectangles of its children, once in the layout step of each frame in which something changed. Between two
// changes, other code may move them. Hidden children take no space.
class Layout : public Component, public SizedContent
{
public:
    Layout() { SetTypeFlags(LayoutFlag); }

    static void UpdateNow(Rectangle& rectangle);    // updates all layouts at and below it immediately
    static void ContentChanged(const Object& host); // to be called when the size of its content changes
    static SizeRequest SizeRequestOf(const Object& object, int axis);
    void Changed(); // to be called after fields were set

    void Activated() override { Enqueue(); }
    void FieldsSet() override { Changed(); }
    void Attached() override;
    void ChildrenChanged() override { Changed(); }

protected:
    virtual void Arrange(int axis) = 0;
    virtual bool ComesFirst() const { return false; } // before other layouts on the same object
    std::vector<Rectangle*> Items() const;
    Rectangle& Area() const { return *Rectangle::Of(*Host()); }
    // Places an item. `from` is the distance from the left (axis 0) or the top edge (axis 1).
    static void PlaceItem(Rectangle& item, int axis, float from, float size);

private:
    void Enqueue(); // for the next layout step
    static void ArrangeTree(Object& object, int axis);
    static void ArrangeQueued();
    static void Step();
    static const bool IsRegistered;
    bool _isQueued = false;
};

// Sets the size that a child of a layout wants, instead of its content. Without a LayoutItem, a child keeps its size if
// it has no content or has a frame, such as a Panel (see Graphic::KeepsSize).
class LayoutItem final : public Component, public SizedContent
{
public:
    LayoutItem() { SetTypeFlags(LayoutFlag); }
    glm::vec2 Minimum{-1}, Preferred{-1}, Flexible{-1}; // -1 = as the content wants
    bool Ignore = false;                                // the layout ignores this child
    SizeRequest GetSizeRequest(int axis) const override;
    void FieldsSet() override { Layout::ContentChanged(*Host()); }
    static void Fields(auto& self, auto&& field)
    {
        field("Minimum", self.Minimum);
        field("Preferred", self.Preferred);
        field("Flexible", self.Flexible);
        field("Ignore", self.Ignore);
    }
};

ENUMERATION(Align, uint8_t, Start, Centre, End, Stretch)

// Places children side by side, or one below the other.
class LineLayout : public Layout
{
public:
    float Spacing = 0;
    glm::vec4 Padding{0};       // left, top, right, bottom
    Align Across;               // of each child, across the line; Stretch = as wide as the layout itself
    Align Along = Align::Start; // of all children; Stretch = the free space is spread between them
    SizeRequest GetSizeRequest(int axis) const override;
    static void Fields(auto& self, auto&& field)
    {
        field("Spacing", self.Spacing);
        field("Padding", self.Padding);
        field("Across", self.Across);
        field("Along", self.Along);
    }

protected:
    LineLayout(int axis, Align across) : Across(across), _axis(axis) {}
    void Arrange(int axis) override;

private:
    void ArrangeAcross();
    void ArrangeAlong();
    const int _axis; // of the line: 0 = a row, 1 = a column
};

class RowLayout final : public LineLayout
{
public:
    RowLayout() : LineLayout(0, Align::Centre) {}
};

class ColumnLayout final : public LineLayout
{
public:
    ColumnLayout() : LineLayout(1, Align::Stretch) {}
};

// Places children in cells of one size, row by row.
class GridLayout final : public Layout
{
public:
    glm::vec2 Cell{64}, Spacing{0};
    glm::vec4 Padding{0}; // left, top, right, bottom
    int Columns = 0;      // 0: as many as fit
    SizeRequest GetSizeRequest(int axis) const override;
    static void Fields(auto& self, auto&& field)
    {
        field("Cell", self.Cell);
        field("Spacing", self.Spacing);
        field("Padding", self.Padding);
        field("Columns", self.Columns);
    }

protected:
    void Arrange(int axis) override;

private:
    int ColumnCount() const;
};

// Makes its own rectangle as large as the content wants.
class FitContent final : public Layout
{
public:
    bool Width = false, Height = true;
    SizeRequest GetSizeRequest(int) const override { return {}; }
    static void Fields(auto& self, auto&& field)
    {
        field("Width", self.Width);
        field("Height", self.Height);
    }

protected:
    void Arrange(int axis) override;
    bool ComesFirst() const override { return true; } // the others fill its new size
};
}
