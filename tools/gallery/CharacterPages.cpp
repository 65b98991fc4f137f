#include "ItemWindows.h"
#include "MouseDriver.h"
#include "actors/Outfit.h"
#include "assets/Template.h"
#include "drawing/Backdrop.h"
#include "inspector/PlayedSession.h"
#include "model/GameEventUIToUI.h"
#include "model/events/QuickBarEvents.h"
#include "screens/character/PanelMyCharacterInfo.h"
#include "screens/character/PanelQuickSlotEdit.h"
#include "screens/character/UIActionBar.h"
#include "server/Console.h"
#include "ui/Clicks.h"
#include "ui/Panel.h"

using namespace GameMain;

namespace
{
// A player on a local server, with all screens of the player's own character.
class CharacterPage final : public PlayedSession
{
public:
    std::function<void(CharacterPage&)> OpenWindows; // opens the screens of the page

    void Created() override
    {
        PlayedSession::Created();
        _hasRace = ChooseRace();
    }
    void Update(float time) override
    {
        if (_hud) _hud->Find("Same")->SetActive(IsSameOnServer());
        PlayedSession::Update(time);
    }
    void Open(EnumSubMenu tab) const { _windows->OpenPopup(EnumMainMenu::Character, tab); }
    void EditQuickSlot(uint8_t index) const
    {
        _windows->Get<PanelQuickSlotEdit>().SetQuickSlotIndex(index);
        _windows->Open<PanelQuickSlotEdit>();
    }
    void LockQuickBar(bool isLocked) const
    {
        GamePlayer::Instance().QuickbarLock = isLocked;
        QuickBarEvents::Instance().QuickbarLock();
    }
    Ref<Object> Hud() const { return _hud; }

private:
    static constexpr uint32_t LastGiven = 70038;

    Routine RunPage() override
    {
        if (_hasRace) MixGrades();
        GamePlayer::Instance().QuickbarLock = true;
        DressHero();
        FillQuickBar();
        co_await Until{[] {
            return GamePlayer::Instance().GetItemCountById(LastGiven) &&
                   GamePlayer::Instance().GetGlobalQuickSlotData(4).Type;
        }};
        _hud = Instantiate(Assets::LoadNow<Template>("gallery/character.xml"), Host());
        _hud->Find("Self")->Get<PanelMyCharacterInfo>()->RefreshAll();
        _windows = OpenItemWindows(Host());
        _windows->Add<PanelQuickSlotEdit>(MainCanvas::Canvas);
        _windows->On(&GameEventUIToUI::EventQuickbarEdit, [this](uint8_t index) { EditQuickSlot(index); });
        WireButtons();
        if (OpenWindows) OpenWindows(*this);
        if (PageArguments == "slow") MaxReplyDelay = 1;
    }

    // Reads race and path after the page's name: "character-skills 7 2" is a druid on the second path.
    bool ChooseRace() const
    {
        std::istringstream words(PageArguments);
        int race, path;
        if (!(words >> race >> path)) return false;
        auto& info = _environment->server.GameWorld.FindAccount("corvane")->characters[0].info;
        info.Job = EnumRace(race);
        info.SkillGroup = uint8_t(path);
        return true;
    }
    void MixGrades() const
    {
        constexpr int Levels[] = {12, 20, 33, 40, 0, 7};
        size_t known = 0;
        for (int32_t id = 1; id < SKILL_MAX_NUM; ++id)
            if (Connection().CurrentCharacter()->skills[size_t(id)].Level &&
                GameSkill::GetSkillType(id) == SKILL_TYPE_ACTIVE)
                DevServer::RunCommand(_environment->server,
                                      fmt::format("skill {} {}", id, Levels[known++ % std::size(Levels)]));
    }

    void DressHero()
    {
        const uint32_t race = GameNetworkStream::Instance().GetMainActorRace();
        const Ref<Actor> body = CreateDisplayActor("Hero", {}, {.Race = race, .Armor = 11210, .Weapon = 19});
        body->Host()->SetActive(false); // only copies of the player are visible
        _environment->character.Actor = body;
        _environment->character.AnswerGetRace = race;
        _environment->character.AnswerGetAlignment = 8420;
        _environment->character.AnswerGetAlignmentGrade = 1;
    }

