#include "ui/WorldImage.h"
#include "runtime/Layers.h"
#include "ui/Canvas.h"
#include <cmath>

namespace Platform
{
void WorldImage::Attached()
{
    Graphic::Attached();
    Place().Resized.Add(*this, [this] { Fit(); });
}

void WorldImage::Activated()
{
    const Ref<Object> eye = Object::Create("Camera of " + Host()->Name);
    eye->SetLocalPosition(Stage + glm::vec3(0, Height, -Distance));
    _camera = eye->Add<Camera>();
    const auto layer = Layers::Find(Layer);
    _camera->Layers = layer ? 1u << *layer : 0;
    Fit();
}

void WorldImage::Deactivated()
{
    if (_camera) Destroy(_camera->Host());
}

void WorldImage::Fit()
{
    const Ref<Canvas> canvas = Canvas::Of(*Host());
    const glm::vec2 size = Area().Size() * (canvas ? canvas->Scale() : 1);
    if (_camera && size.x >= 1 && size.y >= 1) _camera->SetImage({int(std::ceil(size.x)), int(std::ceil(size.y))});
}

void WorldImage::Draw(Painter& painter)
{
    if (const Picture image = _camera ? _camera->Image() : Picture(); image.texture) painter.Image(image, Area());
}
}
