#pragma once
#include "core/Namespaces.h"
#include "runtime/Object.h"

namespace GameMain
{
// Finds the bones of a loaded model by name, ignoring case. It also remembers which bones don't exist, so don't search
// before the model is complete.
class ModelRig
{
public:
    explicit ModelRig(Ref<Platform::Object> model = {}) : _model(model) {}
    Ref<Platform::Object> GetBoneByName(std::string_view name);
    static Ref<Platform::Object> GetBone(int32_t index); // obsolete: logs an error and returns null

private:
    Ref<Platform::Object> _model;
    std::vector<std::pair<std::string, Ref<Platform::Object>>> _cachedBones;
};
}
