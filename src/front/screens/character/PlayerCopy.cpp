#include "screens/character/PlayerCopy.h"
#include "actors/IActor.h"

namespace GameMain
{
void ShowPlayer(CharacterPreview& preview, uint32_t vid)
{
    preview.Clear();
    const Ref<IGameEntity> player = CharacterManager::Instantiated() ? CharacterManager::Instance().GetMainEntity() : Ref<IGameEntity>();
    const Ref<IActor> actor = player ? player->GetActor() : Ref<IActor>();
    if (!actor) return;
    EntityCreateData copy{.Type = TYPE_PC, .VID = vid, .Race = player->GetRace()};
    copy.Armor = actor->GetPart(PART_MAIN);
    copy.Weapon = actor->GetPart(PART_WEAPON);
    copy.Hair = actor->GetPart(PART_HAIR);
    copy.Acce = actor->GetPart(PART_ACCE);
    preview.Show(std::move(copy));
}

void TurnPreview::Drag(const PointerEvent& event)
{
    constexpr float DegreesOfPixel = 0.5f;
    if (IGameEntity* shown = _preview->Entity()) shown->BlendRotation(shown->GetRotation() - event.delta.x * DegreesOfPixel, 0);
}
}