    // Adds skills, an emotion, and the items that the quick items use.
    void FillQuickBar()
    {
        constexpr QuickSlot slots[] = {
            {SLOT_TYPE_SKILL, 1}, {SLOT_TYPE_SKILL, 4}, {SLOT_TYPE_SKILL, 3}, {SLOT_TYPE_EMOTION, EMOTION_CLAP}};
        for (uint8_t i = 0; i < std::size(slots); ++i)
            GameRequests::Instance().SendQuickSlotAddPacket(uint8_t(i + 1), slots[i].Type, slots[i].Position);
        for (const uint32_t item : {27989u, LastGiven})
            DevServer::RunCommand(_environment->server, fmt::format("give {}", item));
    }

    void WireButtons()
    {
        const auto wire = [this](const char* name, ClickAction act) {
            SetClickActions(*_hud->Find("Open")->Find(name)->Get<Button>(), *this, {std::move(act)});
        };
        const auto toggle = [this](const char* name) { _hud->Find(name)->SetActive(!_hud->Find(name)->Active()); };
        wire("Character", [this] { Open(EnumSubMenu::CharacterInfo); });
        wire("Skills", [this] { Open(EnumSubMenu::CharacterSkill); });
        wire("Bag", [this] { _windows->Open<PanelInventory>(); });
        wire("Edit", [this] { LockQuickBar(!GamePlayer::Instance().QuickbarLock); });
        wire("Ride", [toggle] {
            toggle("QuickBar");
            toggle("QuickBarRide");
        });
        wire("Name", [this, toggle] {
            _environment->character.AnswerGetAlignment = -4200;
            _environment->character.AnswerGetAlignmentGrade = 6;
            toggle("BadName");
        });
    }

    bool IsSameOnServer() const
    {
        const DevServer::Character& own = *Connection().CurrentCharacter();
        const GamePlayer& player = GamePlayer::Instance();
        for (int32_t i = 0; i < int32_t(own.quickSlots.size()); ++i)
            if (own.quickSlots[size_t(i)] != player.GetGlobalQuickSlotData(i)) return false;
        constexpr EnumPointTypes points[] = {POINT_ST,    POINT_HT,        POINT_DX,
                                             POINT_IQ,    POINT_STAT,      POINT_STAT_RESET_COUNT,
                                             POINT_SKILL, POINT_SUB_SKILL, POINT_HORSE_SKILL};
        return std::ranges::all_of(
            points, [&](EnumPointTypes point) { return own.points[size_t(point)] == player.GetStatus(point); });
    }

    bool _hasRace = false;
    Ref<Object> _hud;
    Ref<MainWindows> _windows;
};

void OpenSession(const Ref<Object>& page, std::function<void(CharacterPage&)> openWindows)
{
    page->Add<Backdrop>()->Show(Assets::LoadNow<Template>("Backdrop/Login.xml"));
    page->Add<CharacterPage>()->OpenWindows = std::move(openWindows);
}
}

// a window, and nothing else.
static void PlayAlone(const Ref<Object>& page, const std::function<void(CharacterPage&)>& openWindows)
{
    OpenSession(page, [openWindows](CharacterPage& play) {
        play.Hud()->SetActive(false);
        openWindows(play);
    });
}

void BuildCharacter(Ref<Object> page) { OpenSession(page, {}); }
void BuildCharacterInfo(Ref<Object> page)
{
    PlayAlone(page, [](CharacterPage& play) { play.Open(EnumSubMenu::CharacterInfo); });
}
void BuildSkills(Ref<Object> page)
{
    PlayAlone(page, [](CharacterPage& play) { play.Open(EnumSubMenu::CharacterSkill); });
}
void BuildQuickSlot(Ref<Object> page)
{
    PlayAlone(page, [](CharacterPage& play) { play.EditQuickSlot(2); });
}
void BuildQuickBar(Ref<Object> page) // open for changes, with one skill in cooldown
{
    OpenSession(page, [](CharacterPage& play) {
        GamePlayer::Instance().RunCoolTime(4);
        play.LockQuickBar(false);
    });
}
void BuildActionBar(Ref<Object> page)
{
    PlayAlone(page, [](CharacterPage& play) {
        const Ref<UIActionBar> bar = OpenScreen<UIActionBar>(play.Host());
        QuickBarEvents::Instance().EventRefreshQuickSlot.Add(*bar, [bar](int32_t) { bar->RefreshQuickSlot(); });
        OpenScreen<UIInventoryX>(play.Host())->Host()->Add<MouseDriver>();
    });
}
