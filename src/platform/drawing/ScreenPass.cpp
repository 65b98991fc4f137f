#include "drawing/ScreenPass.h"
#include "runtime/Guard.h"
#include "ui/Canvas.h"
#include "ui/FadeOut.h"
#include <glm/ext/matrix_transform.hpp>

namespace Platform
{
// Passes each graphic to the painter, with its transformation and opacity.
struct PaintPass final : CanvasPass
{
    explicit PaintPass(Painter& to) : painter(to) {}

    bool EnterCanvas(Canvas& canvas) override
    {
        sceneToScreen = canvas.InWorld ? &Canvas::SceneToScreen : nullptr;
        pixelsPerUnit = canvas.Scale();
        return true;
    }
    void VisitGraphic(Graphic& graphic, const GroupState& state) override
    {
        if (state.alpha <= 0) return;
        SetTransform(*graphic.Host(), state.alpha * graphic.Alpha(), state);
        painter.SetFrameBelow(state.frameBelow);
        painter.SetMirrored(graphic.GetRectangle().IsMirrored());
        Guard(graphic.Type().name(), [&] { graphic.Draw(painter); });
    }
    bool BeginClip(Rectangle& area) override
    {
        SetTransform(*area.Host(), 1, {});
        painter.PushClip(area.Local());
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

    void SetTransform(const Object& object, float alpha, const GroupState& state)
    {
        glm::mat4 transform = object.World();
        if (state.scale != 1)
            transform = glm::scale(glm::translate(glm::mat4(1), state.shift), glm::vec3(state.scale)) * transform;
        if (sceneToScreen) transform = *sceneToScreen * transform;
        if (state.labelDrop != 0) transform[3] -= transform[1] * state.labelDrop;
        painter.SetTransform(transform, alpha, state.zooms ? pixelsPerUnit : 0);
    }

    Painter& painter;
    const glm::mat4* sceneToScreen = nullptr; // null unless the canvas is placed in the scene
    float pixelsPerUnit = 1;                  // on this canvas
};

void PaintScreens(Painter& painter) { PaintPass(painter).Paint(); }
}
