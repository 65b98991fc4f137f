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

// Base of the tests for windows of the web services, which answer when the test says so.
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
                told += text.substr(0, text.find('\n')) + ";";
                answerOk = ok;
            });
        RewardEvents::Instance().EventShowRewardView.Add(
            *canvas, [this](const auto&, const std::vector<GameItemData>& items, bool, const auto&) {
                for (const GameItemData& item : items)
                    told += fmt::format("{} x{};", item.Vnum, item.Count);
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

    // The requests since the last call, without their server and player: "claim/12;".
    std::string Sent()
    {
        std::string all;
        std::istringstream requests(TakeEvents());
        for (std::string word; requests >> word;)
            if (const size_t player = word.find("/3/7"); player != word.npos)
                all += word.substr(player + 4, word.find('?') - player - 4) + ";";
        return all;
    }
    std::string Told() { return std::exchange(told, {}); } // dialog texts and rewards since the last call
    void Answer(Json data)
    {
        http->Answer(Json(Json::Object{{"status", true}, {"encrypted", false}, {"data", std::move(data)}}).Write());
    }
    void Break() // answers as a failing gateway does
    {
        http->Answer("<html>Bad gateway</html>", 502);
        EXPECT_EQ(log.Take().size(), 1u);
    }
    void Refuse(int32_t code)
    {
        http->Answer(fmt::format(R"({{"status":false,"encrypted":false,"errorCode":{},"data":null}})", code));
    }

    Platform::Testing::TemporaryFolder folder; // for downloaded pictures
    API::RemoteConfig config;
    std::optional<Platform::Testing::FakeHttp> http;
    std::string told;
    std::function<void()> answerOk;
};
}
