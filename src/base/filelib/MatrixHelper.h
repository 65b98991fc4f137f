#pragma once
#include "core/Names.h"
#include <glm/gtc/quaternion.hpp>
#include <glm/gtc/type_ptr.hpp>
#include <glm/mat3x3.hpp>
#include <glm/mat4x4.hpp>
#include <optional>
#include <span>

// Legacy data is right-handed with Z up, the scene left-handed with Y up. Matrices move column vectors, so that the last
// column is the place; `matrix[2]` is the third column.
namespace VuriZaz::MatrixHelper
{
constexpr glm::vec3 ToXYZ(glm::vec3 legacy) { return {legacy.x, legacy.z, legacy.y}; }
inline glm::quat ToXYZW(glm::quat legacy) { return {legacy.w, -legacy.x, -legacy.z, -legacy.y}; }

inline glm::vec3 ExtractTranslationFromMatrix(const glm::mat4& matrix) { return matrix[3]; }
glm::quat ExtractRotationFromMatrix(const glm::mat4& matrix); // looks along the third column, the second one up
glm::vec3 ExtractScaleFromMatrix(const glm::mat4& matrix);    // counts the bottom row too

inline glm::mat3 ToMat3x3(const glm::mat4& matrix) { return glm::transpose(glm::mat3(matrix)); } // rows become columns
inline glm::mat4 ToMat4(const glm::mat3& matrix) { return glm::mat4(matrix); }                   // they don't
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

// Rotation times scale and shear, moved to the translation.
glm::mat4 ComposeLocalMatrix(glm::vec3 translation, glm::quat rotation, const glm::mat4& scaleShear);

// The same place, turn or scale seen from another basis.
glm::vec3 TransformPosition(glm::vec3 position, const glm::mat3& basis);
glm::quat TransformOrientation(glm::quat rotation, const glm::mat3& basis);
glm::mat4 TransformScaleShear(const glm::mat3& scaleShear, const glm::mat3& basis);

float SquareDistanceBetweenLinesegmentAndPoint(glm::vec3 from, glm::vec3 to, glm::vec3 point);
glm::quat SafeRotationNormalizedArc(glm::vec3 from, glm::vec3 to); // the shortest turn
}
