#include "log/Analytics.h"
#include "scenes/ScenePreIntro.h"
#include "webapi/ApiDecryption.h"
#include "webapi/RemoteConfig.h"
#include "webapi/WebSettings.h"

namespace GameMain
{
// Requests the operators' settings from the list server, for players whose folder has none.
Routine ScenePreIntro::RequestOperatorSettings()
{
    constexpr double Timeout = 5; // seconds
    const auto reply = Http::Send({.method = "GET",
                                   .url = API::WebSettings::Current().ListServer + "/operators",
                                   .maxBytes = 1 << 20,
                                   .timeout = Timeout});
    co_await Until{[reply] { return reply->Done(); }};
    if (reply->Status() == 200) CloudConfig::Use(reply->Text());
}

Routine ScenePreIntro::StartServices()
{
    if (!CloudConfig::Reachable()) co_await RequestOperatorSettings();
    if (CloudConfig::Reachable())
    {
        co_await CloudConfig::Init("production");
        Analytics::Collect(true);
        if (!CloudConfig::SignedIn()) co_await CloudConfig::SignIn();
    }
    CreateConfiguration();
    co_await CloudConfig::Fetch({}, {}, *this,
                                [](ConfigOrigin origin) { API::RemoteConfig::Instance().ApplyRemoteConfig(origin); });
    Analytics::Event("app_open");
}

void ScenePreIntro::CreateConfiguration()
{
    static std::unique_ptr<API::RemoteConfig> config; // outlives this scene; replaced at each start
    config = std::make_unique<API::RemoteConfig>();
    API::RemoteConfig::Create(*config);
    _hasConfiguration = true;
    try
    {
        API::ApiDecryption::Initialize(API::WebSettings::Current().PassPhrase);
    }
    catch (const std::exception& failure) // no valid key: only encrypted replies can't be read
    {
        Log::Error("ScenePreIntro.CreateConfiguration - {}", failure.what());
    }
}
}
