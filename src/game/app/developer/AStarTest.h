#pragma once
#include "core/Namespaces.h"
#include "drawing/MeshView.h"
#include "runtime/Task.h"

namespace GameMain
{
// Finds a path between two objects of the scene, shortens it and shows it as a ribbon. A button starts the search.
class AStarTest final : public Component
{
public:
    using Path = std::vector<glm::vec3>;
    using Walkable = std::function<bool(glm::vec3 from, glm::vec3 to)>;

    void Started() override;
    void Update(float) override;
    void Search();
    static void Fields(auto& self, auto&& field)
    {
        field("Source", self._source);
        field("Target", self._target);
    }
    static void Operations(auto&& operation) { operation("Search", &AStarTest::Search); }

    // Three methods to shorten a path. `height` returns the height of the ground at a position.

    // Removes points that a straight line can skip, from the last point backwards.
    static void SmoothPath(Path& path, const Walkable& walkable);
    // Moves corners towards the next point, by up to three quarters of the distance.
    static void SmoothPathQuaters(Path& path, const Walkable& walkable, const std::function<float(glm::vec3)>& height);
    // Keeps the points up to the first one with a straight line to the last point.
    static Path SmoothPathRecurse(const Path& path, const Walkable& walkable);

    struct Ribbon
    {
        std::vector<MeshVertex> corners;
        std::vector<uint32_t> indices;
    };
    static Ribbon CreateMesh(const Path& path, const std::function<float(glm::vec3)>& height);

private:
    Ref<Object> _source, _target;
    Ref<MeshView> _meshFilter;
    std::optional<Task<std::optional<Path>>> _aStarTask; // the running search; its result is null without a path
    Path _currentPath;
};
}
