#include "filelib/MatrixHelper.h"
#include <cmath>
#include <limits>

namespace VuriZaz
{
std::array<float, 9> TransformInfo::ToLinearArray() const
{
    std::array<float, 9> rows;
    for (int i = 0; i < 9; i++)
        rows[size_t(i)] = Linear[i % 3][i / 3];
    return rows;
}
}

namespace VuriZaz::MatrixHelper
{
glm::quat ExtractRotationFromMatrix(const glm::mat4& matrix) { return LookRotation(matrix[2], matrix[1]); }

glm::vec3 ExtractScaleFromMatrix(const glm::mat4& matrix)
{
    return {glm::length(matrix[0]), glm::length(matrix[1]), glm::length(matrix[2])};
}

void SetTransformFromMatrix(Transform& transform, const glm::mat4& matrix)
{
    transform.SetLocalPosition(ExtractTranslationFromMatrix(matrix));
    transform.SetLocalRotation(ExtractRotationFromMatrix(matrix));
    transform.SetLocalScale(ExtractScaleFromMatrix(matrix));
}

Decomposed Decompose(const glm::mat4& matrix)
{
    glm::mat3 axes(matrix);
    glm::vec3 scale{glm::length(axes[0]), glm::length(axes[1]), glm::length(axes[2])};
    if (!(scale.x > 0 && scale.y > 0 && scale.z > 0))
        return {matrix[3], glm::identity<glm::quat>(), scale}; // a flat matrix doesn't tell its rotation
    if (IsNegative(axes)) scale = -scale;
    for (int i = 0; i < 3; i++)
        axes[i] /= scale[i];
    return {matrix[3], glm::normalize(glm::quat_cast(axes)), scale};
}

std::optional<ScaleRotation> DecomposeRotationScale(const glm::mat3& matrix, int mainAxis)
{
    const int secondAxis = (mainAxis + 1) % 3, thirdAxis = (mainAxis + 2) % 3;
    ScaleRotation result;
    for (int i = 0; i < 3; i++)
    {
        const float squaredLength = glm::dot(matrix[i], matrix[i]);
        if (!std::isfinite(squaredLength) || squaredLength <= std::numeric_limits<float>::denorm_min()) return {};
        result.scale[i] = std::sqrt(squaredLength);
    }
    if (IsNegative(matrix)) result.scale[thirdAxis] = -result.scale[thirdAxis];
    for (int i = 0; i < 3; i++)
        result.shearRotation[i] = matrix[i] / result.scale[i];
    result.rotation = RotationFromAxisAssumeNormalizedValid(result.shearRotation[mainAxis],
                                                            result.shearRotation[secondAxis], mainAxis);
    return result;
}

glm::mat3 RotationFromAxisAssumeNormalizedValid(glm::vec3 main, glm::vec3 second, int index)
{
    const glm::vec3 third = glm::cross(main, second);
    glm::mat3 rotation;
    rotation[index] = main;
    rotation[(index + 1) % 3] = glm::cross(third, main);
    rotation[(index + 2) % 3] = third;
    return rotation;
}

float normalize(glm::vec3 vector, glm::vec3& unit)
{
    const float length = glm::length(vector);
    unit = vector / length;
    return length;
}

void normalize(glm::mat3& matrix)
{
    for (int i = 0; i < 3; i++)
        normalize(matrix[i], matrix[i]);
}

glm::mat4 ComposeLocalMatrix(glm::vec3 translation, glm::quat rotation, const glm::mat4& scaleShear)
{
    glm::mat4 matrix = glm::mat4_cast(rotation) * scaleShear;
    matrix[3] = glm::vec4(translation, matrix[3][3]);
    return matrix;
}

glm::vec3 TransformPosition(glm::vec3 position, const glm::mat3& basis) { return position * basis; }

glm::vec3 TransformQuaternion(glm::vec3 vector, glm::quat q)
{
    const glm::vec3 u(q.x, q.y, q.z);
    return (q.w * q.w - glm::dot(u, u)) * vector + 2 * q.w * glm::cross(u, vector) + 2 * glm::dot(u, vector) * u;
}

glm::quat TransformOrientation(glm::quat rotation, const glm::mat3& basis)
{
    const float length = glm::length(rotation);
    const glm::quat unit = length > 0 ? rotation / length : glm::identity<glm::quat>();
    return Decompose(glm::mat4(glm::inverse(basis) * glm::mat3_cast(unit) * basis)).rotation;
}

glm::mat4 TransformScaleShear(const glm::mat3& scaleShear, const glm::mat3& basis)
{
    // Transposed, because only this matrix has its columns stored as rows.
    return glm::mat4(glm::inverse(basis) * glm::transpose(scaleShear) * basis);
}

float SquareDistanceBetweenLinesegmentAndPoint(glm::vec3 from, glm::vec3 to, glm::vec3 point)
{
    const glm::vec3 line = to - from, offset = point - from;
    const float projection = glm::dot(line, offset), squaredLength = glm::dot(line, line);
    if (projection <= 0) return glm::dot(offset, offset); // `from` is the nearest point
    if (projection >= squaredLength) return glm::dot(point - to, point - to);
    const glm::vec3 cross = glm::cross(line, offset);
    return glm::dot(cross, cross) / squaredLength;
}

glm::quat SafeRotationNormalizedArc(glm::vec3 from, glm::vec3 to, glm::vec3 halfTurnAxis)
{
    if (from == to) return glm::identity<glm::quat>();
    from = glm::normalize(from);
    to = glm::normalize(to);
    const float similarity = 1 + glm::dot(from, to); // 0 to 2
    if (similarity < 0.000001f)                      // opposite directions
    {
        const bool isParallel = std::abs(glm::dot(from, halfTurnAxis)) >= 0.999f;
        const glm::vec3 axis = isParallel ? glm::vec3(halfTurnAxis.y, halfTurnAxis.z, halfTurnAxis.x) : halfTurnAxis;
        return {0, glm::normalize(axis - from * glm::dot(axis, from))};
    }
    const float s = std::sqrt(2 * similarity);
    return glm::normalize(glm::quat(s / 2, glm::cross(from, to) / s));
}
}
