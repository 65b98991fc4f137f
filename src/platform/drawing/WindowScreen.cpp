#include "drawing/Screen.h"
#include "machine/Device.h"
#include "ui/EventSystem.h"
#include "ui/Input.h"
#include "ui/Rectangle.h"
#include <GLES3/gl3.h>
#include <SDL.h>
#include <array>
#include <glm/common.hpp>
#include <stdexcept>

namespace Platform
{
namespace
{
struct KeyPair
{
    SDL_Keycode code;
    Key key;
};
constexpr KeyPair Keys[] = {
    {SDLK_LEFT, Key::Left},      {SDLK_RIGHT, Key::Right},       {SDLK_UP, Key::Up},
    {SDLK_DOWN, Key::Down},      {SDLK_HOME, Key::Home},         {SDLK_END, Key::End},
    {SDLK_PAGEUP, Key::PageUp},  {SDLK_PAGEDOWN, Key::PageDown}, {SDLK_RETURN, Key::Enter},
    {SDLK_KP_ENTER, Key::Enter}, {SDLK_ESCAPE, Key::Back},       {SDLK_AC_BACK, Key::Back},
    {SDLK_TAB, Key::Tab},        {SDLK_SPACE, Key::Space},       {SDLK_BACKSPACE, Key::Backspace},
    {SDLK_DELETE, Key::Delete},  {SDLK_INSERT, Key::Insert},     {SDLK_MINUS, Key::Minus},
    {SDLK_EQUALS, Key::Equals},  {SDLK_COMMA, Key::Comma},       {SDLK_PERIOD, Key::Period},
    {SDLK_SLASH, Key::Slash},    {SDLK_LSHIFT, Key::Shift},      {SDLK_RSHIFT, Key::Shift},
    {SDLK_LCTRL, Key::Control},  {SDLK_RCTRL, Key::Control},     {SDLK_LALT, Key::Alt},
    {SDLK_RALT, Key::Alt}};

Key KeyOf(SDL_Keycode code)
{
    if (code >= SDLK_a && code <= SDLK_z) return Key(int(Key::A) + code - SDLK_a);
    if (code >= SDLK_0 && code <= SDLK_9) return Key(int(Key::D0) + code - SDLK_0);
    if (code >= SDLK_F1 && code <= SDLK_F12) return Key(int(Key::F1) + code - SDLK_F1);
    for (const KeyPair& pair : Keys)
        if (pair.code == code) return pair.key;
    return Key::None;
}

// Letter keys count by their position on a US keyboard, so that W, A, S and D lie together everywhere. With Control,
// the Latin letter on the key counts, if there is one.
Key KeyOf(const SDL_Keysym& pressed, bool isCommand)
{
    const Key key = KeyOf(pressed.sym);
    const bool isLetter = pressed.scancode >= SDL_SCANCODE_A && pressed.scancode <= SDL_SCANCODE_Z;
    if (!isLetter || (isCommand && key != Key::None)) return key;
    return Key(int(Key::A) + pressed.scancode - SDL_SCANCODE_A);
}

constexpr const char* DesktopId = "org.corvane.corvane"; // ID of the entry in the system's menus

class WindowScreen final : public Screen
{
public:
    explicit WindowScreen(const SurfaceOptions& options)
    {
        SDL_SetHint(SDL_HINT_OPENGL_ES_DRIVER, "1");
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0"); // fingers send no mouse events, and the other way round
        SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
        SDL_SetHint(SDL_HINT_ORIENTATIONS, "LandscapeLeft LandscapeRight");
        for (const char* name : {"SDL_VIDEO_X11_WMCLASS", "SDL_VIDEO_WAYLAND_WMCLASS"})
            SDL_setenv(name, DesktopId, 0); // the window gets the icon of that entry
        if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) throw std::runtime_error(SDL_GetError());
        if (!SDL_getenv("SDL_VIDEODRIVER") && SDL_GetCurrentVideoDriver() == std::string_view("offscreen"))
        {
            Close(); // nobody could see the window or close it
            throw std::runtime_error("no display; --offscreen needs none");
        }
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        const uint32_t flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI |
                               (options.fullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0u);
        _window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, options.width,
                                   options.height, flags);
        if (_window) _context = SDL_GL_CreateContext(_window);
        if (!_context)
        {
            const std::string reason = SDL_GetError();
            Close();
            throw std::runtime_error(reason);
        }
        SDL_GL_SetSwapInterval(1);
        if (SDL_GetDisplayDPI(SDL_GetWindowDisplayIndex(_window), &Device::Dpi, nullptr, nullptr) != 0) Device::Dpi = 0;
    }
    ~WindowScreen() override { Close(); }

    glm::ivec2 Size() const override
    {
        glm::ivec2 size;
        SDL_GL_GetDrawableSize(_window, &size.x, &size.y);
        return glm::max(size, glm::ivec2(1));
    }
    void Resize(int width, int height) override { SDL_SetWindowSize(_window, width, height); }
    bool IsVisible() const override { return !(SDL_GetWindowFlags(_window) & SDL_WINDOW_MINIMIZED); }
    void SetVerticalSync(bool isOn) override { SDL_GL_SetSwapInterval(isOn); }
    void LockPointer(bool isLocked) override { SDL_SetRelativeMouseMode(isLocked ? SDL_TRUE : SDL_FALSE); }

