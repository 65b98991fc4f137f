#pragma once
#include "drawing/MeshView.h"

namespace Platform
{
struct MeshSkin;
struct BoneMatrix // without the last row, as the graphics card takes it
{
    glm::vec4 rows[3]{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}};
};

// Where the bones of a mesh are. Somebody moves them before each picture.
struct SkinPose
{
    std::vector<BoneMatrix> joints;         // for each bone that the mesh names: from its corners at rest to their place below the view's object
    glm::vec3 centre{0};                    // of a ball around all corners
    float radius = 0;                       // 0: twice the mesh's own ball
    std::shared_ptr<const MeshSkin> skin{}; // whose bones they are; who makes them otherwise needs none
};

// Shows a mesh that is moved by bones, on the graphics card. Equal bodies are drawn together, whatever their poses.
class SkinView final : public MeshView
{
public:
    std::shared_ptr<const SkinPose> Pose; // none: at rest
    uint8_t Influences = 4;               // bones that may move a corner; fewer cost less
    bool HasMotionVectors = true;         // its own, for who blurs what moves
    const SkinPose* Posed() const override { return Pose && !Pose->joints.empty() && Mesh && !Mesh->Influences().empty() ? Pose.get() : nullptr; }
};
}
