#pragma once
#include "drawing/Shapes.h"
#include "runtime/Signal.h"
#include <string>

namespace Platform
{
class Painter;

struct SurfaceOptions
{
    int width = 1280, height = 720; // pixels
    bool window = false;            // false: off screen, which draws the same
    bool fullScreen = false;
    std::string title = "Corvane";
};

// Where the game is seen: a window, or only a picture in memory. There is one; without it, everything but drawing works.
// Once opened, each frame reads its input and draws.
class Surface
{
public:
    static bool Open(const SurfaceOptions& options); // false and one log line when the machine can't
    static void Close();
    static bool IsOpen();
    static glm::ivec2 Size(); // pixels
    static void Resize(int width, int height);

    static void LockPointer(bool isLocked); // hides it and keeps it in the window; its moves are told
    static void WaitForScreen(bool waits);  // with each picture; without it pictures may tear

    static void ShowMessage(const std::string& text); // in a box of the system's own, until it is closed; needs nothing of ours

    static void PollInput(); // hands what the window tells to Input and to these signals
    static Signal<void()>& Resized();
    static Signal<void(bool focused)>& FocusChanged();
    static Signal<void()>& CloseAsked();

    static void DrawFrame(); // what the frame does: the world, then all canvases; in memory not before somebody asks for the
                             // pixels. For pictures of something else:
    static void Begin(Colour background = Colour::Hex(0x0A0E15));
    static void Draw(const Painter& painter);
    static void End();

    static std::vector<Colour> Pixels();              // of the last picture, upper row first
    static bool SavePicture(const std::string& file); // PNG

private:
    static void DrawPainted();
};
}
