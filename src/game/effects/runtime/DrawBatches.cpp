#include "effects/runtime/DrawBatches.h"
#include <algorithm>

namespace GameMain
{
ElementLook LookOf(const MeshEffect& mesh)
{
    return {mesh.material, mesh.meshFrames, mesh.meshFrameVisibilties, int32_t(mesh.meshElementColorOperation)};
}

uint32_t DrawBatches::LookOf(const ElementLook& look)
{
    const auto found = std::ranges::find_if(_looks, [&](const ElementLook& other) { return other.IsSame(look); });
    const auto number = uint32_t(found - _looks.begin());
    if (found == _looks.end()) _looks.push_back(look);
    return number;
}

DrawBatches::Youngest* DrawBatches::Find(uint32_t look, uint32_t before)
{
    const auto found =
        std::ranges::find_if(_youngest, [&](const Youngest& one) { return one.look == look && one.before == before; });
    return found == _youngest.end() ? nullptr : &*found;
}

DrawBatches::Youngest& DrawBatches::Open(uint32_t look, uint32_t before)
{
    return _youngest.emplace_back(Youngest{look, before, Use(New(look)), -1});
}

uint32_t DrawBatches::New(uint32_t look)
{
    if (_free.empty())
    {
        _free.push_back(uint32_t(_batches.size()));
        _batches.emplace_back();
    }
    const uint32_t batch = _free.back();
    _free.pop_back();
    _batches[batch] = {look, 0};
    return batch;
}

uint32_t DrawBatches::Use(uint32_t batch)
{
    ++_batches[batch].users;
    return batch;
}

void DrawBatches::Leave(uint32_t batch)
{
    if (batch && --_batches[batch].users == 0) _free.push_back(batch);
}

void DrawBatches::BeginFrame()
{
    for (Youngest& one : _youngest)
    {
        one.planned = -1;
        if (one.before) Leave(one.batch);
    }
    // Only elements that restart together share it.
    std::erase_if(_youngest, [](const Youngest& one) { return one.before != 0; });
}

void DrawBatches::Clear()
{
    _batches.resize(1);
    _free.clear();
    _youngest.clear();
}
}
