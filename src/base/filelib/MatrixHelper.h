#pragma once
#include "core/Names.h"
#include "runtime/Transform.h"
#include <array>
#include <glm/gtc/quaternion.hpp>
#include <glm/gtc/type_ptr.hpp>
#include <glm/mat3x3.hpp>
#include <glm/mat4x4.hpp>
#include <optional>
#include <span>

// Legacy data is right-handed with Z up, the scene left-handed with Y up. Matrices move column vectors, so that the last
// column is the place; `matrix[2]` is the third column.
namespace VuriZaz
{
// The scene's space.
namespace EngineConst
{
inline constexpr glm::vec3 RightVector{1, 0, 0}, UpVector{0, 1, 0}, BackVector{0, 0, -1}, Origin{0, 0, 0};
inline constexpr float UnitsPerMeter = 1;
}

struct OrientationInfo
{
    float UnitsPerMeter = 1;
    glm::vec3 Origin{0};
};
struct TransformInfo
{
    glm::mat4 Linear{1}, InverseLinear{1};
    glm::vec3 Affine{0};
    float UnitsPerMeter = 1;
    std::array<float, 9> ToLinearArray() const; // row by row
};
}

namespace VuriZaz::MatrixHelper
{
inline constexpr glm::quat IdentityQuaternion{1, 0, 0, 0};
inline constexpr glm::mat4 IdentityMatrix{1};

constexpr glm::vec3 ToXYZ(glm::vec3 legacy) { return {legacy.x, legacy.z, legacy.y}; }
inline glm::quat ToXYZW(glm::quat legacy) { return {legacy.w, -legacy.x, -legacy.z, -legacy.y}; }
constexpr glm::vec4 ToXYZW(glm::vec4 legacy) { return {-legacy.x, -legacy.z, -legacy.y, legacy.w}; }

inline glm::vec3 ExtractTranslationFromMatrix(const glm::mat4& matrix) { return matrix[3]; }
glm::quat ExtractRotationFromMatrix(const glm::mat4& matrix); // looks along the third column, the second one up
glm::vec3 ExtractScaleFromMatrix(const glm::mat4& matrix);    // counts the bottom row too

inline void SetPosition(glm::mat4& matrix, glm::vec3 position) { matrix[3] = {position, matrix[3].w}; }
void SetTransformFromMatrix(Transform& transform, const glm::mat4& matrix); // in its parent

inline glm::mat4 TranslationMatrix(glm::vec3 offset) { return {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {offset, 1}}; }
inline glm::mat3 ToMat3x3(const glm::mat4& matrix) { return glm::transpose(glm::mat3(matrix)); }                                   // rows become columns
inline glm::mat4 ToMat4(const glm::mat3& matrix) { return glm::mat4(matrix); }                                                     // they don't
inline glm::mat4 ToMatrix4(const glm::mat4x3& m) { return glm::transpose(glm::mat4({m[0], 0}, {m[1], 0}, {m[2], 0}, {m[3], 1})); } // columns become rows
inline glm::mat4 ToMatrix4(const glm::mat3x4& m) { return {m[0], m[1], m[2], {0, 0, 0, 1}}; }
constexpr glm::vec4 ToVec4(glm::vec3 v, float w) { return {v, w}; }
inline glm::mat4 FloatsToMatrix(std::span<const float, 16> rows) { return glm::transpose(glm::make_mat4(rows.data())); }

// Scale is below 0 on all three axes if the matrix mirrors.
struct Decomposed
{
    glm::vec3 translation;
    glm::quat rotation;
    glm::vec3 scale;
};
Decomposed Decompose(const glm::mat4& matrix);

// Rotation and shear apart: `main` is the axis (0 to 2) that the rotation keeps. None if a column is zero or no number. A
// matrix that mirrors has one scale below 0, that of the axis before the main one.
struct ScaleRotation
{
    glm::vec3 scale;
    glm::mat3 rotation;
    glm::mat3 shearRotation;
};
std::optional<ScaleRotation> DecomposeRotationScale(const glm::mat3& matrix, int main);
glm::mat3 RotationFromAxisAssumeNormalizedValid(glm::vec3 main, glm::vec3 second, int index); // `main` is the column `index`

// Not reckoned yet: no legacy file has asked for it.
struct Shear
{
    glm::vec3 scale{0}, shear{0}, mirror{0};
};
inline Shear DecomposeShear(const glm::mat4&) { return {}; }

inline bool IsNegative(const glm::mat3& matrix) { return glm::determinant(matrix) < 0; } // it mirrors
float normalize(glm::vec3 vector, glm::vec3& unit);                                      // answers the length
void normalize(glm::mat3& matrix);                                                       // each column

// Rotation times scale and shear, moved to the translation.
glm::mat4 ComposeLocalMatrix(glm::vec3 translation, glm::quat rotation, const glm::mat4& scaleShear);

// The same place, turn or scale seen from another basis.
glm::vec3 TransformPosition(glm::vec3 position, const glm::mat3& basis);
glm::vec3 TransformQuaternion(glm::vec3 vector, glm::quat rotation); // turned; longer if the rotation is
glm::quat TransformOrientation(glm::quat rotation, const glm::mat3& basis);
glm::mat4 TransformScaleShear(const glm::mat3& scaleShear, const glm::mat3& basis);

float SquareDistanceBetweenLinesegmentAndPoint(glm::vec3 from, glm::vec3 to, glm::vec3 point);
glm::quat SafeRotationNormalizedArc(glm::vec3 from, glm::vec3 to); // the shortest turn
}
