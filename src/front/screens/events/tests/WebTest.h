#pragma once
#include "machine/Files.h"
#include "model/events/PopupEvents.h"
#include "model/events/RewardEvents.h"
#include "screens/crafts/tests/CraftTest.h"
#include "server/web/WebServices.h"
#include "testing/FakeWeb.h"
#include "testing/Fakes.h"
#include "webapi/RemoteConfig.h"
#include "webapi/WebSettings.h"

namespace GameMain::Testing
{
using DevServer::AttachedItem;

// Base of the tests for windows of the web services. Each request waits until the test replies to it, the oldest first.
struct WebTest : CraftTest
{
    void SetUp() override
    {
        CraftTest::SetUp();
        API::WebSettings::Use(API::WebSettings::Read(*Files::Read("assets/services.json"), "game"));
        player.SetMallUrlParameters(
            {.BaseUrl = {}, .PlayerId = 7, .CountryCode = {}, .ServerId = 3, .EpochTime = 5, .Sas = "abc"});
        PopupEvents::Instance().EventShowDialog.Add(
            *canvas, [this](const std::string& text, const std::function<void()>& ok, const auto&) {
                shownMessages += text.substr(0, text.find('\n')) + ";";
                confirmDialog = ok;
            });
        RewardEvents::Instance().EventShowRewardView.Add(
            *canvas, [this](const auto&, const std::vector<GameItemData>& items, bool, const auto&) {
                for (const GameItemData& item : items)
                    shownMessages += fmt::format("{} x{};", item.Vnum, item.Count);
            });
        http.emplace();
    }
    Ref<MainWindows> OpenWindows() override
    {
        RegisterEventScreens();
        API::RemoteConfig::Create(config);
        return MainWindows::OpenOnly(canvas, {&AddCraftingWindows, &AddEventWindows});
    }
    void TearDown() override
    {
        http.reset();
        CraftTest::TearDown();
    }

    // Returns the ends of the requested addresses since the last call: "/claim/12;".
    std::string TakeWebRequests()
    {
        constexpr std::string_view ServerAndPlayer = "/3/7"; // as in SetUp(); comes before what the test wants to know
        std::string all;
        std::istringstream requests(TakeEvents());
        for (std::string request; requests >> request;)
        {
            const size_t found = request.find(ServerAndPlayer);
            if (found == request.npos) continue;
            const size_t start = found + ServerAndPlayer.size();
            all += request.substr(start, request.find('?') - start) + ";";
        }
        return all;
    }
    // Returns the first lines of dialogs, and the rewards that the player has seen since the last call: "27001 x5;".
    std::string TakeMessages() { return std::exchange(shownMessages, {}); }
    void Reply(Json data)
    {
        http->Answer(Json(Json::Object{{"status", true}, {"encrypted", false}, {"data", std::move(data)}}).Write());
    }
    void ReplyBadGateway() // as a server that can't be reached
    {
        http->Answer("<html>Bad gateway</html>", 502);
        EXPECT_EQ(log.Take().size(), 1u);
    }
    void ReplyError(int32_t code) // as a server that refuses the request
    {
        http->Answer(fmt::format(R"({{"status":false,"encrypted":false,"errorCode":{},"data":null}})", code));
    }

    Platform::Testing::TemporaryFolder folder; // for downloaded pictures
    API::RemoteConfig config;
    std::optional<Platform::Testing::FakeHttp> http;
    std::string shownMessages;
    std::function<void()> confirmDialog; // the action of OK in the latest dialog
};
}
