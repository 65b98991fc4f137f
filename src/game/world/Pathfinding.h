#pragma once
#include "core/Singleton.h"
#include "drawing/FilledMesh.h"
#include "drawing/Material.h"
#include "runtime/Jobs.h"
#include "world/WayArrows.h"

namespace GameMain
{
// Arrows on the ground from the player's character to a goal; they follow him. The way is searched on other threads: a pool
// thread floods the map from the goal, then jobs find from each cell the next one, the cells of the way, and its arrows.
class CustomPathfinding
{
public:
    explicit CustomPathfinding(const Asset<Material>& material = {});
    ~CustomPathfinding() { OnDeletePath(); }

    void OnCreatePath(glm::vec3 source, glm::vec3 goal, uint32_t targetId); // the newest request wins
    void OnDeletePath();
    std::optional<uint32_t> CurrentTargetId() const { return _currentPathTargetId; } // none without a path: the server gives numbers again
    bool IsSearched() const { return _flood && _flood->Ended(); }                    // the next LateUpdate takes what was found
    void SetMaterial(const Asset<Material>& material);                               // the ribbon has a copy of it
    const std::shared_ptr<Material>& GetMaterial() const { return _material; }
    void ShowPath();
    void HidePath() { _isShown = false; }
    bool IsPathActive() const { return _isShown; }
    std::optional<glm::vec3> NextStep(glm::vec3 actor) const; // a few units on along the way; none without one, or at its end
    const FilledMesh<PathVertex>& Ribbon() const { return *_mesh; }

    void CreateMesh(const std::vector<glm::vec4>& path); // an arrow on each segment at once, level; for who has a way already

    void LateUpdate(); // once a frame: takes what is done, and starts the next stage

private:
    enum class Stage : uint8_t { None, FlowMap, RollDown, Mesh };
    void TakeField();
    void StartFlowMap();
    void StartRollDown(glm::ivec2 from);
    void StartMesh();
    void EndMesh();
    void FollowActor(glm::vec3 actor);

    std::shared_ptr<FilledMesh<PathVertex>> _mesh = std::make_shared<FilledMesh<PathVertex>>("path");
    std::shared_ptr<Material> _material;
    bool _isShown = false, _isReroll = false;
    double _lastPathUpdate = 0; // seconds
    std::optional<uint32_t> _currentPathTargetId;
    glm::vec3 _source{0};

    std::optional<Task<std::shared_ptr<DistanceField>>> _flood;
    CancelToken _token;
    std::shared_ptr<DistanceField> _field;
    Stage _stage = Stage::None;
    JobHandle _job;
    bool _isRolledDown = false;
    std::vector<glm::vec4> _path; // its cells
    std::vector<WayArrow> _arrows;
};

// The one of the playing view.
class Pathfinding final : public SingletonBehaviour<Pathfinding>
{
public:
    static constexpr int Order = 900; // behind what moves, before the cameras

    void Created() override;
    void LateUpdate(float) override { _path->LateUpdate(); }
    void OnCreatePath(glm::vec3 source, glm::vec3 goal, uint32_t targetId) { _path->OnCreatePath(source, goal, targetId); }
    void OnDeletePath() { _path->OnDeletePath(); }
    void HidePath() { _path->HidePath(); }
    std::optional<uint32_t> CurrentTargetId() const { return _path->CurrentTargetId(); }
    const std::vector<glm::vec4>* GetCurrentPath() const { return nullptr; } // the way is kept by the ribbon alone
    const CustomPathfinding& Path() const { return *_path; }
    std::optional<glm::vec3> NextStep(glm::vec3 actor) const { return _path->NextStep(actor); }
    static void Fields(auto& self, auto&& field) { field("Material", self._material); }

private:
    Asset<Material> _material;
    std::unique_ptr<CustomPathfinding> _path;
};
}
