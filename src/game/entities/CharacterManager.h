#pragma once
#include "core/Singleton.h"
#include "entities/IGameEntity.h"
#include "net/packets/GCWorld.h"
#include <memory>
#include <unordered_map>

namespace GameMain
{
class GameEntity;

// All characters that the client shows, by VID. Walks go in the order of adding, the main character first. Private shops stand
// apart: nobody steps them.
class CharacterManager : public Singleton<CharacterManager>
{
public:
    CharacterManager();
    virtual ~CharacterManager();

    virtual void Update();     // steps all of them; once a frame, when the session and the clocks are done
    virtual void LateUpdate(); // then what hangs on them
    virtual void Destroy();    // the player has left the world: nobody is there any more
    void DestroyAll();         // the same, and tells it; positions of NPCs stay

    virtual Ref<IGameEntity> GetEntity(uint32_t vid) const; // also private shops
    Ref<IGameEntity> GetEntity(std::string_view name) const;
    virtual Ref<IGameEntity> GetShopEntity(uint32_t vid) const;
    virtual bool HasEntity(uint32_t vid) const; // no shop
    virtual Ref<IGameEntity> GetMainEntity() const;
    void SetMainEntity(uint32_t vid, Ref<IGameEntity> entity);
    virtual std::vector<Ref<IGameEntity>> GetEntities() const;                                       // all that live, without shops
    std::span<const std::unique_ptr<GameEntity>> GetAliveEntities() const { return _aliveEntities; } // the same without a copy
    std::span<const std::unique_ptr<GameEntity>> GetShops() const { return _shopEntities; }
    uint32_t GetGuildId(uint32_t vid) const;
    bool IsPartyMember(uint32_t vid) const;
    bool IsPartyLeader(uint32_t vid) const;

    virtual Ref<IGameEntity> CreateEntity(const EntityCreateData& data); // none if the VID is taken
    Ref<IGameEntity> CreateEntityIntro(const EntityCreateData& data);
    virtual std::unique_ptr<IGameEntity> CreateEntityTarget(const EntityCreateData& data); // for a preview: the caller steps it
    virtual void CreateShop(const EntityCreateData& data);
    virtual void DestroyEntity(uint32_t vid); // at once
    virtual void DestroyEntityFade(uint32_t vid);
    virtual void DestroyShop(uint32_t vid);
    virtual void DestroyDeadEntities(); // those that fade

    // What the player has touched last; 0 for nothing. No character counts as a shop, no shop as a character.
    virtual uint32_t GetPickedInstanceVID() const;
    virtual uint32_t GetPickedShopVID() const;
    uint32_t GetPickedEntityVID() const;                                  // of either kind
    virtual void Pick(glm::vec3 screenPosition, Ref<IGameEntity> target); // without a target: what is at that point
    void ForgetPicked();                                                  // nothing is
    virtual Ref<IGameEntity> PickFromPosition(glm::vec3 screenPosition) const;

    // Who may fight whom. Names show it.
    virtual void InsertPVPKey(uint32_t srcVid, uint32_t dstVid);
    virtual void RemovePVPKey(uint32_t srcVid, uint32_t dstVid);
    virtual void ClearPVPKeySystem();
    virtual void InsertGVGKey(uint32_t srcGuildId, uint32_t dstGuildId);
    virtual void RemoveGVGKey(uint32_t srcGuildId, uint32_t dstGuildId);
    virtual void ChangeGVG(uint32_t srcGuildId, uint32_t dstGuildId); // shows their names anew
    virtual void RefreshAllPCTextTail();

    virtual void ShowPointEffect(EnumPointTypes type, uint32_t vid); // of a new level; VID 0xFFFFFFFF is the main character
    virtual void AdjustCollisionWithOtherObjects(IActor& /*victim*/) {}

    void ClearNPCPositions() { _npcPositions.clear(); }
    void AddNPCPosition(const PacketNpcPosition& position) { _npcPositions.push_back(position); }
    const std::vector<PacketNpcPosition>& GetNPCPositions() const { return _npcPositions; } // of the current map

private:
    using Entities = std::vector<std::unique_ptr<GameEntity>>;
    using Table = std::unordered_map<uint32_t, GameEntity*>; // by VID
    struct Walker                                            // somebody who goes through those that live
    {
        explicit Walker(CharacterManager& manager) : all(manager), outer(std::exchange(manager._walkers, this)) {}
        ~Walker() { all._walkers = outer; }
        CharacterManager& all;
        Walker* outer;
        size_t next = 0;
    };

    static GameEntity* Find(const Table& table, uint32_t vid);
    void Add(std::unique_ptr<GameEntity> entity, bool isFirst);
    std::unique_ptr<GameEntity> Remove(uint32_t vid); // from those that live
    void Release(std::unique_ptr<GameEntity> entity);
    void ReleaseAll(Entities& entities);
    void Walk(auto step);
    void UpdateDeleting();
    void EndFading(Ref<GameEntity> entity);

    uint32_t _mainVID = 0;
    Ref<IGameEntity> _mainEntity, _pickedEntity;
    Entities _aliveEntities, _shopEntities, _fadingEntities;
    Entities _released; // whoever has sent them away may still be called by them
    Table _alive, _shops;
    Walker* _walkers = nullptr; // the innermost
    std::vector<PacketNpcPosition> _npcPositions;
};
}
