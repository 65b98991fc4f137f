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
std::vector<Canvas*> active;
std::vector<Canvas*> alone; // the active ones that are visited by themselves, from the bottom to the top
glm::vec2 screen = Canvas::Reference;
Rect seen{{0, 0}, Canvas::Reference}; // the part of the screen that neither camera holes nor round corners hide

// Wide phones get a minimum margin at the sides, for round corners and thumbs.
Rect SeenPart()
{
    const glm::vec4 hidden = Device::Margins;
    const bool isWide = Device::Kind() == DeviceKind::Handheld && screen.x >= 1.9f * screen.y;
    const float least = isWide ? 24 * screen.y / Canvas::Reference.y : 0;
    return {{std::max(hidden.x, least), hidden.w}, screen - glm::vec2(std::max(hidden.z, least), hidden.y)};
}

// Returns whether `a` comes before `b` in the tree.
bool StandsBefore(const Object& a, const Object& b)
{
    const auto depth = [](const Object& o) {
        size_t levels = 0;
        while (o.Ancestor(levels + 1))
            ++levels;
        return levels;
    };
    const size_t deepA = depth(a), deepB = depth(b), both = std::min(deepA, deepB);
    for (size_t level = 0; level <= both; ++level) // from the roots on
    {
        const Object &above = *a.Ancestor(deepA - level), &other = *b.Ancestor(deepB - level);
        if (&above != &other) return above.Index() < other.Index();
    }
    return deepA < deepB;
}

bool LiesBelow(const Canvas* a, const Canvas* b)
{
    if (a->InWorld != b->InWorld) return a->InWorld;
    if (a->SortingOrder != b->SortingOrder) return a->SortingOrder < b->SortingOrder;
    return StandsBefore(*a->Host(), *b->Host());
}

struct Walk
{
    CanvasPass& pass;
    const Canvas& top;

    static void Stand(GroupState& state, const FrameStyle& frame)
    {
        state.ground = &frame;
        state.alpha *= frame.alpha;
        state.drop += frame.labelDrop;
    }

    static void Shrink(const Graphic& graphic, GroupState& state)
    {
        if (const float by = graphic.DrawScale(); by != 1)
            state.Shrink(by, graphic.Host()->PointToWorld(glm::vec3(graphic.Area().Centre(), 0)));
    }

    void Down(const Object& object, GroupState state)
    {
        Rectangle* place = nullptr;
        FadeOut* fadeOut = nullptr;
        bool clips = false;
        float faded = 1;
        for (const auto& c : object.Components())
        {
            if (!c->Mark()) continue;
            if (c->Mark() & RectangleMark)
                place = static_cast<Rectangle*>(c.get());
            else if (c->Mark() & GroupMark && c->Enabled())
            {
                state.Apply(static_cast<const Group&>(*c));
                faded = std::min(1.0f, static_cast<const Group&>(*c).Alpha);
            }
            else if (c->Mark() & ClipMark && c->IsActive())
                clips = true;
            else if (c->Mark() & FadeOutMark)
                fadeOut = static_cast<FadeOut*>(c.get());
            else if (c->Mark() & GraphicMark && c->IsActive())
                Shrink(static_cast<const Graphic&>(*c), state);
            else if (c->Mark() & CanvasMark && c.get() != &top)
                if (!c->Enabled() || static_cast<const Canvas&>(*c).OverrideOrder) return;
        }
        if (fadeOut) pass.BeginFadeOut(*fadeOut);
        const bool isLayer = faded > 0 && faded < 1 && pass.BeginLayer(faded);
        if (isLayer) state.alpha /= faded;
        Show(object, state, clips ? place : nullptr);
        if (isLayer) pass.EndLayer();
        if (fadeOut) pass.EndFadeOut(*fadeOut);
    }

