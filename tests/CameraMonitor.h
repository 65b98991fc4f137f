#pragma once
#include "drawing/Camera.h"
#include "drawing/FreeLook.h"
#include "drawing/LowPoly.h"
#include "drawing/MeshView.h"
#include "drawing/Surface.h"
#include "testing/Testing.h"

namespace GameMain::Testing
{
// Finds faults in the player's view: the camera jumps, something hides the character, the character seems to stand on
// air, or fading objects dissolve into dots.
//
// For the pictures the character carries a magenta box, a colour that nothing else has. Below the ground under the
// character lies a green plate: it is only visible where ground is missing.
class CameraMonitor
{
public:
    CameraMonitor(const Platform::FreeLook& camera, Platform::Ref<Platform::Object> character)
        : _camera(camera), _character(character)
    {
        using namespace Platform;
        EXPECT_TRUE(Surface::Open({.width = Width, .height = Height}));
        _box = AddBox({0, 0.9f, 0}, {0.6f, 1.8f, 0.6f}, {255, 0, 255});
        _plate = AddBox({0, -0.25f, 0}, {0.8f, 0.02f, 0.8f}, {0, 255, 0});
    }
    ~CameraMonitor()
    {
        DestroyNow(_box);
        DestroyNow(_plate);
        Platform::Surface::Close();
    }
    CameraMonitor(const CameraMonitor&) = delete;

    void Record() // call it after each frame
    {
        constexpr int SettlingFrames = 30, FramesPerPicture = 4;
        ++_frames;
        const float jump = MeasureJump();
        if (_frames > SettlingFrames) _maxJump = std::max(_maxJump, jump);
        if (_frames < SettlingFrames || _frames % FramesPerPicture) return;
        ++_pictures;
        const std::vector<Platform::Colour> pixels = Platform::Surface::Pixels();
        const float visible = VisibleShare(pixels);
        _onAir += IsOnAir(pixels);
        _hidden += visible < 0.5f;
        _minVisible = std::min(_minVisible, visible);
        _maxDotted = std::max(_maxDotted, DottedShare(pixels));
    }

    // Fails if a fault was recorded. `where` is for the messages.
    void ExpectGoodView(const std::string& where) const
    {
        std::printf(
            "  %s: the camera jumps %.2f units at most; %d of %d pictures hide half of the character, at least %.2f "
            "is visible; in %d the character stands on air; at most %.3f of a picture is dotted\n",
            where.c_str(), _maxJump, _hidden, _pictures, _minVisible, _onAir, _maxDotted);
        EXPECT_LT(_maxJump, 1.2f) << where;
        EXPECT_EQ(_hidden, 0) << where;
        EXPECT_EQ(_onAir, 0) << where;
        EXPECT_LT(_maxDotted, 0.2f) << where;
    }

private:
    static constexpr int Width = 640, Height = 360; // pixels

    Platform::Ref<Platform::Object> AddBox(glm::vec3 centre, glm::vec3 size, Platform::Colour colour) const
    {
        using namespace Platform;
        const Ref<Object> box = Object::Create("Box", _character);
        box->SetLocalPosition(centre);
        LowPoly shape;
        shape.Box({0, 0, 0}, size, Colour());
        const Ref<MeshView> view = box->Add<MeshView>();
        view->Mesh = Asset(shape.Take("Box"));
        view->Material = Asset(std::make_shared<Material>(Material{.name = "Box", .colour = colour, .glows = true}));
        return box;
    }

    // Returns how far the camera has moved around the character since the last frame, apart from the player's turning.
    float MeasureJump()
    {
        const float turned = _camera.X.Value - std::exchange(_lastDirection, _camera.X.Value);
        const glm::vec3 offset = _camera.Host()->Position() - _character->Position();
        const glm::vec3 expected = Platform::FromAngles({0, turned, 0}) * std::exchange(_lastOffset, offset);
        return glm::distance(offset, expected);
    }

    float CharacterHeight() const // in pixels
    {
        const Platform::Camera& camera = *Platform::Camera::Main();
        const glm::vec2 feet(camera.ToSurface(_character->Position()));
        const glm::vec2 head(camera.ToSurface(_character->Position() + glm::vec3(0, 1.8f, 0)));
        return std::max(glm::distance(feet, head), 4.0f);
    }

    // Returns the visible share of the box, compared with its expected size in the picture.
    float VisibleShare(std::span<const Platform::Colour> pixels) const
    {
        const float height = CharacterHeight();
        const auto magenta = std::ranges::count_if(
            pixels, [](Platform::Colour pixel) { return pixel.r > 150 && pixel.b > 150 && pixel.g < 110; });
        return float(magenta) / (height * height / 3); // the box is a third as wide as high
    }

    // Tells whether more of the plate is visible than gaps between boards and beside their ends can show.
    bool IsOnAir(std::span<const Platform::Colour> pixels) const
    {
        const auto green = std::ranges::count_if(
            pixels, [](Platform::Colour pixel) { return pixel.g > 220 && pixel.r < 40 && pixel.b < 40; });
        return float(green) > 0.025f * CharacterHeight() * CharacterHeight();
    }

    // Returns the share of squares in which light and dark pixels alternate.
    static float DottedShare(std::span<const Platform::Colour> pixels)
    {
        constexpr int Side = 8;         // pixels of a square
        constexpr int MinPeaks = 14;    // pixels of a dotted square that are lighter or darker than both neighbours
        constexpr int MinContrast = 14; // brightness, 0 to 765
        const auto brightness = [&](int x, int y) {
            const Platform::Colour& pixel = pixels[size_t(y * Width + x)];
            return pixel.r + pixel.g + pixel.b;
        };
        const auto isPeak = [&](int x, int y) {
            const int toLeft = brightness(x, y) - brightness(x - 1, y),
                      toRight = brightness(x, y) - brightness(x + 1, y);
            return (toLeft > MinContrast && toRight > MinContrast) || (toLeft < -MinContrast && toRight < -MinContrast);
        };
        int dotted = 0, all = 0;
        for (int top = 0; top + Side <= Height; top += Side)
            for (int left = 0; left + Side + 2 <= Width; left += Side)
            {
                int peaks = 0;
                for (int y = top; y < top + Side; ++y)
                    for (int x = left; x < left + Side; ++x)
                        peaks += isPeak(x + 1, y);
                dotted += peaks >= MinPeaks;
                ++all;
            }
        return float(dotted) / float(all);
    }

    const Platform::FreeLook& _camera;
    const Platform::Ref<Platform::Object> _character;
    Platform::Ref<Platform::Object> _box, _plate;
    glm::vec3 _lastOffset{0}; // from the character to the camera
    float _lastDirection = 0; // degrees
    int _frames = 0, _pictures = 0;
    int _hidden = 0, _onAir = 0; // pictures with these faults
    float _maxJump = 0, _minVisible = 1, _maxDotted = 0;
};
}
