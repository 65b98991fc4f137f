#include "scenes/SceneIntro.h"

namespace GameMain
{
void SceneIntro::Created() {}
}
