#pragma once
#include "effects/EffectAsset.h"
#include <vector>

namespace GameMain
{
// The properties that elements of one batch share.
struct ElementStyle
{
    Asset<Material> material;
    std::vector<Asset<Mesh>> frames{}; // meshes; empty = the quad of particles
    // These two don't tell styles apart: those of the first element apply to all that are drawn with it.
    std::vector<float> visibilities{}; // of each frame
    int32_t colorOperation = 0;
    bool IsSame(const ElementStyle& other) const { return material == other.material && frames == other.frames; }
};

ElementStyle StyleOf(const MeshEffect& mesh);

// Groups the elements that are drawn in one call. A style has as many batches as its elements need: new elements join
// the latest one until it is full. An element counts as a user of its batch; unused batches are reused.
class DrawBatches
{
public:
    struct Batch
    {
        uint32_t style = 0;
        uint32_t users = 0;
    };
    uint32_t FindOrAddStyle(const ElementStyle& style); // returns its index

    // Returns a batch for an element with `size` particles, and adds a user to it. The batch has at most `maxSize`
    // particles before; `countParticles(batch)` counts them. Elements that restart together move to a new batch
    // together: `previousBatch` is their old one, 0 for new elements.
    template<class Count>
    uint32_t Join(uint32_t style, uint32_t previousBatch, int size, int maxSize, Count countParticles)
    {
        LatestBatch* latest = FindLatest(style, previousBatch);
        // The first element isn't counted until the next frame, so a batch may become larger than planned. Particles
        // that exceed its limit aren't drawn, see PackEmitters(). Counting the element now would change which ones
        // these are, and so the look of very large effects.
        if (!latest) return AddUser(AddLatest(style, previousBatch).batch);
        const int currentSize = latest->plannedSize >= 0 ? latest->plannedSize : countParticles(latest->batch);
        if (currentSize <= maxSize)
            latest->plannedSize = currentSize + size;
        else
        {
            Leave(latest->batch);
            latest->batch = AddUser(Create(style));
            latest->plannedSize = size;
        }
        return AddUser(latest->batch);
    }
    void Leave(uint32_t batch); // removes a user; ignores batch 0
    void BeginFrame();          // forgets the planned sizes, as the elements have joined by now
    void Clear();               // keeps the styles, as prototypes hold their indices

    const std::vector<Batch>& All() const { return _batches; } // the first one is never used
    const ElementStyle& GetStyle(uint32_t index) const { return _styles[index]; }

private:
    struct LatestBatch // counts as a user, too
    {
        uint32_t style, previousBatch, batch;
        int plannedSize; // with the elements that join in this frame; -1 = not counted yet
    };
    LatestBatch* FindLatest(uint32_t style, uint32_t previousBatch);
    LatestBatch& AddLatest(uint32_t style, uint32_t previousBatch);
    uint32_t Create(uint32_t style);
    uint32_t AddUser(uint32_t batch); // returns the batch

    std::vector<ElementStyle> _styles;
    std::vector<Batch> _batches{1};
    std::vector<uint32_t> _free;
    std::vector<LatestBatch> _latestBatches;
};
}
