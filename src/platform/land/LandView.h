#pragma once
#include "drawing/InstancedMesh.h"
#include "drawing/OcclusionFader.h"
#include "land/DetailFade.h"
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
    static float CropAt(glm::vec2 position); // height of the crops there in the shown land, 0 = none
    static void Fields(auto& self, auto&& field) { field("Land", self._land); }

private:
    using Instance = RenderQueue::Instance;
    struct Crop // players wade through it
    {
        float radius = 0, height = 0; // of one plant; 0 = the kind is no crop
    };
    struct KindView // of plants
    {
        std::array<Ref<InstancedMesh>, DetailFade::Levels> meshes{};
        // Plants near the camera, which are chosen one by one, and far ones that are still growing. All others of far
        // groves are in `meshes` only.
        std::array<std::vector<Instance>, DetailFade::Levels> instances{};
        Ref<InstancedMesh> shadow{}; // null for kinds without shadows
        std::vector<Instance> shadowInstances{};
        Crop crop{};
        std::shared_ptr<const Mesh> occluder{}; // mesh that may hide the player; null for kinds that never do
    };
    struct BlockView
    {
        Ref<InstancedMesh> near, simple, shadow;
        DetailFade fade{};
    };
    struct MoverView
    {
        Ref<InstancedMesh> mesh, shadow; // shadow: null without one
        std::vector<Instance> instances{}, shadowInstances{};
    };
    struct LowGrove // low plants near the camera
    {
        int square = -1; // index of its square; -1 = empty
        DrawnLand::Grove grove{};
    };
    struct FadingPlant // one that hides the player, or did a moment ago
    {
        const Instance* plant;
        OcclusionFader::Fading fading{};
    };

    static Crop MeasureCrop(const Mesh& mesh); // empty for a tuft
    Ref<InstancedMesh> AddInstancedMesh(const std::shared_ptr<const Mesh>& mesh,
                                        const std::shared_ptr<const Material>& material, bool isShadow = false);
    void CreatePlants();
    void CreateBlocks();
    void CreateMovers();
    void CreateClouds();
    bool HasJumped() const; // has the camera moved so far that everything changes at once?

    // LandPlants.cpp
    void UpdatePlants(const ViewFrustum& frustum);
    void ClearPlants();
    void PutOnDrawnGround(size_t grove);
    void AddFarPlants(const DrawnLand::Grove& grove, float distance, float lastDistance);
    void AddNearPlants(const DrawnLand::Grove& grove, const ViewFrustum& frustum, bool isVisible, float lastDistance);
    void AddNearPlant(const Instance& plant, const DetailFade* fade, size_t level, KindView& view,
                      const ViewFrustum& frustum, const OcclusionFader::Beam& beam);
    void AddLowPlants(const ViewFrustum& frustum);
    const DetailFade* UpdateFade(const void* plants, size_t lastLevel, size_t level, float scale = 1);
    float UpdateOpacity(const Instance& plant, const KindView& kind, const OcclusionFader::Beam& beam);

    // LandProps.cpp
    void UpdateBlocks(const ViewFrustum& frustum);
    void UpdateMovers(const ViewFrustum& frustum);
    void UpdateMover(const DrawnLand::Mover& mover, size_t prop, MoverView& view, const ViewFrustum& frustum,
                     const OcclusionFader::Beam& beam);
    void FadePiecesInWay(const OcclusionFader::Beam& beam);
    void FadeIfInWay(uint32_t piece, const OcclusionFader::Beam& beam, const Mesh& mesh, size_t firstIndex,
                     size_t indexCount, const glm::mat4& transform = glm::mat4(1));
    float UpdateOpacity(uint32_t piece);
    void ShowDetail(InstancedMesh& mesh, const DrawnLand::Block::Detail& detail, float opacity,
                    const ViewFrustum& frustum);
    void ShowParts(InstancedMesh& mesh, std::span<const DrawnLand::Block::Part> parts, float opacity = 1);

    static inline const LandView* _shown = nullptr;
    Asset<DrawnLand> _land;
    std::optional<GroundSquares> _squares;
    Ref<Object> _host, _sky; // _host: has all instanced meshes. _sky: null for a land without clouds
    Ref<InstancedMesh> _ground, _farGround, _water, _farWater;
    std::vector<KindView> _kinds;
    std::vector<DrawnLand::Grove> _groves; // as in the land, but the plants stand on the ground as it is drawn
    std::vector<int> _groundSteps;         // units between corners of the drawn ground below each grove
    std::vector<BlockView> _blocks;
    std::vector<MoverView> _movers;
    std::vector<OcclusionFader::Fading> _pieces; // of the props
    std::vector<FadingPlant> _fadingPlants;
    // Changes between levels of detail, by plant near the camera, or by kind in a far grove.
    std::unordered_map<const void*, DetailFade> _fades;
    std::array<LowGrove, 16> _lowGroves; // by column and row, modulo 4: no more are in range
    float _frameTime = 0;                // seconds since the last frame
    // x and y on the map, then the elevation: see ViewFrustum. Now and in the last frame.
    glm::vec3 _eye{1e9f}, _lastEye{1e9f};
};
}
