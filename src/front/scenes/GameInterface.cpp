#include "scenes/GameInterface.h"
#include "model/Phases.h"
#include "model/events/CharacterEvents.h"
#include "model/events/ConnectionEvents.h"
#include "screens/hud/UIAffectShower.h"
#include "screens/quests/UIQuestDialog.h"
#include "ui/controls/StatusBoards.h"

namespace GameMain
{
void GameInterface::Created()
{
    SingletonBehaviour::Created();
    const auto markOutdated = [this](const auto&...) { _isOutdated = true; };
    CharacterEvents& player = CharacterEvents::Instance();
    player.EventOnPointChange.Add(*this, markOutdated);
    for (auto* event :
         {&player.EventRefreshStatus, &player.EventRefreshHp, &player.EventRefreshSp, &player.EventRefreshStamina})
        event->Add(*this, markOutdated);
    player.EventOnUpdateStatus.Add(*this, markOutdated);
    ConnectionEvents::Instance().EventPhaseChanged.Add(*this, markOutdated);
}

void GameInterface::LateUpdate(float)
{
    if (std::exchange(_isOutdated, false)) RefreshStatus();
}

void GameInterface::RefreshStatus() const
{
    if (const Ref<UICharacterXPBar> bar = Host()->FindInChildren<UICharacterXPBar>(true)) bar->RefreshStatus();
    if (const Ref<UICharacterBoard> board = Host()->FindInChildren<UICharacterBoard>(true)) board->RefreshStatus();
}

Ref<UIAffectShower> GameInterface::GetAffectShower() const { return Host()->FindInChildren<UIAffectShower>(true); }
Ref<UIQuestDialog> GameInterface::GetQuestDialog() const { return Host()->FindInChildren<UIQuestDialog>(); }

void GameInterface::SetAffect(EnumAffect affect) const
{
    if (const auto shower = GetAffectShower()) shower->SetAffect(affect);
}
}
