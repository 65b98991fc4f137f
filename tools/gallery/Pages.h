#pragma once
#include "core/Enumerations.h"
#include "runtime/Object.h"
#include <span>

namespace DevServer
{
class Server;
}
namespace Platform
{
class Routine;
}

// A page of the gallery. To add one, give it a line in Pages.cpp: a layout file, a function that creates objects, or
// both; then the function runs after the layout.
struct Page
{
    const char* name;
    const char* what;   // description; words in quotes are its variants, which are checked as well
    const char* layout; // its address, "" for none
    void (*build)(Platform::Ref<Platform::Object> page) = nullptr; // gets the layout's object, or an empty one
};
std::span<const Page> AllPages();
void Show(const Page& page, Platform::Ref<Platform::Object> parent);

// Held by a page that isn't ready yet, for example while it waits for a server. Pictures and checks wait until it's
// released.
struct AtWork
{
    AtWork() { ++Pages; }
    ~AtWork() { --Pages; }
    static inline int Pages = 0;
};
void WaitForPages();
void Settle(); // waits for these pages and a second more, until opening animations have ended

void BuildMapPlan(Platform::Ref<Platform::Object> page);
// Creates models that pages share, for as long as the gallery runs. Existing ones stay.
template<class... Models> void Provide()
{
    const auto provide = []<class T>(T*) {
        static T& made = *new T;
        if (!T::Instantiated()) T::Create(made);
    };
    (provide(static_cast<Models*>(nullptr)), ...);
}

// The words after the name of the requested page, which choose what it shows.
inline std::string PageWords;

// Opens a world for bodies behind the page.
Platform::Ref<Platform::Object> OpenStand(Platform::Ref<Platform::Object> page);
void BuildPeople(Platform::Ref<Platform::Object> page);
void BuildSandbox(Platform::Ref<Platform::Object> page);
void BuildPreview(Platform::Ref<Platform::Object> page);
void BuildPlates(Platform::Ref<Platform::Object> page);
void BuildTextTails(Platform::Ref<Platform::Object> page);
void BuildMiniMap(Platform::Ref<Platform::Object> page);
void RegisterWorldPage();
void BuildRevive(Platform::Ref<Platform::Object> page);
void BuildSoulWay(Platform::Ref<Platform::Object> page);
void BuildScreenEffects(Platform::Ref<Platform::Object> page);
void BuildDead(Platform::Ref<Platform::Object> page);
void BuildSoul(Platform::Ref<Platform::Object> page);
void BuildSoulHelp(Platform::Ref<Platform::Object> page);
void BuildCrowd(Platform::Ref<Platform::Object> page);
void RegisterWardrobe();
void BuildWardrobe(Platform::Ref<Platform::Object> page);
void BuildRaces(Platform::Ref<Platform::Object> page);
void BuildFaces(Platform::Ref<Platform::Object> page);
void BuildRiding(Platform::Ref<Platform::Object> page);

void BuildFight(Platform::Ref<Platform::Object> page);
void BuildLoginBackdrop(Platform::Ref<Platform::Object> page);
void BuildDrawing(Platform::Ref<Platform::Object> page);

// Shows a position on a map. `view`: name of the scene, x and y, direction (degrees from the north), height, tilt and
// distance of the camera.
void ShowLand(Platform::Ref<Platform::Object> page, std::string_view view);
void BuildRavenmoor(Platform::Ref<Platform::Object> page);
void BuildAmberfall(Platform::Ref<Platform::Object> page);
void BuildSilverbrook(Platform::Ref<Platform::Object> page);
void BuildLandFlight(Platform::Ref<Platform::Object> page);
void BuildLandAtNight(Platform::Ref<Platform::Object> page);
void BuildLandInSnow(Platform::Ref<Platform::Object> page);
void BuildLandBuilding(Platform::Ref<Platform::Object> page);

// All pages on one sheet, which is as high as they need.
enum class SheetKind { None, AllPages, Languages, Sizes }; // the last two of one page
void FitSheet(const std::string& wanted, SheetKind kind, int& width, int& height);
void ShowSheet(Platform::Ref<Platform::Object> canvas, const std::string& wanted, SheetKind kind);

// Opens the pages on screens of several sizes and in all languages, prints mistakes and quits. An empty name means all
// pages. Part 0 means all parts; otherwise only one is checked, so that several can run in parallel.
constexpr int CheckParts = 20;
void CheckAll(Platform::Ref<Platform::Object> canvas, const std::string& wanted, int part);

void OpenGameData(); // the game database and the player's texts, for pages that show some

