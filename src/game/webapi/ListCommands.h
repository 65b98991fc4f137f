#pragma once
#include "core/Dates.h"
#include "model/Farm.h"
#include "model/ServerList.h"
#include "webapi/WebCommand.h"
#include <map>

// Requests to the list server: farm (a group of regions), regions, servers, channels, and the operators' announcements
// and notices. How to run a request: WebCommand.h. `Fields` lists what is read from the reply: see JsonRecord.h.
namespace GameMain::API
{
constexpr float ListServerTimeout = 30; // seconds

template<class Record> struct ListServerCommand : ApiServerCommand<Record>
{
    explicit ListServerCommand(std::string command, float timeout = ListServerTimeout, Method method = Method::Get)
        : ApiServerCommand<Record>(method, WebSettings::Current().ListServer, std::move(command), timeout)
    {
    }
};

struct CheckVersionResponse // is read into the static members of Farm
{
    static void Fields(auto& self, auto&& json) { Farm::Fields(self, json.Inner("data")); }
};
struct CheckVersionCommand final : ListServerCommand<CheckVersionResponse>
{
    CheckVersionCommand() : ListServerCommand("farm", ListServerTimeout, Method::Post) {}
    std::optional<Json> MakeRequestContent() const override;
};

struct RegionResponse
{
    std::vector<std::shared_ptr<GameRegion>> Regions;
    static void Fields(auto& self, auto&& json) { json("data", self.Regions); }
};
struct RegionCommand final : ListServerCommand<RegionResponse> // of the current farm
{
    RegionCommand() : ListServerCommand(fmt::format("region/{}", Farm::FarmId)) {}
};

struct ChannelResponse
{
    std::vector<std::shared_ptr<GameServerChannel>> Channels;
    static void Fields(auto& self, auto&& json) { json("data", self.Channels); }
};
struct ChannelCommand final : ListServerCommand<ChannelResponse>
{
    explicit ChannelCommand(int32_t serverId) : ListServerCommand(fmt::format("server/{}/channels", serverId)) {}
};

struct Announcement // shown before the login
{
    std::string Title, Message;
    bool IsPreNotice = false;     // nothing uses it yet
    LocalTime CreatedAt = NoDate; // never sent

    static void Fields(auto& self, auto&& json)
    {
        json("title", self.Title);
        json("content", self.Message);
        json("is_pre_notice", self.IsPreNotice);
    }
};
struct AnnouncementResponse
{
    std::vector<Announcement> Announcements;
    static void Fields(auto& self, auto&& json) { json("data", self.Announcements); }
};
struct AnnouncementCommand final : ListServerCommand<AnnouncementResponse>
{
    AnnouncementCommand() : ListServerCommand(fmt::format("farm/{}/announcement", Farm::FarmId)) {}
};

struct NoticeResponse // replaces the notices in GameData; if one can't be read, only those before it remain
{
    static void Fields(NoticeResponse&, const JsonRecord& json);
};
struct NoticeService final : ListServerCommand<NoticeResponse> // for the selected server, without a timeout
{
    NoticeService();
};

struct MailBoxLocaleResponse
{
    std::map<std::string, std::string> Locales; // texts by key; if a key comes twice, its first text counts
    static void Fields(MailBoxLocaleResponse& self, const JsonRecord& json);
};
// Texts of mails. Times out as early as the other requests of the mailbox.
struct MailBoxLocaleService final : ListServerCommand<MailBoxLocaleResponse>
{
    explicit MailBoxLocaleService(int32_t serverId)
        : ListServerCommand(fmt::format("server/{}/locales", serverId), DefaultTimeout)
    {
    }
};
}
