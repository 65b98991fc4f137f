#pragma once
#include "testing/FakeEntity.h"
#include "world/MapManager.h"

namespace GameMain::Testing
{
// Replaces the character manager while it lives. The test adds the characters: `world.Add(hero); world.Main = hero;`
class FakeCharacters final : public CharacterManager
{
public:
    FakeCharacters() { Create(*this); }
    void Add(IGameEntity& entity) { Entities[entity.GetVID()] = _added[entity.GetVID()] = entity; }

    std::map<uint32_t, Ref<IGameEntity>> Entities, Shops;
    Ref<IGameEntity> Main;
    uint32_t PickedVID = 0, PickedShopVID = 0;

    Ref<IGameEntity> GetEntity(uint32_t vid) const override { return Find(Entities, vid); }
    Ref<IGameEntity> GetShopEntity(uint32_t vid) const override { return Find(Shops, vid); }
    Ref<IGameEntity> GetMainEntity() const override { return Main; }
    std::vector<Ref<IGameEntity>> GetEntities() const override
    {
        std::vector<Ref<IGameEntity>> all;
        for (const auto& [vid, entity] : Entities)
            if (entity) all.push_back(entity);
        return all;
    }
    bool HasEntity(uint32_t vid) const override { return Entities.contains(vid); }
    // Returns the entity that the test has added with this VID, or else a new fake one.
    Ref<IGameEntity> CreateEntity(const EntityCreateData& data) override
    {
        RecordEvent(fmt::format("CreateEntity({})", data.VID));
        if (const auto added = Find(_added, data.VID)) return Entities[data.VID] = added;
        const std::string name = data.Name.empty() ? "Somebody" : data.Name;
        FakeEntity& entity = *_created.emplace_back(std::make_unique<FakeEntity>(data.VID, name));
        entity.AnswerGetPixelPosition = {data.PosX, 0, data.PosZ};
        entity.AnswerIsMountingHorse = data.MountVnum != 0;
        Entities[data.VID] = entity;
        if (data.IsMain) Main = entity;
        return entity;
    }
    void DestroyEntity(uint32_t vid) override { Remove("DestroyEntity", vid); }
    void DestroyEntityFade(uint32_t vid) override { Remove("DestroyEntityFade", vid); }
    void DestroyDeadEntities() override { RecordEvent("DestroyDeadEntities()"); }
    void Destroy() override { RecordEvent("Destroy()"); }
    void CreateShop(const EntityCreateData& data) override
    {
        RecordEvent(fmt::format("CreateShop({},{})", data.VID, data.Name));
    }
    void DestroyShop(uint32_t vid) override { RecordEvent(fmt::format("DestroyShop({})", vid)); }
    uint32_t GetPickedInstanceVID() const override { return PickedVID; }
    uint32_t GetPickedShopVID() const override { return PickedShopVID; }
    void Pick(glm::vec3, Ref<IGameEntity> target) override
    {
        RecordEvent(fmt::format("Pick({})", target ? target->GetVID() : 0));
    }
    Ref<IGameEntity> AnswerPickFromPosition;
    Ref<IGameEntity> PickFromPosition(glm::vec3) const override { return AnswerPickFromPosition; }
    void InsertPVPKey(uint32_t a, uint32_t b) override { RecordEvent(fmt::format("InsertPVPKey({},{})", a, b)); }
    void RemovePVPKey(uint32_t a, uint32_t b) override { RecordEvent(fmt::format("RemovePVPKey({},{})", a, b)); }
    void ClearPVPKeySystem() override { RecordEvent("ClearPVPKeySystem()"); }
    void InsertGVGKey(uint32_t a, uint32_t b) override { RecordEvent(fmt::format("InsertGVGKey({},{})", a, b)); }
    void RemoveGVGKey(uint32_t a, uint32_t b) override { RecordEvent(fmt::format("RemoveGVGKey({},{})", a, b)); }
    void ChangeGVG(uint32_t a, uint32_t b) override { RecordEvent(fmt::format("ChangeGVG({},{})", a, b)); }
    void RefreshAllPCTextTail() override { RecordEvent("RefreshAllPCTextTail()"); }
    void ShowPointEffect(EnumPointTypes type, uint32_t vid) override
    {
        RecordEvent(fmt::format("ShowPointEffect({},{})", type, vid));
    }

private:
    void Remove(const char* function, uint32_t vid)
    {
        RecordEvent(fmt::format("{}({})", function, vid));
        Entities.erase(vid);
    }
    static Ref<IGameEntity> Find(const std::map<uint32_t, Ref<IGameEntity>>& entities, uint32_t vid)
    {
        const auto found = entities.find(vid);
        return found == entities.end() ? Ref<IGameEntity>{} : found->second;
    }
    std::vector<std::unique_ptr<FakeEntity>> _created;
    std::map<uint32_t, Ref<IGameEntity>> _added; // by the test; they can come back after they were destroyed
};

// A flat map without walls. IsReady = the player has entered it. `base` is its corner in the server's world.
class FakeMap final : public MapManager
{
public:
    explicit FakeMap(glm::vec2 base = {})
    {
        _base = base;
        Create(*this);
    }

    bool IsReady = true;
    std::string Name = "map_a1";
    float Height = 0;

    Task<> Warp(int32_t x, int32_t y) override // at once
    {
        RecordEvent(fmt::format("Warp({},{})", x, y));
        co_return;
    }
    bool IsMapReady() const override { return IsReady; }
    std::string GetMapName() const override { return Name; }
    float GetHeight(float, float) const override { return Height; }
    float GetTerrainHeight(float, float) const override { return Height; }
    void CreateTargetEffect(uint32_t id, uint32_t vid) override
    {
        RecordEvent(fmt::format("CreateTargetEffect({},{})", id, vid));
    }
    void CreateTargetEffect(uint32_t id, glm::vec2 p) override
    {
        RecordEvent(fmt::format("CreateTargetEffect({},{},{})", id, p.x, p.y));
    }
    void DeleteTargetEffect(uint32_t id) override { RecordEvent(fmt::format("DeleteTargetEffect({})", id)); }
};
}