    void Show(const Object& object, GroupState state, Rectangle* clip)
    {
        for (size_t i = 0; i < object.Components().size(); ++i)
            if (Component& c = *object.Components()[i]; c.Mark() & GraphicMark && c.IsActive())
            {
                const Graphic& graphic = static_cast<Graphic&>(c);
                pass.VisitGraphic(static_cast<Graphic&>(c), state);
                if (const FrameStyle* frame = graphic.Ground()) Stand(state, *frame);
            }
        if (clip && !pass.BeginClip(*clip)) return;
        for (const auto& child : object.Children())
            if (child->Active()) Down(*child, state);
        if (clip) pass.EndClip();
    }
};
}

void Canvas::SetScreen(glm::vec2 pixels)
{
    screen = pixels;
    seen = SeenPart();
    for (size_t i = 0; i < active.size(); ++i)
        if (IsAlive(active[i]->Id())) active[i]->Fit();
}

glm::vec2 Canvas::Screen() { return screen; }

Rect Canvas::ToEdges(const Rectangle& place)
{
    Rect area = place.Local();
    if (seen.min == glm::vec2(0) && seen.max == screen) return area;
    const Object& host = *place.Host();
    const Rect pixels{host.PointToWorld({area.min, 0}), host.PointToWorld({area.max, 0})};
    const glm::vec2 units = area.Size() / glm::max(pixels.Size(), 1e-3f);
    for (int axis : {0, 1})
    {
        if (std::abs(pixels.min[axis] - seen.min[axis]) < 1) area.min[axis] -= seen.min[axis] * units[axis];
        if (std::abs(pixels.max[axis] - seen.max[axis]) < 1) area.max[axis] += (screen - seen.max)[axis] * units[axis];
    }
    return area;
}

void Canvas::SetMatch(float match)
{
    _match = match;
    Fit();
}

bool Canvas::Alone() const
{
    const auto parent = Host()->Parent();
    return !parent || OverrideOrder || !Of(*parent);
}

void Canvas::Fit()
{
    Object& host = *Host();
    const auto parent = host.Parent();
    if (InWorld || (parent && Of(*parent)) || !host.FindScene()) return; // a template isn't in a scene yet
    const glm::vec2 ratio = seen.Size() / Reference;
    _scale =
        _match < 0 ? std::min(ratio.x, ratio.y) : std::exp2(std::lerp(std::log2(ratio.x), std::log2(ratio.y), _match));
    Rectangle& place = Rectangle::GetOrAdd(host);
    place.SetAnchors({0, 0}, {0, 0});
    place.SetSize(seen.Size() / _scale);
    host.SetLocalScale(glm::vec3(_scale));
    place.SetWorldPosition(seen.min + seen.Size() * place.Pivot());
}

Ref<Canvas> Canvas::Of(const Object& object)
{
    for (const Object* o = &object; o;)
    {
        for (const auto& c : o->Components())
            if (c->Mark() & CanvasMark) return static_cast<Canvas&>(*c);
        const auto parent = o->Parent();
        o = parent.Get();
    }
    return {};
}

bool Canvas::IsShown() const
{
    if (!IsActive()) return false;
    const auto parent = Host()->Parent();
    const Ref<Canvas> above = parent ? Of(*parent) : Ref<Canvas>();
    return !above || above->IsShown();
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
    alone.clear();
    std::ranges::copy_if(active, std::back_inserter(alone), &Canvas::Alone);
    for (size_t i = 1; i < alone.size(); ++i)
        for (size_t k = i; k && LiesBelow(alone[k], alone[k - 1]); --k)
            std::swap(alone[k], alone[k - 1]);
    for (size_t i = 0; i < alone.size(); ++i)
    {
        Canvas& canvas = *alone[i];
        if (!canvas.IsShown() || !pass.EnterCanvas(canvas)) continue;
        const auto parent = canvas.Host()->Parent();
        Walk{pass, canvas}.Down(*canvas.Host(), parent ? GroupState::Of(*parent) : GroupState{});
    }
}
}
