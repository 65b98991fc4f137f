#include "inspector/PlayedSession.h"
#include "assets/OwnFile.h"
#include "machine/Random.h"
#include "runtime/Clock.h"
#include "server/connections/GameConnection.h"
#include "webapi/WebSettings.h"

using namespace Platform;
using namespace GameMain;

void Surroundings::Enter(uint32_t vid)
{
    hero.VID = vid;
    hero.AnswerCanAct = true;
    partner.Level = 70;
    world.Add(hero);
    world.Add(partner);
    world.Main = hero;
}

void PlayedSession::Created()
{
    OpenGameData();
    _around = std::make_unique<Surroundings>(SampleWorld);
    GameEventToInGame::Instance().EventMyCharacterLogin.Add(*this, [this](int32_t, int32_t) {
        _around->Enter(GamePlayer::Instance().GetMainCharacterIndex());
        GamePlayer::Instance().ClearSkillData(true);
    });
    Start(*this, Enter());
}

void PlayedSession::Update(float)
{
    if (Clock::Time() >= _nextAnswer)
    {
        GameNetworkStream::Instance().Update();
        if (MostDelay > 0) _nextAnswer = Clock::Time() + Random::Float(0, MostDelay);
    }
    ElapsedTimer::SetFrameTime();
    Timer::Instance().Advance();
    Platform::Testing::TakeEvents(); // clears the recorded calls
}

Routine PlayedSession::Enter()
{
    co_await NextFrame{}; // meanwhile the page gets its contents
    GameNetworkStream& game = GameNetworkStream::Instance();
    const auto reaches = [&game](EnumPhaseNetwork phase) {
        return Until{[&game, phase] { return game.GetPhase() == phase; }};
    };
    game.SetLoginInfo("corvane", "corvane");
    AccountConnector::Instance().SetLoginInfo("corvane", "corvane");
    AccountConnector::Instance().Connect("127.0.0.1", _around->server.GamePort(), "127.0.0.1",
                                         _around->server.AccountPort());
    co_await reaches(Phase_Select);
    game.Send(PacketCGPlayerSelect{0});
    co_await reaches(Phase_Game);
    co_await Play();
    co_await NextFrame{};
    _around->work.reset();
}

void PlayedSession::UseWebServices() const
{
    API::WebSettings::Use(API::WebSettings::Read(*LoadOwnFile("services.json"),
                                                 fmt::format("127.0.0.1:{}", _around->server.Web->Port())));
}

DevServer::GameConnection& PlayedSession::Connection() const
{
    return *_around->server.Last<DevServer::GameConnection>();
}
