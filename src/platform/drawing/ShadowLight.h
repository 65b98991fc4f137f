// For pixel shaders: the share of sunlight that other things let through. `shadowed` is the position on the shadow map.
#pragma once

#define SHADOW_LIGHT                                                                                                   \
    R"(
uniform highp sampler2DShadow shadows;
uniform float dark;
// Weighs four samples, each a mean of four pixels, so that light grows evenly over four pixels: edges have no steps where
// light only grazes a wall or a roof. Each sample is compared with the surface's own depth there, or it would shade itself.
float ShadowLight(vec3 shadowed)
{
    vec3 across = dFdx(shadowed), down = dFdy(shadowed);
    float turn = across.x * down.y - across.y * down.x, size = float(textureSize(shadows, 0).x);
    vec2 lean = vec2(across.z * down.y - down.z * across.y, down.z * across.x - across.z * down.x) / ((turn == 0.0 ? 1e-9 : turn) * size);
    vec2 at = shadowed.xy * size + 0.5, share = fract(at), least = 3.0 - 2.0 * share, most = 1.0 + 2.0 * share;
    vec2 low = (2.0 - share) / least - 1.0 - share, high = share / most + 1.0 - share;
    float light = 0.0;
    for (int i = 0; i < 4; ++i)
    {
        bvec2 isHigh = bvec2((i & 1) == 1, i > 1);
        vec2 step = mix(low, high, vec2(isHigh)), weight = mix(least, most, vec2(isHigh));
        light += weight.x * weight.y * texture(shadows, shadowed + vec3(step / size, dot(lean, step)));
    }
    vec2 side = smoothstep(0.42, 0.5, abs(shadowed.xy - 0.5)); // the map ends there
    return mix(1.0, light / 16.0, dark * (1.0 - max(side.x, side.y)));
}
)"
