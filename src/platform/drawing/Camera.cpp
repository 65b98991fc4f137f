#include "drawing/Camera.h"
#include "drawing/Surface.h"
#include <algorithm>
#include <glm/ext/matrix_clip_space.hpp>
#include <glm/ext/matrix_transform.hpp>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

namespace Platform
{
Ref<Camera> Camera::Main()
{
    for (size_t i = _all.size(); i--;)
        if (!_all[i]->_image && IsAlive(_all[i]->Id())) return *_all[i];
    return {};
}

void Camera::Activated() { _all.push_back(this); }
void Camera::Deactivated() { std::erase(_all, this); }

void Camera::SetImage(glm::ivec2 pixels) { _image = std::make_shared<Texture>(pixels.x, pixels.y); }
// The graphics card draws the lowest row first.
Picture Camera::Image() const { return {_image, {{0, 1}, {1, 0}}, {0.5f, 0.5f}}; }

glm::mat4 Camera::ToView() const
{
    const Object& host = *Host();
    const glm::mat4 placed = glm::translate(glm::mat4(1), host.Position()) * glm::mat4_cast(host.Rotation());
    return glm::scale(glm::mat4(1), {1, 1, -1}) * glm::inverse(placed);
}

glm::vec2 Camera::HalfViewSize(glm::vec2 size) const
{
    const float shape = size.x / size.y, up = OrthographicSize > 0
                                                  ? OrthographicSize
                                                  : std::tan(glm::radians(std::clamp(FieldOfView, 1.0f, 170.0f)) / 2);
    return glm::vec2(shape, 1) * up * std::max(WideAs / shape, 1.0f);
}

glm::mat4 Camera::ToClip(glm::vec2 size) const
{
    if (OrthographicSize > 0)
    {
        const glm::vec2 half = HalfViewSize(size);
        return glm::ortho(-half.x, half.x, -half.y, half.y, Near, Far) * ToView();
    }
    const glm::vec2 half = HalfViewSize(size) * Near;
    return glm::frustum(-half.x, half.x, -half.y, half.y, Near, Far) * ToView();
}

glm::vec2 Camera::Size() const
{
    if (_image) return {_image->Width(), _image->Height()};
    return Surface::IsOpen() ? glm::vec2(Surface::Size()) : glm::vec2(1280, 720);
}

glm::vec3 Camera::ToViewport(glm::vec3 world) const
{
    const glm::vec4 clip = ToClip(Size()) * glm::vec4(world, 1);
    return {glm::vec2(clip) / std::max(std::abs(clip.w), 1e-6f) * 0.5f + 0.5f,
            glm::dot(world - Host()->Position(), Host()->Forward())};
}

glm::vec3 Camera::ToSurface(glm::vec3 world) const { return ToViewport(world) * glm::vec3(Size(), 1); }

Ray Camera::FromSurface(glm::vec2 pixels) const
{
    const glm::vec2 size = Size(), at = (pixels / size * 2.0f - 1.0f) * HalfViewSize(size);
    if (OrthographicSize > 0) return {Host()->Position() + Host()->Rotation() * glm::vec3(at, 0), Host()->Forward()};
    return {Host()->Position(), glm::normalize(Host()->Rotation() * glm::vec3(at, 1))};
}

Camera::Planes Camera::FrustumPlanesOf(const glm::mat4& toClip)
{
    const glm::mat4 rows = glm::transpose(toClip);
    Planes planes;
    for (int i = 0; i < 6; ++i)
    {
        const glm::vec4 plane = i & 1 ? rows[3] - rows[i / 2] : rows[3] + rows[i / 2];
        planes[size_t(i)] = plane / glm::length(glm::vec3(plane));
    }
    return planes;
}
}
