// For shaders: by night the ground around the player, and what grows there, is brighter than the land beyond.
#pragma once

#define MOON_LIGHT                                                                                                     \
    R"(
uniform float night; // 1 while stars shine
vec3 Moonlit(vec3 own, float away) { return own * (1.0 + 0.4 * night * (1.0 - smoothstep(12.0, 60.0, away)) * (1.0 - 0.6 * own.g)); }
)"
