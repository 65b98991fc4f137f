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
    bool window = false;            // false: only in memory, where the same is drawn
    bool fullScreen = false;
    std::string title = "Corvane";
};

// The window that shows the game, or only a picture in memory. There is one surface; without it, everything except
// drawing works. Once it is open, each frame reads its input and draws.
class Surface
{
public:
    static bool Open(const SurfaceOptions& options); // returns false and logs an error if it can't be opened
    static void Close();
    static bool IsOpen();
    static glm::ivec2 Size(); // pixels
    static void Resize(int width, int height);

    static void LockPointer(bool isLocked); // hides the pointer and keeps it in the window; still reports movements
    static void SetVerticalSync(bool isOn); // waits for the screen's refresh; without it, pictures may tear

    // Shows a message box of the system and waits until it is closed. Works without a surface.
    static void ShowMessage(const std::string& text);

    static void PollInput(); // passes the window's events to Input and to these signals
    static Signal<void()>& Resized();
    static Signal<void(bool focused)>& FocusChanged();
    static Signal<void()>& CloseRequested();

    static void DrawFrame(); // draws the world, then all canvases; in memory, only once the pixels are requested

    // These draw other content: call Begin, then Draw, then End.
    static void Begin(Colour background = Colour::Hex(0x0A0E15));
    static void Draw(const Painter& painter);
    static void End();

    static std::vector<Colour> Pixels();              // of the last picture, upper row first
    static bool SavePicture(const std::string& file); // PNG, or JPEG if the name ends in ".jpeg"

private:
    static void DrawCollected(); // draws the cameras' views, and what the last frame has painted
};
}
