#include "ClothesBuilder.h"
#include <algorithm>

using Platform::Colour;

namespace
{
constexpr int Folds = 8, Rows = 8;
using Grid = std::array<std::array<glm::vec3, Rows + 1>, Folds + 1>; // positions of the cape's corners, from above

// The back of a body with its clothes, without the arms.
class BackSurface
{
public:
    BackSurface(const SkinnedMesh& mesh, const Rig& rig) : _corners(mesh.Corners())
    {
        for (const Rig::Bone& bone : rig.bones)
            _isArm.push_back(std::ranges::any_of(std::array{"Shoulder", "Arm", "Elbow", "Hand"},
                                                 [&](const char* name) { return bone.name.starts_with(name); }));
    }

    // Returns the z of the rearmost triangle at a position; 1 without any.
    float DepthAt(float x, float y) const
    {
        float rearmost = 1;
        for (size_t i = 0; i + 2 < _corners.size(); i += 3)
        {
            const glm::vec3 a = _corners[i].position, b = _corners[i + 1].position, c = _corners[i + 2].position;
            const float area = (b.x - a.x) * (c.y - a.y) - (c.x - a.x) * (b.y - a.y);
            if (std::abs(area) < 1e-7f || _isArm[_corners[i].weights.bones[0]]) continue;
            // Shares of b and c at the position (barycentric coordinates); all are positive inside the triangle.
            const float v = ((x - a.x) * (c.y - a.y) - (c.x - a.x) * (y - a.y)) / area;
            const float w = ((b.x - a.x) * (y - a.y) - (x - a.x) * (b.y - a.y)) / area;
            if (v >= 0 && w >= 0 && v + w <= 1) rearmost = std::min(rearmost, a.z + v * (b.z - a.z) + w * (c.z - a.z));
        }
        return rearmost;
    }

private:
    const std::vector<SkinnedVertex>& _corners;
    std::vector<bool> _isArm; // of each bone
};

// Lays the cape over the back. `shoulder`: half the distance between the arms; `length`: 1 is 1.3 m, almost to the
// ground; `scale`: of the body.
Grid LayOver(const BackSurface& back, float shoulder, float length, float scale)
{
    constexpr float Distance = 0.02f; // from the clothes
    const glm::vec2 cell(2 * shoulder / Folds, 1.3f * length / Rows * scale);
    Grid grid;
    for (int i = 0; i <= Folds; ++i)
        for (int k = 0; k <= Rows; ++k)
        {
            const float u = float(i) / Folds * 2 - 1; // -1 on the left, 1 on the right
            const float v = float(k) / Rows;          // 0 above, 1 below
            const float down = v * length;
            glm::vec3& position = grid[size_t(i)][size_t(k)];
            position = {u * (shoulder - 0.01f + 0.17f * down), (1.475f - 1.3f * down) * scale,
                        -0.128f - 0.06f * down + 0.075f * u * u * (1 - v)};
            // Clothes also may not stick out between two corners.
            for (const float x : {-0.5f, 0.0f, 0.5f})
                for (const float y : {-0.9f, -0.45f, 0.0f, 0.45f, 0.9f})
                    if (k > 0 || y < 0) // there is no cape above its upper edge
                        position.z = std::min(
                            position.z, back.DepthAt(position.x + x * cell.x, position.y + y * cell.y) - Distance);
            // Below a part that sticks out, the cape hangs down instead of following the back.
            if (k > 0) position.z = std::min(position.z, grid[size_t(i)][size_t(k) - 1].z + 0.03f);
        }
    return grid;
}
}

// Adds a cape, which hangs over everything that was added before.
void ClothesBuilder::AddCape(Colour colour, Colour trim, float length)
{
    const float shoulder = BonePosition("ArmR").x;
    const Grid grid = LayOver(BackSurface(_mesh, _rig), shoulder, length, _scale);
    const auto weights = [&](float height) {
        BoneWeights mixed =
            BoneWeights::Mix(WeightsOf("Chest"), WeightsOf("Cape1"), std::clamp((1.47f - height) / 0.16f, 0.0f, 1.0f));
        mixed = BoneWeights::Mix(mixed, WeightsOf("Cape2"), std::clamp((1.1f - height) / 0.2f, 0.0f, 1.0f));
        return BoneWeights::Mix(mixed, WeightsOf("Cape3"), std::clamp((0.72f - height) / 0.2f, 0.0f, 1.0f));
    };
    const auto corner = [&](int i, int k) {
        const float fold = i & 1 ? 0 : -0.062f * length * float(k) / Rows;
        const glm::vec3 position = grid[size_t(i)][size_t(k)] + glm::vec3(0, 0, fold);
        const bool isTrim = k == Rows && trim != colour;
        return SkinnedMesh::Corner{position, isTrim ? trim : Darker(colour, 0.3f * float(k) / Rows),
                                   weights(position.y / _scale)};
    };
    for (int i = 0; i < Folds; ++i)
        for (int k = 0; k < Rows; ++k)
        {
            SkinnedMesh::Corner a = corner(i, k), b = corner(i + 1, k), c = corner(i + 1, k + 1), d = corner(i, k + 1);
            _mesh.Quad(a, b, c, d, a.position + glm::vec3(0, 0, 1));
            for (SkinnedMesh::Corner* lining : {&a, &b, &c, &d})
                lining->colour = Darker(lining->colour, 0.35f);
            _mesh.Quad(a, b, c, d, a.position - glm::vec3(0, 0, 1));
        }
    // Two clasps in front, and the cord between them.
    const Colour clasp = trim == colour ? Lighter(colour, 0.3f) : trim, cord = Darker(colour, 0.2f);
    const float claspX = shoulder - 0.075f;
    for (const float side : {-1.0f, 1.0f})
        _mesh.Ball({claspX * side, 1.425f * _scale, 0.098f}, {0.028f, 0.028f, 0.018f}, clasp, WeightsOf("Chest"), 6, 4);
    _mesh.Tube({-claspX, 1.42f * _scale, 0.105f}, {claspX, 1.42f * _scale, 0.105f}, 0.01f, 0.01f, cord, cord,
               WeightsOf("Chest"), 4);
}
