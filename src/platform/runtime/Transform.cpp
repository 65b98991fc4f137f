#include "runtime/Transform.h"
#include "log/Log.h"
#include "runtime/TransformTracker.h"
#include <cmath>

namespace Platform
{
namespace
{
constexpr float Smallest = 1e-12f;

template<class V> bool AreNumbers(const V& value, const char* what)
{
    for (int i = 0; i < int(V::length()); ++i)
        if (!std::isfinite(value[i]))
        {
            Log::Write(LogLevel::Warning, "Not a number, kept the old value", what);
            return false;
        }
    return true;
}

float Degrees(float radians)
{
    const float degrees = glm::degrees(radians);
    const float positive = degrees < 0 ? degrees + 360.0f : degrees;
    return positive < 360.0f ? positive : 0.0f;
}

Object& Whole(Transform& place) { return static_cast<Object&>(place); } // every Transform is part of an Object

glm::quat Normalized(glm::quat q)
{
    const float length = glm::dot(q, q);
    return length > Smallest ? q * (1 / std::sqrt(length)) : glm::quat(1, 0, 0, 0);
}
}

glm::quat FromAngles(glm::vec3 degrees)
{
    const glm::vec3 angles = glm::radians(degrees);
    return glm::angleAxis(angles.y, glm::vec3(0, 1, 0)) * glm::angleAxis(angles.x, glm::vec3(1, 0, 0)) *
           glm::angleAxis(angles.z, glm::vec3(0, 0, 1));
}

glm::vec3 ToAngles(glm::quat rotation)
{
    const glm::mat3 m = glm::mat3_cast(Normalized(rotation));
    const float sine = -m[2][1];
    if (std::abs(sine) > 0.999999f) // straight up or down: the whole rotation counts as yaw
        return {sine > 0 ? 90.0f : 270.0f, Degrees(std::atan2(-m[0][2], m[0][0])), 0};
    return {Degrees(std::asin(sine)), Degrees(std::atan2(m[2][0], m[2][2])), Degrees(std::atan2(m[0][1], m[1][1]))};
}

glm::quat LookRotation(glm::vec3 forward, glm::vec3 up)
{
    if (!(glm::dot(forward, forward) > Smallest)) return {1, 0, 0, 0};
    const glm::vec3 z = glm::normalize(forward);
    glm::vec3 x = glm::cross(up, z);
    if (!(glm::dot(x, x) > Smallest))
        x = glm::cross(std::abs(z.y) < 0.9f ? glm::vec3(0, 1, 0) : glm::vec3(0, 0, -z.y), z);
    x = glm::normalize(x);
    return Normalized(glm::quat_cast(glm::mat3(x, glm::cross(z, x), z)));
}

void Transform::SetLocalPosition(glm::vec3 position)
{
    if (!AreNumbers(position, "Position")) return;
    _position = position;
    _changed = true;
    TransformTracker::Moved(Whole(*this));
}

void Transform::SetLocalRotation(glm::quat rotation)
{
    if (!AreNumbers(rotation, "Rotation")) return;
    _rotation = Normalized(rotation);
    _changed = true;
    TransformTracker::Moved(Whole(*this));
}

void Transform::SetLocalScale(glm::vec3 scale)
{
    if (!AreNumbers(scale, "Scale")) return;
    _scale = scale;
    _changed = true;
    TransformTracker::Moved(Whole(*this));
}

const glm::mat4& Transform::World() const
{
    const glm::mat4* above = _above ? &_above->World() : nullptr;
    if (!_changed && (!above || _above->_version == _versionAbove)) return _world;
    static uint32_t lastVersion = 0;
    const glm::mat3 turned = glm::mat3_cast(_rotation);
    const glm::mat4 local{glm::vec4(turned[0] * _scale.x, 0), glm::vec4(turned[1] * _scale.y, 0),
                          glm::vec4(turned[2] * _scale.z, 0), glm::vec4(_position, 1)};
    _world = above ? *above * local : local;
    _versionAbove = above ? _above->_version : 0;
    _version = ++lastVersion;
    _changed = false;
    return _world;
}

glm::quat Transform::Rotation() const
{
    glm::quat all = _rotation;
    for (const Transform* t = _above; t; t = t->_above)
        all = t->_rotation * all;
    return Normalized(all);
}

glm::vec3 Transform::Scale() const
{
    const glm::mat3 scaled = glm::transpose(glm::mat3_cast(Rotation())) * glm::mat3(World());
    return {scaled[0][0], scaled[1][1], scaled[2][2]};
}

void Transform::SetPosition(glm::vec3 position)
{
    SetLocalPosition(_above ? _above->PointToLocal(position) : position);
}
void Transform::SetRotation(glm::quat rotation)
{
    SetLocalRotation(_above ? glm::inverse(_above->Rotation()) * rotation : rotation);
}

glm::vec3 Transform::PointToLocal(glm::vec3 world) const
{
    const glm::mat3 m(World());
    const glm::vec3 from = world - Position();
    // A scale of 0 can't be inverted: such an axis gives 0.
    if (std::abs(glm::determinant(m)) > 1e-30f) return glm::inverse(m) * from;
    const glm::vec3 turned = DirectionToLocal(from), scale = Scale();
    return {scale.x ? turned.x / scale.x : 0, scale.y ? turned.y / scale.y : 0, scale.z ? turned.z / scale.z : 0};
}

glm::vec3 Transform::LocalAngles() const { return ToAngles(_rotation); }
glm::vec3 Transform::Angles() const { return ToAngles(Rotation()); }
void Transform::SetLocalAngles(glm::vec3 degrees) { SetLocalRotation(FromAngles(degrees)); }
void Transform::SetAngles(glm::vec3 degrees) { SetRotation(FromAngles(degrees)); }
void Transform::LookAt(glm::vec3 point, glm::vec3 up) { SetRotation(LookRotation(point - Position(), up)); }

void Transform::Rotate(glm::vec3 axis, float degrees)
{
    if (glm::dot(axis, axis) > Smallest)
        SetLocalRotation(_rotation * glm::angleAxis(glm::radians(degrees), glm::normalize(axis)));
}

void Transform::SetAbove(const Transform* above, bool keepWorld)
{
    const auto stand = [&] {
        _above = above;
        _changed = true;
        TransformTracker::ParentChanged(Whole(*this), static_cast<Object*>(const_cast<Transform*>(above)));
    };
    if (!keepWorld) return stand();
    const glm::vec3 position = Position(), scale = Scale();
    const glm::quat rotation = Rotation();
    stand();
    SetPosition(position);
    SetRotation(rotation);
    const glm::vec3 outer = above ? above->Scale() : glm::vec3(1);
    for (int i = 0; i < 3; ++i)
        if (outer[i]) _scale[i] = scale[i] / outer[i];
}
}
