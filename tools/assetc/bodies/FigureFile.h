#pragma once
#include "SkinnedMesh.h"

// Returns a body with its bones as a binary glTF 2.0 file (.glb), with the axes of the game.
std::string WriteFigure(const std::string& name, const Rig& rig, const SkinnedMesh& mesh);
