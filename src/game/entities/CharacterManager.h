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
    virtual void Destroy();    // removes all entities without events, when the player leaves the world
    void DestroyAll();         // removes all entities with events, but keeps the positions of NPCs

    virtual Ref<IGameEntity> GetEntity(uint32_t vid) const; // including private shops
    Ref<IGameEntity> GetEntity(std::string_view name) const;
    virtual Ref<IGameEntity> GetShopEntity(uint32_t vid) const;
    virtual bool HasEntity(uint32_t vid) const; // excluding shops
    virtual Ref<IGameEntity> GetMainEntity() const;
    void SetMainEntity(uint32_t vid, Ref<IGameEntity> entity);
    virtual std::vector<Ref<IGameEntity>> GetEntities() const; // excluding shops and fading characters
    // The same characters without a copy.
    std::span<const std::unique_ptr<GameEntity>> GetAliveEntities() const { return _aliveEntities; }
    std::span<const std::unique_ptr<GameEntity>> GetShops() const { return _shopEntities; }
    uint32_t GetGuildId(uint32_t vid) const;
    bool IsPartyMember(uint32_t vid) const;
    bool IsPartyLeader(uint32_t vid) const;

    virtual Ref<IGameEntity> CreateEntity(const EntityCreateData& data); // null if the VID is in use
    // For the character selection. Replaces an entity with the same VID.
    Ref<IGameEntity> CreateEntityIntro(const EntityCreateData& data);
    // For a preview; the caller updates it.
    virtual std::unique_ptr<IGameEntity> CreateEntityTarget(const EntityCreateData& data);
    virtual void CreateShop(const EntityCreateData& data);
    virtual void DestroyEntity(uint32_t vid); // immediately
    virtual void DestroyEntityFade(uint32_t vid);
    virtual void DestroyShop(uint32_t vid);
    virtual void DestroyDeadEntities(); // removes all that are fading out

    // The VID of the entity that the player touched last; 0 = none.
    virtual uint32_t GetPickedInstanceVID() const; // 0 for a shop
    virtual uint32_t GetPickedShopVID() const;     // 0 for other entities
    uint32_t GetPickedEntityVID() const;
    // Picks `target`, or without one the entity at that point of the screen.
    virtual void Pick(glm::vec3 screenPosition, Ref<IGameEntity> target);
    void ClearPicked();
    virtual Ref<IGameEntity> PickFromPosition(glm::vec3 screenPosition) const;

    // Remember who may fight whom: pairs of players (PVP) and of guilds (GVG). The colours of names show it.
    virtual void InsertPVPKey(uint32_t srcVid, uint32_t dstVid);
    virtual void RemovePVPKey(uint32_t srcVid, uint32_t dstVid);
    virtual void ClearPVPKeySystem();
    virtual void InsertGVGKey(uint32_t srcGuildId, uint32_t dstGuildId);
    virtual void RemoveGVGKey(uint32_t srcGuildId, uint32_t dstGuildId);
    virtual void ChangeGVG(uint32_t srcGuildId, uint32_t dstGuildId); // refreshes the name labels of both guilds
    virtual void RefreshAllPCTextTail(); // the labels of all characters, not only of players

    // Shows the effect of a new level, or of a part of one. VID 0xFFFFFFFF = the main character.
    virtual void ShowPointEffect(EnumPointTypes type, uint32_t vid);
    // Called after a push, which may end inside another character. Nothing to do: SeparateCrowd() draws them apart.
    virtual void AdjustCollisionWithOtherObjects(IActor& /*victim*/) {}

    void ClearNPCPositions() { _npcPositions.clear(); }
    void AddNPCPosition(const PacketNpcPosition& position) { _npcPositions.push_back(position); }
    const std::vector<PacketNpcPosition>& GetNPCPositions() const { return _npcPositions; } // of the current map

private:
    using Entities = std::vector<std::unique_ptr<GameEntity>>;
    using EntitiesByVid = std::unordered_map<uint32_t, GameEntity*>;
    // A running loop over _aliveEntities. Entities may be added and removed meanwhile, also by inner loops; that
    // adjusts `next` of all running loops.
    struct Loop
    {
        explicit Loop(CharacterManager& manager) : manager(manager), outer(std::exchange(manager._innermostLoop, this))
        {
        }
        ~Loop() { manager._innermostLoop = outer; }
        CharacterManager& manager;
        Loop* outer;
        size_t next = 0; // index of the next entity
    };

    static GameEntity* Find(const EntitiesByVid& entities, uint32_t vid);
    void Add(std::unique_ptr<GameEntity> entity, bool isFirst);
    std::unique_ptr<GameEntity> Remove(uint32_t vid); // from _aliveEntities
    void Release(std::unique_ptr<GameEntity> entity);
    void ReleaseAll(Entities& entities);
    void ForEachAlive(auto action);
    void UpdateDeleting();
    void EndFading(Ref<GameEntity> entity);

    uint32_t _mainVID = 0; // 0 = none; outlasts _mainEntity, which is often created again with it
    Ref<IGameEntity> _mainEntity, _pickedEntity;
    Entities _aliveEntities, _shopEntities, _fadingEntities;
    Entities _released; // deleted later, because one of their own calls may have caused the removal
    EntitiesByVid _aliveByVid, _shopsByVid;
    Loop* _innermostLoop = nullptr;
    std::vector<PacketNpcPosition> _npcPositions;
};
}
