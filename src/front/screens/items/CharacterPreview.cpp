#include "screens/items/CharacterPreview.h"
#include "actors/IActor.h"

namespace GameMain
{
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
    const Ref<IActor> actor = original ? original->GetActor() : Ref<IActor>();
    if (!actor) return;
    EntityCreateData copy{.Type = type, .VID = vid, .Race = original->GetRace()};
    copy.Armor = actor->GetPart(PART_MAIN);
    copy.Weapon = actor->GetPart(PART_WEAPON);
    copy.Hair = actor->GetPart(PART_HAIR);
    constexpr uint32_t FirstAccessory = 85000; // servers count from there
    if (const uint32_t item = actor->GetPart(PART_ACCE); item > FirstAccessory) copy.Acce = item - FirstAccessory;
    Show(std::move(copy));
}

void CharacterPreview::Clear() { _entity.reset(); }

void CharacterPreview::Update(float)
{
    if (_entity) _entity->OnUpdate();
}

void CharacterPreview::LateUpdate(float)
{
    if (_entity) _entity->OnLateUpdate();
}
}
