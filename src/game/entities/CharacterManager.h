#pragma once
#include "core/Singleton.h"
#include "entities/IGameEntity.h"
#include "net/packets/GCWorld.h"

namespace GameMain
{
// All characters that the client shows, by VID. As it stands here it is a world without any; the real one takes its place.
class CharacterManager : public Singleton<CharacterManager>
{
public:
    virtual ~CharacterManager() = default;

    virtual void Update() {}                        // steps all of them; once a frame, when the session and the clocks are done
    virtual void LateUpdate() {}                    // then what hangs on them
    virtual void Destroy() { ClearNPCPositions(); } // the player has left the world: nobody is there any more

    virtual Ref<IGameEntity> GetEntity(uint32_t /*vid*/) const { return {}; } // also private shops
    virtual Ref<IGameEntity> GetShopEntity(uint32_t /*vid*/) const { return {}; }
    virtual Ref<IGameEntity> GetMainEntity() const { return {}; }                                            // the local player's
    virtual std::vector<Ref<IGameEntity>> GetEntities() const { return {}; }                                 // all that live
    virtual std::unique_ptr<IGameEntity> CreateEntityTarget(const EntityCreateData& /*data*/) { return {}; } // for a preview: the caller steps it
    virtual void CreateShop(const EntityCreateData& /*data*/) {}
    virtual void DestroyShop(uint32_t /*vid*/) {}

    // What the player has touched last; 0 for nothing. No character counts as a shop, no shop as a character.
    virtual uint32_t GetPickedInstanceVID() const { return 0; }
    virtual uint32_t GetPickedShopVID() const { return 0; }
    virtual void Pick(glm::vec3 /*screenPosition*/, Ref<IGameEntity> /*target*/) {} // without a target: what is at that point

    // Who may fight whom. Names show it.
    virtual void InsertPVPKey(uint32_t /*srcVid*/, uint32_t /*dstVid*/) {}
    virtual void RemovePVPKey(uint32_t /*srcVid*/, uint32_t /*dstVid*/) {}
    virtual void ClearPVPKeySystem() {}
    virtual void InsertGVGKey(uint32_t /*srcGuildId*/, uint32_t /*dstGuildId*/) {}
    virtual void RemoveGVGKey(uint32_t /*srcGuildId*/, uint32_t /*dstGuildId*/) {}
    virtual void ChangeGVG(uint32_t /*srcGuildId*/, uint32_t /*dstGuildId*/) {} // shows their names anew
    virtual void RefreshAllPCTextTail() {}

    virtual void ShowPointEffect(EnumPointTypes /*type*/, uint32_t /*vid*/) {} // of a new level; VID 0xFFFFFFFF is the main character
    virtual void AdjustCollisionWithOtherObjects(IActor& /*victim*/) {}        // before it is pushed

    void ClearNPCPositions() { _npcPositions.clear(); }
    void AddNPCPosition(const PacketNpcPosition& position) { _npcPositions.push_back(position); }
    const std::vector<PacketNpcPosition>& GetNPCPositions() const { return _npcPositions; } // of the current map

private:
    std::vector<PacketNpcPosition> _npcPositions;
};
}
