#pragma once
#include "entities/CharacterManager.h"
#include "entities/EntityCreateData.h"
#include "ui/WorldImage.h"

namespace GameMain
{
EntityCreateData LookOf(const IGameEntity& original); // his race and what he wears, for another one to be made

// A live copy of somebody in a window, seen through the WorldImage on the same object. It moves while it is shown.
//
//     _preview->Show({.Type = TYPE_PC, .VID = 2147483637, .Race = race, .Armor = 11299}); // it stands on the stage by itself
class CharacterPreview final : public Component
{
public:
    void Show(EntityCreateData data);                                                              // in place of who stood there
    void ShowCopy(const Ref<IGameEntity>& original, EnumActorType type, uint32_t vid = INT32_MAX); // as he is dressed now; none: nobody
    void Clear();
    IGameEntity* Entity() const { return _entity.get(); } // none while nobody can be made

    void Update(float) override;
    void LateUpdate(float) override;
    void Destroyed() override { Clear(); }
    void Widgets(auto&& bind) { bind(".", _image); }

private:
    Ref<WorldImage> _image;
    std::unique_ptr<IGameEntity> _entity;
};
}
