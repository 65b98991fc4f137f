#pragma once
#include "core/Namespaces.h"
#include "data/ItemData.h"
#include "physics/Collider.h"
#include "ui/PlaceLabel.h"

namespace GameMain
{
using MetaData::ItemData;
class IParticleEffect;

// An item on the ground, as the scene shows it.
class GroundItem final : public Component
{
public:
    uint32_t GetVID() const { return _vid; }
    void SetVID(uint32_t vid) { _vid = vid; }
    const ItemData* GetItemData() const { return _itemData; }
    void SetItemData(const ItemData* row) { _itemData = row; }
    glm::vec3 GetPosition() const { return Host()->Position(); }
    void SetPosition(glm::vec3 position);
    void SetPosY(float groundHeight) { _endY = groundHeight; }
    const std::string& GetOwnerName() const { return _owner; } // empty = anybody may take the item
    uint32_t GetOwnerVID() const { return _ownerVID; }
    void SetOwner(const std::string& name, uint32_t vid);
    Ref<SphereCollider> GetCollider() const { return _collider; }

    void SetModel(Ref<Object> model) { _model = model; }
    void SetPool(Ref<IParticleEffect> effect) { _poolCurrent = effect; } // the loot effect, destroyed with the item
    void Animate(); // call it once, after SetPosY(): lifts the item and its effect a little; Update() animates
    void Spawn();   // shows its name
    void RefreshText();
    void OnMouseDownX(); // a tap on the name: the player fetches the item

    void Attached() override;
    void Update(float dt) override;
    void Destroyed() override;

private:
    bool IsFloating() const; // turns and moves up and down

    uint32_t _vid = 0, _ownerVID = 0;
    float _endY = 0; // height of the ground, plus a little after Animate()
    std::string _owner;
    const ItemData* _itemData = nullptr;
    Ref<SphereCollider> _collider;
    Ref<Object> _model;
    Ref<PlaceLabel> _label;
    Ref<IParticleEffect> _poolCurrent; // may be null
    bool _isRising = true;
};
}
