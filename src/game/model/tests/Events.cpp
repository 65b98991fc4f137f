#include "model/GameEventToInGame.h"
#include "model/GameEventToUI.h"
#include "model/GameEventUIToUI.h"
#include "model/events/PartyEvents.h"
#include "testing/Testing.h"

using namespace GameMain;
using namespace Platform::Testing;

TEST(Events, ScreensReceiveEventsWithPayload)
{
    const Lifetime screen; // owns the subscriptions
    GameEventToUI modelEvents;
    GameEventToUI::Create(modelEvents);
    modelEvents.EventPartyAddMember.Add(
        screen, [](uint32_t pid, const std::string& name) { RecordEvent(name + std::to_string(pid)); });
    PartyEvents::Instance().OnPartyAddMember(7u, "Ilveth");
    EXPECT_EQ(modelEvents.CreateEntityHUD({}), nullptr) << "without a listener, the result should be empty";

    GameEventUIToUI screenEvents;
    screenEvents.EventCannotUseSkill.Add(screen, [](const std::string& reason) { RecordEvent(reason); });
    screenEvents.OnCannotUseSkill(3, "NOT_ENOUGH_SP");
    EXPECT_EQ(TakeEvents(), "Ilveth7 NOT_ENOUGH_SP");
}
