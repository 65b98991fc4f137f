// For pixel shaders: the colour of water. Distant rivers, which are painted on the ground, use it too, so that the
// transition is invisible. `facet` is the normal of the surface, which waves tilt.
#pragma once

#define WATER_COLOUR                                                                                                   \
    R"(
uniform vec3 skyHigh, skyLow;
vec4 WaterColour(float depth, vec3 facet, vec3 view, vec3 light) // depth: 1 = the ground is invisible; view: towards the camera
{
    float grazing = 0.06 + 0.7 * pow(1.0 - max(view.y, 0.0), 3.0);
    vec3 ownColour = mix(vec3(0.40, 0.72, 0.64), vec3(0.05, 0.30, 0.40), depth) * light;
    vec3 reflected = reflect(-view, normalize(facet + vec3(0.0, 1.0, 0.0)));
    vec3 sky = mix(skyLow, skyHigh, clamp(reflected.y * 1.5, 0.0, 1.0));
    float opacity = smoothstep(0.0, 0.03, depth) * (0.35 + depth * 0.8 + grazing * 0.5);
    return vec4(mix(ownColour, sky, grazing), clamp(opacity, 0.0, 1.0));
}
)"
