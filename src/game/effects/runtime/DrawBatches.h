#pragma once
#include "effects/EffectAsset.h"
#include <vector>

namespace GameMain
{
// The properties that elements of one batch share.
struct ElementLook
{
    Asset<Material> material;
    std::vector<Asset<Mesh>> frames{}; // meshes; empty = the quad of particles
    std::vector<float> visibilities{}; // of the first element with this look
    int32_t colorOperation = 0;
    bool IsSame(const ElementLook& other) const { return material == other.material && frames == other.frames; }
};

ElementLook LookOf(const MeshEffect& mesh);

// Groups the elements that are drawn in one call. A look has as many batches as its elements need; new elements join
// the latest batch until it would be too full. Those that join within one frame are counted in `planned`, as the batch
// doesn't have them yet.
class DrawBatches
{
public:
    struct Batch
    {
        uint32_t look = 0;
        uint32_t users = 0;
    };
    uint32_t LookOf(const ElementLook& look); // its number, the same for equal ones

    // Returns a batch for an element with `added` particles, and adds a user to it. The batch has at most `most`
    // before; `counted` returns the number in a batch. `before` is the old batch of an element that restarts; 0 = none.
    template<class Counted> uint32_t Join(uint32_t look, uint32_t before, int added, int most, Counted counted)
    {
        Youngest* found = Find(look, before);
        if (!found) return Use(Open(look, before).batch);
        const int there = found->planned >= 0 ? found->planned : counted(found->batch);
        if (there > most)
        {
            Leave(found->batch);
            found->batch = Use(New(look));
            found->planned = added;
        }
        else
            found->planned = there + added;
        return Use(found->batch);
    }
    void Leave(uint32_t batch);
    void BeginFrame(); // the batches have the planned elements now
    void Clear();

    const std::vector<Batch>& All() const { return _batches; } // the first one is never used
    const ElementLook& LookAt(uint32_t look) const { return _looks[look]; }

private:
    struct Youngest
    {
        uint32_t look, before, batch;
        int planned; // -1 = not counted yet
    };
    Youngest* Find(uint32_t look, uint32_t before);
    Youngest& Open(uint32_t look, uint32_t before);
    uint32_t New(uint32_t look);
    uint32_t Use(uint32_t batch);

    std::vector<ElementLook> _looks;
    std::vector<Batch> _batches{1};
    std::vector<uint32_t> _free;
    std::vector<Youngest> _youngest;
};
}
