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
    const char* description; // the variants of the page are in quotes, and are checked as well: "guild Members"
    const char* layout;      // its address; "" = none
    void (*build)(Platform::Ref<Platform::Object> page) = nullptr; // gets the layout's object, or an empty one
};
std::span<const Page> AllPages();
void Show(const Page& page, Platform::Ref<Platform::Object> parent);

// A page may be requested with arguments that choose what it shows, such as "guild Members".
struct PageRequest
{
    explicit PageRequest(const std::string& text)
        : name(text.substr(0, text.find(' '))), arguments(text.substr(std::min(text.size(), name.size() + 1)))
    {
    }
    std::string name, arguments;
};
inline std::string PageArguments; // of the page that is shown

// A page keeps such an object until it is ready, for example while it waits for a server. Pictures and checks wait for
// all of them.
struct PendingPage
{
    PendingPage() { ++Count; }
    ~PendingPage() { --Count; }
    static inline int Count = 0;
};
void WaitUntilStill(); // waits for pending pages, and then a second for opening animations

// Creates the singletons that don't exist yet, for as long as the gallery runs. All pages share them.
template<class... Singletons> void CreateShared()
{
    const auto create = []<class T>(T*) {
        static T& instance = *new T;
        if (!T::Instantiated()) T::Create(instance);
    };
    (create(static_cast<Singletons*>(nullptr)), ...);
}

// Opens a world with a flat floor behind the page, for characters to stand on. Returns the world.
Platform::Ref<Platform::Object> OpenTestFloor(Platform::Ref<Platform::Object> page);

// ---- functions that build the pages

void BuildMapPlan(Platform::Ref<Platform::Object> page);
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

// Shows a position on a map. `view` has the map's name, x and y, and the direction in degrees from the north. Height,
// tilt and distance of a fixed camera may follow: "map_a1 484 538 -26 30 20 60".
void ShowLand(Platform::Ref<Platform::Object> page, std::string_view view);
void BuildRavenmoor(Platform::Ref<Platform::Object> page);
void BuildAmberfall(Platform::Ref<Platform::Object> page);
void BuildSilverbrook(Platform::Ref<Platform::Object> page);
void BuildLandRun(Platform::Ref<Platform::Object> page);
void BuildLandAtNight(Platform::Ref<Platform::Object> page);
void BuildLandInSnow(Platform::Ref<Platform::Object> page);
void BuildLandBuilding(Platform::Ref<Platform::Object> page);

// A sheet shows several pictures side by side: of all pages, or of a single page in all languages or on several screen
// sizes.
enum class SheetKind { None, AllPages, Languages, Sizes };
// Sets the size of the sheet in pixels. It gets at least the given width, and as much height as the pictures need.
void ResizeToSheet(const std::string& pageName, SheetKind kind, int& width, int& height);
void ShowSheet(Platform::Ref<Platform::Object> canvas, const std::string& pageName, SheetKind kind);

constexpr int CheckParts = 20;
// Opens the requested page, or all pages if the request is empty, on screens of several sizes and in all languages.
// Prints mistakes and quits. Part 0 means everything; 1 to CheckParts is a share, so that several can run in parallel.
void CheckPages(Platform::Ref<Platform::Object> canvas, const std::string& request, int part);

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
void BuildWornCostumes(Platform::Ref<Platform::Object> page);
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
void TrackQuest(); // adds a quest with two goals to each existing tracker
void BuildGuildBuilding(Platform::Ref<Platform::Object> page);
// The playing view. The routines run once the player has entered the world of the server.
void BuildHud(Platform::Ref<Platform::Object> page);
Platform::Routine FillHud(DevServer::Server& server);
Platform::Routine OpenGuildBuildings(DevServer::Server& server); // those that the master of a guild can place
Platform::Routine ShowDeath(DevServer::Server& server);
Platform::Routine ShowSoul(DevServer::Server& server);
Platform::Routine ShowSoulWithHelp(DevServer::Server& server);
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
void BuildCreation(Platform::Ref<Platform::Object> page, size_t characterClass, VuriZaz::EnumSex gender);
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
