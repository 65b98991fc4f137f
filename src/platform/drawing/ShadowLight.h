// For pixel shaders: the share of sunlight that other things let through. The position on the shadow map is 0 to 1.
#pragma once

#define SHADOW_LIGHT                                                                                                   \
    R"(
uniform highp sampler2DShadow shadowMap;
uniform float shadowStrength; // share of the light that shadows take away
// Weighs four samples, each a mean of four pixels, so that light grows evenly over four pixels: edges have no steps where
// light only grazes a wall or a roof. Each sample is compared with the surface's own depth there, or it would shade itself.
float ShadowLight(vec3 shadowPosition)
{
    // How the surface's depth changes from one texel of the map to the next.
    vec3 across = dFdx(shadowPosition), down = dFdy(shadowPosition);
    float size = float(textureSize(shadowMap, 0).x), determinant = across.x * down.y - across.y * down.x;
    if (determinant == 0.0) determinant = 1e-9;
    vec2 depthSlope = vec2(across.z * down.y - down.z * across.y, down.z * across.x - across.z * down.x) / (determinant * size);

    // Positions and weights of the samples at both sides, in texels from here.
    vec2 fraction = fract(shadowPosition.xy * size + 0.5);
    vec2 lowWeight = 3.0 - 2.0 * fraction, highWeight = 1.0 + 2.0 * fraction;
    vec2 low = (2.0 - fraction) / lowWeight - 1.0 - fraction, high = fraction / highWeight + 1.0 - fraction;
    float light = 0.0;
    for (int i = 0; i < 4; ++i)
    {
        bvec2 isHigh = bvec2((i & 1) == 1, i > 1);
        vec2 offset = mix(low, high, vec2(isHigh)), weight = mix(lowWeight, highWeight, vec2(isHigh));
        light += weight.x * weight.y * texture(shadowMap, shadowPosition + vec3(offset / size, dot(depthSlope, offset)));
    }
    vec2 border = smoothstep(0.42, 0.5, abs(shadowPosition.xy - 0.5)); // the map ends there
    return mix(1.0, light / 16.0, shadowStrength * (1.0 - max(border.x, border.y)));
}
)"
