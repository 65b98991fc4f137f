// For shaders: by night the ground around the player, and what grows there, is brighter than the land beyond.
#pragma once

#define MOON_LIGHT                                                                                                     \
    R"(
uniform float night; // 1 while stars shine
vec3 Moonlit(vec3 colour, float eyeDistance)
{
    float nearness = 1.0 - smoothstep(12.0, 60.0, eyeDistance);
    return colour * (1.0 + 0.4 * night * nearness * (1.0 - 0.6 * colour.g)); // less for grass, which is bright already
}
)"
