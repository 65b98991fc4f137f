#pragma once
#include "core/Singleton.h"
#include "drawing/FilledMesh.h"
#include "drawing/Material.h"
#include "runtime/Jobs.h"
#include "world/PathArrows.h"

namespace GameMain
{
// Shows arrows on the ground from the main character to a goal, and updates them as the character moves. The search
// runs on other threads: a pool thread fills a distance field from the goal; then jobs find the next step from each
// cell, the cells of the path, and its arrows. LateUpdate() takes the result of each stage and starts the next one.
class CustomPathfinding
{
public:
    explicit CustomPathfinding(const Asset<Material>& material = {});
    ~CustomPathfinding() { OnDeletePath(); }

    void OnCreatePath(glm::vec3 source, glm::vec3 goal, uint32_t targetId); // the newest request wins
    void OnDeletePath();
    std::optional<uint32_t> CurrentTargetId() const { return _currentPathTargetId; } // null without a path
    bool IsSearched() const { return _fieldSearch && _fieldSearch->Ended(); } // the next LateUpdate() takes the result
    void SetMaterial(const Asset<Material>& material);                        // uses a copy of it
    const std::shared_ptr<Material>& GetMaterial() const { return _material; }
    void ShowPath();
    void HidePath() { _isShown = false; }
    bool IsPathActive() const { return _isShown; }
    bool IsPathTo(glm::vec2 goal) const; // true while arrows lead to this scene position (x and z)
    // Returns the scene position a few steps nearer to the goal than `actor`; null without a path, or at its end.
    std::optional<glm::vec3> NextStep(glm::vec3 actor) const;
    const FilledMesh<PathVertex>& Ribbon() const { return *_mesh; }

    // For a path that is known: creates a level arrow on each segment, synchronously.
    void CreateMesh(const std::vector<glm::vec4>& path);

    void LateUpdate(); // called once a frame

private:
    enum class Stage : uint8_t { None, FlowMap, Trace, Mesh }; // what `_job` does
    void UpdateStage(glm::vec3 actor);
    void TakeSearchResult();
    void StartFlowMap();
    void StartTrace(glm::ivec2 from);
    void StartMesh();
    void FinishMesh();
    void UpdateForActor(glm::vec3 actor);

    std::shared_ptr<FilledMesh<PathVertex>> _mesh = std::make_shared<FilledMesh<PathVertex>>("path");
    std::shared_ptr<Material> _material;
    bool _isShown = false;
    bool _isUpdate = false;     // the running stages update a path that was complete before
    double _lastPathUpdate = 0; // game time
    std::optional<uint32_t> _currentPathTargetId;
    glm::vec3 _source{0}; // position of the character at the request
    glm::vec3 _goal{0};

    std::optional<Task<std::shared_ptr<DistanceField>>> _fieldSearch;
    CancelToken _token; // of the search
    std::shared_ptr<DistanceField> _field;
    Stage _stage = Stage::None;
    JobHandle _job;
    bool _isTraced = false;       // the last trace has found a path
    std::vector<glm::vec4> _path; // its cells, see DistanceField::TracePath()
    std::vector<PathArrow> _arrows;
};

// The pathfinding of the playing view.
class Pathfinding final : public SingletonBehaviour<Pathfinding>
{
public:
    static constexpr int Order = 900; // after everything that moves, before the cameras

    void Created() override;
    void LateUpdate(float) override { _path->LateUpdate(); }
    void OnCreatePath(glm::vec3 source, glm::vec3 goal, uint32_t targetId)
    {
        _path->OnCreatePath(source, goal, targetId);
    }
    void OnDeletePath() { _path->OnDeletePath(); }
    void HidePath() { _path->HidePath(); }
    std::optional<uint32_t> CurrentTargetId() const { return _path->CurrentTargetId(); }
    const std::vector<glm::vec4>* GetCurrentPath() const { return nullptr; } // always; use Path() instead
    const CustomPathfinding& Path() const { return *_path; }
    std::optional<glm::vec3> NextStep(glm::vec3 actor) const { return _path->NextStep(actor); }
    static void Fields(auto& self, auto&& field) { field("Material", self._material); }

private:
    Asset<Material> _material;
    std::unique_ptr<CustomPathfinding> _path;
};
}
