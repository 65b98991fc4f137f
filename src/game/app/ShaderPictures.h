#pragma once

namespace GameMain
{
// What metal mirrors (_SphereMap0 steel, _SphereMap1 gold), and a pattern against steps in colours (_DitherPattern).
void SetShaderPictures();
}
