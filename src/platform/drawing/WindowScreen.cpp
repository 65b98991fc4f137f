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

// Letter keys count by position, so that W, A, S and D lie together on all keyboards. With Control, the Latin letter on
// the key counts, if there is one.
Key KeyOf(const SDL_Keysym& pressed, bool isCommand)
{
    const Key key = KeyOf(pressed.sym);
    const bool isLetter = pressed.scancode >= SDL_SCANCODE_A && pressed.scancode <= SDL_SCANCODE_Z;
    return isLetter && !(isCommand && key != Key::None) ? Key(int(Key::A) + pressed.scancode - SDL_SCANCODE_A) : key;
}

constexpr const char* DesktopId = "org.corvane.corvane"; // ID of the entry in the system's menus

class WindowScreen final : public Screen
{
public:
    explicit WindowScreen(const SurfaceOptions& options)
    {
        SDL_SetHint(SDL_HINT_OPENGL_ES_DRIVER, "1");
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0"); // fingers and the mouse send separate events
        SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
        SDL_SetHint(SDL_HINT_ORIENTATIONS, "LandscapeLeft LandscapeRight");
        for (const char* name : {"SDL_VIDEO_X11_WMCLASS", "SDL_VIDEO_WAYLAND_WMCLASS"})
            SDL_setenv(name, DesktopId, 0); // so the window gets its icon
        if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) throw std::runtime_error(SDL_GetError());
        if (!SDL_getenv("SDL_VIDEODRIVER") && SDL_GetCurrentVideoDriver() == std::string_view("offscreen"))
        {
            End(); // nobody could see or close it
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
            End();
            throw std::runtime_error(reason);
        }
        SDL_GL_SetSwapInterval(1);
        if (SDL_GetDisplayDPI(SDL_GetWindowDisplayIndex(_window), &Device::Dpi, nullptr, nullptr) != 0) Device::Dpi = 0;
    }
    ~WindowScreen() override { End(); }

    glm::ivec2 Size() const override
    {
        glm::ivec2 size;
        SDL_GL_GetDrawableSize(_window, &size.x, &size.y);
        return glm::max(size, glm::ivec2(1));
    }
    void Resize(int width, int height) override { SDL_SetWindowSize(_window, width, height); }
    bool IsSeen() const override { return !(SDL_GetWindowFlags(_window) & SDL_WINDOW_MINIMIZED); }
    void SetVerticalSync(bool waits) override { SDL_GL_SetSwapInterval(waits); }
    void LockPointer(bool isLocked) override { SDL_SetRelativeMouseMode(isLocked ? SDL_TRUE : SDL_FALSE); }

    void Show(uint32_t frame) override
    {
        const glm::ivec2 size = Size();
        glBindFramebuffer(GL_READ_FRAMEBUFFER, frame);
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
        const bool isTyping = bool(field);
        if (const auto* component = dynamic_cast<const Component*>(field.Get())) ShowField(*component->Host());
        if (isTyping != (SDL_IsTextInputActive() == SDL_TRUE)) isTyping ? SDL_StartTextInput() : SDL_StopTextInput();
        for (SDL_Event event; SDL_PollEvent(&event);)
            Tell(event);
    }

private:
    void End()
    {
        if (_context) SDL_GL_DeleteContext(_context);
        if (_window) SDL_DestroyWindow(_window);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }

    // Returns the pixel of a point in the window. Points count from the upper left corner and may be larger than
    // pixels.
    glm::vec2 Place(int x, int y) const
    {
        glm::ivec2 points;
        SDL_GetWindowSize(_window, &points.x, &points.y);
        return glm::vec2(float(x) + 0.5f, float(points.y - y) - 0.5f) * glm::vec2(Size()) /
               glm::vec2(glm::max(points, glm::ivec2(1)));
    }

    void ShowField(const Object& field)
    {
        const Rectangle* place = Rectangle::Of(field);
        if (!place) return;
        glm::ivec2 points;
        SDL_GetWindowSize(_window, &points.x, &points.y);
        const auto corners = place->Corners();
        const glm::vec2 scale = glm::vec2(points) / glm::vec2(Size());
        const glm::ivec2 low(corners[0] * scale), high(corners[2] * scale);
        const SDL_Rect box{low.x, points.y - high.y, high.x - low.x, high.y - low.y};
        if (!SDL_RectEquals(&box, &_field)) SDL_SetTextInputRect(&(_field = box));
    }

    void Tell(const SDL_Event& event)
    {
        using Kind = InputEvent::Kind;
        const auto button = [](uint8_t b) { return int64_t(b == SDL_BUTTON_LEFT ? 0 : b == SDL_BUTTON_RIGHT ? 1 : 2); };
        const auto finger = [&](Kind kind) {
            const glm::vec2 share(event.tfinger.x, 1 - event.tfinger.y);
            Input::Post({.kind = kind, .id = event.tfinger.fingerId, .position = share * glm::vec2(Size())});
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
        case SDL_FINGERDOWN: finger(Kind::FingerDown); break;
        case SDL_FINGERMOTION: finger(Kind::FingerMove); break;
        case SDL_FINGERUP: finger(Kind::FingerUp); break;
        case SDL_MOUSEMOTION:
            if (SDL_GetRelativeMouseMode())
                _pointer += glm::vec2(event.motion.xrel, -event.motion.yrel);
            else
                _pointer = Place(event.motion.x, event.motion.y);
            Input::Post({.kind = Kind::MouseMove, .position = _pointer});
            break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            Input::Post({.kind = event.type == SDL_MOUSEBUTTONDOWN ? Kind::MouseDown : Kind::MouseUp,
                         .id = button(event.button.button),
                         .position = SDL_GetRelativeMouseMode() ? _pointer : Place(event.button.x, event.button.y)});
            break;
        case SDL_MOUSEWHEEL:
            Input::Post({.kind = Kind::Wheel, .position = {event.wheel.preciseX, event.wheel.preciseY}});
            break;
        case SDL_KEYDOWN:
        case SDL_KEYUP:
        {
            _isCommand = event.key.keysym.mod & KMOD_CTRL;
            Key& key = _keys[event.key.keysym.scancode];
            if (event.type == SDL_KEYDOWN && !event.key.repeat) key = KeyOf(event.key.keysym, _isCommand);
            if (key != Key::None)
                Input::Post({.kind = event.type == SDL_KEYDOWN ? Kind::KeyDown : Kind::KeyUp, .key = key});
            break;
        }
        case SDL_TEXTINPUT:
            if (!_isCommand) Input::Post({.kind = Kind::Text, .text = event.text.text});
            break;
        default: break;
        }
    }

    SDL_Window* _window = nullptr;
    SDL_GLContext _context = nullptr;
    bool _isCommand =
        false; // Control was held with the last key; with Cyrillic and Greek layouts, such keys also send text
    std::array<Key, SDL_NUM_SCANCODES>
        _keys{};           // the key that each press has reported, for its release: Control may change in between
    SDL_Rect _field{};     // area of the text field, in points
    glm::vec2 _pointer{0}; // may be outside of the window while the pointer is locked
};
}

void Surface::ShowMessage(const std::string& text)
{
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, SurfaceOptions().title.c_str(), text.c_str(), nullptr);
}

std::unique_ptr<Screen> OpenWindow(const SurfaceOptions& options) { return std::make_unique<WindowScreen>(options); }
}
