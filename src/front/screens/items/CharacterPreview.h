#pragma once
#include "entities/CharacterManager.h"
#include "entities/EntityCreateData.h"
#include "ui/WorldImage.h"

namespace GameMain
{
// Returns data to create another character of the same race, with the same equipment.
EntityCreateData CopyAppearance(const IGameEntity& original);

// A live character in a window, seen through the WorldImage on the same object.
//
//     _preview->Show({.Type = TYPE_PC, .VID = INT32_MAX, .Race = race, .Armor = 11299});
class CharacterPreview final : public Component
{
public:
    void Show(EntityCreateData data); // replaces the character shown before; the position in `data` is ignored
    // Shows a copy with the current equipment; null shows nobody. No real character has the default VID.
    void ShowCopy(const Ref<IGameEntity>& original, EnumActorType type, uint32_t vid = INT32_MAX);
    void Clear();
    IGameEntity* Entity() const { return _entity.get(); } // null if nobody is shown

    void Update(float) override;
    void LateUpdate(float) override;
    void Destroyed() override { Clear(); }
    void Widgets(auto&& bind) { bind(".", _image); }

private:
    Ref<WorldImage> _image;
    std::unique_ptr<IGameEntity> _entity;
};
}
