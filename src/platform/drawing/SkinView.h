#pragma once
#include "drawing/MeshView.h"

namespace Platform
{
struct MeshSkin;

// The matrix of a bone, without its last row (0, 0, 0, 1), as the graphics card takes it.
struct BoneMatrix
{
    glm::vec4 rows[3]{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}};
};

// The positions of a mesh's bones. Other code, such as a BoneAnimator, updates them before each frame.
struct SkinPose
{
    // For each bone of the mesh: from the vertices at rest to their position relative to the view's object.
    std::vector<BoneMatrix> joints;
    glm::vec3 centre{0};                    // centre of a sphere around all vertices
    float radius = 0;                       // 0 = twice the radius of the mesh
    std::shared_ptr<const MeshSkin> skin{}; // the skin that names these bones; may be null
};

// Shows a mesh that is moved by bones, on the graphics card. Equal bodies are drawn together, whatever their poses.
class SkinView final : public MeshView
{
public:
    std::shared_ptr<const SkinPose> Pose; // null = at rest
    // The renderer ignores these two: it always uses four bones, and has no motion blur.
    uint8_t Influences = 4; // bones that may move a vertex
    bool HasMotionVectors = true;
    const SkinPose* CurrentPose() const override
    {
        return Pose && !Pose->joints.empty() && Mesh && !Mesh->Influences().empty() ? Pose.get() : nullptr;
    }
};
}
