#include "PacketList.h"
#include "Pages.h"
#include "core/Timer.h"
#include "inspector/Area.h"
#include "inspector/Sample.h"
#include "model/EventManager.h"
#include "model/GameChat.h"
#include "model/GameCollection.h"
#include "model/GameData.h"
#include "model/GameEventToInGame.h"
#include "model/GameEventToUI.h"
#include "model/GameExchange.h"
#include "model/GameGuild.h"
#include "model/GameItem.h"
#include "model/GameMail.h"
#include "model/GameMessenger.h"
#include "model/GameOfflineShop.h"
#include "model/GamePlayer.h"
#include "model/GameQuest.h"
#include "model/GameSafeBox.h"
#include "model/GameShop.h"
#include "model/GameSkill.h"
#include "model/events/ConnectionEvents.h"
#include "server/Console.h"
#include "server/Server.h"
#include "session/AccountConnector.h"
#include "session/GameNetworkStream.h"
#include "testing/FakeWorld.h"
#include "text/TextLayout.h"
#include "ui/InputField.h"
#include "ui/Tabs.h"

using namespace Platform;
using namespace GameMain;

namespace
{
constexpr int TalkTab = 1, PeopleTab = 2, PacketTab = 3;

template<class... T> struct Singletons
{
    Singletons() { (T::Create(std::get<T>(all)), ...); }
    std::tuple<T...> all;
};

// The models, a server, and a world that has nobody in it but the player and who trades with him.
struct Surroundings
{
    Singletons<Timer, GameEventToUI, GameEventToInGame, GameData> common;
    Singletons<AccountConnector, GameNetworkStream, GamePlayer, GameSkill, GameItem, GameChat, EventManager, GameQuest, GameMail, GameGuild, GameMessenger,
               GameShop, GameSafeBox, GameExchange, GameCollection, GameOfflineShop>
        models;
    GameMain::Testing::FakeMap map;
    GameMain::Testing::FakeCharacters world;
    GameMain::Testing::FakeEntity hero{0}, partner{SamplePartner, "Odrin"};
    DevServer::Server server{DevServer::World::Read(SampleWorld)};
    std::optional<AtWork> work{std::in_place}; // until the session has seen all

    void Enter(uint32_t vid)
    {
        hero.VID = vid;
        hero.AnswerCanAct = true;
        partner.Level = 70;
        world.Add(hero);
        world.Add(partner);
        world.Main = hero;
    }
};

// The real session with its models.
class InspectedSession final : public Component
{
public:
    void Created() override
    {
        OpenGameData();
        _around = std::make_unique<Surroundings>();
        GameNetworkStream::LoadMap = [](int32_t, int32_t) { GameNetworkStream::Instance().StartGame(); };
        GameEventToInGame::Instance().EventMyCharacterLogin.Add(*this, [this](int32_t, int32_t) {
            _around->Enter(GamePlayer::Instance().GetMainCharacterIndex());
            GamePlayer::Instance().ClearSkillData(true);
        });
        OpenTabs();
        const auto console = Host()->Find("Console")->Get<InputField>();
        console->Submitted.Add(*this, [this, console](const std::string& line) {
            ShowAnswer(line, DevServer::RunCommand(_around->server, line));
            console->Set("");
        });
        ConnectionEvents::Instance().EventPhaseChanged.Add(*this, [this](EnumPhaseNetwork phase) {
            const std::string& name = GamePlayer::Instance().GetName();
            Host()->Find("Phase")->Get<Label>()->SetText((name.empty() ? "Phase " : name + ", phase ") + ReadableName(EnumName(phase), "Phase_"));
        });
        Start(*this, Play());
    }
    void Update(float) override
    {
        GameNetworkStream::Instance().Update();
        ElapsedTimer::SetFrameTime();
        Timer::Instance().Advance();
        Platform::Testing::Seen(); // what the world was told
    }
    void Destroyed() override
    {
        GameNetworkStream::LoadMap = [](int32_t, int32_t) {};
    }

private:
    // The list of packets is always there, and takes the whole height in its own tab.
    void OpenTabs()
    {
        _tabs = Host()->Find("Tabs")->Add<Tabs>();
        for (const auto& tab : Host()->Find("Tabs")->Children()) _tabs->Add(tab->Get<Toggle>(), Host()->Find(tab->Name));
        _tabs->Changed.Add(*this, [this](int tab) {
            Rectangle::Of(*Host()->Find("Last"))->Read(tab == PacketTab ? "fill 16 68 444 12" : "fill 16 566 16 12");
            Packets().RedrawRows(); // as long as they are now
            if (tab != PacketTab) Packets().ScrollTo(int(Packets().DataSource()->Count()) - 1);
        });
        Packets().ItemSelected.Add(*this, [this](int) { _tabs->Set(PacketTab); });
    }
    PacketList& Packets() const { return *Host()->Find("Last/List")->Get<PacketList>(); }

    // In the place of a packet's fields.
    void ShowAnswer(const std::string& line, const std::string& answer)
    {
        if (answer.empty()) return;
        _tabs->Set(PacketTab);
        const auto card = Host()->Find("Packets");
        card->Find("Title")->Get<Label>()->SetText(Escape(line));
        card->Find("About")->Get<Label>()->SetText("The server's answer");
        card->Find("Fields/Content")->Get<Label>()->SetText(Escape(answer));
    }

    Routine Play()
    {
        GameNetworkStream& game = GameNetworkStream::Instance();
        const auto reaches = [&game](EnumPhaseNetwork phase) { return Until{[&game, phase] { return game.GetPhase() == phase; }}; };
        game.SetLoginInfo("corvane", "corvane");
        AccountConnector::Instance().SetLoginInfo("corvane", "corvane");
        AccountConnector::Instance().Connect("127.0.0.1", _around->server.GamePort(), "127.0.0.1", _around->server.AccountPort());
        co_await reaches(Phase_Select);
        game.Send(PacketCGPlayerSelect{0});
        co_await reaches(Phase_Game);

        DevServer::GameVisitor& visitor = *_around->server.Last<DevServer::GameVisitor>();
        UseItems(game, visitor);
        co_await Until{[] { return GamePlayer::Instance().GetGlobalQuickSlotData(LastQuickSlot).Type != SLOT_TYPE_NONE; }};
        TellSample(visitor);
        co_await Until{[] { return GameExchange::Instance().Target.Accept; }};
        game.SendChatPacket("/safebox_password 271828", CHAT_TYPE_TALKING);
        co_await Seconds{0.1f};
        if (_tabs->Index() == PacketTab) Packets().SelectLast("HEADER_CG_CHAT");
        _around->work.reset();
    }

    std::unique_ptr<Surroundings> _around;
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
