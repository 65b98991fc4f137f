#include "screens/items/CharacterPreview.h"
#include "actors/IActor.h"

namespace GameMain
{
EntityCreateData CopyAppearance(const IGameEntity& original)
{
    constexpr uint32_t FirstAccessory = 85000; // servers add this to the number of an accessory
    EntityCreateData look{.Race = original.GetRace()};
    const Ref<IActor> actor = original.GetActor();
    if (!actor) return look;
    look.Armor = actor->GetPart(PART_MAIN);
    look.Weapon = actor->GetPart(PART_WEAPON);
    look.Hair = actor->GetPart(PART_HAIR);
    if (const uint32_t item = actor->GetPart(PART_ACCE); item > FirstAccessory) look.Acce = item - FirstAccessory;
    return look;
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
    _entity->SetPixelPosition(_image->Stage, true); // a skill's steps would lead out of the picture
}

void CharacterPreview::LateUpdate(float)
{
    if (_entity) _entity->OnLateUpdate();
}
}
