#pragma once
#include "core/Namespaces.h"
#include "runtime/Transform.h"
#include <array>
#include <glm/gtc/quaternion.hpp>
#include <glm/gtc/type_ptr.hpp>
#include <glm/mat3x3.hpp>
#include <glm/mat4x4.hpp>
#include <optional>
#include <span>

// Legacy data is right-handed with Z up, the scene left-handed with Y up. Matrices transform column vectors, so that
// the last column is the position; `matrix[2]` is the third column.
namespace VuriZaz
{
// Axes and units of the scene.
namespace EngineConst
{
inline constexpr glm::vec3 RightVector{1, 0, 0}, UpVector{0, 1, 0}, BackVector{0, 0, -1}, Origin{0, 0, 0};
inline constexpr float UnitsPerMeter = 1;
}

// The scale and origin of a model file.
struct OrientationInfo
{
    float UnitsPerMeter = 1;
    glm::vec3 Origin{0};
};
// The conversion from the axes of a model file to those of the scene.
struct TransformInfo
{
    glm::mat4 Linear{1}, InverseLinear{1};
    glm::vec3 Affine{0}; // offset
    float UnitsPerMeter = 1;
    std::array<float, 9> ToLinearArray() const; // the 3x3 part of Linear, row by row
};
}

namespace VuriZaz::MatrixHelper
{
inline constexpr glm::quat IdentityQuaternion{1, 0, 0, 0};
inline constexpr glm::mat4 IdentityMatrix{1};

// Convert from legacy axes to those of the scene: a position, a rotation, and a rotation stored as a vector.
constexpr glm::vec3 ToXYZ(glm::vec3 legacy) { return {legacy.x, legacy.z, legacy.y}; }
inline glm::quat ToXYZW(glm::quat legacy) { return {legacy.w, -legacy.x, -legacy.z, -legacy.y}; }
constexpr glm::vec4 ToXYZW(glm::vec4 legacy) { return {-legacy.x, -legacy.z, -legacy.y, legacy.w}; }

inline glm::vec3 ExtractTranslationFromMatrix(const glm::mat4& matrix) { return matrix[3]; }
glm::quat ExtractRotationFromMatrix(const glm::mat4& matrix); // forward is the third column, up the second
glm::vec3 ExtractScaleFromMatrix(const glm::mat4& matrix);    // lengths of the columns, with their bottom row

inline void SetPosition(glm::mat4& matrix, glm::vec3 position) { matrix[3] = {position, matrix[3].w}; }
void SetTransformFromMatrix(Transform& transform, const glm::mat4& matrix); // relative to its parent

inline glm::mat4 TranslationMatrix(glm::vec3 offset) { return {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {offset, 1}}; }
inline glm::mat3 ToMat3x3(const glm::mat4& matrix) { return glm::transpose(glm::mat3(matrix)); } // rows become columns
inline glm::mat4 ToMat4(const glm::mat3& matrix) { return glm::mat4(matrix); }                   // not transposed
// Adds a last row (0, 0, 0, 1). Then columns become rows.
inline glm::mat4 ToMatrix4(const glm::mat4x3& m)
{
    return glm::transpose(glm::mat4({m[0], 0}, {m[1], 0}, {m[2], 0}, {m[3], 1}));
}
// Adds a last column (0, 0, 0, 1).
inline glm::mat4 ToMatrix4(const glm::mat3x4& m) { return {m[0], m[1], m[2], {0, 0, 0, 1}}; }
constexpr glm::vec4 ToVec4(glm::vec3 v, float w) { return {v, w}; }
inline glm::mat4 FloatsToMatrix(std::span<const float, 16> rows) { return glm::transpose(glm::make_mat4(rows.data())); }

struct Decomposed
{
    glm::vec3 translation;
    glm::quat rotation;
    glm::vec3 scale; // negative on all three axes if the matrix mirrors
};
Decomposed Decompose(const glm::mat4& matrix);

struct ScaleRotation
{
    glm::vec3 scale;         // if the matrix mirrors, negative on the axis before `mainAxis`
    glm::mat3 rotation;      // without shear; its column `mainAxis` is that of the matrix, normalized
    glm::mat3 shearRotation; // the matrix without its scale
};
// Separates scale, rotation and shear. `mainAxis` is 0 to 2. Returns nothing if a column is zero or not finite.
std::optional<ScaleRotation> DecomposeRotationScale(const glm::mat3& matrix, int mainAxis);

// Returns the rotation whose column `index` is `main`, and whose next column is as near to `second` as a right angle
// allows. Both vectors must be normalized.
glm::mat3 RotationFromAxisAssumeNormalizedValid(glm::vec3 main, glm::vec3 second, int index);

// Not implemented: no legacy file has needed it. Always returns zeros.
struct Shear
{
    glm::vec3 scale{0}, shear{0}, mirror{0};
};
inline Shear DecomposeShear(const glm::mat4&) { return {}; }

inline bool IsNegative(const glm::mat3& matrix) { return glm::determinant(matrix) < 0; } // true if it mirrors
float normalize(glm::vec3 vector, glm::vec3& unit);                                      // returns the length
void normalize(glm::mat3& matrix);                                                       // each column

// Returns rotation times scale and shear, with the given translation.
glm::mat4 ComposeLocalMatrix(glm::vec3 translation, glm::quat rotation, const glm::mat4& scaleShear);

// These convert a position, rotation or scale to another basis.
glm::vec3 TransformPosition(glm::vec3 position, const glm::mat3& basis);
// Rotates the vector; a quaternion that isn't normalized also scales it.
glm::vec3 TransformQuaternion(glm::vec3 vector, glm::quat rotation);
glm::quat TransformOrientation(glm::quat rotation, const glm::mat3& basis);
// `scaleShear` has its columns stored as rows, unlike other matrices here.
glm::mat4 TransformScaleShear(const glm::mat3& scaleShear, const glm::mat3& basis);

float SquareDistanceBetweenLinesegmentAndPoint(glm::vec3 from, glm::vec3 to, glm::vec3 point);
// Returns the shortest rotation from one direction to the other. For opposite ones it is half a turn, around
// `halfTurnAxis` if that is perpendicular to them. The axis is that of x, y or z.
glm::quat SafeRotationNormalizedArc(glm::vec3 from, glm::vec3 to, glm::vec3 halfTurnAxis = {0, 0, 1});
}
