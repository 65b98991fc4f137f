#pragma once
#include "core/Singleton.h"
#include "entities/IGameEntity.h"
#include "net/packets/GCWorld.h"
#include <memory>
#include <unordered_map>

namespace GameMain
{
class GameEntity;

// All characters that the client shows, by VID. They are updated in the order of adding, the main character
// first. Private shops are kept apart and aren't updated.
class CharacterManager : public Singleton<CharacterManager>
{
public:
    CharacterManager();
    virtual ~CharacterManager();

    virtual void Update();     // updates all characters; called each frame after the session and the clocks
    virtual void LateUpdate(); // updates what is attached to them
    virtual void Destroy();    // removes all without events, when the player leaves the world
    void DestroyAll();         // removes all with events, but keeps the positions of NPCs

    virtual Ref<IGameEntity> GetEntity(uint32_t vid) const; // including private shops
    Ref<IGameEntity> GetEntity(std::string_view name) const;
    virtual Ref<IGameEntity> GetShopEntity(uint32_t vid) const;
    virtual bool HasEntity(uint32_t vid) const; // excluding shops
    virtual Ref<IGameEntity> GetMainEntity() const;
    void SetMainEntity(uint32_t vid, Ref<IGameEntity> entity);
    virtual std::vector<Ref<IGameEntity>> GetEntities() const; // excluding shops and fading characters
    // The same without a copy.
    std::span<const std::unique_ptr<GameEntity>> GetAliveEntities() const { return _aliveEntities; }
    std::span<const std::unique_ptr<GameEntity>> GetShops() const { return _shopEntities; }
    uint32_t GetGuildId(uint32_t vid) const;
    bool IsPartyMember(uint32_t vid) const;
    bool IsPartyLeader(uint32_t vid) const;

    virtual Ref<IGameEntity> CreateEntity(const EntityCreateData& data); // null if the VID is in use
    Ref<IGameEntity> CreateEntityIntro(const EntityCreateData& data);
    // For a preview; the caller updates it.
    virtual std::unique_ptr<IGameEntity> CreateEntityTarget(const EntityCreateData& data);
    virtual void CreateShop(const EntityCreateData& data);
    virtual void DestroyEntity(uint32_t vid); // immediately
    virtual void DestroyEntityFade(uint32_t vid);
    virtual void DestroyShop(uint32_t vid);
    virtual void DestroyDeadEntities(); // removes all that are fading out

    // The VID of what the player touched last; 0 = none. The first function ignores shops, the second one characters.
    virtual uint32_t GetPickedInstanceVID() const;
    virtual uint32_t GetPickedShopVID() const;
    uint32_t GetPickedEntityVID() const; // character or shop
    // Without a target, picks what is at that point.
    virtual void Pick(glm::vec3 screenPosition, Ref<IGameEntity> target);
    void ForgetPicked(); // clears the pick
    virtual Ref<IGameEntity> PickFromPosition(glm::vec3 screenPosition) const;

    // Register who may fight whom. The colours of names show it.
    virtual void InsertPVPKey(uint32_t srcVid, uint32_t dstVid);
    virtual void RemovePVPKey(uint32_t srcVid, uint32_t dstVid);
    virtual void ClearPVPKeySystem();
    virtual void InsertGVGKey(uint32_t srcGuildId, uint32_t dstGuildId);
    virtual void RemoveGVGKey(uint32_t srcGuildId, uint32_t dstGuildId);
    virtual void ChangeGVG(uint32_t srcGuildId, uint32_t dstGuildId); // refreshes their name labels
    virtual void RefreshAllPCTextTail();

    virtual void ShowPointEffect(EnumPointTypes type, uint32_t vid); // for a new level; VID 0xFFFFFFFF = main character
    virtual void AdjustCollisionWithOtherObjects(IActor& /*victim*/) {}

    void ClearNPCPositions() { _npcPositions.clear(); }
    void AddNPCPosition(const PacketNpcPosition& position) { _npcPositions.push_back(position); }
    const std::vector<PacketNpcPosition>& GetNPCPositions() const { return _npcPositions; } // of the current map

private:
    using Entities = std::vector<std::unique_ptr<GameEntity>>;
    using Table = std::unordered_map<uint32_t, GameEntity*>; // by VID
    struct Walker                                            // a running iteration over _aliveEntities
    {
        explicit Walker(CharacterManager& manager) : all(manager), outer(std::exchange(manager._walkers, this)) {}
        ~Walker() { all._walkers = outer; }
        CharacterManager& all;
        Walker* outer;
        size_t next = 0;
    };

    static GameEntity* Find(const Table& table, uint32_t vid);
    void Add(std::unique_ptr<GameEntity> entity, bool isFirst);
    std::unique_ptr<GameEntity> Remove(uint32_t vid); // from _aliveEntities
    void Release(std::unique_ptr<GameEntity> entity);
    void ReleaseAll(Entities& entities);
    void Walk(auto step);
    void UpdateDeleting();
    void EndFading(Ref<GameEntity> entity);

    uint32_t _mainVID = 0;
    Ref<IGameEntity> _mainEntity, _pickedEntity;
    Entities _aliveEntities, _shopEntities, _fadingEntities;
    Entities _released; // deleted later, because their own calls may have caused the removal
    Table _alive, _shops;
    Walker* _walkers = nullptr; // the innermost iteration
    std::vector<PacketNpcPosition> _npcPositions;
};
}
