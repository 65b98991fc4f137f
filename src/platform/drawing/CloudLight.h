// For vertex shaders with a uniform `time`: the share of sunlight that clouds let through above a position on the land.
#pragma once

#define CLOUD_LIGHT                                                                                                    \
    R"(
uniform float clouds; // share that the thickest clouds take away
float CloudLight(vec2 position)
{
    if (clouds == 0.0) return 1.0;
    vec2 p = position * 0.045 + time * vec2(0.11, 0.06);
    float cover = sin(p.x + 0.6 * sin(p.y * 0.7)) + sin(p.y * 1.3 + p.x * 0.6) + 0.5 * sin(p.x * 2.3 - p.y * 1.9);
    return 1.0 - clouds * smoothstep(0.35, 1.05, cover);
}
)"
