#pragma once

namespace GameMain
{
// Sets textures for shaders: reflections in metal (_SphereMap0 steel, _SphereMap1 gold), and a pattern against colour
// banding (_DitherPattern).
void SetShaderPictures();
}
