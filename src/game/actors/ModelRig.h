#pragma once
#include "core/Names.h"
#include "runtime/Object.h"

namespace GameMain
{
// The bones of a loaded model by name, in any case of letters. What wasn't found once stays not found: ask when the body is there.
class ModelRig
{
public:
    explicit ModelRig(Ref<Platform::Object> model = {}) : _model(model) {}
    Ref<Platform::Object> GetBoneByName(std::string_view name);
    static Ref<Platform::Object> GetBone(int32_t index); // none, and a line in the log: bones have no numbers any more

private:
    Ref<Platform::Object> _model;
    std::vector<std::pair<std::string, Ref<Platform::Object>>> _cachedBones;
};
}
