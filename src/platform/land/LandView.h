#pragma once
#include "drawing/InstancedMesh.h"
#include "drawing/OcclusionFader.h"
#include "land/DrawnLand.h"
#include <unordered_map>

namespace Platform
{
// Shows the part of a land that the camera sees, with fewer details further away.
class LandView final : public Component
{
public:
    static constexpr int Order = 1010; // after the cameras have moved

    void Show(const Asset<DrawnLand>& land); // for lands without a template; call it once
    void Created() override;
    void Activated() override;
    void Deactivated() override;
    void LateUpdate(float) override;
    static float CropAt(glm::vec2 at); // height of the crops at a place of the shown land, 0 = none
    static void Fields(auto& self, auto&& field) { field("Land", self._land); }

private:
    using Instance = RenderQueue::Instance;
    // How much of something is visible in each of its levels of detail. The new level fades in over the old one, then
    // that fades out, so that nobody notices the change. If the eye turns back meanwhile, the change is reversed.
    struct Look
    {
        static constexpr size_t Unseen = 3;
        static constexpr float Gentle = 1; // seconds, for things that appear or disappear
        std::array<float, 3> shares{};
        float size = 1; // of a tree that is still growing
        bool isSettled = true;

        void Begin(size_t detail);
        void Turn(size_t detail, float dt, float quick); // quick = seconds of a change between two levels
    };
    struct Field // crops that players wade through: radius around a plant's foot, and height
    {
        float wide = 0, high = 0;
    };
    struct KindView // of plants
    {
        std::array<Ref<InstancedMesh>, 3> seen{};
        std::array<std::vector<Instance>, 3> chosen{}; // near the eye, one by one
        Ref<InstancedMesh> shadow{};
        std::vector<Instance> shadows{};
        Field field{};
        std::shared_ptr<const Mesh> cover{}; // mesh that may hide the player
    };
    struct BlockView
    {
        Ref<InstancedMesh> near, simple, shadow;
        Look look{};
    };
    struct MoverView
    {
        Ref<InstancedMesh> seen, shadow;
        std::vector<Instance> instances{}, shaded{};
    };
    struct LowGrove // low plants near the eye
    {
        int square = -1;
        DrawnLand::Grove grove{};
    };

    static Field FieldOf(const Mesh& mesh); // empty for a tuft
    Ref<InstancedMesh> AddInstancedMesh(const std::shared_ptr<const Mesh>& mesh,
                                        const std::shared_ptr<const Material>& material, bool isShadow = false);
    void ShowPlants(const ViewFrustum& frustum);
    void Settle(size_t grove);
    void ShowFar(const DrawnLand::Grove& grove, float away, float awayBefore);
    void ShowNear(const DrawnLand::Grove& grove, const ViewFrustum& frustum, bool isAhead, float awayBefore);
    const Look* ChangeOf(const void* plants, size_t before, size_t now, float size = 1);
    bool HasLeapt() const;
    void ShowLow(const ViewFrustum& frustum);
    void FadePieces(const OcclusionFader::Beam& beam);
    void Fade(uint32_t piece, const OcclusionFader::Beam& beam, const Mesh& mesh, size_t from, size_t indices,
              const glm::mat4& place = glm::mat4(1));
    float ShareOf(const Instance& plant, const KindView& kind, const OcclusionFader::Beam& beam); // visible share
    float ShareOf(uint32_t piece);
    void LeaveOut(InstancedMesh& seen, std::span<const DrawnLand::Block::Part> parts, float share = 1);
    void ShowDetail(InstancedMesh& seen, const DrawnLand::Block::Detail& detail, float share,
                    const ViewFrustum& frustum);
    void ShowBlocks(const ViewFrustum& frustum);
    void ShowMovers(const ViewFrustum& frustum);

    static inline const LandView* _shown = nullptr;
    Asset<DrawnLand> _land;
    std::optional<GroundSquares> _squares;
    Ref<Object> _host, _sky;
    Ref<InstancedMesh> _ground, _farGround, _water, _farWater;
    std::vector<KindView> _kinds;
    std::vector<DrawnLand::Grove> _groves; // their plants stand on the ground as it is drawn
    std::vector<int> _groundSteps;         // units between corners of the ground below each
    std::vector<BlockView> _blocks;
    std::vector<OcclusionFader::Fading> _pieces;                            // of the things
    std::vector<std::pair<const Instance*, OcclusionFader::Fading>> _inWay; // plants that fade now
    std::unordered_map<const void*, Look> _changes; // by plant near the eye, or by kind in a far grove
    float _step = 0;                                // seconds since the last frame
    glm::vec3 _eye{1e9f}, _eyeBefore{1e9f}; // x and y on the map, height above a player's; now and in the last frame
    std::vector<MoverView> _movers;
    std::array<LowGrove, 16> _low; // by column and row of their squares, modulo 4
};
}
