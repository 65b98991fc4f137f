#pragma once
#include "drawing/Camera.h"
#include "drawing/FreeLook.h"
#include "drawing/LowPoly.h"
#include "drawing/MeshView.h"
#include "drawing/Surface.h"
#include "testing/Testing.h"

namespace GameMain::Testing
{
// Checks the player's view: whether the camera jumps, the hero is hidden or stands on air, or objects dissolve into
// dots. The hero carries a box in a colour that nothing else has. Below the ground under the hero lies a plate in
// another such colour.
class CameraWitness
{
public:
    CameraWitness(const Platform::FreeLook& look, Platform::Ref<Platform::Object> hero) : _look(look), _hero(hero)
    {
        using namespace Platform;
        EXPECT_TRUE(Surface::Open({.width = Wide, .height = High}));
        _mark = Box({0, 0.9f, 0}, {0.6f, 1.8f, 0.6f}, {255, 0, 255});
        _plate = Box({0, -0.25f, 0}, {0.8f, 0.02f, 0.8f}, {0, 255, 0});
    }
    ~CameraWitness()
    {
        DestroyNow(_mark);
        DestroyNow(_plate);
        Platform::Surface::Close();
    }
    CameraWitness(const CameraWitness&) = delete;

    void Look() // after each frame
    {
        constexpr int Settling = 30, BetweenPictures = 4;                       // frames
        const float turn = _look.X.Value - std::exchange(_turn, _look.X.Value); // by a finger, at any speed
        const glm::vec3 away = _look.Host()->Position() - _hero->Position(),
                        expected = Platform::FromAngles({0, turn, 0}) * std::exchange(_away, away);
        if (++_frames > Settling) _jump = std::max(_jump, glm::distance(away, expected));
        if (_frames < Settling || _frames % BetweenPictures) return;
        ++_pictures;
        const auto pixels = Platform::Surface::Pixels();
        const float seen = ShareSeen(pixels), dots = ShareDotted(pixels);
        _onAir += IsOnAir(pixels);
        _hidden += seen < 0.5f;
        _leastSeen = std::min(_leastSeen, seen);
        _dots = std::max(_dots, dots);
    }
    void Judge(const std::string& where) const
    {
        std::printf("  %s: the eye jumps %.2f at most; of %d pictures %d hide half of him, %.2f is seen at least; in "
                    "%d he stands on air; at most %.3f is dotted\n",
                    where.c_str(), _jump, _pictures, _hidden, _leastSeen, _onAir, _dots);
        EXPECT_LT(_jump, 1.2f) << where;
        EXPECT_EQ(_hidden, 0) << where;
        EXPECT_EQ(_onAir, 0) << where;
        EXPECT_LT(_dots, 0.2f) << where;
    }

private:
    static constexpr int Wide = 640, High = 360;

    Platform::Ref<Platform::Object> Box(glm::vec3 middle, glm::vec3 size, Platform::Colour colour) const
    {
        using namespace Platform;
        const Ref<Object> box = Object::Create("Box", _hero);
        box->SetLocalPosition(middle);
        LowPoly shape;
        shape.Box({0, 0, 0}, size, Colour());
        const Ref<MeshView> view = box->Add<MeshView>();
        view->Mesh = Asset(shape.Take("Box"));
        view->Material = Asset(std::make_shared<Material>(Material{.name = "Box", .colour = colour, .glows = true}));
        return box;
    }
    float Height() const // of the hero, in pixels
    {
        const Platform::Camera& camera = *Platform::Camera::Main();
        const glm::vec2 feet(camera.ToSurface(_hero->Position())),
            head(camera.ToSurface(_hero->Position() + glm::vec3(0, 1.8f, 0)));
        return std::max(glm::distance(feet, head), 4.0f);
    }
    // Returns the visible share of the box, compared with its expected size in the picture.
    float ShareSeen(std::span<const Platform::Colour> pixels) const
    {
        const float high = Height();
        const auto marked = std::ranges::count_if(
            pixels, [](Platform::Colour pixel) { return pixel.r > 150 && pixel.b > 150 && pixel.g < 110; });
        return float(marked) / (high * high / 3);
    }
    // Tells whether more of the plate is visible than gaps between boards and beside their ends can show.
    bool IsOnAir(std::span<const Platform::Colour> pixels) const
    {
        const auto seen = std::ranges::count_if(
            pixels, [](Platform::Colour pixel) { return pixel.g > 220 && pixel.r < 40 && pixel.b < 40; });
        return float(seen) > 0.025f * Height() * Height();
    }
    // Returns the share of squares in which light and dark pixels alternate.
    static float ShareDotted(std::span<const Platform::Colour> pixels)
    {
        // Many: changes within a square. Least: difference in brightness, 0 to 765.
        constexpr int Side = 8, Many = 14, Least = 14;
        const auto light = [&](int x, int y) {
            const Platform::Colour& pixel = pixels[size_t(y * Wide + x)];
            return pixel.r + pixel.g + pixel.b;
        };
        int dotted = 0, all = 0;
        for (int top = 0; top + Side <= High; top += Side)
            for (int left = 0; left + Side + 2 <= Wide; left += Side, ++all)
            {
                int turns = 0;
                for (int y = top; y < top + Side; ++y)
                    for (int x = left; x < left + Side; ++x)
                    {
                        const int before = light(x + 1, y) - light(x, y), after = light(x + 1, y) - light(x + 2, y);
                        turns += (before > Least && after > Least) || (before < -Least && after < -Least);
                    }
                dotted += turns >= Many;
            }
        return float(dotted) / float(all);
    }

    const Platform::FreeLook& _look;
    const Platform::Ref<Platform::Object> _hero;
    Platform::Ref<Platform::Object> _mark, _plate;
    glm::vec3 _away{0}; // from the hero to the camera
    float _turn = 0;
    int _frames = 0, _pictures = 0, _hidden = 0, _onAir = 0;
    float _jump = 0, _leastSeen = 1, _dots = 0;
};
}
