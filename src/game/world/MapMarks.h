#pragma once
#include "core/Namespaces.h"
#include "drawing/Shapes.h"
#include "runtime/Object.h"

// Components that map makers put into a scene to store data. The game doesn't read it.
namespace GameMain
{
struct SkyBoxColor
{
    Colour Top, Bottom;
    static void Fields(auto& self, auto&& field)
    {
        field("Top", self.Top);
        field("Bottom", self.Bottom);
    }
};

// The source data of a sky. Its object is hidden when the map starts.
class MapEnvironment final : public Component
{
public:
    std::vector<SkyBoxColor> SkyBoxGradient;
    glm::vec3 SkyBoxScale{1};
    int32_t GradientLevelUpper = 0, GradientLevelLower = 0;

    void Started() override { Host()->SetActive(false); }
    static void Fields(auto& self, auto&& field)
    {
        field("SkyBoxGradient", self.SkyBoxGradient);
        field("SkyBoxScale", self.SkyBoxScale);
        field("GradientLevelUpper", self.GradientLevelUpper);
        field("GradientLevelLower", self.GradientLevelLower);
    }
};

// The portals at an object.
class MapPortal final : public Component
{
public:
    const std::vector<int32_t>& GetPortal() const { return _portalIds; }
    void SetPortal(std::vector<int32_t> ids) // IDs of 0 and below are dropped
    {
        std::erase_if(ids, [](int32_t id) { return id <= 0; });
        _portalIds = std::move(ids);
    }
    static void Fields(auto& self, auto&& field) { field("PortalIds", self._portalIds); }

private:
    std::vector<int32_t> _portalIds;
};

// Marks an object as an area of the map. It has no data.
class MapArea final : public Component
{
};
}
