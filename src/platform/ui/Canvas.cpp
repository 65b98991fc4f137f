#include "ui/Canvas.h"
#include "drawing/Theme.h"
#include "machine/Device.h"
#include "ui/FadeOut.h"
#include <algorithm>
#include <cmath>

namespace Platform
{
namespace
{
std::vector<Canvas*> active; // also destroyed ones until Deactivated(), which runs before their memory is freed
std::vector<Canvas*> sorted; // the active ones that are visited by themselves, from the bottom to the top
glm::vec2 screen = Canvas::Reference;
Rect safeArea{{0, 0}, Canvas::Reference}; // the part of the screen that neither camera holes nor round corners hide

Rect FindSafeArea()
{
    // Wide phones get a minimum margin at the sides, for round corners and thumbs.
    constexpr float WideRatio = 1.9f, SideMargin = 24; // SideMargin: canvas units
    const glm::vec4 margins = Device::Margins;         // left, top, right, bottom
    const bool isWidePhone = Device::Kind() == DeviceKind::Handheld && screen.x >= WideRatio * screen.y;
    const float minMargin = isWidePhone ? SideMargin * screen.y / Canvas::Reference.y : 0;
    return {{std::max(margins.x, minMargin), margins.w}, screen - glm::vec2(std::max(margins.z, minMargin), margins.y)};
}

size_t DepthOf(const Object& object)
{
    size_t levels = 0;
    while (object.Ancestor(levels + 1))
        ++levels;
    return levels;
}

// Returns whether `a` comes before `b` in the tree.
bool IsBeforeInTree(const Object& a, const Object& b)
{
    const size_t depthA = DepthOf(a), depthB = DepthOf(b);
    for (size_t level = 0; level <= std::min(depthA, depthB); ++level) // from the roots on
    {
        const Object &ancestorA = *a.Ancestor(depthA - level), &ancestorB = *b.Ancestor(depthB - level);
        if (&ancestorA != &ancestorB) return ancestorA.Index() < ancestorB.Index();
    }
    return depthA < depthB;
}

bool IsBelow(const Canvas* a, const Canvas* b)
{
    if (a->InWorld != b->InWorld) return a->InWorld;
    if (a->SortingOrder != b->SortingOrder) return a->SortingOrder < b->SortingOrder;
    return IsBeforeInTree(*a->Host(), *b->Host());
}

// An insertion sort: there are few canvases, and they are nearly always in order already.
void SortCanvases()
{
    for (size_t i = 1; i < sorted.size(); ++i)
        for (size_t k = i; k && IsBelow(sorted[k], sorted[k - 1]); --k)
            std::swap(sorted[k], sorted[k - 1]);
}

// Visits the objects of one canvas.
struct CanvasWalk
{
    CanvasPass& pass;
    const Canvas& canvas;

    // The effects of an object's components on itself and on its children.
    struct Effects
    {
        GroupState& state;
        Rectangle* rectangle = nullptr;
        FadeOut* fadeOut = nullptr;
        bool clips = false;
        float groupAlpha = 1; // at most 1
    };

    // Returns false if the object and its children aren't drawn with this canvas.
    bool Apply(Component& component, Effects& effects) const
    {
        const uint8_t flags = component.TypeFlags();
        if (flags & RectangleFlag)
            effects.rectangle = static_cast<Rectangle*>(&component);
        else if (flags & GroupFlag && component.Enabled())
        {
            const Group& group = static_cast<const Group&>(component);
            effects.state.Apply(group);
            effects.groupAlpha = std::min(1.0f, group.Alpha);
        }
        else if (flags & ClipFlag && component.IsActive())
            effects.clips = true;
        else if (flags & FadeOutFlag)
            effects.fadeOut = static_cast<FadeOut*>(&component);
        else if (flags & GraphicFlag && component.IsActive())
            ApplyDrawScale(static_cast<const Graphic&>(component), effects.state);
        else if (flags & CanvasFlag && &component != &canvas)
            return component.Enabled() && !static_cast<const Canvas&>(component).OverrideOrder;
        return true;
    }

    static void ApplyDrawScale(const Graphic& graphic, GroupState& state)
    {
        const float scale = graphic.DrawScale();
        if (scale != 1) state.ScaleAround(graphic.Host()->PointToWorld(glm::vec3(graphic.Area().Centre(), 0)), scale);
    }

    void Visit(const Object& object, GroupState state)
    {
        Effects effects{state};
        for (const auto& component : object.Components())
            if (component->TypeFlags() && !Apply(*component, effects)) return;
        if (effects.fadeOut) pass.BeginFadeOut(*effects.fadeOut);
        const float alpha = effects.groupAlpha;
        const bool isLayer = alpha > 0 && alpha < 1 && pass.BeginLayer(alpha);
        if (isLayer) state.alpha /= alpha; // the layer applies it
        VisitContent(object, state, effects.clips ? effects.rectangle : nullptr);
        if (isLayer) pass.EndLayer();
        if (effects.fadeOut) pass.EndFadeOut(*effects.fadeOut);
    }

