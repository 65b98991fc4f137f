#include "Land.h"
#include "Pages.h"
#include "app/RTSCameraTargetController.h"
#include "assets/Assets.h"
#include "drawing/Model.h"
#include "drawing/Ribbon.h"
#include "drawing/World.h"
#include "runtime/Routine.h"
#include "ui/Toggle.h"

using namespace GameMain;

namespace
{
constexpr glm::vec2 LandCentre(270, 655); // of the first guild land on the map of Ravenmoor
constexpr float HalfSize = 20;            // of this land

// The camera for placing a guild building, with a building on the land.
class BuildingPage final : public Component
{
public:
    void Started() override { Start(*this, Open()); }
    void Destroyed() override { LeaveMap(); }

private:
    Routine Open()
    {
        co_await EnterMap("map_a1", LandCentre);
        // The x axis of the scene points west, that of the map east.
        const glm::vec3 centre(-LandCentre.x, MapManager::Instance().GetHeight(-LandCentre.x, LandCentre.y),
                               LandCentre.y);
        const Ref<Object> hall = Object::Create("Hall");
        hall->SetPosition(centre);
        hall->SetAngles({0, 160, 0});
        hall->Add<ModelView>()->Show(Assets::LoadNow<Model>("models/inn.glb"));
        OutlineLand(centre);

        const Ref<Object> eye = Object::Create("Eye");
        const Ref<Camera> camera = eye->Add<Camera>();
        camera->Near = 0.4f;
        camera->Far = 3000;
        eye->Add<ShotBlender>()->Seconds = 0;
        _controller = Host()->FindInChildren<RTSCameraTargetController>();
        _controller->CameraTarget = hall;
        _controller->BoundaryMinX = centre.x - HalfSize;
        _controller->BoundaryMaxX = centre.x + HalfSize;
        _controller->BoundaryMinZ = centre.z - HalfSize;
        _controller->BoundaryMaxZ = centre.z + HalfSize;
        Host()->FindInChildren<Framing>()->Follow = hall;
        const Ref<Toggle> moveToggle = Host()->Find("Ways/Move")->Get<Toggle>();
        moveToggle->Changed.Add(*this, [this](bool isOn) { SetMode(isOn); });
        SetMode(true);
        _pending.reset();
    }
    void SetMode(bool isMoving) const // false = rotating the building
    {
        _controller->AllowDragMove = isMoving;
        _controller->AllowRotate = !isMoving;
        _controller->AllowTiltRotate = _controller->AllowKeysMove = _controller->AllowScreenSideMove =
            _controller->AllowHeightOffsetChange = false;
    }
    static void OutlineLand(glm::vec3 centre)
    {
        Ref<Object> corners[4];
        for (int i = 0; i < 4; ++i)
        {
            corners[i] = Object::Create("Corner");
            const glm::vec2 offset(i == 1 || i == 2 ? HalfSize : -HalfSize, i < 2 ? -HalfSize : HalfSize);
            const glm::vec2 corner = glm::vec2(centre.x, centre.z) + offset;
            const float height = MapManager::Instance().GetHeight(corner.x, corner.y) + 0.3f;
            corners[i]->SetPosition({corner.x, height, corner.y});
        }
        for (int i = 0; i < 4; ++i)
        {
            const Ref<LineView> line = corners[i]->Add<LineView>();
            line->To = corners[(i + 1) % 4];
            line->Width = 0.25f;
            line->Tint = Colour(255, 70, 50);
        }
    }

    std::optional<PendingPage> _pending{std::in_place};
    Ref<RTSCameraTargetController> _controller;
};
}

void BuildLandBuilding(Ref<Object> page)
{
    OpenGameData();
    World::SmoothEdges = true;
    page->Add<BuildingPage>();
}
