#include "drawing/Camera.h"
#include "drawing/Surface.h"
#include <algorithm>
#include <glm/ext/matrix_clip_space.hpp>
#include <glm/ext/matrix_transform.hpp>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>
#include <ranges>

namespace Platform
{
Ref<Camera> Camera::Main()
{
    for (Camera* camera : _all | std::views::reverse)
        if (!camera->_image && IsAlive(camera->Id())) return *camera;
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
    const glm::mat4 toWorld = glm::translate(glm::mat4(1), host.Position()) * glm::mat4_cast(host.Rotation());
    return glm::scale(glm::mat4(1), {1, 1, -1}) * glm::inverse(toWorld);
}

glm::vec2 Camera::HalfViewSize(glm::vec2 size) const
{
    const float aspect = size.x / size.y;
    const float fieldOfView = glm::radians(std::clamp(FieldOfView, 1.0f, 170.0f));
    const float halfHeight = OrthographicSize > 0 ? OrthographicSize : std::tan(fieldOfView / 2);
    return glm::vec2(aspect, 1) * halfHeight * std::max(WideAs / aspect, 1.0f);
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
    const glm::vec2 size = Size(), offset = (pixels / size * 2.0f - 1.0f) * HalfViewSize(size); // from the centre
    const glm::vec3 eye = Host()->Position();
    const glm::quat rotation = Host()->Rotation();
    if (OrthographicSize > 0) return {eye + rotation * glm::vec3(offset, 0), Host()->Forward()};
    return {eye, glm::normalize(rotation * glm::vec3(offset, 1))};
}

Camera::Planes Camera::FrustumPlanesOf(const glm::mat4& toClip)
{
    const glm::mat4 rows = glm::transpose(toClip);
    Planes planes;
    for (int i = 0; i < 6; ++i)
    {
        // In clip space, the edges are at -w and +w on each axis.
        const int axis = i / 2;
        const glm::vec4 plane = i % 2 ? rows[3] - rows[axis] : rows[3] + rows[axis];
        planes[size_t(i)] = plane / glm::length(glm::vec3(plane));
    }
    return planes;
}
}
