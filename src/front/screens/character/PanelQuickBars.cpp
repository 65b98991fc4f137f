#include "screens/character/PanelQuickBars.h"
#include "entities/IGameEntity.h"
#include "model/GamePlayer.h"

namespace GameMain
{
EnumQuickbarState PanelQuickBars::StateNow()
{
    const Ref<IGameEntity> hero = GamePlayer::Instance().GetMainActor();
    if (!hero) return EnumQuickbarState::Normal;
    if (GamePlayer::Instance().IsMountingHorse()) return EnumQuickbarState::Horse;
    if (hero->IsHoldingPickAxe()) return EnumQuickbarState::Mining;
    return hero->IsHoldingFishingRod() ? EnumQuickbarState::Fishing : EnumQuickbarState::Normal;
}

void PanelQuickBars::Show(EnumQuickbarState state) const
{
    const auto show = [](const Ref<Object>& object, bool isShown) {
        if (object->Active() != isShown) object->SetActive(isShown);
    };
    for (size_t i = 0; i < _quickbars.size(); ++i)
        show(_quickbars[i], i == size_t(state));
    for (const Ref<Object>& sign : {_goFish1, _goFish2})
        show(sign, state == EnumQuickbarState::Fishing);
}

Routine PanelQuickBars::RefreshQuickbar()
{
    while (true)
    {
        co_await Seconds{0.1f}; // short, so that a tap after dismounting doesn't hit the horse's bar
        Show(StateNow());
    }
}
}