    void Show(uint32_t frameBuffer) override
    {
        const glm::ivec2 size = Size();
        glBindFramebuffer(GL_READ_FRAMEBUFFER, frameBuffer);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
        glBlitFramebuffer(0, 0, size.x, size.y, 0, 0, size.x, size.y, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        SDL_GL_SwapWindow(_window);
    }

    void PollInput() override
    {
        // While the player types into a field, phones show their keyboard, and input methods show their candidates
        // beside the field.
        const Ref<TypingHandler> field =
            EventSystem::Current() ? EventSystem::Current()->Focus() : Ref<TypingHandler>();
        if (const auto* component = dynamic_cast<const Component*>(field.Get())) SetTypingArea(*component->Host());
        const bool isTyping = bool(field), wasTyping = SDL_IsTextInputActive() == SDL_TRUE;
        if (isTyping && !wasTyping) SDL_StartTextInput();
        if (!isTyping && wasTyping) SDL_StopTextInput();
        for (SDL_Event event; SDL_PollEvent(&event);)
            HandleEvent(event);
    }

private:
    void Close()
    {
        if (_context) SDL_GL_DeleteContext(_context);
        if (_window) SDL_DestroyWindow(_window);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }

    // SDL counts in points from the upper left corner of the window. A point may be larger than a pixel.
    glm::ivec2 SizeInPoints() const
    {
        glm::ivec2 size;
        SDL_GetWindowSize(_window, &size.x, &size.y);
        return size;
    }
    glm::vec2 ToPixels(int x, int y) const // the centre of a point, y up
    {
        const glm::ivec2 size = SizeInPoints();
        return glm::vec2(float(x) + 0.5f, float(size.y - y) - 0.5f) * glm::vec2(Size()) /
               glm::vec2(glm::max(size, glm::ivec2(1)));
    }

    // Tells the system where the player types.
    void SetTypingArea(const Object& field)
    {
        const Rectangle* rectangle = Rectangle::Of(field);
        if (!rectangle) return;
        const glm::ivec2 size = SizeInPoints();
        const auto corners = rectangle->Corners();
        const glm::vec2 scale = glm::vec2(size) / glm::vec2(Size());
        const glm::ivec2 low(corners[0] * scale), high(corners[2] * scale);
        const SDL_Rect area{low.x, size.y - high.y, high.x - low.x, high.y - low.y};
        if (SDL_RectEquals(&area, &_typingArea)) return;
        _typingArea = area;
        SDL_SetTextInputRect(&_typingArea);
    }

    static void PostFinger(InputEvent::Kind kind, const SDL_TouchFingerEvent& finger, glm::vec2 size)
    {
        const glm::vec2 position(finger.x, 1 - finger.y); // 0 to 1
        Input::Post({.kind = kind, .id = finger.fingerId, .position = position * size});
    }

    void PostKey(const SDL_KeyboardEvent& event)
    {
        _isCommand = event.keysym.mod & KMOD_CTRL;
        Key& key = _pressedKeys[event.keysym.scancode];
        const bool isDown = event.type == SDL_KEYDOWN;
        if (isDown && !event.repeat) key = KeyOf(event.keysym, _isCommand);
        if (key != Key::None)
            Input::Post({.kind = isDown ? InputEvent::Kind::KeyDown : InputEvent::Kind::KeyUp, .key = key});
    }

    void HandleEvent(const SDL_Event& event)
    {
        using Kind = InputEvent::Kind;
        const auto buttonId = [](uint8_t button) -> int64_t {
            return button == SDL_BUTTON_LEFT ? 0 : button == SDL_BUTTON_RIGHT ? 1 : 2;
        };
        switch (event.type)
        {
        case SDL_QUIT: Surface::CloseRequested().RaiseGuarded("CloseRequested"); break;
        case SDL_WINDOWEVENT:
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED)
                Surface::FocusChanged().RaiseGuarded("FocusChanged", true);
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST)
                Surface::FocusChanged().RaiseGuarded("FocusChanged", false);
            break;
        case SDL_FINGERDOWN: PostFinger(Kind::FingerDown, event.tfinger, Size()); break;
        case SDL_FINGERMOTION: PostFinger(Kind::FingerMove, event.tfinger, Size()); break;
        case SDL_FINGERUP: PostFinger(Kind::FingerUp, event.tfinger, Size()); break;
        case SDL_MOUSEMOTION:
            if (SDL_GetRelativeMouseMode())
                _pointer += glm::vec2(event.motion.xrel, -event.motion.yrel);
            else
                _pointer = ToPixels(event.motion.x, event.motion.y);
            Input::Post({.kind = Kind::MouseMove, .position = _pointer});
            break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            Input::Post({.kind = event.type == SDL_MOUSEBUTTONDOWN ? Kind::MouseDown : Kind::MouseUp,
                         .id = buttonId(event.button.button),
                         .position = SDL_GetRelativeMouseMode() ? _pointer : ToPixels(event.button.x, event.button.y)});
            break;
        case SDL_MOUSEWHEEL:
            Input::Post({.kind = Kind::Wheel, .position = {event.wheel.preciseX, event.wheel.preciseY}});
            break;
        case SDL_KEYDOWN:
        case SDL_KEYUP: PostKey(event.key); break;
        case SDL_TEXTINPUT:
            if (!_isCommand) Input::Post({.kind = Kind::Text, .text = event.text.text});
            break;
        default: break;
        }
    }

    SDL_Window* _window = nullptr;
    SDL_GLContext _context = nullptr;
    // Control was held with the last key. With Cyrillic and Greek layouts, such keys also send text.
    bool _isCommand = false;
    // The key that each press has reported, for its release: Control may change in between.
    std::array<Key, SDL_NUM_SCANCODES> _pressedKeys{};
    SDL_Rect _typingArea{}; // in points
    glm::vec2 _pointer{0};  // may be outside of the window while the pointer is locked
};
}

void Surface::ShowMessage(const std::string& text)
{
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, SurfaceOptions().title.c_str(), text.c_str(), nullptr);
}

std::unique_ptr<Screen> OpenWindow(const SurfaceOptions& options) { return std::make_unique<WindowScreen>(options); }
}
