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
constexpr glm::vec2 GuildLand(270, 655); // the first one of Ravenmoor
constexpr float Half = 20;

class BuildingPage final : public Component
{
public:
    void Started() override { Start(*this, Open()); }
    void Destroyed() override { LeaveMap(); }

private:
    Routine Open()
    {
        co_await EnterMap("map_a1", GuildLand);
        const glm::vec3 middle(-GuildLand.x, MapManager::Instance().GetHeight(-GuildLand.x, GuildLand.y), GuildLand.y);
        const Ref<Object> hall = Object::Create("Hall");
        hall->SetPosition(middle);
        hall->SetAngles({0, 160, 0});
        hall->Add<ModelView>()->Show(Assets::LoadNow<Model>("models/inn.glb"));
        ShowFence(middle);

        const Ref<Object> eye = Object::Create("Eye");
        const Ref<Camera> camera = eye->Add<Camera>();
        camera->Near = 0.4f;
        camera->Far = 3000;
        eye->Add<ShotBlender>()->Seconds = 0;
        _placing = Host()->FindInChildren<RTSCameraTargetController>();
        _placing->CameraTarget = hall;
        _placing->BoundaryMinX = middle.x - Half;
        _placing->BoundaryMaxX = middle.x + Half;
        _placing->BoundaryMinZ = middle.z - Half;
        _placing->BoundaryMaxZ = middle.z + Half;
        Host()->FindInChildren<Framing>()->Follow = hall;
        const Ref<Toggle> move = Host()->Find("Ways/Move")->Get<Toggle>();
        move->Changed.Add(*this, [this](bool isOn) { Allow(isOn); });
        Allow(true);
        _pending.reset();
    }
    void Allow(bool moves) const
    {
        _placing->AllowDragMove = moves;
        _placing->AllowRotate = !moves;
        _placing->AllowTiltRotate = _placing->AllowKeysMove = _placing->AllowScreenSideMove =
            _placing->AllowHeightOffsetChange = false;
    }
    static void ShowFence(glm::vec3 middle)
    {
        Ref<Object> corners[4];
        for (int i = 0; i < 4; ++i)
        {
            corners[i] = Object::Create("Corner");
            const glm::vec2 at =
                glm::vec2(middle.x, middle.z) + Half * glm::vec2(i == 1 || i == 2 ? 1 : -1, i < 2 ? -1 : 1);
            corners[i]->SetPosition({at.x, MapManager::Instance().GetHeight(at.x, at.y) + 0.3f, at.y});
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
    Ref<RTSCameraTargetController> _placing;
};
}

void BuildLandBuilding(Ref<Object> page)
{
    OpenGameData();
    World::SmoothEdges = true;
    page->Add<BuildingPage>();
}
