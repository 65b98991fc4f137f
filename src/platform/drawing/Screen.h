#pragma once
#include "drawing/Surface.h"
#include <memory>

namespace Platform
{
// What gives the graphics card a context to draw in, and takes the finished picture.
struct Screen
{
    virtual ~Screen() = default;
    virtual glm::ivec2 Size() const = 0; // pixels
    virtual void Resize(int width, int height) = 0;
    virtual void PollInput() {}
    virtual void Show(uint32_t /*frame*/) {} // a frame buffer of Size()
    virtual void LockPointer(bool /*isLocked*/) {}
    virtual void WaitForScreen(bool /*waits*/) {}
    virtual bool IsSeen() const { return false; } // else pictures are drawn when somebody asks for them
};
std::unique_ptr<Screen> OpenMemoryScreen(const SurfaceOptions& options); // both throw what is wrong
std::unique_ptr<Screen> OpenWindow(const SurfaceOptions& options);
}
