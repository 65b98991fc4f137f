#pragma once
#include "SkinnedMesh.h"

// A body with its bones as glTF 2.0 in one file (.glb), turned for the game.
std::string WriteFigure(const std::string& name, const Rig& rig, const SkinnedMesh& mesh);
