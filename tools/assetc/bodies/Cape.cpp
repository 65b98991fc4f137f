#include "Dress.h"
#include <algorithm>

using Platform::Colour;

namespace
{
constexpr int Folds = 8, Rows = 8;

// Finds how far back a body and its clothes reach at a position, without the arms.
struct Back
{
    Back(const SkinnedMesh& mesh, const Rig& rig) : corners(mesh.Corners())
    {
        for (const Rig::Bone& bone : rig.bones)
            isArm.push_back(std::ranges::any_of(std::array{"Shoulder", "Arm", "Elbow", "Hand"},
                                                [&](const char* name) { return bone.name.starts_with(name); }));
    }
    float At(float x, float y) const
    {
        float least = 1;
        for (size_t i = 0; i + 2 < corners.size(); i += 3)
        {
            const glm::vec3 a = corners[i].position, b = corners[i + 1].position, c = corners[i + 2].position;
            const float area = (b.x - a.x) * (c.y - a.y) - (c.x - a.x) * (b.y - a.y);
            if (std::abs(area) < 1e-7f || isArm[corners[i].weights.bones[0]]) continue;
            const float v = ((x - a.x) * (c.y - a.y) - (c.x - a.x) * (y - a.y)) / area,
                        w = ((b.x - a.x) * (y - a.y) - (x - a.x) * (b.y - a.y)) / area;
            if (v >= 0 && w >= 0 && v + w <= 1) least = std::min(least, a.z + v * (b.z - a.z) + w * (c.z - a.z));
        }
        return least;
    }
    const std::vector<SkinnedVertex>& corners;
    std::vector<bool> isArm;
};
}

// Adds a cape, which hangs over everything that was added before.
void Dresser::Cape(Colour colour, Colour trim, float length)
{
    constexpr float Thick = 0.02f;
    const float wide = Spot("ArmR").x;
    const Back back(_mesh, _rig);
    glm::vec3 places[Folds + 1][Rows + 1];
    for (int i = 0; i <= Folds; ++i)
        for (int k = 0; k <= Rows; ++k)
        {
            const float u = float(i) / Folds * 2 - 1, v = float(k) / Rows, down = v * length;
            glm::vec3& place = places[i][k];
            place = {u * (wide - 0.01f + 0.17f * down), (1.475f - 1.3f * down) * _tall,
                     -0.128f - 0.06f * down + 0.075f * u * u * (1 - v)};
            const glm::vec2 cell(2 * wide / Folds, 1.3f * length / Rows * _tall);
            for (const float x : {-0.5f, 0.0f, 0.5f}) // includes what sticks out between two corners
                for (const float y : {-0.9f, -0.45f, 0.0f, 0.45f, 0.9f})
                    if (k > 0 || y < 0)
                        place.z = std::min(place.z, back.At(place.x + x * cell.x, place.y + y * cell.y) - Thick);
            if (k > 0) place.z = std::min(place.z, places[i][k - 1].z + 0.03f); // from there on it falls
        }
    const auto corner = [&](int i, int k) {
        const glm::vec3 fold(0, 0, i & 1 ? 0 : -0.062f * length * float(k) / Rows), place = places[i][k] + fold;
        const float height = place.y / _tall;
        BoneWeights weights =
            BoneWeights::Mix(Bone("Chest"), Bone("Cape1"), std::clamp((1.47f - height) / 0.16f, 0.0f, 1.0f));
        weights = BoneWeights::Mix(weights, Bone("Cape2"), std::clamp((1.1f - height) / 0.2f, 0.0f, 1.0f));
        weights = BoneWeights::Mix(weights, Bone("Cape3"), std::clamp((0.72f - height) / 0.2f, 0.0f, 1.0f));
        return SkinnedMesh::Corner{place, k == Rows && trim != colour ? trim : Darker(colour, 0.3f * float(k) / Rows),
                                   weights};
    };
    for (int i = 0; i < Folds; ++i)
        for (int k = 0; k < Rows; ++k)
        {
            SkinnedMesh::Corner a = corner(i, k), b = corner(i + 1, k), c = corner(i + 1, k + 1), d = corner(i, k + 1);
            _mesh.Quad(a, b, c, d, a.position + glm::vec3(0, 0, 1));
            for (SkinnedMesh::Corner* one : {&a, &b, &c, &d})
                one->colour = Darker(one->colour, 0.35f);
            _mesh.Quad(a, b, c, d, a.position - glm::vec3(0, 0, 1));
        }
    const Colour clasp = trim == colour ? Lighter(colour, 0.3f) : trim, cord = Darker(colour, 0.2f);
    for (const float s : {-1.0f, 1.0f})
        _mesh.Ball({(wide - 0.075f) * s, 1.425f * _tall, 0.098f}, {0.028f, 0.028f, 0.018f}, clasp, Bone("Chest"), 6, 4);
    _mesh.Tube({-(wide - 0.075f), 1.42f * _tall, 0.105f}, {wide - 0.075f, 1.42f * _tall, 0.105f}, 0.01f, 0.01f, cord,
               cord, Bone("Chest"), 4);
}
