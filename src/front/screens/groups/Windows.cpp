#include "locale/TR.h"
#include "model/GameChat.h"
#include "model/GameEventToUI.h"
#include "model/GameGuild.h"
#include "model/GamePlayer.h"
#include "model/events/PopupEvents.h"
#include "scenes/MainWindows.h"
#include "screens/groups/GuildPrompts.h"
#include "screens/groups/GuildWarBoards.h"
#include "screens/groups/PanelParty.h"
#include "screens/hud/PanelTargetGUI.h"
#include "session/GameRequests.h"
#include "ui/controls/StatusBoards.h"

namespace GameMain
{
namespace
{
void AddPartyWindows(MainWindows& main)
{
    main.AddPanel<PanelParty>(MainCanvas::Canvas).IsEnemyShown = [&main] {
        return main.IsOpen<PanelTargetGUI>() && main.Get<PanelTargetGUI>().IsShowingEnemy();
    };
    main.On(&GameEventToUI::EventPartyInvite, [&main](uint32_t vid, const std::string& name) {
        const auto answer = [vid, name](bool isAccepted) {
            constexpr float MaxDistance = 50;                                        // units
            const float distance = GamePlayer::Instance().GetCharacterDistance(vid); // -1 = one of the two isn't here
            const bool isNear = distance >= 0 && distance <= MaxDistance;
            GameRequests::Instance().SendPartyInviteAnswerPacket(vid, isAccepted && isNear);
            if (isAccepted && !isNear)
                PopupEvents::Instance().OnErrorMessage(
                    TR::LocalizeGame("PARTY_TOO_FAR", GameChat::RemoveRichText(name)));
        };
        main.Get<UI::Dialogs::PopupDialogInfo>().ShowRequest(
            TR::LocalizeGame("CHAT_PARTY"),
            GameChat::RemoveRichText(name) + " " + TR::LocalizeGame("PARTY_DO_YOU_JOIN"), answer);
    });
}

void AddGuildWindows(MainWindows& main)
{
    main.Add<GuildPrompts>(MainCanvas::Canvas3);
    main.OnButton("PanelMenu/ButtonGuild", [&main] {
        if (GameGuild::Instance().GetGuildId())
            main.OpenPopup(EnumMainMenu::Guild, EnumSubMenu::Guild);
        else
            main.ShowInfo(TR::LocalizeGame("GUILD_YOU_DO_NOT_JOIN"));
    });
    main.On(&GameEventToUI::EventGuildInvite, [&main](uint32_t guildId, const std::string& guildName) {
        const auto answer = [guildId](bool isAccepted) {
            GameRequests::Instance().SendGuildInviteAnswerPacket(guildId, isAccepted);
        };
        main.Get<UI::Dialogs::PopupDialogInfo>().ShowRequest(
            TR::LocalizeInterface("GUILD_INFO"),
            GameChat::RemoveRichText(guildName) + " " + TR::LocalizeGame("GUILD_DO_YOU_JOIN"), answer);
    });
    main.On(&GameEventToUI::EventGuildCreateRequest, [&main] { main.Get<GuildPrompts>().OpenNameDialog(); });
}

void AddGuildWarWindows(MainWindows& main)
{
    GuildWarBoards& boards = main.AddPanel<GuildWarBoards>(MainCanvas::Canvas);
    boards.IsAreaOccupied = [&main] { return main.IsOpen<PanelTimer>(); };
    main.OnMapLoading([&boards] { boards.Clear(); });
    main.On(&GameEventToUI::EventGuildWarStart,
            [&boards](uint32_t own, uint32_t opponent) { boards.StartWar(own, opponent); });
    main.On(&GameEventToUI::EventGuildWarEnd,
            [&boards](uint32_t own, uint32_t opponent) { boards.EndWar(own, opponent); });
    main.On(&GameEventToUI::EventGuildWarPoint, [&boards](uint32_t gaining, uint32_t opponent, int32_t points) {
        boards.SetScore(gaining, opponent, points);
    });
    main.On(&GameEventToUI::EventGuildWarUpdateMemberCount,
            [&boards](uint32_t guild1, int32_t count1, uint32_t guild2, int32_t count2, int32_t) {
                boards.UpdateMemberCounts(guild1, count1, guild2, count2);
            });
    main.OnCommandPrefix("WarUC", [&boards](const CommandWords& words) { // the command also has the number of observers
        uint32_t guild1 = 0, guild2 = 0;
        int32_t count1 = 0, count2 = 0, observers = 0;
        if (words.Read(1, guild1, count1, guild2, count2, observers))
            boards.UpdateMemberCounts(guild1, count1, guild2, count2);
    });
    main.On(&GameEventToUI::EventGuildWarRecvDeclare,
            [&main](uint32_t guildId, uint32_t type) { main.Get<GuildPrompts>().OpenWarRequest(guildId, type); });
    main.On(&GameEventToUI::EventGuildWarSendDeclare, [] {}); // nothing to show yet; without a handler, it is logged
}
}

void AddGroupWindows(MainWindows& main)
{
    AddPartyWindows(main);
    AddGuildWindows(main);
    AddGuildWarWindows(main);
}
}
