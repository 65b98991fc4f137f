#pragma once
#include "entities/CharacterManager.h"
#include "entities/EntityCreateData.h"
#include "ui/WorldImage.h"

namespace GameMain
{
EntityCreateData CopyAppearance(const IGameEntity& original); // race and equipment of `original`, to create a copy

// A live copy of a character in a window, seen through the WorldImage on the same object. It moves while it is shown.
//
//     _preview->Show({.Type = TYPE_PC, .VID = 2147483637, .Race = race, .Armor = 11299}); // placed on the stage
class CharacterPreview final : public Component
{
public:
    void Show(EntityCreateData data); // replaces the character shown before
    // In the current equipment; null shows nobody.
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
