#include "Pages.h"
#include "assets/Template.h"
#include "model/GameData.h"
#include "scenes/ServerSelectPanel.h"
#include "web/Http.h"

using namespace GameMain;

namespace
{
struct SilentWeb final : HttpTransport // never replies, so that the sample servers stay as they are
{
    void Send(HttpCall, std::shared_ptr<HttpRequest>) override {}
};

void OpenServers(Ref<Object> page, std::vector<std::shared_ptr<GameServerGroup>> groups)
{
    OpenGameData();
    BuildLoginBackdrop(page);
    static std::optional<GameData> data;
    GameData::Create(data.emplace());
    static SilentWeb web;
    Http::Use(web);
    std::vector<std::shared_ptr<GameRegion>> regions;
    for (const char* name : {"Westmark", "Southern Isles", "High Steppe"})
        regions.push_back(std::make_shared<GameRegion>(int(regions.size()) + 1, name));
    regions.front()->ServerGroups = std::move(groups);
    OpenScreen<ServerSelectPanel>(page)->Open(regions);
}
}

void BuildServers(Ref<Object> page)
{
    const auto group = std::make_shared<GameServerGroup>();
    for (const char* name :
         {"Ravenmoor", "Amberfall", "Old Harbour", "Thornwatch", "Greyfen", "Silverbrook", "Emberhollow", "Frostgate"})
    {
        GameServer& server = *group->Servers.emplace_back(std::make_shared<GameServer>());
        server.Id = int(group->Servers.size());
        server.Name = name;
        server.IsNew = server.Id == 2;
    }
    auto& channels = group->Servers.front()->Channels;
    for (const char* status : {"FULL", "BUSY", "EMPTY", "EMPTY", "OFFLINE"})
    {
        GameServerChannel& channel = *channels.emplace_back(std::make_shared<GameServerChannel>());
        channel.Name = std::to_string(channels.size());
        channel.Status = status;
        channel.IsPremium = channels.size() == 4;
    }
    OpenServers(page, {group});
}

void BuildServersPreparing(Ref<Object> page) { OpenServers(page, {}); }
