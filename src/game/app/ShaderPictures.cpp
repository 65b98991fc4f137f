#include "app/ShaderPictures.h"
#include "assets/Assets.h"
#include "drawing/ShaderValues.h"

namespace GameMain
{
using namespace Platform;

void SetShaderPictures()
{
    const auto set = [](const char* name, const char* address) {
        const Asset<Texture> texture = Assets::LoadNow<Texture>(address);
        ShaderValues::Set(name, texture);
        return texture;
    };
    set("_SphereMap0", "special/spheremap.jpg");
    set("_SphereMap1", "special/spheremap01.jpg");
    const Asset<Texture> dither = set("_DitherPattern", "special/dither_8x8.png");
    if (!dither) return;
    const glm::vec2 size(dither->Width(), dither->Height());
    ShaderValues::Set("_DitherPattern_TexelSize", glm::vec4(1.0f / size, size));
}
}
