#include "drawing/Screen.h"
#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <stdexcept>

namespace Platform
{
namespace
{
// A context without any window system; the picture stays in the frame buffer of the surface.
class MemoryScreen final : public Screen
{
public:
    explicit MemoryScreen(glm::ivec2 size) : _size(size)
    {
        const auto getDisplay =
            reinterpret_cast<PFNEGLGETPLATFORMDISPLAYEXTPROC>(eglGetProcAddress("eglGetPlatformDisplayEXT"));
        if (getDisplay) _display = getDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        if (_display == EGL_NO_DISPLAY) _display = eglGetDisplay(EGL_DEFAULT_DISPLAY);
        if (!eglInitialize(_display, nullptr, nullptr) || !eglBindAPI(EGL_OPENGL_ES_API))
            throw std::runtime_error("no EGL display");

        constexpr EGLint ConfigRequest[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT,
                                            EGL_NONE};
        constexpr EGLint ContextRequest[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_NONE};
        constexpr EGLint BufferRequest[] = {EGL_WIDTH, 1, EGL_HEIGHT, 1, EGL_NONE};
        EGLConfig config = nullptr;
        EGLint count = 0;
        if (!eglChooseConfig(_display, ConfigRequest, &config, 1, &count) || count == 0)
            throw std::runtime_error("no OpenGL ES 3");
        _context = eglCreateContext(_display, config, EGL_NO_CONTEXT, ContextRequest);
        // Some drivers need a surface, although everything is drawn into frame buffers of our own.
        if (eglMakeCurrent(_display, EGL_NO_SURFACE, EGL_NO_SURFACE, _context)) return;
        _buffer = eglCreatePbufferSurface(_display, config, BufferRequest);
        if (!eglMakeCurrent(_display, _buffer, _buffer, _context)) throw std::runtime_error("no OpenGL ES 3 context");
    }
    ~MemoryScreen() override
    {
        eglMakeCurrent(_display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
        if (_buffer != EGL_NO_SURFACE) eglDestroySurface(_display, _buffer);
        eglDestroyContext(_display, _context);
        // The display isn't terminated, because Mesa leaks some memory when it is.
    }
    glm::ivec2 Size() const override { return _size; }
    void Resize(int width, int height) override { _size = {width, height}; }

private:
    glm::ivec2 _size;
    EGLDisplay _display = EGL_NO_DISPLAY;
    EGLContext _context = EGL_NO_CONTEXT;
    EGLSurface _buffer = EGL_NO_SURFACE;
};
}

std::unique_ptr<Screen> OpenMemoryScreen(const SurfaceOptions& options)
{
    return std::make_unique<MemoryScreen>(glm::ivec2(options.width, options.height));
}
}
