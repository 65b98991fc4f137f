#pragma once

namespace GameMain
{
// Register the components of a group of screens, so that templates can use them. Called once at start-up.
void RegisterItemScreens();      // the bag, storages, upgrades and tooltips
void RegisterCharacterScreens(); // quick bar, the player's own state, skills and character details
void RegisterCraftScreens();     // crafting, collections, the atlas and received items
void RegisterHudScreens();       // names, target, blessings, minimap and notices
void RegisterChatScreens();      // chat, whispers and friends
void RegisterGroupScreens();     // party, guild and guild wars
void RegisterQuestScreens();     // quests and guild buildings
void RegisterTradeScreens();     // NPC shops, private shops and exchange
void RegisterMarketScreens();    // offline shops and the market search
void RegisterEventScreens();     // mail, calendar, events and the card game
void RegisterSettingScreens();   // settings, and the layout of the HUD
}
