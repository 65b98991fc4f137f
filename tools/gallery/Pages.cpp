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
        {"controls", "what lies over the world, and the pieces of windows", "gallery/controls.xml"},
        {"questions", "one question in four scripts", "gallery/questions.xml"},
        {"languages", "the same five sentences in all languages", "", &BuildLanguages},
        {"wires", "a login at the development server, packet by packet", "gallery/wires.xml", &BuildWires},
        {"session-inspector", "a session: the character's points, items and quick slots", "gallery/inspector.xml"},
        {"session-inspector-talk", "a session: chat and a quest dialog", "gallery/inspector.xml", &BuildInspectedTalk},
        {"session-inspector-people", "a session: party, guild and trade", "gallery/inspector.xml",
         &BuildInspectedPeople},
        {"session-inspector-packets", "a session: all packets with their fields", "gallery/inspector.xml",
         &BuildInspectedPackets},
        {"texts", "every kind of text in every language, and labels that follow a change", "", &BuildTexts},
        {"foundation", "items and skills for a race, rectangles, angles, the frame", "gallery/foundation.xml",
         &BuildFoundation},
        {"items",
         "all windows of items, for somebody who plays on a server; \"items slow\": its answers take up to a second",
         "", &BuildItems},
        {"items-by-mouse", "the bag for a mouse: left takes and puts down, right uses", "", &BuildByMouse},
        {"items-worn", "what somebody else wears", "", &BuildWorn},
        {"tooltips", "what items and a skill say", "", &BuildTooltips},
        {"items-storage", "the player's storage beside his bag", "", &BuildSafeBox},
        {"items-equipment", "what is worn, and what of the bag could be worn instead", "", &BuildEquipment},
        {"items-mall", "what was bought in the mall, beside the bag", "", &BuildMall},
        {"items-upgrade", "an item and what improves it", "", &BuildUpgrade},
        {"items-upgrade-stones", "an item and a stone for it", "", &BuildUpgradeStones},
        {"items-upgrade-bonuses", "an item and what adds a bonus", "", &BuildUpgradeBonuses},
        {"items-costumes", "the bag beside the costumes that are worn", "", &BuildWornPage},
        {"items-refine", "what a smith offers", "", &BuildRefine},
        {"items-refined", "what has come of it", "", &BuildRefineResult},
        {"items-stone", "a stone goes into a sword", "", &BuildStoneIntoItem},
        {"items-stones", "a quest asks for a stone", "", &BuildStoneChoice},
        {"character",
         "quick bar, own state and the character's windows, for somebody who plays on a server; \"character slow\"", "",
         &BuildCharacter},
        {"character-info", "what a player knows of his character", "", &BuildCharacterInfo},
        {"character-skills", "the skills of a character; \"character-skills 7 2\": of that race and path", "",
         &BuildSkills},
        {"quick-slot", "what shall lie in a place of the quick bar", "", &BuildQuickSlot},
        {"quick-bar", "the quick bar while it can be changed, with a skill that cools", "", &BuildQuickBar},
        {"action-bar", "the quick bar for a mouse, beside the bag", "", &BuildActionBar},
        {"mailbox", "messages and what is attached to them; \"mailbox system\": those of the game server", "",
         &BuildMailBox},
        {"daily-events",
         "events on whose days one gets rewards; \"daily-events waiting\": rewards that open later, and conditions", "",
         &BuildDailyEvents},
        {"attendance", "a month of marked days; \"attendance rewards\"", "", &BuildAttendance},
        {"notifications", "what has happened meanwhile", "", &BuildNotifications},
        {"card-game", "the board of the card game", "", &BuildCardGame},
        {"settings",
         "picture, sound, camera, game and texts; \"settings Audio\", \"Camera\", \"Game\" or \"Interface\": that page",
         "", &BuildSettings},
        {"game-switches",
         "what others may ask the player, and what he sees; \"game-switches shell\" as the menu opens it", "",
         &BuildGameSetting},
        {"slots", "the slots of bags, shops and storages, and what their lists tell", "gallery/slots.xml", &BuildSlots},
        {"slot-grid", "a grid of slots that fills itself", "gallery/slot-grid.xml", &BuildSlotGrid},
        {"lists", "lists of 10,000 rows, a calendar, a search field", "gallery/lists.xml", &BuildLists},
        {"boot-download", "newer content for who starts the game", "", &BuildDownload},
        {"map-loading", "while a map loads", "", &BuildMapLoading},
        {"intro-loading", "until the servers are known", "", &BuildIntroLoading},
        {"land-plan", "Ravenmoor from above: heights, walls, water, peace, and the way to the south", "",
         &BuildMapPlan},
        {"login", "name and password", "", &BuildLogin},
        {"login-remembered", "the login for who was here before", "", &BuildLoginRemembered},
        {"login-working", "while the servers answer", "", &BuildLoginWorking},
        {"login-full", "while the server is full", "", &BuildLoginFull},
        {"login-refused", "a blocked account", "", &BuildLoginRefused},
        {"login-languages", "the choice of a language", "", &BuildLoginLanguages},
        {"crafting", "somebody makes things from the player's materials", "", &BuildCrafting},
        {"collections", "the book of collections; \"collections one\", \"several\" or \"complete\": its dialogs", "",
         &BuildCollections},
        {"costume-transfer", "the bonuses of one costume go over to another one", "", &BuildCostumeTransfer},
        {"auto-potions",
         "when potions are drunk by themselves; \"auto-potions Healing\", \"Waters\" or \"Dews\": that tab", "",
         &BuildAutoPotions},
        {"pet", "what a pet picks up", "", &BuildPet},
        {"rewards", "a reward, and what has just been received", "", &BuildRewards},
        {"loot", "what lies in reach", "", &BuildLoot},
        {"atlas", "the large map, and the way to somebody", "", &BuildAtlas},
        {"target-player", "what can be done with another player; \"target-player closed\": before one asks", "",
         &BuildTargetPlayer},
        {"target-enemy", "an enemy, a land and notices for all", "", &BuildTargetEnemy},
        {"affects", "what blesses and curses the player, as a list", "", &BuildAffects},
        {"pk-mode", "how the player stands towards others", "", &BuildPkMode},
        {"market", "the search through all shops; \"market bonuses\", \"books\", \"found\", \"buy\" or \"nothing\"", "",
         &BuildMarket},
        {"offline-shop", "a shop whose owner is away; \"offline-shop chosen\" or \"buy\"", "", &BuildOfflineShop},
        {"own-shop", "the player's own shop; \"own-shop chosen\", \"price\" or \"open\"", "", &BuildOwnShop},
        {"shop-storage", "what his shop has earned; \"shop-storage chosen\"", "", &BuildShopStorage},
        {"party", "a full party, the card of a member and the leader's settings; \"party plain\": the members alone",
         "", &BuildParty},
        {"guild", "the player's guild; \"guild Members\", \"Skills\", \"Grades\" or \"Enemies\": that tab", "",
         &BuildGuild},
        {"guild-war", "the scores of two wars", "", &BuildGuildWar},
        {"quest-dialog", "somebody has work for the player; \"quest-dialog trade\" or \"input\"", "",
         &BuildQuestDialog},
        {"quests", "new quests, and those that are under way", "", &BuildQuests},
        {"quest-tracker", "the goals of a quest beside the world", "", &BuildQuestTracker},
        {"guild-building", "the master of a guild places a hall on its land", "gallery/world-play.xml",
         &BuildGuildBuilding},
        {"chat", "the chat; \"chat people\", \"chat private\", \"chat menu\", \"chat report\" show its other faces", "",
         &BuildChat},
        {"friends", "friends and who of them is there", "", &BuildFriends},
        {"shop",
         "a trader; \"shop chosen\": one of his offers, \"shop sale\" or \"shop count\": what he buys, \"shop poor\": "
         "a refusal",
         "", &BuildShop},
        {"stall", "the player's stall before it opens; \"stall price\": what something shall cost", "", &BuildStall},
        {"exchange", "a trade with another player; \"exchange changed\": he has just added something", "",
         &BuildExchange},
        {"event-trade", "what can be had at a feast", "", &BuildEventTrade},
        {"effects", "a visual effect by its name, again and again", "",
         [](Ref<Object> page) { ShowEffect("effect/hit/blow_1/blow_1_low.mse", page); }},
        {"effect-sheet", "every effect at three moments of its life", "", &BuildEffectSheet},
        {"effect-sheet-night", "the same by night", "", &BuildEffectSheetByNight},
        {"flights", "all projectiles, with hits and numbers", "", &BuildFlights},
        {"sounds", "all sounds of the world, to press", "", &BuildSounds},
        {"consent", "a page that the player has to accept", "", &BuildConsent},
        {"servers", "the choice of region, server and channel", "", &BuildServers},
        {"servers-preparing", "a region without servers", "", &BuildServersPreparing},
        {"characters", "the characters of an account", "", &BuildCharacters},
        {"create-warrior-man", "a warrior is made, a man", "",
         [](Ref<Object> page) { BuildCreation(page, 0, GameMain::EnumSex::Male); }},
        {"create-warrior-woman", "a warrior is made, a woman", "",
         [](Ref<Object> page) { BuildCreation(page, 0, GameMain::EnumSex::Female); }},
        {"create-assassin-man", "an assassin is made, a man", "",
         [](Ref<Object> page) { BuildCreation(page, 1, GameMain::EnumSex::Male); }},
        {"create-assassin-woman", "an assassin is made, a woman", "",
         [](Ref<Object> page) { BuildCreation(page, 1, GameMain::EnumSex::Female); }},
        {"create-battlemage-man", "a battlemage is made, a man", "",
         [](Ref<Object> page) { BuildCreation(page, 2, GameMain::EnumSex::Male); }},
        {"create-battlemage-woman", "a battlemage is made, a woman", "",
         [](Ref<Object> page) { BuildCreation(page, 2, GameMain::EnumSex::Female); }},
        {"create-shaman-man", "a shaman is made, a man", "",
         [](Ref<Object> page) { BuildCreation(page, 3, GameMain::EnumSex::Male); }},
        {"create-shaman-woman", "a shaman is made, a woman", "",
         [](Ref<Object> page) { BuildCreation(page, 3, GameMain::EnumSex::Female); }},
        {"empire-redmarch", "the choice of an empire: Redmarch", "",
         [](Ref<Object> page) { BuildEmpire(page, GameMain::EMPIRE_A); }},
        {"empire-goldmere", "the choice of an empire: Goldmere", "",
         [](Ref<Object> page) { BuildEmpire(page, GameMain::EMPIRE_B); }},
        {"empire-northwatch", "the choice of an empire: Northwatch", "",
         [](Ref<Object> page) { BuildEmpire(page, GameMain::EMPIRE_C); }},
        {"modal", "a question in front of the login", "", &BuildModal},
        {"menu", "the side menu of the playing view", "", &BuildMenu},
        {"question", "a question of another screen", "", &BuildQuestion},
        {"error", "a message above all screens", "", &BuildError},
        {"amount", "how much gold?", "", &BuildAmount},
        {"password", "a password", "", &BuildPassword},
        {"change-password", "the old password and a new one", "", &BuildChangePassword},
        {"declare-war", "a guild declares war", "", &BuildDeclareWar},
        {"grades", "a grade for a member of the guild", "", &BuildGrades},
        {"drawing", "what the world can be drawn with", "gallery/drawing.xml", &BuildDrawing},
        {"wardrobe",
         "anybody in anything, in every motion: \"wardrobe 0 11210 1 10 MODE_ONEHAND_SWORD NAME_COMBO_ATTACK_1\"",
         "gallery/wardrobe.xml", &BuildWardrobe},
        {"people", "all kinds of characters with their names", "gallery/world.xml", &BuildPeople},
        {"plates", "2,000 who walk about, with their name plates", "", &BuildPlates},
        {"text-tails", "lines that follow somebody", "", &BuildTextTails},
        {"minimap", "the small map", "", &BuildMiniMap},
        {"riding", "a pair in all gaits, and a blow from the saddle", "gallery/world.xml", &BuildRiding},
        {"races", "all races beside each other; \"races 14000\": a hero and those from that number on",
         "gallery/world.xml", &BuildRaces},
        {"faces", "the faces of the heroes; faces FOLDER saves them there", "", &BuildFaces},
        {"world", "the world: play in it", "gallery/world-play.xml"},
        {"revive", "the question alone", "", &BuildRevive},
        {"soul-way", "what a soul sees, alone", "", &BuildSoulWay},
        {"screen-effects", "a warning, a banner, a text that passes by, and a picture that shines",
         "gallery/screen-effects.xml", &BuildScreenEffects},
        {"dead", "who has fallen is asked where to go on", "gallery/world-play.xml", &BuildDead},
        {"soul", "a soul on the way back to its body", "gallery/world-play.xml", &BuildSoul},
        {"soul-help", "the same the first time", "gallery/world-play.xml", &BuildSoulHelp},
        {"hud",
         "all that the playing view can show at once; \"hud full\": more than that, \"hud night\", \"hud snow\": names "
         "alone",
         "gallery/world-play.xml", &BuildHud},
        {"crowd", "the same among 300 who fight", "gallery/world-play.xml", &BuildCrowd},
        {"sandbox", "a desert without a server: keys try motions, skills, effects and numbers", "gallery/sandbox.xml",
         &BuildSandbox},
        {"preview", "one figure for a window", "gallery/preview.xml", &BuildPreview},
        {"fight", "people and wolves fight; one sees what touches and hits: \"fight plain\" hides that",
         "gallery/world.xml", &BuildFight},
        {"backdrop-login", "the world behind the login", "", &BuildLoginBackdrop},
        {"land-ravenmoor",
         "Ravenmoor: walk with the keys, look around with the mouse; \"land-ravenmoor 600 492 90\": at that place, to "
         "the east",
         "", &BuildRavenmoor},
        {"land-amberfall", "Amberfall in autumn", "", &BuildAmberfall},
        {"land-silverbrook", "the cape of Silverbrook", "", &BuildSilverbrook},
        {"land-flight", "along the roads of Ravenmoor, where a ribbon leads", "gallery/road.xml", &BuildLandFlight},
        {"land-night", "Ravenmoor at night; \"land-night map_b1 420 548 20\": elsewhere", "", &BuildLandAtNight},
        {"land-building", "a guild places its hall: one finger moves or turns it, two zoom", "gallery/building.xml",
         &BuildLandBuilding},
        {"land-snow", "Ravenmoor while it snows", "", &BuildLandInSnow},
    };
    return Pages;
}

