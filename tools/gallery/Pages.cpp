#include "Pages.h"
#include "EffectPages.h"
#include "assets/Template.h"
#include "drawing/Backdrop.h"
#include "drawing/World.h"
#include "runtime/Clock.h"
#include "runtime/Frame.h"
#include "ui/Rectangle.h"
#include <thread>

using namespace Platform;

std::span<const Page> AllPages() // NOLINT(readability-function-size): a table
{
    static constexpr Page Pages[] = {
        {"widgets", "every widget in all its states", "gallery/widgets.xml", &BuildWidgets},
        {"controls", "controls over the world, and the parts of windows", "gallery/controls.xml"},
        {"questions", "one question in four scripts", "gallery/questions.xml"},
        {"languages", "the same five sentences in all languages", "", &BuildLanguages},
        {"wires", "a login at the development server, packet by packet", "gallery/wires.xml", &BuildWires},
        {"session-inspector", "a played session: points, items and quick slots of the character",
         "gallery/inspector.xml"},
        {"session-inspector-talk", "a played session: chat and a quest dialog", "gallery/inspector.xml",
         &BuildInspectedTalk},
        {"session-inspector-people", "a played session: party, guild and trade", "gallery/inspector.xml",
         &BuildInspectedPeople},
        {"session-inspector-packets", "a played session: all packets with their fields", "gallery/inspector.xml",
         &BuildInspectedPackets},
        {"texts", "every kind of text in every language, and labels that follow a change", "", &BuildTexts},
        {"foundation", "items and skills by race, corrected rectangles, interpolated angles, frame times",
         "gallery/foundation.xml", &BuildFoundation},
        {"items", "all item windows, with a local server; \"items slow\": replies take up to a second", "",
         &BuildItems},
        {"items-by-mouse", "the bag for a mouse: the left button moves items, the right one uses them", "",
         &BuildByMouse},
        {"items-worn", "another player's equipment", "", &BuildWorn},
        {"tooltips", "tooltips of items and of a skill", "", &BuildTooltips},
        {"items-storage", "the player's storage beside the bag", "", &BuildSafeBox},
        {"items-equipment", "the equipment, and the items in the bag that could be worn instead", "", &BuildEquipment},
        {"items-mall", "the storage for items from the mall, beside the bag", "", &BuildMall},
        {"items-upgrade", "upgrading an item with a material", "", &BuildUpgrade},
        {"items-upgrade-stones", "upgrading an item with a stone", "", &BuildUpgradeStones},
        {"items-upgrade-bonuses", "upgrading an item with a bonus", "", &BuildUpgradeBonuses},
        {"items-costumes", "the bag beside the worn costumes", "", &BuildWornCostumes},
        {"items-refine", "a smith's offer to refine an item", "", &BuildRefine},
        {"items-refined", "the result of refining an item", "", &BuildRefineResult},
        {"items-stone", "putting a stone into a sword", "", &BuildStoneIntoItem},
        {"items-stones", "the choice of a stone for a quest", "", &BuildStoneChoice},
        {"character", "quick bar, character state and the character's windows, with a local server; \"character slow\"",
         "", &BuildCharacter},
        {"character-info", "the character's values", "", &BuildCharacterInfo},
        {"character-skills", "the character's skills; \"character-skills 7 2\": of race 7 on path 2", "", &BuildSkills},
        {"quick-slot", "the choice of a skill or item for a quick slot", "", &BuildQuickSlot},
        {"quick-bar", "the quick bar while it can be edited, with a skill in cooldown", "", &BuildQuickBar},
        {"action-bar", "the quick bar for a mouse, beside the bag", "", &BuildActionBar},
        {"mailbox", "messages with their rewards; \"mailbox system\": those of the game server", "", &BuildMailBox},
        {"daily-events",
         "events with a reward for each day; \"daily-events waiting\": rewards that open later, and conditions", "",
         &BuildDailyEvents},
        {"attendance", "a month with marked days; \"attendance rewards\"", "", &BuildAttendance},
        {"notifications", "the list of notifications", "", &BuildNotifications},
        {"card-game", "the board of the card game", "", &BuildCardGame},
        {"settings",
         "graphics, sound, camera, game and texts; \"settings Audio\", \"Camera\", \"Game\" or \"Interface\": that tab",
         "", &BuildSettings},
        {"game-switches",
         "what other players may request, and what is shown; \"game-switches shell\": as the menu opens it", "",
         &BuildGameSetting},
        {"slots", "the slots of bags, shops and storages, and their events", "gallery/slots.xml", &BuildSlots},
        {"slot-grid", "a grid of slots that fills itself", "gallery/slot-grid.xml", &BuildSlotGrid},
        {"lists", "lists of 10,000 rows, a calendar, a search field", "gallery/lists.xml", &BuildLists},
        {"boot-download", "the question before newer assets are downloaded", "", &BuildDownload},
        {"map-loading", "the picture while a map loads", "", &BuildMapLoading},
        {"intro-loading", "the screen until the servers are known", "", &BuildIntroLoading},
        {"land-plan", "Ravenmoor from above: heights, walls, water, safe zones, and a path to the south gate", "",
         &BuildMapPlan},
        {"login", "user name and password", "", &BuildLogin},
        {"login-remembered", "the login of a remembered account", "", &BuildLoginRemembered},
        {"login-working", "the login while the servers reply", "", &BuildLoginWorking},
        {"login-full", "the login while the server is full", "", &BuildLoginFull},
        {"login-refused", "the login with a blocked account", "", &BuildLoginRefused},
        {"login-languages", "the choice of a language", "", &BuildLoginLanguages},
        {"crafting", "a smith who makes items from the player's materials", "", &BuildCrafting},
        {"collections", "the book of collections; \"collections one\", \"several\" or \"complete\": its dialogs", "",
         &BuildCollections},
        {"costume-transfer", "moving the bonuses of a costume to another one", "", &BuildCostumeTransfer},
        {"auto-potions",
         "when potions are used automatically; \"auto-potions Healing\", \"Waters\" or \"Dews\": that tab", "",
         &BuildAutoPotions},
        {"pet", "the settings for what a pet picks up", "", &BuildPet},
        {"rewards", "a reward, and the items received last", "", &BuildRewards},
        {"loot", "the items on the ground within reach", "", &BuildLoot},
        {"atlas", "the large map, and the path to an NPC", "", &BuildAtlas},
        {"target-player", "the menu for another player; \"target-player closed\": before it is opened", "",
         &BuildTargetPlayer},
        {"target-enemy", "the health of an enemy, the name of a land, and messages", "", &BuildTargetEnemy},
        {"affects", "the list of the player's buffs and debuffs", "", &BuildAffects},
        {"pk-mode", "the choice of whom the player can attack", "", &BuildPkMode},
        {"market",
         "the search through all offline shops; \"market bonuses\", \"books\", \"found\", \"buy\" or \"nothing\"", "",
         &BuildMarket},
        {"offline-shop", "another player's offline shop; \"offline-shop chosen\" or \"buy\"", "", &BuildOfflineShop},
        {"own-shop", "the player's own offline shop; \"own-shop chosen\", \"price\" or \"open\"", "", &BuildOwnShop},
        {"shop-storage", "the earnings of the player's offline shop; \"shop-storage chosen\"", "", &BuildShopStorage},
        {"party", "a full party, the card of a member and the leader's settings; \"party plain\": only the members", "",
         &BuildParty},
        {"guild", "the player's guild; \"guild Members\", \"Skills\", \"Grades\" or \"Enemies\": that tab", "",
         &BuildGuild},
        {"guild-war", "the scores of two wars", "", &BuildGuildWar},
        {"quest-dialog", "a dialog with a quest; \"quest-dialog trade\" or \"input\"", "", &BuildQuestDialog},
        {"quests", "pending and active quests", "", &BuildQuests},
        {"quest-tracker", "the goals of a quest in the HUD", "", &BuildQuestTracker},
        {"guild-building", "the master of a guild places a building on its land", "gallery/world-play.xml",
         &BuildGuildBuilding},
        {"chat", "the chat; \"chat people\", \"chat private\", \"chat menu\" or \"chat report\": its other views", "",
         &BuildChat},
        {"friends", "friends, and which of them are online", "", &BuildFriends},
        {"shop",
         "a trader; \"shop chosen\": a selected offer, \"shop sale\" or \"shop count\": selling, \"shop poor\": an "
         "error",
         "", &BuildShop},
        {"stall", "the player's stall before it opens; \"stall price\": the price of an item", "", &BuildStall},
        {"exchange", "a trade with another player; \"exchange changed\": the partner has just added an item", "",
         &BuildExchange},
        {"event-trade", "the rewards for items of an event", "", &BuildEventTrade},
        {"effects", "a visual effect, by its address, played repeatedly", "",
         [](Ref<Object> page) { ShowEffect("effect/hit/blow_1/blow_1_low.mse", page); }},
        {"effect-sheet", "all effects, each at three times", "", &BuildEffectSheet},
        {"effect-sheet-night", "the same at night", "", &BuildEffectSheetByNight},
        {"flights", "all projectiles, with hits and numbers", "", &BuildFlights},
        {"sounds", "a button for each sound of the world", "", &BuildSounds},
        {"consent", "terms that the player has to accept", "", &BuildConsent},
        {"servers", "the choice of region, server and channel", "", &BuildServers},
        {"servers-preparing", "a region without servers", "", &BuildServersPreparing},
        {"characters", "the characters of an account", "", &BuildCharacters},
        {"create-warrior-man", "the creation of a warrior, male", "",
         [](Ref<Object> page) { BuildCreation(page, 0, GameMain::EnumSex::Male); }},
        {"create-warrior-woman", "the creation of a warrior, female", "",
         [](Ref<Object> page) { BuildCreation(page, 0, GameMain::EnumSex::Female); }},
        {"create-assassin-man", "the creation of an assassin, male", "",
         [](Ref<Object> page) { BuildCreation(page, 1, GameMain::EnumSex::Male); }},
        {"create-assassin-woman", "the creation of an assassin, female", "",
         [](Ref<Object> page) { BuildCreation(page, 1, GameMain::EnumSex::Female); }},
        {"create-battlemage-man", "the creation of a battlemage, male", "",
         [](Ref<Object> page) { BuildCreation(page, 2, GameMain::EnumSex::Male); }},
        {"create-battlemage-woman", "the creation of a battlemage, female", "",
         [](Ref<Object> page) { BuildCreation(page, 2, GameMain::EnumSex::Female); }},
        {"create-shaman-man", "the creation of a shaman, male", "",
         [](Ref<Object> page) { BuildCreation(page, 3, GameMain::EnumSex::Male); }},
        {"create-shaman-woman", "the creation of a shaman, female", "",
         [](Ref<Object> page) { BuildCreation(page, 3, GameMain::EnumSex::Female); }},
        {"empire-redmarch", "the choice of an empire: Redmarch", "",
         [](Ref<Object> page) { BuildEmpire(page, GameMain::EMPIRE_A); }},
        {"empire-goldmere", "the choice of an empire: Goldmere", "",
         [](Ref<Object> page) { BuildEmpire(page, GameMain::EMPIRE_B); }},
        {"empire-northwatch", "the choice of an empire: Northwatch", "",
         [](Ref<Object> page) { BuildEmpire(page, GameMain::EMPIRE_C); }},
        {"modal", "a question in front of the login", "", &BuildModal},
        {"menu", "the side menu of the playing view", "", &BuildMenu},
        {"question", "a question that other screens ask", "", &BuildQuestion},
        {"error", "a message above all screens", "", &BuildError},
        {"amount", "the dialog for an amount of gold", "", &BuildAmount},
        {"password", "the dialog for a password", "", &BuildPassword},
        {"change-password", "the dialog for the old password and a new one", "", &BuildChangePassword},
        {"declare-war", "the dialog to declare a guild war", "", &BuildDeclareWar},
        {"grades", "the choice of a grade for a guild member", "", &BuildGrades},
        {"drawing", "everything that a world can be drawn with", "gallery/drawing.xml", &BuildDrawing},
        {"wardrobe",
         "a character of any race, with any equipment and motion: \"wardrobe 0 11210 1 10 MODE_ONEHAND_SWORD "
         "NAME_COMBO_ATTACK_1\"",
         "gallery/wardrobe.xml", &BuildWardrobe},
        {"people", "all kinds of characters with their names", "gallery/world.xml", &BuildPeople},
        {"plates", "name plates of 2,000 walking characters", "", &BuildPlates},
        {"text-tails", "texts that follow a character", "", &BuildTextTails},
        {"minimap", "the minimap", "", &BuildMiniMap},
        {"riding", "a rider with a horse in all gaits, and an attack from the saddle", "gallery/world.xml",
         &BuildRiding},
        {"races", "all races side by side; \"races 14000\": a character of the player and all races from that ID on",
         "gallery/world.xml", &BuildRaces},
        // Its variant isn't in quotes, or a check would save the pictures.
        {"faces", "the faces of the player's characters; faces FOLDER saves them there", "", &BuildFaces},
        {"world", "the game with a local server", "gallery/world-play.xml"},
        {"revive", "only the dialog after death", "", &BuildRevive},
        {"soul-way", "only the windows that a soul sees", "", &BuildSoulWay},
        {"screen-effects", "a warning, a banner, a moving text, and a shining picture", "gallery/screen-effects.xml",
         &BuildScreenEffects},
        {"dead", "the dialog after death, in the world", "gallery/world-play.xml", &BuildDead},
        {"soul", "a soul on the way back to its body", "gallery/world-play.xml", &BuildSoul},
        {"soul-help", "the same with the help that a new player gets", "gallery/world-play.xml", &BuildSoulHelp},
        {"hud",
         "everything that the HUD can show at once; \"hud full\": even more, \"hud night\", \"hud snow\": only names",
         "gallery/world-play.xml", &BuildHud},
        {"crowd", "the world with 300 fighting characters", "gallery/world-play.xml", &BuildCrowd},
        {"sandbox", "a desert without a server: keys start motions, skills, effects and numbers", "gallery/sandbox.xml",
         &BuildSandbox},
        {"preview", "a single character, as windows show it", "gallery/preview.xml", &BuildPreview},
        {"fight", "people fight each other and wolves, with collision shapes; \"fight plain\": without them",
         "gallery/world.xml", &BuildFight},
        {"backdrop-login", "the world behind the login", "", &BuildLoginBackdrop},
        {"land-ravenmoor",
         "Ravenmoor: walk with the keys, turn the camera with the mouse; \"land-ravenmoor 600 492 90\": at that "
         "position, looking east",
         "", &BuildRavenmoor},
        {"land-amberfall", "Amberfall in autumn", "", &BuildAmberfall},
        {"land-silverbrook", "the cape of Silverbrook", "", &BuildSilverbrook},
        {"land-run", "a run along the roads of Ravenmoor, with the path on the ground", "gallery/road.xml",
         &BuildLandRun},
        {"land-night", "Ravenmoor at night; \"land-night map_b1 420 548 20\": another map and position", "",
         &BuildLandAtNight},
        {"land-building", "the camera for placing a guild building: one finger moves or turns it, two fingers zoom",
         "gallery/building.xml", &BuildLandBuilding},
        {"land-snow", "Ravenmoor while it snows", "", &BuildLandInSnow},
    };
    return Pages;
}

