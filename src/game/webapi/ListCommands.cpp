#include "webapi/ListCommands.h"
#include "machine/Device.h"
#include "model/GameData.h"

namespace GameMain::API
{
std::optional<Json> CheckVersionCommand::MakeRequestContent() const
{
    return Json::Object{{"version", Device::Version()}, {"platform", Device::PlatformName()}, {"farm", "Corvane2"}};
}

namespace
{
int32_t ChosenServer()
{
    const auto server = GameData::Instance().GetGameServer();
    return server ? server->Id : throw std::logic_error("No server is chosen");
}
}

NoticeService::NoticeService() : ListServerCommand(fmt::format("server/{}/notices", ChosenServer()), 0) {}

void NoticeResponse::Fields(NoticeResponse&, const JsonRecord& json)
{
    const auto& list = json.List("data");
    GameData& data = GameData::Instance();
    data.Notices.clear();
    for (const Json& entry : list)
    {
        GameNotice notice;
        GameNotice::Fields(notice, JsonRecord(entry));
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
