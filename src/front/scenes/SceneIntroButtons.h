#pragma once
#include "ui/Label.h"
#include "ui/PointerEvents.h"

namespace GameMain
{
using namespace Platform;
class SceneIntro;

// Lets the links in a text of the login screen open pages, as the buttons do.
class SceneIntroButtons final : public Component, public ClickHandler
{
public:
    void Created() override;
    void PointerClick(const PointerEvent& event) override;

private:
    Ref<SceneIntro> _sceneIntro;
};
}
