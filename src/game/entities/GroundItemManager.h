#pragma once
#include "core/Singleton.h"
#include "entities/GroundItem.h"

namespace GameMain
{
// The object of this component is the parent of all items on the ground. Its child "Labels" shows their names.
class GroundItemManager final : public SingletonBehaviour<GroundItemManager>
{
public:
    static Ref<GroundItem> CreateEntity(uint32_t vid)
    {
        const Ref<Object> host =
            Object::Create(fmt::format("GroundItem_{}", vid), Instantiated() ? Instance().Host() : Ref<Object>());
        const Ref<GroundItem> item = host->Add<GroundItem>();
        item->SetVID(vid);
        return item;
    }
    static Ref<Object> Labels() { return Instantiated() ? Instance().Host()->Find("Labels") : Ref<Object>(); }
    static float LabelOpacity(); // 0 to 1: labels fade out in a fight and for a soul
    void Update(float dt) override;

private:
    float _hiddenFor = 0; // seconds until the labels appear again after a fight
};
}