void BuildFoundation(Platform::Ref<Platform::Object> page);
void BuildLanguages(Platform::Ref<Platform::Object> page);
void BuildLists(Platform::Ref<Platform::Object> page);
void BuildTexts(Platform::Ref<Platform::Object> page);
void BuildItems(Platform::Ref<Platform::Object> page);
void BuildByMouse(Platform::Ref<Platform::Object> page);
void BuildCharacter(Platform::Ref<Platform::Object> page);
void BuildCharacterInfo(Platform::Ref<Platform::Object> page);
void BuildSkills(Platform::Ref<Platform::Object> page);
void BuildQuickSlot(Platform::Ref<Platform::Object> page);
void BuildQuickBar(Platform::Ref<Platform::Object> page);
void BuildActionBar(Platform::Ref<Platform::Object> page);
void BuildWorn(Platform::Ref<Platform::Object> page);
void BuildTooltips(Platform::Ref<Platform::Object> page);
void BuildSafeBox(Platform::Ref<Platform::Object> page);
void BuildEquipment(Platform::Ref<Platform::Object> page);
void BuildMall(Platform::Ref<Platform::Object> page);
void BuildUpgrade(Platform::Ref<Platform::Object> page);
void BuildUpgradeStones(Platform::Ref<Platform::Object> page);
void BuildUpgradeBonuses(Platform::Ref<Platform::Object> page);
void BuildShop(Platform::Ref<Platform::Object> page);
void BuildMarket(Platform::Ref<Platform::Object> page);
void BuildOfflineShop(Platform::Ref<Platform::Object> page);
void BuildOwnShop(Platform::Ref<Platform::Object> page);
void BuildShopStorage(Platform::Ref<Platform::Object> page);
void BuildStall(Platform::Ref<Platform::Object> page);
void BuildExchange(Platform::Ref<Platform::Object> page);
void BuildEventTrade(Platform::Ref<Platform::Object> page);
void BuildCrafting(Platform::Ref<Platform::Object> page);
void BuildCollections(Platform::Ref<Platform::Object> page);
void BuildMailBox(Platform::Ref<Platform::Object> page);
void BuildDailyEvents(Platform::Ref<Platform::Object> page);
void BuildAttendance(Platform::Ref<Platform::Object> page);
void BuildNotifications(Platform::Ref<Platform::Object> page);
void BuildCardGame(Platform::Ref<Platform::Object> page);
void BuildSettings(Platform::Ref<Platform::Object> page);
void BuildGameSetting(Platform::Ref<Platform::Object> page);
void BuildCostumeTransfer(Platform::Ref<Platform::Object> page);
void BuildAutoPotions(Platform::Ref<Platform::Object> page);
void BuildPet(Platform::Ref<Platform::Object> page);
void BuildRewards(Platform::Ref<Platform::Object> page);
void BuildLoot(Platform::Ref<Platform::Object> page);
void BuildAtlas(Platform::Ref<Platform::Object> page);
void BuildParty(Platform::Ref<Platform::Object> page);
void BuildGuild(Platform::Ref<Platform::Object> page);
void BuildGuildWar(Platform::Ref<Platform::Object> page);
void BuildChat(Platform::Ref<Platform::Object> page);
void BuildFriends(Platform::Ref<Platform::Object> page);
void BuildWornPage(Platform::Ref<Platform::Object> page);
void BuildRefine(Platform::Ref<Platform::Object> page);
void BuildRefineResult(Platform::Ref<Platform::Object> page);
void BuildStoneIntoItem(Platform::Ref<Platform::Object> page);
void BuildStoneChoice(Platform::Ref<Platform::Object> page);
void BuildSlots(Platform::Ref<Platform::Object> page);
void BuildSlotGrid(Platform::Ref<Platform::Object> page);
void BuildWires(Platform::Ref<Platform::Object> page);
void BuildWidgets(Platform::Ref<Platform::Object> page);

void BuildQuestDialog(Platform::Ref<Platform::Object> page);
void BuildQuests(Platform::Ref<Platform::Object> page);
void BuildQuestTracker(Platform::Ref<Platform::Object> page);
void TrackQuest(); // a quest with two goals, in each existing tracker
void BuildGuildBuilding(Platform::Ref<Platform::Object> page);
// The playing view.
void BuildHud(Platform::Ref<Platform::Object> page);
Platform::Routine FillHud(DevServer::Server& server);
Platform::Routine PlaceBuilding(DevServer::Server& server); // by the master of a guild
Platform::Routine FillDeath(DevServer::Server& server);
Platform::Routine FillSoul(DevServer::Server& server);
Platform::Routine FillSoulWithHelp(DevServer::Server& server);
void BuildTargetPlayer(Platform::Ref<Platform::Object> page);
void BuildTargetEnemy(Platform::Ref<Platform::Object> page);
void BuildAffects(Platform::Ref<Platform::Object> page);
void BuildPkMode(Platform::Ref<Platform::Object> page);

// A session that plays: see inspector/.
void RegisterInspector();
void BuildInspectedTalk(Platform::Ref<Platform::Object> page);
void BuildInspectedPeople(Platform::Ref<Platform::Object> page);
void BuildInspectedPackets(Platform::Ref<Platform::Object> page);

// Between the start and the game.
void BuildCharacters(Platform::Ref<Platform::Object> page);
void BuildCreation(Platform::Ref<Platform::Object> page, size_t kind, VuriZaz::EnumSex gender);
void BuildEmpire(Platform::Ref<Platform::Object> page, VuriZaz::EnumEmpire empire);
void BuildConsent(Platform::Ref<Platform::Object> page);
void BuildIntroLoading(Platform::Ref<Platform::Object> page);
void BuildDownload(Platform::Ref<Platform::Object> page);
void BuildMapLoading(Platform::Ref<Platform::Object> page);
void BuildLogin(Platform::Ref<Platform::Object> page);
void BuildLoginFull(Platform::Ref<Platform::Object> page);
void BuildLoginLanguages(Platform::Ref<Platform::Object> page);
void BuildLoginRefused(Platform::Ref<Platform::Object> page);
void BuildLoginRemembered(Platform::Ref<Platform::Object> page);
void BuildLoginWorking(Platform::Ref<Platform::Object> page);
void BuildServers(Platform::Ref<Platform::Object> page);
void BuildServersPreparing(Platform::Ref<Platform::Object> page);

// Dialogs and menus.
void BuildAmount(Platform::Ref<Platform::Object> page);
void BuildChangePassword(Platform::Ref<Platform::Object> page);
void BuildDeclareWar(Platform::Ref<Platform::Object> page);
void BuildError(Platform::Ref<Platform::Object> page);
void BuildGrades(Platform::Ref<Platform::Object> page);
void BuildMenu(Platform::Ref<Platform::Object> page);
void BuildModal(Platform::Ref<Platform::Object> page);
void BuildPassword(Platform::Ref<Platform::Object> page);
void BuildQuestion(Platform::Ref<Platform::Object> page);
