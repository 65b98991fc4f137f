#pragma once
#include "drawing/Surface.h"
#include <memory>

namespace Platform
{
// Provides the context of the graphics card, and shows the finished picture.
struct Screen
{
    virtual ~Screen() = default;
    virtual glm::ivec2 Size() const = 0; // pixels
    virtual void Resize(int width, int height) = 0;
    virtual void PollInput() {}
    virtual void Show(uint32_t /*frameBuffer*/) {} // of Size()
    virtual void LockPointer(bool /*isLocked*/) {}
    virtual void SetVerticalSync(bool /*isOn*/) {}
    virtual bool IsVisible() const { return false; } // false: pictures are only drawn on request
};
std::unique_ptr<Screen> OpenMemoryScreen(const SurfaceOptions& options); // both throw the reason if they fail
std::unique_ptr<Screen> OpenWindow(const SurfaceOptions& options);
}
