#include "screens/character/PlayerCopy.h"

namespace GameMain
{
void ShowPlayerCopy(CharacterPreview& preview, uint32_t vid)
{
    const Ref<IGameEntity> character =
        CharacterManager::Instantiated() ? CharacterManager::Instance().GetMainEntity() : Ref<IGameEntity>();
    preview.ShowCopy(character, TYPE_PC, vid);
}

void TurnPreview::Drag(const PointerEvent& event)
{
    constexpr float DegreesPerPixel = 0.5f;
    IGameEntity* character = _preview->Entity();
    if (!character) return;
    character->BlendRotation(character->GetRotation() - event.delta.x * DegreesPerPixel, /*blendTime*/ 0);
}
}
