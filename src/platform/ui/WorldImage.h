#pragma once
#include "drawing/Camera.h"
#include "ui/Graphic.h"

namespace Platform
{
// Shows a stage far outside of every map, for example with a live copy of a character. Its camera exists only while the
// image is shown.
class WorldImage final : public Graphic
{
public:
    std::string Layer = "Entity_Target"; // only objects on this layer are drawn
    glm::vec3 Stage{10000, 0, 10000};    // where the shown character stands
    float Distance = 4, Height = 1;      // of the camera from the stage, metres
    float Tilt = 0;                      // degrees by which the camera looks down

    Ref<Camera> View() const { return _camera; } // null while hidden

    void Attached() override;
    void Activated() override;
    void Deactivated() override;
    void Draw(Painter& painter) override;
    static void Fields(auto& self, auto&& field)
    {
        Graphic::Fields(self, field);
        field("Layer", self.Layer);
        field("Stage", self.Stage);
        field("Distance", self.Distance);
        field("Height", self.Height);
        field("Tilt", self.Tilt);
    }

private:
    void ResizeImage();
    Ref<Camera> _camera;
};
}
