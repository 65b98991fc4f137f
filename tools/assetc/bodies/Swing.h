#pragma once
#include "Clip.h"

// Lets capes, tails and hair swing behind the bones that they hang from. The poses are samples at equal intervals.
void SwingLooseBones(const Rig& rig, const Motion& motion, std::vector<RigPose>& poses);
