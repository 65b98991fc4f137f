#include "ItemWindows.h"
#include "app/NotificationManager.h"
#include "assets/Template.h"
#include "drawing/Backdrop.h"
#include "inspector/PlayedSession.h"
#include "screens/events/PanelEventOkey.h"
#include "screens/events/PopupAttendance.h"
#include "screens/events/PopupDailyEvent.h"
#include "screens/events/PopupNotification.h"
#include "session/GameRequests.h"
#include "webapi/ApiDecryption.h"
#include "webapi/WebSettings.h"

using namespace GameMain;

namespace
{
// Mails, attendance, events, notifications and the card game, for a player on a local server with web services.
class EventPage final : public PlayedSession
{
public:
    std::function<void(MainWindows&)> OpenWindows;
    std::function<void(MainWindows&)> Finish; // called a second later, when the services have replied; null = none

    void Created() override
    {
        PlayedSession::Created();
        NotificationManager::Create(_notifications);
        // Without a server and a region, the mailbox would never finish loading.
        GameData::Instance().SetGameServer(std::make_shared<GameServer>());
        GameData::Instance().SetGameRegion(std::make_shared<GameRegion>());
        UseWebServices();
        API::ApiDecryption::Initialize(API::WebSettings::Current().PassPhrase);
        AddSamples(_environment->server.GameWorld);
    }

private:
    // Adds the samples of the development server, and the player's progress with them.
    static void AddSamples(DevServer::World& world)
    {
        using DevServer::WebAction;
        DevServer::World samples = DevServer::World::Load("devserver/world.json");
        world.web = samples.web;
        world.accounts.front().mails = samples.accounts.front().mails;
        world.accounts.front().mails.pop_back(); // it is for members of a guild
        auto& actions = world.accounts.front().characters[0].webActions;
        actions = {{WebAction::ReadMail, 3},
                   {WebAction::ClaimedMail, 3},
                   {WebAction::ClaimedReward, 1},
                   {WebAction::ClaimedReward, 2},
                   {WebAction::ClaimedReward, 3}};
        const std::chrono::year_month_day today(DevServer::TodayUtc());
        // Days are numbers such as 20261231.
        const int32_t month = int(today.year()) * 10000 + int32_t(unsigned(today.month())) * 100;
        for (int32_t day = 1; day < int32_t(unsigned(today.day())); ++day)
            if (day % 7 != 6) actions.emplace(WebAction::MarkedDay, month + day); // the player has missed some days
        for (const int32_t reward : {1, 2, 3, 5}) // by the number of marked days that it needs
            actions.emplace(WebAction::ClaimedDay, month + reward);
    }

    Routine RunPage() override
    {
        const Ref<MainWindows> windows =
            OpenItemWindows(Host(), {&AddServerCommandWindows, &AddCraftingWindows, &AddEventWindows});
        // The reply has the access to the web services.
        GameRequests::Instance().SendChatPacket("/in_game_mall", CHAT_TYPE_TALKING);
        co_await Until{[] { return GamePlayer::Instance().GetMallUrlParameters().IsValid(); }};
        OpenWindows(*windows);
        co_await Seconds{1};
        if (Finish) Finish(*windows);
        co_await Seconds{0.2f};
    }

    NotificationManager _notifications;
};

void OpenSession(const Ref<Object>& page, std::function<void(MainWindows&)> openWindows,
                 std::function<void(MainWindows&)> finish = {})
{
    page->Add<Backdrop>()->Show(Assets::LoadNow<Template>("Backdrop/Login.xml"));
    const auto session = page->Add<EventPage>();
    session->OpenWindows = std::move(openWindows);
    session->Finish = std::move(finish);
}
}

void BuildMailBox(Ref<Object> page)
{
    OpenSession(page, [](MainWindows& main) {
        main.OpenPopup(EnumMainMenu::MailBox,
                       PageArguments.empty() ? EnumSubMenu::MailBox : EnumSubMenu::SystemMailBox);
    });
}
void BuildDailyEvents(Ref<Object> page)
{
    const auto openThirdTab = [](MainWindows& main) {
        const Ref<Object> window = main.Host()->FindInChildren<UI::PopupDailyEvent::PopupDailyEvent>()->Host();
        window->Find("Tabs")->Child(2)->Get<Toggle>()->Set(true);
    };
    OpenSession(
        page, [](MainWindows& main) { main.OpenPopup(EnumMainMenu::DailyEvent, EnumSubMenu::Default); },
        PageArguments.empty() ? std::function<void(MainWindows&)>() : openThirdTab);
}
void BuildAttendance(Ref<Object> page)
{
    const auto showRewards = [](MainWindows& main) {
        main.Get<PopupAttendance::PopupAttendance>().Host()->Find("Window/Tabs/Rewards")->Get<Button>()->Click();
    };
    OpenSession(
        page, [](MainWindows& main) { main.Open<PopupAttendance::PopupAttendance>(); },
        PageArguments.empty() ? std::function<void(MainWindows&)>() : showRewards);
}
void BuildNotifications(Ref<Object> page)
{
    OpenSession(page, [](MainWindows& main) {
        const auto add = [](EnumNotificationType type, const char* text) {
            NotificationManager::Instance().AddNotification(type, text, false);
        };
        add(EnumNotificationType::Main, "The hunt in Greyfen begins in ten minutes.");
        add(EnumNotificationType::Mall, "New in the item mall: the Raven Cloak.");
        add(EnumNotificationType::Attendance, "Your reward has been sent to you.");
        add(EnumNotificationType::Shop, "Sennet has bought Water of Storms.");
        main.Open<PopupNotification>();
    });
}
void BuildCardGame(Ref<Object> page)
{
    OpenSession(page, [](MainWindows& main) {
        UI::PanelEventOkey& board = main.Open<UI::PanelEventOkey>();
        board.Restart(true);
        // Five cards from the deck to the hand (cell, colour, value), two from there to the field (both cells, colour,
        // value), and the numbers of cards and points.
        for (const char* line : {"d2h 0 1 3", "d2h 1 1 4", "d2h 2 3 1", "d2h 3 1 8", "d2h 4 2 2", "n2f 0 0 1 3",
                                 "n2f 1 1 1 4", "remaincard 9", "point 260"})
            board.OnServerCommand("cards " + std::string(line));
    });
}
