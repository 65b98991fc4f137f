#include "WebFixture.h"
#include "locale/LocalizationManager.h"
#include "model/GameEventToUI.h"
#include "webapi/WebService.h"

using namespace GameMain;
using namespace GameMain::API;
using namespace GameMain::API::Testing;
using testing::ElementsAre;

namespace
{
// The data of the replies: {"count": 7}.
struct Count
{
    int32_t Value = 0;
    static void Fields(auto& self, auto&& json) { json("count", self.Value); }
};
struct PlainCommand final : ApiServerCommand<Count>
{
    explicit PlainCommand(std::string path = "count", float timeout = 5, Method method = Method::Get)
        : ApiServerCommand(method, "http://list/api", path, timeout)
    {
    }
};
struct GameCommand final : GameApiServerCommand<Count>
{
    explicit GameCommand(Method method = Method::Get, std::string path = "count")
        : GameApiServerCommand(method, path, Loading::Shown)
    {
    }
};
struct Commands : WebTest
{
};
}

TEST_F(Commands, CommandsSendAddressAndBody)
{
    std::make_shared<PlainCommand>()->Run();
    std::make_shared<PlainCommand>(" ")->Run();
    std::make_shared<GameCommand>()->Run();
    std::make_shared<GameCommand>(Method::Get, "count?page=2")->Run();
    EXPECT_FALSE(http.last.body);
    std::make_shared<GameCommand>(Method::Post)->Run();
    EXPECT_EQ(http.last.body, R"({"sas":"abc","epochTime":5})");
    playerLink.Sas = "a+b&x=1";
    std::make_shared<GameCommand>()->Run();
    MallUrlParameters::Current = NoPlayer;
    std::make_shared<GameCommand>()->Run();
    EXPECT_EQ(TakeEvents(), "GET:http://list/api/count GET:http://list/api GET:http://game/count?sas=abc&epochTime=5 "
                            "GET:http://game/count?page=2&sas=abc&epochTime=5 POST:http://game/count "
                            "GET:http://game/count?sas=a%2Bb%26x%3D1&epochTime=5 GET:http://game/count");
}

TEST_F(Commands, SetCommandExtendsPath)
{
    const auto command = std::make_shared<PlainCommand>("mailbox");
    command->SetCommand("3/77");
    command->SetCommand("");
    EXPECT_EQ(command->command(), "mailbox/3/77/");
    command->SetCommand("farm", true);
    command->SetApiUrl("http://other/");
    command->Run();
    EXPECT_EQ(TakeEvents(), "GET:http://other/farm");
}

TEST_F(Commands, HeadersDescribeDevice)
{
    LocalizationManager::Release(); // of an earlier test
    std::make_shared<PlainCommand>()->Run();
    const HttpHeaders all{{"Accept-Language", "English"},
                          {"deviceId", "corvane.client"}, // the ID of the program
                          {"version", Device::Version()},
                          {"platform", "Android"},
                          {"Cache-Control", "no-cache"},
                          {"batteryLevel", "0.5"},
                          {"batteryStatus", "Discharging"},
                          {"operatingSystem", "Android 14"},
                          {"operatingSystemFamily", "Other"},
                          {"deviceModel", "Phone 1"},
                          {"deviceName", "My phone"},
                          {"deviceType", "Handheld"},
                          {"deviceUniqueIdentifier", "0123456789abcdef"}};
    EXPECT_EQ(http.last.headers, all);

    Frames(1, 0);
    device.model.reset();
    device.language = "Turkish";
    LocalizationManager texts;
    LocalizationManager::Create(texts);
    std::make_shared<PlainCommand>("count", 5.f, Method::Post)->Run();
    EXPECT_EQ(http.last.headers.front().second, "tr") << "the player's language should be sent";
    EXPECT_EQ(http.last.headers[9].first, "deviceName") << "unknown values should be left out";
    EXPECT_EQ(http.last.headers.back(), (std::pair<std::string, std::string>("Content-Type", "application/json")));
}

