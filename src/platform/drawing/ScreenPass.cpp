#include "drawing/ScreenPass.h"
#include "runtime/Guard.h"
#include "ui/Canvas.h"
#include "ui/FadeOut.h"

namespace Platform
{
struct PaintPass final : CanvasPass
{
    explicit PaintPass(Painter& to) : painter(to) {}

    bool EnterCanvas(Canvas& canvas) override
    {
        toScreen = canvas.InWorld ? &Canvas::SceneToScreen : nullptr;
        unit = canvas.Scale();
        return true;
    }
    void VisitGraphic(Graphic& graphic, const GroupState& state) override
    {
        if (state.alpha <= 0) return;
        SetPlace(*graphic.Host(), state.alpha * graphic.Alpha(), state);
        painter.SetFrameBelow(state.frameBelow);
        painter.SetMirrored(graphic.GetRectangle().IsMirrored());
        Guard(graphic.Type().name(), [&] { graphic.Draw(painter); });
    }
    bool BeginClip(Rectangle& place) override
    {
        SetPlace(*place.Host(), 1, {});
        painter.PushClip(place.Local());
        return true;
    }
    void EndClip() override { painter.PopClip(); }
    bool BeginLayer(float alpha) override { return painter.BeginLayer(alpha); }
    void EndLayer() override { painter.EndLayer(); }
    void BeginFadeOut(FadeOut& part) override { part._firstQuad = painter.QuadCount(); }
    void EndFadeOut(FadeOut& part) override
    {
        FadeOut::_painted.push_back({part, part._firstQuad, painter.QuadCount()});
    }
    void Paint()
    {
        FadeOut::_painted.clear();
        Canvas::Visit(*this);
        FadeOut::DrawFading(painter);
    }

    void SetPlace(const Object& object, float alpha, const GroupState& state)
    {
        glm::mat4 place = object.World();
        if (state.scale != 1)
            for (int i = 0; i < 4; ++i)
                place[i] =
                    glm::vec4(glm::vec3(place[i]) * state.scale + (i == 3 ? state.shift : glm::vec3(0)), place[i].w);
        if (toScreen) place = *toScreen * place;
        if (state.labelDrop != 0) place[3] -= place[1] * state.labelDrop;
        painter.SetPlace(place, alpha, state.zooms ? unit : 0);
    }

    Painter& painter;
    const glm::mat4* toScreen = nullptr;
    float unit = 1; // pixels per unit on this canvas
};

void PaintScreens(Painter& painter) { PaintPass(painter).Paint(); }
}
