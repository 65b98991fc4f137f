#include "inspector/PlayedSession.h"
#include "assets/OwnFile.h"
#include "machine/Random.h"
#include "runtime/Clock.h"
#include "server/connections/GameConnection.h"
#include "webapi/WebSettings.h"

using namespace Platform;
using namespace GameMain;

void GameEnvironment::AddCharacters(uint32_t playerVid)
{
    character.VID = playerVid;
    character.AnswerCanAct = true;
    partner.Level = 70;
    world.Add(character);
    world.Add(partner);
    world.Main = character;
}

void PlayedSession::Created()
{
    OpenGameData();
    _environment = std::make_unique<GameEnvironment>(SampleWorld);
    GameEventToInGame::Instance().EventMyCharacterLogin.Add(*this, [this](int32_t, int32_t) {
        _environment->AddCharacters(GamePlayer::Instance().GetMainCharacterIndex());
        GamePlayer::Instance().ClearSkillData(true); // as the main scene does: gives the character its class's skills
    });
    Start(*this, EnterGame());
}

void PlayedSession::Update(float)
{
    if (Clock::Time() >= _nextUpdate)
    {
        GameNetworkStream::Instance().Update();
        if (MaxReplyDelay > 0) _nextUpdate = Clock::Time() + Random::Float(0, MaxReplyDelay);
    }
    ElapsedTimer::SetFrameTime();
    Timer::Instance().Advance();
    Platform::Testing::TakeEvents(); // clears the recorded calls
}

Routine PlayedSession::EnterGame()
{
    co_await NextFrame{}; // meanwhile the page gets its contents
    GameNetworkStream& game = GameNetworkStream::Instance();
    const auto phaseReached = [&game](EnumPhaseNetwork phase) {
        return Until{[&game, phase] { return game.GetPhase() == phase; }};
    };
    game.SetLoginInfo("corvane", "corvane");
    AccountConnector::Instance().SetLoginInfo("corvane", "corvane");
    AccountConnector::Instance().Connect("127.0.0.1", _environment->server.GamePort(), "127.0.0.1",
                                         _environment->server.AccountPort());
    co_await phaseReached(Phase_Select);
    game.Send(PacketCGPlayerSelect{0});
    co_await phaseReached(Phase_Game);
    co_await RunPage();
    co_await NextFrame{};
    _environment->pending.reset();
}

void PlayedSession::UseWebServices() const
{
    API::WebSettings::Use(API::WebSettings::Read(*LoadOwnFile("services.json"),
                                                 fmt::format("127.0.0.1:{}", _environment->server.Web->Port())));
}

DevServer::GameConnection& PlayedSession::Connection() const
{
    return *_environment->server.Last<DevServer::GameConnection>();
}