    void VisitContent(const Object& object, GroupState state, Rectangle* clip)
    {
        for (size_t i = 0; i < object.Components().size(); ++i)
        {
            Component& component = *object.Components()[i];
            if (!(component.TypeFlags() & GraphicFlag) || !component.IsActive()) continue;
            Graphic& graphic = static_cast<Graphic&>(component);
            pass.VisitGraphic(graphic, state);
            const FrameStyle* frame = graphic.FrameForChildren();
            if (!frame) continue;
            state.frameBelow = frame;
            state.alpha *= frame->alpha;
            state.labelDrop += frame->labelDrop;
        }
        if (clip && !pass.BeginClip(*clip)) return;
        for (const auto& child : object.Children())
            if (child->Active()) Visit(*child, state);
        if (clip) pass.EndClip();
    }
};
}

void Canvas::SetScreen(glm::vec2 pixels)
{
    screen = pixels;
    safeArea = FindSafeArea();
    for (size_t i = 0; i < active.size(); ++i)
        if (IsAlive(active[i]->Id())) active[i]->Fit();
}

glm::vec2 Canvas::Screen() { return screen; }

Rect Canvas::ExtendToScreenEdges(const Rectangle& rectangle)
{
    Rect area = rectangle.Local();
    if (safeArea.min == glm::vec2(0) && safeArea.max == screen) return area;
    const Object& host = *rectangle.Host();
    const Rect pixels{host.PointToWorld({area.min, 0}), host.PointToWorld({area.max, 0})};
    const glm::vec2 unitsPerPixel = area.Size() / glm::max(pixels.Size(), 1e-3f);
    for (int axis : {0, 1})
    {
        const float hiddenBefore = safeArea.min[axis], hiddenBehind = (screen - safeArea.max)[axis];
        if (std::abs(pixels.min[axis] - safeArea.min[axis]) < 1) area.min[axis] -= hiddenBefore * unitsPerPixel[axis];
        if (std::abs(pixels.max[axis] - safeArea.max[axis]) < 1) area.max[axis] += hiddenBehind * unitsPerPixel[axis];
    }
    return area;
}

void Canvas::SetMatch(float match)
{
    _match = match;
    Fit();
}

Ref<Canvas> Canvas::Outer() const
{
    const auto parent = Host()->Parent();
    return parent ? Of(*parent) : Ref<Canvas>();
}

float Canvas::Scale() const
{
    const Ref<Canvas> outer = Outer();
    return outer ? outer->Scale() : _scale;
}

bool Canvas::IsVisitedByItself() const { return OverrideOrder || !Outer(); }

// Sets the size and scale of a topmost canvas.
void Canvas::Fit()
{
    Object& host = *Host();
    const bool isInTemplate = !host.FindScene();
    if (InWorld || Outer() || isInTemplate) return;
    const glm::vec2 ratio = safeArea.Size() / Reference;
    if (_match < 0) // WholeReference
        _scale = std::min(ratio.x, ratio.y);
    else
        _scale = std::exp2(std::lerp(std::log2(ratio.x), std::log2(ratio.y), _match));
    Rectangle& rectangle = Rectangle::GetOrAdd(host);
    rectangle.SetAnchors({0, 0}, {0, 0});
    rectangle.SetSize(safeArea.Size() / _scale);
    host.SetLocalScale(glm::vec3(_scale));
    rectangle.SetWorldPosition(safeArea.min + safeArea.Size() * rectangle.Pivot());
}

Ref<Canvas> Canvas::Of(const Object& object)
{
    for (const Object* current = &object; current;)
    {
        for (const auto& component : current->Components())
            if (component->TypeFlags() & CanvasFlag) return static_cast<Canvas&>(*component);
        const auto parent = current->Parent();
        current = parent.Get();
    }
    return {};
}

bool Canvas::IsShown() const
{
    if (!IsActive()) return false;
    const Ref<Canvas> outer = Outer();
    return !outer || outer->IsShown();
}

void Canvas::Activated()
{
    active.push_back(this);
    Fit(); // the screen may have changed meanwhile
}

void Canvas::Deactivated() { std::erase(active, this); }

void Canvas::Visit(CanvasPass& pass)
{
    std::erase_if(active, [](const Canvas* c) { return !IsAlive(c->Id()); });
    // Sorting them in each frame is cheap: few canvases are visited by themselves, although thousands may change inside
    // them.
    sorted.clear();
    std::ranges::copy_if(active, std::back_inserter(sorted), &Canvas::IsVisitedByItself);
    SortCanvases();
    for (size_t i = 0; i < sorted.size(); ++i)
    {
        Canvas& canvas = *sorted[i];
        if (!canvas.IsShown() || !pass.EnterCanvas(canvas)) continue;
        const auto parent = canvas.Host()->Parent();
        CanvasWalk{pass, canvas}.Visit(*canvas.Host(), parent ? GroupState::Of(*parent) : GroupState{});
    }
}
}
