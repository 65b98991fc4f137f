#include "webapi/ListCommands.h"
#include "machine/Device.h"
#include "model/GameData.h"

namespace GameMain::API
{
std::optional<Json> CheckVersionCommand::MakeRequestContent() const
{
    // Corvane2 is the name under which the list server knows this game.
    return Json::Object{{"version", Device::Version()}, {"platform", Device::PlatformName()}, {"farm", "Corvane2"}};
}

namespace
{
int32_t SelectedServerId()
{
    const auto server = GameData::Instance().GetGameServer();
    if (!server) throw std::logic_error("No server is chosen");
    return server->Id;
}
}

constexpr float NoTimeout = 0; // nobody waits for notices: the game fetches them in the background
NoticeService::NoticeService() : ListServerCommand(fmt::format("server/{}/notices", SelectedServerId()), NoTimeout) {}

void NoticeResponse::Fields(NoticeResponse&, const JsonRecord& json)
{
    const auto& entries = json.List("data"); // first, as it may throw
    GameData& data = GameData::Instance();
    data.Notices.clear();
    for (const Json& entry : entries)
    {
        GameNotice notice;
        GameNotice::Fields(notice, JsonRecord(entry));
        // Keeps the state of a notice that is known already, such as how often it was shown.
        data.DictNoticeData.try_emplace(notice.Id, GameNoticeData{.NoticeId = notice.Id});
        data.Notices.push_back(std::move(notice));
    }
}

void MailBoxLocaleResponse::Fields(MailBoxLocaleResponse& self, const JsonRecord& json)
{
    for (const Json& entry : json.List("data"))
    {
        const JsonRecord locale(entry);
        std::string key, value;
        locale("key", key);
        locale("value", value);
        self.Locales.try_emplace(key, value);
    }
}
}
