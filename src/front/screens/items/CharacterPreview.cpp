#include "screens/items/CharacterPreview.h"
#include "actors/IActor.h"

namespace GameMain
{
EntityCreateData CopyAppearance(const IGameEntity& original)
{
    EntityCreateData copy{.Race = original.GetRace()};
    const Ref<IActor> actor = original.GetActor();
    if (!actor) return copy;
    copy.Armor = actor->GetPart(PART_MAIN);
    copy.Weapon = actor->GetPart(PART_WEAPON);
    copy.Hair = actor->GetPart(PART_HAIR);
    constexpr uint32_t AccessoryBase = 85000; // entities are created with the accessory's item ID minus this
    if (const uint32_t itemId = actor->GetPart(PART_ACCE); itemId > AccessoryBase) copy.Acce = itemId - AccessoryBase;
    return copy;
}

void CharacterPreview::Show(EntityCreateData data)
{
    Clear();
    data.PosX = _image->Stage.x;
    data.PosY = _image->Stage.y;
    data.PosZ = _image->Stage.z;
    if (CharacterManager::Instantiated()) _entity = CharacterManager::Instance().CreateEntityTarget(data);
}

void CharacterPreview::ShowCopy(const Ref<IGameEntity>& original, EnumActorType type, uint32_t vid)
{
    Clear();
    if (!original || !original->GetActor()) return;
    EntityCreateData copy = CopyAppearance(*original);
    copy.Type = type;
    copy.VID = vid;
    Show(std::move(copy));
}

void CharacterPreview::Clear() { _entity.reset(); }

void CharacterPreview::Update(float)
{
    if (!_entity) return;
    _entity->OnUpdate();
    // Puts it back to its place in the scene, as the steps of a skill would lead it out of the picture.
    _entity->SetPixelPosition(_image->Stage, true);
}

void CharacterPreview::LateUpdate(float)
{
    if (_entity) _entity->OnLateUpdate();
}
}
