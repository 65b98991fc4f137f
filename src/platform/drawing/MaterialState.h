#pragma once
#include "drawing/Graphics.h"
#include "drawing/Material.h"

namespace Platform
{
// These set the state of the graphics card for a material. The shader has to be in use.
void SetMaterial(const Shader& shader, const Material& material, float opacity = 1);
void SetBlend(const Material::Blend& blend);
void SetValues(const Shader& shader, const MaterialValues& values);
// Sets the values to 0, or the next material would inherit those that it doesn't have.
void ResetValues(const Shader& shader, const MaterialValues& values);

// Ghosts are pale bodies that are drawn last and shine through everything in front of them: GamePlay/Ghost.material.
bool IsGhost(const Material& material);
}
