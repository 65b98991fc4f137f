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
    std::function<void(CharacterPage&)> OpenWindows; // called once the player is in the game; null = none

    void Created() override
    {
        PlayedSession::Created();
        _hasRequestedRace = ReadRequestedRace();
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
    static constexpr uint32_t StarFinder = 27989, CapeOfCourage = 70038; // items that special buttons of the bar use
    static constexpr int32_t LastFilledSlot = 4;                         // of the quick bar

    Routine RunPage() override
    {
        if (_hasRequestedRace) SetSkillLevels();
        GamePlayer::Instance().QuickbarLock = true;
        CreateCharacterModel();
        FillQuickBar();
        co_await Until{[] {
            return GamePlayer::Instance().GetItemCountById(CapeOfCourage) &&
                   GamePlayer::Instance().GetGlobalQuickSlotData(LastFilledSlot).Type;
        }};
        _hud = Instantiate(Assets::LoadNow<Template>("gallery/character.xml"), Host());
        _hud->Find("Self")->Get<PanelMyCharacterInfo>()->RefreshAll();
        _windows = OpenItemWindows(Host());
        _windows->Add<PanelQuickSlotEdit>(MainCanvas::Canvas);
        _windows->On(&GameEventUIToUI::EventQuickbarEdit, [this](uint8_t index) { EditQuickSlot(index); });
        ConnectButtons();
        if (OpenWindows) OpenWindows(*this);
        if (PageArguments == "slow") MaxReplyDelay = 1;
    }

    // Reads race and path from the arguments: "character-skills 7 2" is a male shaman on the second path. Returns false
    // without them.
    bool ReadRequestedRace() const
    {
        std::istringstream words(PageArguments);
        int race, path;
        if (!(words >> race >> path)) return false;
        auto& info = _environment->server.GameWorld.FindAccount("corvane")->characters[0].info;
        info.Job = EnumRace(race);
        info.SkillGroup = uint8_t(path);
        return true;
    }
    // Gives the skills different levels, so that the page shows skills of all grades.
    void SetSkillLevels() const
    {
        constexpr int Levels[] = {12, 20, 33, 40, 0, 7};
        size_t count = 0;
        for (int32_t id = 1; id < SKILL_MAX_NUM; ++id)
            if (Connection().CurrentCharacter()->skills[size_t(id)].Level &&
                GameSkill::GetSkillType(id) == SKILL_TYPE_ACTIVE)
                DevServer::RunCommand(_environment->server,
                                      fmt::format("skill {} {}", id, Levels[count++ % std::size(Levels)]));
    }

    void CreateCharacterModel()
    {
        const uint32_t race = GameNetworkStream::Instance().GetMainActorRace();
        const Ref<Actor> body = CreateDisplayActor("Hero", {}, {.Race = race, .Armor = 11210, .Weapon = 19});
        body->Host()->SetActive(false); // only copies of the player are visible
        _environment->character.Actor = body;
        _environment->character.AnswerGetRace = race;
        _environment->character.AnswerGetAlignment = 8420;
        _environment->character.AnswerGetAlignmentGrade = 1; // 0 = best, 8 = worst
    }

    // Adds skills and an emotion, and gives the player the items for the special buttons.
    void FillQuickBar()
    {
        constexpr QuickSlot slots[] = {
            {SLOT_TYPE_SKILL, 1}, {SLOT_TYPE_SKILL, 4}, {SLOT_TYPE_SKILL, 3}, {SLOT_TYPE_EMOTION, EMOTION_CLAP}};
        for (uint8_t i = 0; i < std::size(slots); ++i)
            GameRequests::Instance().SendQuickSlotAddPacket(uint8_t(i + 1), slots[i].Type, slots[i].Position);
        for (const uint32_t item : {StarFinder, CapeOfCourage})
            DevServer::RunCommand(_environment->server, fmt::format("give {}", item));
    }

    void ConnectButtons()
    {
        const auto connect = [this](const char* name, ClickAction action) {
            SetClickActions(*_hud->Find("Open")->Find(name)->Get<Button>(), *this, {std::move(action)});
        };
        const auto toggle = [this](const char* name) { _hud->Find(name)->SetActive(!_hud->Find(name)->Active()); };
        connect("Character", [this] { Open(EnumSubMenu::CharacterInfo); });
        connect("Skills", [this] { Open(EnumSubMenu::CharacterSkill); });
        connect("Bag", [this] { _windows->Open<PanelInventory>(); });
        connect("Edit", [this] { LockQuickBar(!GamePlayer::Instance().QuickbarLock); });
        connect("Ride", [toggle] {
            toggle("QuickBar");
            toggle("QuickBarRide");
        });
        connect("Name", [this, toggle] {
            _environment->character.AnswerGetAlignment = -4200;
            _environment->character.AnswerGetAlignmentGrade = 6;
            toggle("BadName");
        });
    }

    // Whether the client shows the same quick slots and points as the server has. Scripts wait for it.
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

    bool _hasRequestedRace = false;
    Ref<Object> _hud; // null until the player is in the game
    Ref<MainWindows> _windows;
};

void OpenSession(const Ref<Object>& page, std::function<void(CharacterPage&)> openWindows)
{
    page->Add<Backdrop>()->Show(Assets::LoadNow<Template>("Backdrop/Login.xml"));
    page->Add<CharacterPage>()->OpenWindows = std::move(openWindows);
}
}

// Shows only the windows that `openWindows` opens, without the buttons of the page.
static void OpenWithoutHud(const Ref<Object>& page, const std::function<void(CharacterPage&)>& openWindows)
{
    OpenSession(page, [openWindows](CharacterPage& session) {
        session.Hud()->SetActive(false);
        openWindows(session);
    });
}

void BuildCharacter(Ref<Object> page) { OpenSession(page, {}); }
void BuildCharacterInfo(Ref<Object> page)
{
    OpenWithoutHud(page, [](CharacterPage& session) { session.Open(EnumSubMenu::CharacterInfo); });
}
void BuildSkills(Ref<Object> page)
{
    OpenWithoutHud(page, [](CharacterPage& session) { session.Open(EnumSubMenu::CharacterSkill); });
}
void BuildQuickSlot(Ref<Object> page)
{
    OpenWithoutHud(page, [](CharacterPage& session) { session.EditQuickSlot(/*index=*/2); });
}
void BuildQuickBar(Ref<Object> page) // open for changes, with one skill in cooldown
{
    OpenSession(page, [](CharacterPage& session) {
        constexpr int32_t Skill = 4;
        GamePlayer::Instance().RunCoolTime(Skill);
        session.LockQuickBar(false);
    });
}
void BuildActionBar(Ref<Object> page)
{
    OpenWithoutHud(page, [](CharacterPage& session) {
        const Ref<UIActionBar> bar = OpenScreen<UIActionBar>(session.Host());
        QuickBarEvents::Instance().EventRefreshQuickSlot.Add(*bar, [bar](int32_t) { bar->RefreshQuickSlot(); });
        OpenScreen<UIInventoryX>(session.Host())->Host()->Add<MouseDriver>();
    });
}
