#pragma once
#include "model/events/QuickBarEvents.h"
#include "screens/Screens.h"
#include "screens/items/tests/ItemScreenTest.h"
#include "ui/Button.h"

namespace GameMain::Testing
{
// Base of the character screen tests: Arven with his skills.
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
    void Put(int32_t cell, uint32_t id, uint8_t count = 1, uint32_t socket = 0)
    {
        GameItemData item;
        item.Vnum = id;
        item.Count = count;
        item.Sockets[0] = socket;
        player.SetItemData(ItemPos(cell), item);
    }
    QuickSlot OnServer(size_t index) const { return connection->Playing()->quickSlots[index]; }
};
}