TEST_F(Commands, CommandsEndOnceWithAnswerOrTimeout)
{
    // Returns the result, whether the server did what was requested, and the count.
    const auto describe = [](const auto& command) {
        return fmt::format("{} {} {}", command->result(), command->Response.isOK, command->Response.Value);
    };
    EXPECT_EQ(describe(RunWithReply<PlainCommand>(R"({"status": true, "count": 7})")), "0 true 7");
    EXPECT_EQ(describe(RunWithReply<PlainCommand>(R"({"status": false, "count": 7})")), "0 false 0");
    for (const char* broken : {"", "<html>", "[]", "{}", R"({"status": true})", R"({"status": null})",
                               R"({"status": true, "errors": null, "count": 7})"})
        EXPECT_THAT(describe(RunWithReply<PlainCommand>(broken)), testing::StartsWith("1 ")) << broken; // kResult_Error
    log.Take();
    TakeEvents();

    const auto endless = std::make_shared<PlainCommand>("a", /*timeout=*/0.f),
               limited = std::make_shared<PlainCommand>("b");
    limited->SetTimeoutInterval(1); // has no effect, as the command has its own timeout
    EXPECT_EQ(limited->timeoutInterval(), 5);
    EXPECT_EQ(endless->timeoutInterval(), 0);
    for (const auto& command : {endless, limited})
    {
        command->Finished.Add(*this, [](const auto& sender) {
            RecordEvent(fmt::format("{}:{}:{}", sender.command(), sender.result(), sender.error()));
        });
        command->Run();
        EXPECT_TRUE(command->isAllOK()) << "a running command should count as OK";
        EXPECT_ANY_THROW(command->Run());
    }
    TakeEvents();
    clock.Step(4.99);
    Frames(1, 0);
    EXPECT_EQ(TakeEvents(), "");
    clock.Step(0.01);
    Frames(3, 0);
    EXPECT_EQ(TakeEvents(), "b:3:Timeout."); // 3 = kResult_Timeout
    EXPECT_FALSE(limited->isAllOK());
    EXPECT_TRUE(http.waiting[1]->Ended()) << "the request should be aborted";
    clock.Step(1e6);
    http.Answer(R"({"status": true, "count": 1})");
    EXPECT_EQ(TakeEvents(), "a:0:") << "the answer should count even after a long time";
}

TEST_F(Commands, LoadingIndicatorIsShownAndHidden)
{
    GameEventToUI toUI;
    GameEventToUI::Create(toUI);
    toUI.EventLoadingShow.Add(*this, [] { RecordEvent("show"); });
    toUI.EventLoadingHide.Add(*this, [] { RecordEvent("hide"); });
    RunWithReply<GameCommand>("no JSON");
    EXPECT_EQ(TakeEvents(), "GET:http://game/count?sas=abc&epochTime=5 show hide finished");
}

