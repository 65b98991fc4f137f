#include "scenes/SceneIntroButtons.h"
#include "scenes/SceneIntro.h"

namespace GameMain
{
void SceneIntroButtons::Created() { _sceneIntro = Host()->FindInParents<SceneIntro>(); }

void SceneIntroButtons::PointerClick(const PointerEvent& event)
{
    if (_sceneIntro) _sceneIntro->OpenPage(Host()->Get<Label>()->LinkAt(event.position));
}
}
