#pragma once
#include "ui/WorldImage.h"

namespace GameMain
{
// The floor below a figure in a window, while the WorldImage on the same object is shown.
class StageFloor final : public Component
{
public:
    void Activated() override;
    void Deactivated() override;
    void Widgets(auto&& bind) { bind(".", _image); }

private:
    Ref<WorldImage> _image;
    Ref<Object> _floor;
};
}
