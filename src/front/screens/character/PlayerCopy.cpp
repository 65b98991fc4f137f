#include "screens/character/PlayerCopy.h"

namespace GameMain
{
void ShowPlayer(CharacterPreview& preview, uint32_t vid)
{
    preview.ShowCopy(CharacterManager::Instantiated() ? CharacterManager::Instance().GetMainEntity()
                                                      : Ref<IGameEntity>(),
                     TYPE_PC, vid);
}

void TurnPreview::Drag(const PointerEvent& event)
{
    constexpr float DegreesOfPixel = 0.5f;
    if (IGameEntity* shown = _preview->Entity())
        shown->BlendRotation(shown->GetRotation() - event.delta.x * DegreesOfPixel, 0);
}
}
