#pragma once
#include "core/Singleton.h"
#include "entities/GroundItem.h"

namespace GameMain
{
// Below its object lies everything that has been dropped, and its child "Labels" shows the names.
class GroundItemManager final : public SingletonBehaviour<GroundItemManager>
{
public:
    static Ref<GroundItem> CreateEntity(uint32_t vid)
    {
        const Ref<Object> host = Object::Create(fmt::format("GroundItem_{}", vid), Instantiated() ? Instance().Host() : Ref<Object>());
        const Ref<GroundItem> item = host->Add<GroundItem>();
        item->SetVID(vid);
        return item;
    }
    static Ref<Object> Labels() { return Instantiated() ? Instance().Host()->Find("Labels") : Ref<Object>(); }
    static float Calm(); // 0 to 1: while the player fights, and for a soul, what is told on the ground steps back
    void Update(float dt) override;

private:
    float _untilCalm = 0; // seconds
};
}
