#include "screens/character/PanelQuickBars.h"
#include "entities/IGameEntity.h"
#include "model/GamePlayer.h"

namespace GameMain
{
EnumQuickbarState PanelQuickBars::GetState()
{
    const Ref<IGameEntity> character = GamePlayer::Instance().GetMainActor();
    if (!character) return EnumQuickbarState::Normal;
    if (GamePlayer::Instance().IsMountingHorse()) return EnumQuickbarState::Horse;
    if (character->IsHoldingPickAxe()) return EnumQuickbarState::Mining;
    return character->IsHoldingFishingRod() ? EnumQuickbarState::Fishing : EnumQuickbarState::Normal;
}

void PanelQuickBars::Show(EnumQuickbarState state) const
{
    const auto setActive = [](const Ref<Object>& object, bool isShown) { // without work while nothing changes
        if (object->Active() != isShown) object->SetActive(isShown);
    };
    for (size_t i = 0; i < _quickbars.size(); ++i)
        setActive(_quickbars[i], i == size_t(state));
    for (const Ref<Object>& button : {_goFish1, _goFish2})
        setActive(button, state == EnumQuickbarState::Fishing);
}

Routine PanelQuickBars::RefreshQuickbar()
{
    while (true)
    {
        co_await Seconds{0.1f}; // short, so that a tap after dismounting doesn't hit the horse's bar
        Show(GetState());
    }
}
}
