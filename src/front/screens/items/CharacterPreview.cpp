#include "screens/items/CharacterPreview.h"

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
