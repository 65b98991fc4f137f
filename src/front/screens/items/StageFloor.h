#pragma once
#include "ui/WorldImage.h"

namespace GameMain
{
// The floor on which the character of a WorldImage stands. It exists while the image on the same object is shown.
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
