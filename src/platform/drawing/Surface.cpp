#include "drawing/Surface.h"
#include "drawing/Graphics.h"
#include "drawing/PictureFile.h"
#include "drawing/Screen.h"
#include "drawing/ScreenPass.h"
#include "log/Log.h"
#include "runtime/Frame.h"
#include "ui/Canvas.h"
#include <GLES3/gl3.h>
#include <fmt/format.h>
#include <optional>

namespace Platform
{
namespace
{
std::unique_ptr<Screen> screen;
std::optional<Target> target;

void FitTarget()
{
    const glm::ivec2 size = screen->Size();
    if (target && target->Size() == size) return;
    const bool isNew = !target;
    target.emplace(size.x, size.y);
    Canvas::SetScreen(size);
    if (!isNew) Surface::Resized()();
}
}

bool Surface::Open(const SurfaceOptions& options)
{
    Close();
    Frame::Fill(FrameStep::Input, &Surface::PollInput);
    Frame::Fill(FrameStep::Drawing, &Surface::DrawFrame);
    try
    {
        screen = options.window ? OpenWindow(options) : OpenMemoryScreen(options);
        Graphics::Start();
        FitTarget();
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
    Graphics::Stop();
    screen.reset();
}

bool Surface::IsOpen() { return target.has_value(); }
bool Surface::HasWindow() { return screen && screen->IsWindow(); }
glm::ivec2 Surface::Size() { return target ? target->Size() : glm::ivec2(0); }

void Surface::Resize(int width, int height)
{
    if (!screen) return;
    screen->Resize(width, height);
    FitTarget();
}

void Surface::PollInput()
{
    if (!screen) return;
    screen->PollInput();
    FitTarget();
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
Signal<void()>& Surface::CloseAsked()
{
    static Signal<void()> signal;
    return signal;
}

void Surface::DrawFrame()
{
    static Painter painter;
    if (!target) return;
    painter.Begin(Size());
    PaintScreens(painter);
    Begin();
    Draw(painter);
    End();
}

void Surface::Begin(Colour background)
{
    target->Use();
    glClearColor(float(background.r) / 255, float(background.g) / 255, float(background.b) / 255, 1);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
}

void Surface::Draw(const Painter& painter) { Graphics::Draw(painter, target->Size()); }
void Surface::End() { screen->Show(target->Handle()); }

std::vector<Colour> Surface::Pixels() { return target ? target->Pixels() : std::vector<Colour>(); }

bool Surface::SavePicture(const std::string& file)
{
    const glm::ivec2 size = Size();
    return target && WritePicture(file, size.x, size.y, Pixels());
}
}
