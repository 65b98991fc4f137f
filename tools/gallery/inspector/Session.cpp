#include "PacketList.h"
#include "Pages.h"
#include "inspector/Areas.h"
#include "inspector/PlayedSession.h"
#include "inspector/ReadableName.h"
#include "inspector/Sample.h"
#include "model/events/ConnectionEvents.h"
#include "server/Console.h"
#include "server/connections/GameConnection.h"
#include "text/TextLayout.h"
#include "ui/InputField.h"
#include "ui/Tabs.h"

using namespace Platform;
using namespace GameMain;

namespace
{
constexpr int TalkTab = 1, PeopleTab = 2, PacketTab = 3; // 0 is the character

// Shows a session with all its models and packets, and has a field for commands to the server.
class InspectedSession final : public PlayedSession
{
public:
    void Created() override
    {
        PlayedSession::Created();
        OpenTabs();
        const auto console = Host()->Find("Console")->Get<InputField>();
        console->Submitted.Add(*this, [this, console](const std::string& line) {
            ShowReply(line, DevServer::RunCommand(_environment->server, line));
            console->Set("");
        });
        ConnectionEvents::Instance().EventPhaseChanged.Add(*this, [this](EnumPhaseNetwork phase) {
            const std::string& name = GamePlayer::Instance().GetName();
            Host()->Find("Phase")->Get<Label>()->SetText((name.empty() ? "Phase " : name + ", phase ") +
                                                         ReadableName(EnumName(phase), "Phase_"));
        });
    }

private:
    // The list of packets is always visible, and takes the whole height in its own tab.
    void OpenTabs()
    {
        _tabs = Host()->Find("Tabs")->Add<Tabs>();
        for (const auto& tab : Host()->Find("Tabs")->Children())
            _tabs->Add(tab->Get<Toggle>(), Host()->Find(tab->Name));
        _tabs->Changed.Add(*this, [this](int tab) {
            Rectangle::Of(*Host()->Find("Last"))->Read(tab == PacketTab ? "fill 16 68 444 12" : "fill 16 566 16 12");
            Packets().RedrawRows(); // the text in them is cut to the width
            if (tab != PacketTab) Packets().ScrollTo(int(Packets().DataSource()->Count()) - 1);
        });
        Packets().ItemSelected.Add(*this, [this](int) { _tabs->Set(PacketTab); });
    }
    PacketList& Packets() const { return *Host()->Find("Last/List")->Get<PacketList>(); }

    // Shows the reply to a command in place of a packet's fields.
    void ShowReply(const std::string& line, const std::string& reply)
    {
        if (reply.empty()) return;
        _tabs->Set(PacketTab);
        const auto card = Host()->Find("Packets");
        card->Find("Title")->Get<Label>()->SetText(Escape(line));
        card->Find("About")->Get<Label>()->SetText("The server's answer");
        card->Find("Fields/Content")->Get<Label>()->SetText(Escape(reply));
    }

    Routine RunPage() override
    {
        GameNetworkStream& game = GameNetworkStream::Instance();
        DevServer::GameConnection& connection = Connection();
        UseSampleItems(game, connection);
        co_await Until{
            [] { return GamePlayer::Instance().GetGlobalQuickSlotData(LastQuickSlot).Type != SLOT_TYPE_NONE; }};
        SendSampleData(connection);
        co_await Until{[] { return GameExchange::Instance().Target.Accept; }}; // arrives last
        game.SendChatPacket("/safebox_password 271828", CHAT_TYPE_TALKING);    // the list shows it as stars
        co_await Seconds{0.1f};
        if (_tabs->Index() == PacketTab) Packets().SelectLast("HEADER_CG_CHAT");
    }

    Ref<Tabs> _tabs;
};
}

void RegisterInspector()
{
    RegisterComponent<InspectedSession>("InspectedSession");
    RegisterCharacterAreas();
    RegisterTalkAreas();
    RegisterPeopleAreas();
}

void BuildInspectedTalk(Ref<Object> page) { page->Find("Tabs")->Get<Tabs>()->Set(TalkTab); }
void BuildInspectedPeople(Ref<Object> page) { page->Find("Tabs")->Get<Tabs>()->Set(PeopleTab); }
void BuildInspectedPackets(Ref<Object> page) { page->Find("Tabs")->Get<Tabs>()->Set(PacketTab); }
