#include "runtime/Transform.h"
#include "log/Log.h"
#include "runtime/TransformTracker.h"
#include <cmath>

namespace Platform
{
namespace
{
constexpr float MinLengthSquared = 1e-12f; // shorter vectors and quaternions count as zero

template<class V> bool AreFinite(const V& value, const char* property)
{
    for (int i = 0; i < int(V::length()); ++i)
        if (!std::isfinite(value[i]))
        {
            Log::Write(LogLevel::Warning, "Not a number, kept the old value", property);
            return false;
        }
    return true;
}

// Returns degrees in [0, 360).
float ToPositiveDegrees(float radians)
{
    const float degrees = glm::degrees(radians);
    const float positive = degrees < 0 ? degrees + 360.0f : degrees;
    return positive < 360.0f ? positive : 0.0f;
}

// Every Transform is part of an Object.
Object& ObjectOf(Transform& transform) { return static_cast<Object&>(transform); }

glm::quat Normalized(glm::quat q)
{
    const float lengthSquared = glm::dot(q, q);
    return lengthSquared > MinLengthSquared ? q * (1 / std::sqrt(lengthSquared)) : glm::quat(1, 0, 0, 0);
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
    const float sine = -m[2][1]; // of the pitch
    constexpr float Vertical = 0.999999f;
    if (std::abs(sine) > Vertical) // yaw and roll turn about the same axis then: all of it counts as yaw
        return {sine > 0 ? 90.0f : 270.0f, ToPositiveDegrees(std::atan2(-m[0][2], m[0][0])), 0};
    return {ToPositiveDegrees(std::asin(sine)), ToPositiveDegrees(std::atan2(m[2][0], m[2][2])),
            ToPositiveDegrees(std::atan2(m[0][1], m[1][1]))};
}

glm::quat LookRotation(glm::vec3 forward, glm::vec3 up)
{
    if (!(glm::dot(forward, forward) > MinLengthSquared)) return {1, 0, 0, 0};
    const glm::vec3 z = glm::normalize(forward);
    glm::vec3 x = glm::cross(up, z);
    // If `forward` is parallel to `up`, takes another one: +Y, or for a vertical `forward` the one that keeps +X right.
    if (!(glm::dot(x, x) > MinLengthSquared))
        x = glm::cross(std::abs(z.y) < 0.9f ? glm::vec3(0, 1, 0) : glm::vec3(0, 0, -z.y), z);
    x = glm::normalize(x);
    return Normalized(glm::quat_cast(glm::mat3(x, glm::cross(z, x), z)));
}

void Transform::SetLocalPosition(glm::vec3 position)
{
    if (!AreFinite(position, "Position")) return;
    _position = position;
    _changed = true;
    TransformTracker::Moved(ObjectOf(*this));
}

void Transform::SetLocalRotation(glm::quat rotation)
{
    if (!AreFinite(rotation, "Rotation")) return;
    _rotation = Normalized(rotation);
    _changed = true;
    TransformTracker::Moved(ObjectOf(*this));
}

void Transform::SetLocalScale(glm::vec3 scale)
{
    if (!AreFinite(scale, "Scale")) return;
    _scale = scale;
    _changed = true;
    TransformTracker::Moved(ObjectOf(*this));
}

const glm::mat4& Transform::World() const
{
    const glm::mat4* parentWorld = _parentTransform ? &_parentTransform->World() : nullptr;
    const bool isParentUnchanged = !parentWorld || _parentTransform->_version == _parentVersion;
    if (!_changed && isParentUnchanged) return _world;
    static uint32_t lastVersion = 0;
    const glm::mat3 axes = glm::mat3_cast(_rotation);
    const glm::mat4 local{glm::vec4(axes[0] * _scale.x, 0), glm::vec4(axes[1] * _scale.y, 0),
                          glm::vec4(axes[2] * _scale.z, 0), glm::vec4(_position, 1)};
    _world = parentWorld ? *parentWorld * local : local;
    _parentVersion = parentWorld ? _parentTransform->_version : 0;
    _version = ++lastVersion;
    _changed = false;
    return _world;
}

glm::quat Transform::Rotation() const
{
    glm::quat all = _rotation;
    for (const Transform* t = _parentTransform; t; t = t->_parentTransform)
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
    SetLocalPosition(_parentTransform ? _parentTransform->PointToLocal(position) : position);
}
void Transform::SetRotation(glm::quat rotation)
{
    SetLocalRotation(_parentTransform ? glm::inverse(_parentTransform->Rotation()) * rotation : rotation);
}

glm::vec3 Transform::PointToLocal(glm::vec3 world) const
{
    const glm::mat3 m(World());
    const glm::vec3 offset = world - Position();
    constexpr float MinDeterminant = 1e-30f;
    if (std::abs(glm::determinant(m)) > MinDeterminant) return glm::inverse(m) * offset;
    // The matrix can't be inverted because an axis has the scale 0: the result is 0 along it.
    const glm::vec3 rotated = DirectionToLocal(offset), scale = Scale();
    return {scale.x ? rotated.x / scale.x : 0, scale.y ? rotated.y / scale.y : 0, scale.z ? rotated.z / scale.z : 0};
}

glm::vec3 Transform::LocalAngles() const { return ToAngles(_rotation); }
glm::vec3 Transform::Angles() const { return ToAngles(Rotation()); }
void Transform::SetLocalAngles(glm::vec3 degrees) { SetLocalRotation(FromAngles(degrees)); }
void Transform::SetAngles(glm::vec3 degrees) { SetRotation(FromAngles(degrees)); }
void Transform::LookAt(glm::vec3 point, glm::vec3 up) { SetRotation(LookRotation(point - Position(), up)); }

void Transform::Rotate(glm::vec3 axis, float degrees)
{
    if (glm::dot(axis, axis) > MinLengthSquared)
        SetLocalRotation(_rotation * glm::angleAxis(glm::radians(degrees), glm::normalize(axis)));
}

void Transform::SetParentTransform(const Transform* parent, bool keepWorld)
{
    const auto change = [&] {
        _parentTransform = parent;
        _changed = true;
        TransformTracker::ParentChanged(ObjectOf(*this), static_cast<Object*>(const_cast<Transform*>(parent)));
    };
    if (!keepWorld) return change();
    const glm::vec3 position = Position(), scale = Scale();
    const glm::quat rotation = Rotation();
    change();
    SetPosition(position);
    SetRotation(rotation);
    const glm::vec3 parentScale = parent ? parent->Scale() : glm::vec3(1);
    for (int i = 0; i < 3; ++i)
        if (parentScale[i]) _scale[i] = scale[i] / parentScale[i];
}
}
