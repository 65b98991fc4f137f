#include "effects/runtime/DrawBatches.h"
#include <algorithm>

namespace GameMain
{
ElementStyle StyleOf(const MeshEffect& mesh)
{
    return {.material = mesh.material,
            .frames = mesh.meshFrames,
            .visibilities = mesh.meshFrameVisibilties,
            .colorOperation = int32_t(mesh.meshElementColorOperation)};
}

uint32_t DrawBatches::FindOrAddStyle(const ElementStyle& style)
{
    const auto found = std::ranges::find_if(_styles, [&](const ElementStyle& other) { return other.IsSame(style); });
    const auto index = uint32_t(found - _styles.begin());
    if (found == _styles.end()) _styles.push_back(style);
    return index;
}

DrawBatches::LatestBatch* DrawBatches::FindLatest(uint32_t style, uint32_t previousBatch)
{
    const auto found = std::ranges::find_if(_latestBatches, [&](const LatestBatch& latest) {
        return latest.style == style && latest.previousBatch == previousBatch;
    });
    return found == _latestBatches.end() ? nullptr : &*found;
}

DrawBatches::LatestBatch& DrawBatches::AddLatest(uint32_t style, uint32_t previousBatch)
{
    const uint32_t batch = AddUser(Create(style));
    return _latestBatches.emplace_back(LatestBatch{style, previousBatch, batch, -1});
}

uint32_t DrawBatches::Create(uint32_t style)
{
    if (_free.empty())
    {
        _free.push_back(uint32_t(_batches.size()));
        _batches.emplace_back();
    }
    const uint32_t batch = _free.back();
    _free.pop_back();
    _batches[batch] = {.style = style, .users = 0};
    return batch;
}

uint32_t DrawBatches::AddUser(uint32_t batch)
{
    ++_batches[batch].users;
    return batch;
}

void DrawBatches::Leave(uint32_t batch)
{
    if (!batch) return;
    --_batches[batch].users;
    if (_batches[batch].users == 0) _free.push_back(batch);
}

void DrawBatches::BeginFrame()
{
    for (LatestBatch& latest : _latestBatches)
    {
        latest.plannedSize = -1;
        if (latest.previousBatch) Leave(latest.batch);
    }
    // Only elements that have restarted together share such a batch.
    std::erase_if(_latestBatches, [](const LatestBatch& latest) { return latest.previousBatch != 0; });
}

void DrawBatches::Clear()
{
    _batches.resize(1);
    _free.clear();
    _latestBatches.clear();
}
}