void Show(const Page& page, Ref<Object> parent)
{
    // `--page` may also name an effect, a backdrop or a window that no page of the table shows.
    const std::string_view address = page.layout;
    const bool isEffect = address.ends_with(".mse"), isBackdrop = address.starts_with("Backdrop/");
    const bool isWindowLayout = address.starts_with("UserInterface/") && !page.build;
    if (isWindowLayout || isBackdrop) OpenGameData(); // for its texts and characters
    if (isEffect) return ShowEffect(page.layout, parent);
    const auto layout = address.empty() ? nullptr : Assets::LoadNow<Template>(page.layout);
    Ref<Object> root;
    if (isBackdrop)
    {
        World::SmoothEdges = true;
        parent->Add<Backdrop>()->Show(layout);
    }
    else if (layout)
        root = Instantiate(layout, parent);
    if (!root)
    {
        root = Object::Create(page.name, parent);
        Rectangle::GetOrAdd(*root).Read("fill");
    }
    if (page.build) page.build(root);
    if (isWindowLayout) root->SetActive(true); // windows are hidden at first
}

static void WaitForPendingPages()
{
    constexpr double MaxSeconds = 60;
    const double deadline = Clock::RealTime() + MaxSeconds;
    while (PendingPage::Count && Clock::RealTime() < deadline)
    {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        Frame::Run(0.001);
    }
}

void WaitUntilStill()
{
    WaitForPendingPages();
    for (int i = 0; i < 20; ++i)
        Frame::Run(0.05);
}
