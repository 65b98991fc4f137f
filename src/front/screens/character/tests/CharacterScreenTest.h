#pragma once
#include "model/events/QuickBarEvents.h"
#include "screens/Screens.h"
#include "screens/items/tests/ItemScreenTest.h"
#include "ui/Button.h"

namespace GameMain::Testing
{
// Base of the character screen tests: the client has the skills of the player's character, Arven.
struct CharacterScreenTest : ItemScreenTest
{
    void SetUp() override
    {
        ItemScreenTest::SetUp();
        RegisterCharacterScreens();
        player.QuickbarLock = true;
        player.ClearSkillData(true);
        connection->training.SendSkills();
        WaitForReplies();
    }
    QuickSlot GetSlotOnServer(size_t index) const { return connection->CurrentCharacter()->quickSlots[index]; }
};
}
