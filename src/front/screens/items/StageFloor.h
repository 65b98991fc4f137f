#pragma once
#include "ui/WorldImage.h"

namespace GameMain
{
// What a figure in a window stands on, while its WorldImage on the same object is shown.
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