TEST_F(Commands, ErrorsBecomeMessages)
{
    const std::string twoErrors = R"({"status": false, "errors": ["a", "b"], "encrypted": false, "data": null})",
                      noErrors = R"({"status": false, "errors": [], "encrypted": false, "data": null})";
    EXPECT_EQ(RunWithReply<PlainCommand>(twoErrors)->Response.errorMessage, "a\nb\n");
    EXPECT_EQ(RunWithReply<GameCommand>(twoErrors)->Response.errorMessage, "a\nb\n");
    EXPECT_EQ(RunWithReply<PlainCommand>(noErrors)->Response.errorMessage, "");
    EXPECT_EQ(RunWithReply<GameCommand>(noErrors)->Response.errorMessage, std::nullopt);

    const std::pair<int, const char*> rows[] = {
        // error code and key of the message, which is shown itself as no texts are loaded
        {1001, "ATTENDANCE_INVALID_MONTH_OR_YEAR"}, {2004, "ATTENDANCE_DAY_MARKED_SUCCESS"},
        {5002, "ATTENDANCE_UNEXPECTED_ERROR"},      {6003, "ATTENDANCE_UNEXPECTED_ERROR"},
        {7001, "ATTENDANCE_RATE_LIMIT_EXCEEDED"},   {7002, "IP_MARK_RATE_LIMIT_EXCEEDED"},
        {8001, "DAILY_REWARD_EVENT_NOT_FOUND"},     {8007, "DAILY_REWARD_REWARD_CLAIM_EXPIRED"},
        {9003, "MAILBOX_ALREADY_CLAIMED"},          {1234, "ATTENDANCE_UNEXPECTED_ERROR"},
    };
    for (const auto& [code, key] : rows)
        for (const bool status : {false, true})
        {
            const auto command = RunWithReply<GameCommand>(
                fmt::format(R"({{"status":{},"errors":["a"],"errorCode":{},"encrypted":false,"data":{{"count":7}}}})",
                            status, code));
            EXPECT_EQ(command->Response.errorMessage, key);
            EXPECT_EQ(command->Response.isOK, status);
            EXPECT_EQ(command->Response.Value, 0) << "with an error code, the record should stay empty";
        }
    EXPECT_EQ(RunWithReply<GameCommand>(R"({"status":true,"errorCode":0,"encrypted":false,"data":{"count":7}})")
                  ->Response.Value,
              7);
}

TEST_F(Commands, EncryptedAnswersAreDecrypted)
{
    const std::string secret = "AAECAwQFBgcICQoLDA0ODwBdc3+6J6gMrOv+P2d5RDs="; // of {}, made with another tool
    const auto command = RunWithReply<GameCommand>(R"({"status":false,"encrypted":true,"data":")" + secret + R"("})");
    EXPECT_EQ(command->result(), kResult_OK);
    // The decrypted {}, to which the reader adds the encrypted text: see GameApiServerResponse.
    EXPECT_EQ(command->Response.content->Write(), R"({"data_raw":")" + secret + R"("})");

    const std::pair<const char*, const char*> rows[] = {
        // encrypted text and start of the log line
        {"AAEC", "[ApiDecryptionService] Decryption failed: Invalid encrypted data: too short to contain IV."},
        {"no Base64!", "[ApiDecryptionService] Decryption failed: The text is no Base64."},
        {"AAECAwQFBgcICQoLDA0ODwBdc3+6J6gMrOv+P2d5QDs=", "[ApiDecryptionService] Decryption failed: "},
    };
    for (const auto& [text, line] : rows)
    {
        log.Take();
        EXPECT_ANY_THROW(ApiDecryption::Decrypt(text));
        EXPECT_THAT(log.Take(), ElementsAre(testing::StartsWith(line)));
    }
    EXPECT_EQ(ApiDecryption::Decrypt(""), "");
    Count count{7};
    log.Take();
    EXPECT_FALSE(ApiDecryption::TryDecrypt(secret, count)) << "the text lacks the member";
    EXPECT_EQ(count.Value, 0);
    EXPECT_THAT(log.Take(), ElementsAre(testing::StartsWith("[ApiDecryptionService] TryDecrypt failed: ")));
    NoRecord nothing;
    EXPECT_TRUE(ApiDecryption::TryDecrypt(secret, nothing));
    EXPECT_THROW(ApiDecryption::Initialize(""), std::invalid_argument);
}

TEST(WebSettingsTest, LocalAccountIsClearedForOtherServers)
{
    const std::string file = Files::Read("assets/services.json").value_or("");
    const struct
    {
        const char *server, *listServer, *localAccount;
    } rows[] = {
        {"", "http://127.0.0.1:12000/api", "corvane"},
        {"127.0.0.1:5", "http://127.0.0.1:5/api", "corvane"},
        {"https://test.corvane.example", "https://test.corvane.example/api", ""},
    };
    for (const auto& row : rows)
    {
        const WebSettings settings = WebSettings::Read(file, row.server);
        EXPECT_EQ(settings.ListServer, row.listServer);
        EXPECT_EQ(settings.LocalAccount, row.localAccount);
    }
}
