#include "drawing/Surface.h"
#include "drawing/Camera.h"
#include "drawing/Graphics.h"
#include "drawing/PictureFile.h"
#include "drawing/Screen.h"
#include "drawing/ScreenPass.h"
#include "drawing/Theme.h"
#include "drawing/World.h"
#include "log/Log.h"
#include "runtime/Frame.h"
#include "ui/Canvas.h"
#include "ui/FadeOut.h"
#include <GLES3/gl3.h>
#include <fmt/format.h>
#include <glm/ext/matrix_transform.hpp>
#include <optional>

namespace Platform
{
namespace
{
std::unique_ptr<Screen> screen;
std::optional<RenderTarget> target;
std::optional<RenderTarget> scaledWorld; // only while the world is drawn at another scale
Painter painter;                         // the screens of the last frame
bool isPainterDrawn = true;              // have they been drawn to the target?

void Clear(const RenderTarget& cleared, Colour colour)
{
    cleared.Use();
    glClearColor(float(colour.r) / 255, float(colour.g) / 255, float(colour.b) / 255, float(colour.a) / 255);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
}

// Returns the matrix from the scene to pixels, before the division by the distance, for canvases in the 3D scene.
glm::mat4 SceneToPixels(const Camera& camera)
{
    const glm::vec2 half = glm::vec2(Surface::Size()) * 0.5f;
    const glm::mat4 clipToPixels =
        glm::translate(glm::mat4(1), {half.x, half.y, 0}) * glm::scale(glm::mat4(1), {half.x, half.y, 1});
    return clipToPixels * camera.ToClip(Surface::Size());
}

void DrawWorld(const Camera& camera)
{
    const glm::ivec2 size = target->Size();
    const glm::ivec2 worldSize = glm::max(glm::ivec2(glm::round(glm::vec2(size) * World::Scale)), 1);
    if (worldSize == size)
    {
        scaledWorld.reset();
        return Graphics::Draw(camera, *target);
    }
    if (!scaledWorld || scaledWorld->Size() != worldSize) scaledWorld.emplace(worldSize.x, worldSize.y);
    Clear(*scaledWorld, {0, 0, 0, 255});
    Graphics::Draw(camera, *scaledWorld);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, scaledWorld->FrameBuffer());
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, target->FrameBuffer());
    glBlitFramebuffer(0, 0, worldSize.x, worldSize.y, 0, 0, size.x, size.y, GL_COLOR_BUFFER_BIT, GL_LINEAR);
    target->Use();
}

void FitTargetToScreen()
{
    const glm::ivec2 size = screen->Size();
    if (target && target->Size() == size) return;
    const bool isNew = !target;
    target.emplace(size.x, size.y);
    Canvas::SetScreen(size);
    if (!isNew) Surface::Resized().RaiseGuarded("Resized");
}
}

bool Surface::Open(const SurfaceOptions& options)
{
    Close();
    Frame::AddToStep(FrameStep::Input, &Surface::PollInput);
    Frame::AddToStep(FrameStep::Drawing, &Surface::DrawFrame);
    try
    {
        screen = options.window ? OpenWindow(options) : OpenMemoryScreen(options);
        Graphics::Start();
        FitTargetToScreen();
        return true;
    }
    catch (const std::exception& e)
    {
        Log::Write(LogLevel::Error, fmt::format("Surface.Open - {}", e.what()));
        Close();
        return false;
    }
}

void Surface::Close()
{
    if (!screen) return;
    target.reset();
    scaledWorld.reset();
    Graphics::Stop();
    screen.reset();
}

bool Surface::IsOpen() { return target.has_value(); }
glm::ivec2 Surface::Size() { return target ? target->Size() : glm::ivec2(0); }

void Surface::Resize(int width, int height)
{
    if (!screen) return;
    screen->Resize(width, height);
    FitTargetToScreen();
}

void Surface::LockPointer(bool isLocked)
{
    if (screen) screen->LockPointer(isLocked);
}

void Surface::SetVerticalSync(bool isOn)
{
    if (screen) screen->SetVerticalSync(isOn);
}

void Surface::PollInput()
{
    if (!screen) return;
    screen->PollInput();
    FitTargetToScreen();
}

Signal<void()>& Surface::Resized()
{
    static Signal<void()> signal;
    return signal;
}
Signal<void(bool)>& Surface::FocusChanged()
{
    static Signal<void(bool)> signal;
    return signal;
}
Signal<void()>& Surface::CloseRequested()
{
    static Signal<void()> signal;
    return signal;
}

void Surface::DrawFrame()
{
    if (!target) return;
    FadeOut::KeepHidden(painter);
    painter.Begin(Size());
    if (const Ref<Camera> camera = Camera::Main())
    {
        Canvas::SceneToScreen = SceneToPixels(*camera);
        painter.Frame(Theme::Frame("world"), {{0, 0}, Size()}); // a shade at the upper and lower edge
    }
    PaintScreens(painter);
    isPainterDrawn = false;
    if (screen->IsVisible()) DrawCollected(); // otherwise only on request, see Pixels()
}

void Surface::DrawCollected()
{
    for (const Camera* camera : Camera::All())
    {
        const Picture image = camera->Image();
        if (!image.texture || !IsAlive(camera->Id())) continue;
        Clear(Graphics::TargetOf(*image.texture), {0, 0, 0, 0});
        Graphics::Draw(*camera, Graphics::TargetOf(*image.texture));
    }
    Begin();
    if (const Ref<Camera> camera = Camera::Main()) DrawWorld(*camera);
    Draw(painter);
    End();
}

void Surface::Begin(Colour background)
{
    isPainterDrawn = true;
    Clear(*target, background);
}

void Surface::Draw(const Painter& painter) { Graphics::Draw(painter, *target); }
void Surface::End() { screen->Show(target->FrameBuffer()); }

std::vector<Colour> Surface::Pixels()
{
    if (!target) return {};
    if (!isPainterDrawn) DrawCollected();
    return target->Pixels();
}

bool Surface::SavePicture(const std::string& file)
{
    const glm::ivec2 size = Size();
    return target && WritePicture(file, size.x, size.y, Pixels());
}
}
