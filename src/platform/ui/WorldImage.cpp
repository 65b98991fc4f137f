#include "ui/WorldImage.h"
#include "drawing/World.h"
#include "runtime/Layers.h"
#include "ui/Canvas.h"
#include <glm/common.hpp>

namespace Platform
{
namespace
{
// Light from the front left, so that the character is well lit also at night and against the sun.
const Daylight StageLight{.toSun = {-0.75f, 0.45f, -0.6f},
                          .sun = Colour::Hex(0xFFF0DA),
                          .ambient = Colour::Hex(0x8A9CBC),
                          .fill = Colour::Hex(0x28324A),
                          .shadow = 0.5f,
                          .shadowReach = 6,
                          .hasFog = false};
}

void WorldImage::Attached()
{
    Graphic::Attached();
    GetRectangle().Resized.Add(*this, [this] { ResizeImage(); });
}

void WorldImage::Activated()
{
    const Ref<Object> camera = Object::Create("Camera of " + Host()->Name);
    camera->SetPersistent(); // the scene may change while the image is shown
    camera->SetLocalPosition(Stage + glm::vec3(0, Height, -Distance));
    camera->SetLocalAngles({Tilt, 0, 0});
    _camera = camera->Add<Camera>();
    const auto layer = Layers::Find(Layer);
    _camera->Layers = layer ? 1u << *layer : 0;
    _camera->Light = &StageLight;
    ResizeImage();
}

void WorldImage::Deactivated()
{
    if (_camera) Destroy(_camera->Host());
}

void WorldImage::ResizeImage()
{
    const Ref<Canvas> canvas = Canvas::Of(*Host());
    const glm::vec2 size = glm::ceil(Area().Size() * (canvas ? canvas->Scale() : 1));
    // Without an image, the camera would draw the stage on the surface.
    if (_camera) _camera->SetImage(glm::max(glm::ivec2(size), 1));
}

void WorldImage::Draw(Painter& painter)
{
    if (const Picture image = _camera ? _camera->Image() : Picture(); image.texture) painter.Image(image, Area());
}
}
