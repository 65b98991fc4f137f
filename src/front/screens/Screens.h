#pragma once

namespace GameMain
{
// Make the screens of a room known to templates; at start-up.
void RegisterItemScreens();      // the bag, storages, upgrades and tooltips
void RegisterCharacterScreens(); // the quick bar, own state, skills and the character
void RegisterCraftScreens();     // crafting, collections, the atlas and what is received
void RegisterHudScreens();       // names, target, blessings, the small map and notices
void RegisterTalkScreens();      // chat, whispers and friends
void RegisterGroupScreens();     // party, guild and their wars
void RegisterQuestScreens();     // quests and the buildings of guilds
void RegisterTradeScreens();     // traders, stalls and exchange
void RegisterMarketScreens();    // shops that sell by themselves, and the search through all of them
void RegisterEventScreens();     // mail, calendar, events and the game of cards
void RegisterSettingScreens();   // settings, and the places of the playing view
}
