#pragma once
#include "drawing/Picture.h"
#include "runtime/Object.h"
#include <array>
#include <optional>

namespace Platform
{
struct Daylight;

struct Ray
{
    glm::vec3 from;
    glm::vec3 direction; // of length 1
};

// Looks along its object's forward direction. The camera that was activated last shows the world on the surface, below
// all canvases. One with an image of its own draws into that instead.
class Camera final : public Component
{
public:
    float FieldOfView = 47;     // degrees from the lower to the upper edge
    float OrthographicSize = 0; // above 0: without perspective; half the height of the view, in units
    // width / height; narrower pictures show more at the top and bottom instead of less at the sides; 0 = they don't
    float WideAs = 0;
    float Near = 0.3f, Far = 500;
    uint32_t Layers = ~0u;                 // a bit for each layer of objects that the camera sees
    std::array<float, 32> CullDistances{}; // for each layer, along the viewing direction; 0 = Far
    std::optional<Colour> Background;      // instead of the sky
    const Daylight* Light = nullptr;       // instead of the world's light

    static Ref<Camera> Main(); // null without one

    // Makes the camera draw into a picture of its own, which changes with every frame, for a WorldImage.
    void SetImage(glm::ivec2 pixels);
    Picture Image() const; // without a texture if the camera has none

    glm::vec2 Size() const; // of the picture in pixels; 1280 x 720 without a surface
    // Units from the centre of the view to its right and upper edges, at a distance of 1. `size`: of the picture.
    glm::vec2 HalfViewSize(glm::vec2 size) const;
    glm::mat4 ToView() const;                    // from the world to x right, y up, z against the viewing direction
    glm::mat4 ToClip(glm::vec2 size) const;      // from the world to clip space
    glm::vec3 ToSurface(glm::vec3 world) const;  // pixels, and the distance ahead of the camera; negative = behind it
    glm::vec3 ToViewport(glm::vec3 world) const; // the same with x and y from 0 to 1
    Ray FromSurface(glm::vec2 pixels) const;     // from the camera through that pixel

    // The planes around the view: left, right, bottom, top, near, far. Normals of length 1 point inwards, n·x + d = 0,
    // d in w.
    using Planes = std::array<glm::vec4, 6>;
    Planes FrustumPlanes() const { return FrustumPlanesOf(ToClip(Size())); }
    static Planes FrustumPlanesOf(const glm::mat4& toClip);

    static const std::vector<Camera*>& All() { return _all; } // includes those that were destroyed in this frame
    void Activated() override;
    void Deactivated() override;
    static void Fields(auto& self, auto&& field)
    {
        field("FieldOfView", self.FieldOfView);
        field("OrthographicSize", self.OrthographicSize);
        field("WideAs", self.WideAs);
        field("Near", self.Near);
        field("Far", self.Far);
    }

private:
    static inline std::vector<Camera*> _all;
    std::shared_ptr<const Texture> _image;
};
}