void Show(const Page& page, Ref<Object> parent)
{
    Ref<Object> shown;
    const bool isScreenAlone = std::string_view(page.layout).starts_with("UserInterface/") && !page.build;
    if (isScreenAlone || std::string_view(page.layout).starts_with("Backdrop/"))
        OpenGameData(); // for its texts and characters
    if (std::string_view(page.layout).ends_with(".mse")) return ShowEffect(page.layout, parent);
    const auto layout = *page.layout ? Assets::LoadNow<Template>(page.layout) : nullptr;
    if (std::string_view(page.layout).starts_with("Backdrop/"))
    {
        World::SmoothEdges = true;
        parent->Add<Backdrop>()->Show(layout);
    }
    else if (layout)
        shown = Instantiate(layout, parent);
    if (!shown) Rectangle::GetOrAdd(*(shown = Object::Create(page.name, parent))).Read("fill");
    if (page.build) page.build(shown);
    if (isScreenAlone) shown->SetActive(true); // windows are hidden at first
}

void WaitForPages()
{
    for (const double end = Clock::RealTime() + 60; AtWork::Pages && Clock::RealTime() < end; Frame::Run(0.001))
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

void Settle()
{
    WaitForPages();
    for (int i = 0; i < 20; ++i)
        Frame::Run(0.05);
}
