#include "model/GameEventToInGame.h"
#include "model/GameEventToUI.h"
#include "model/GameEventUIToUI.h"
#include "model/events/PartyEvents.h"
#include "testing/Testing.h"

using namespace GameMain;
using namespace Platform::Testing;

TEST(Events, ScreensReceiveEventsWithPayload)
{
    struct Screen
    {
        Lifetime Life;
    } screen;
    GameEventToUI toUI;
    GameEventToUI::Create(toUI);
    toUI.EventPartyAddMember.Add(
        screen, [](uint32_t pid, const std::string& name) { RecordEvent(name + std::to_string(pid)); });
    PartyEvents::Instance().OnPartyAddMember(7u, "Ilveth");
    EXPECT_EQ(toUI.CreateEntityHUD({}), nullptr);

    GameEventUIToUI among;
    among.EventCannotUseSkill.Add(screen, [](const std::string& message) { RecordEvent(message); });
    among.OnCannotUseSkill(3, "NOT_ENOUGH_SP");
    EXPECT_EQ(TakeEvents(), "Ilveth7 NOT_ENOUGH_SP");
}
