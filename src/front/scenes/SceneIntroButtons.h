#pragma once
#include "ui/Label.h"
#include "ui/PointerEvents.h"

namespace GameMain
{
using namespace Platform;
class SceneIntro;

// Opens the page of a link that the player taps in a text of the login screen.
class SceneIntroButtons final : public Component, public ClickHandler
{
public:
    void Created() override;
    void PointerClick(const PointerEvent& event) override;

private:
    Ref<SceneIntro> _sceneIntro;
};
}
