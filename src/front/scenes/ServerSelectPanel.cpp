#include "scenes/ServerSelectPanel.h"
#include "core/UIExtensions.h"
#include "locale/TR.h"
#include "locale/ToUpperLocalized.h"
#include "machine/Preferences.h"
#include "model/GameData.h"
#include "ui/Toggle.h"
#include "webapi/ListCommands.h"

namespace GameMain
{
namespace
{
constexpr float RefreshInterval = 5; // seconds

std::vector<std::shared_ptr<GameServer>> ServersOf(const GameRegion& region)
{
    std::vector<std::shared_ptr<GameServer>> servers;
    for (const auto& group : region.ServerGroups)
        servers.insert(servers.end(), group->Servers.begin(), group->Servers.end());
    return servers;
}

// Finds the server that the player selected last, unless it is in maintenance. Otherwise a recommended one, otherwise
// the first. Null if the region has no servers.
std::shared_ptr<GameServer> FindServerToChoose(const GameRegion& region)
{
    const auto servers = ServersOf(region);
    const auto find = [&](int32_t id) {
        const auto found = std::ranges::find(servers, id, &GameServer::Id);
        return found == servers.end() ? nullptr : *found;
    };
    if (const auto saved = find(Preferences::Get("SelectedServerId", -1)); saved && !saved->InMaintenance) return saved;
    for (const auto& group : region.ServerGroups) // recommended servers are in groups whose ID is the server's
        if (const auto server = group->Recommendable() ? find(group->Id) : nullptr) return server;
    return servers.empty() ? nullptr : servers.front();
}

// Shows a channel's status: its icon, and whether the channel can be joined. Ignores a status that isn't listed.
void SetSeverStatusText(std::string_view status, Image& image, Button& button)
{
    constexpr int OfflineIcon = 4;
    constexpr std::pair<std::string_view, int> Icons[] = {
        {"EMPTY", 1}, {"BUSY", 2}, {"FULL", 3}, {"UNKNOWN", OfflineIcon}, {"OFFLINE", OfflineIcon}};
    const auto found = std::ranges::find(Icons, status, &std::pair<std::string_view, int>::first);
    if (found == std::end(Icons)) return;
    const int icon = found->second;
    SetImage(image, fmt::format("ui/Intro/ico_server_{}.png", icon));
    button.Interactable = icon != OfflineIcon;
    button.Host()->Find("Icon")->SetActive(button.Interactable); // the arrow marks channels that can be joined
}
}

std::string ChannelText(const GameServerChannel& channel)
{
    int32_t number;
    return ReadField(channel.Name, number) ? TR::LocalizeGame("CHANNEL_NORMAL", number) : channel.Name;
}

void ChooseChannel(std::shared_ptr<GameServerChannel> channel)
{
    Preferences::Set("SelectedChannelId", fmt::format("{}:{}", channel->IpAddress, channel->Port));
    GameData::Instance().SetGameServerChannel(std::move(channel));
}

void ServerSelectPanel::Created()
{
    _regionRows = Rows(_regionRow);
    _serverRows = Rows(_serverRow);
    _channelRows = Rows(_channelRow);
    SetClickActions(*_close, *this, {[this] { Close(); }});
}

// Shows the current region; without one the saved region; without that the first.
void ServerSelectPanel::Open(std::vector<std::shared_ptr<GameRegion>> regions)
{
    _regions = std::move(regions);
    Host()->SetActive(true);
    RedrawSoon();
    if (_regions.empty()) return;
    const auto current = GameData::Instance().GetGameRegion();
    const auto found =
        std::ranges::find(_regions, current ? current->Id : Preferences::Get("SelectedRegionId", -1), &GameRegion::Id);
    ChooseRegion(found == _regions.end() ? _regions.front() : *found);
}

void ServerSelectPanel::Close()
{
    Host()->SetActive(false);
    Closed();
}

// ---- selection

void ServerSelectPanel::ChooseRegion(std::shared_ptr<GameRegion> region)
{
    Preferences::Set("SelectedRegionId", region->Id);
    const auto server = FindServerToChoose(*region);
    GameData::Instance().SetGameRegion(std::move(region));
    ChooseServer(server);
}

// `server` is null if the region has none. Drops the channel and the notices of another server.
void ServerSelectPanel::ChooseServer(std::shared_ptr<GameServer> server)
{
    GameData& data = GameData::Instance();
    const auto before = data.GetGameServer();
    if (!server || !before || before->Id != server->Id)
    {
        data.SetGameServerChannel(nullptr);
        data.Notices.clear();
    }
    if (server) Preferences::Set("SelectedServerId", server->Id);
    data.SetGameServer(std::move(server));
    Restart(_enumeratorSelectServer, *this, RefreshChannelRoutine());
    RedrawSoon();
}

Routine ServerSelectPanel::RefreshChannelRoutine()
{
    for (;;)
    {
        RequestChannels();
        co_await Seconds{RefreshInterval};
    }
}

void ServerSelectPanel::RequestChannels()
{
    const auto server = GameData::Instance().GetGameServer();
    if (!server) return;
    if (server->InMaintenance) RequestMaintenance(server);
    const auto command = std::make_shared<API::ChannelCommand>(server->Id);
    command->Finished.Add(*this, [this, server](const auto& sender) {
        if (!sender.isAllOK()) return;
        server->Channels = sender.Response.Channels;
        RedrawSoon();
    });
    command->Run();
}

// Checks whether the maintenance has ended, so that a waiting player can join.
void ServerSelectPanel::RequestMaintenance(std::shared_ptr<GameServer> server)
{
    const auto command = std::make_shared<API::RegionCommand>();
    command->Finished.Add(*this, [server = std::move(server)](const auto& sender) {
        if (!sender.isAllOK()) return;
        for (const auto& region : sender.Response.Regions)
            for (const auto& update : ServersOf(*region))
                if (update->Id == server->Id) server->InMaintenance = update->InMaintenance;
    });
    command->Run();
}

// ---- display

void ServerSelectPanel::Redraw()
{
    const GameData& data = GameData::Instance();
    const auto chosenRegion = data.GetGameRegion();
    const auto chosenServer = data.GetGameServer();
    _regionRows.Fill(_regions, [&](const Ref<Object>& row, const auto& region) {
        row->Name = std::to_string(region->Id);
        ShowRow(row, "TextRegionName", region->Name, region == chosenRegion, [this, region] { ChooseRegion(region); });
    });
    _listView->SetActive(chosenServer != nullptr);
    _preparing->SetActive(!chosenServer);
    if (!chosenServer) return;

    _serverRows.Fill(ServersOf(*chosenRegion), [&](const Ref<Object>& row, const auto& server) {
        row->Name = std::to_string(server->Id);
        ShowRow(row, "TextServerName", server->Name, server == chosenServer, [this, server] { ChooseServer(server); });
        // In spite of its key, the text is "New".
        SetText(row, "ImageLabel/Text", ToUpperLocalized(TR::LocalizeInterface("SELECT_ATTR_CHANGED")));
        row->Find("ImageLabel")->SetActive(server->IsNew);
    });
    _channelRows.Fill(chosenServer->Channels, [&](const Ref<Object>& row, const auto& channel) {
        if (chosenServer->InMaintenance) channel->Status = "OFFLINE";
        ShowChannel(row, channel);
    });
}

void ServerSelectPanel::ShowRow(const Ref<Object>& row, const char* text, const std::string& name, bool isChosen,
                                ClickAction choose)
{
    const Ref<Label> label = row->Find(text)->Get<Label>();
    label->SetText(name);
    label->SetBold(isChosen);
    const Ref<Toggle> toggle = row->Get<Toggle>();
    toggle->Changed.RemoveAll();
    toggle->SetQuiet(isChosen);
    toggle->Changed.Add(*this, [choose = std::move(choose)](bool isOn) {
        if (isOn) choose();
    });
}

void ServerSelectPanel::ShowChannel(const Ref<Object>& row, const std::shared_ptr<GameServerChannel>& channel)
{
    row->Name = ChannelText(*channel);
    SetText(row, "TextServerName", row->Name);
    row->Find("ImageLabel")->SetActive(channel->IsPremium);
    const auto button = row->Get<Button>();
    // Shows the status by an icon, not by a text.
    SetSeverStatusText(channel->Status, *row->Find("ImageState")->Get<Image>(), *button);
    SetClickActions(*button, *this, {[this, channel] {
        ChooseChannel(channel);
        Close();
    }});
}
}
