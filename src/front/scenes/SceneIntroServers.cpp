#include "assets/Template.h"
#include "core/Sequences.h"
#include "core/UIExtensions.h"
#include "locale/TR.h"
#include "machine/Device.h"
#include "machine/Preferences.h"
#include "model/GameData.h"
#include "scenes/SceneIntro.h"
#include "text/Encoding.h"
#include "ui/Toggle.h"
#include "webapi/ListCommands.h"
#include <charconv>

namespace GameMain
{
namespace
{
constexpr float RefreshTime = 5; // seconds

std::optional<int32_t> ReadNumber(std::string_view text)
{
    int32_t number;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

std::string ChannelText(const GameServerChannel& channel)
{
    const auto number = ReadNumber(channel.Name);
    return number ? TR::LocalizeGame("CHANNEL_NORMAL", *number) : channel.Name;
}

// Lists keep their entries: what isn't needed hides without a name.
void HideEntries(const Ref<Object>& list)
{
    for (const auto& entry : list->Children())
    {
        entry->SetActive(false);
        entry->Name.clear();
    }
}

Ref<Object> ShowEntry(const Ref<Object>& list, size_t index, const char* address, std::string name)
{
    Ref<Object> entry = list->Child(index);
    if (!entry) entry = Instantiate(Assets::LoadNow<Template>(address), list);
    entry->Name = std::move(name);
    entry->SetActive(true);
    return entry;
}

void SetText(const Ref<Object>& entry, std::string_view path, std::string_view text) { entry->Find(path)->Get<Label>()->SetText(text); }

// A word that we don't know changes nothing.
void SetSeverStatusText(std::string_view status, Image& image, Button& button)
{
    const int icon = status == "EMPTY" ? 1 : status == "BUSY" ? 2 : status == "FULL" ? 3 : status == "UNKNOWN" || status == "OFFLINE" ? 4 : 0;
    if (!icon) return;
    SetImage(image, fmt::format("ui/Intro/ico_server_{}.png", icon));
    button.Interactable = icon != 4;
    button.Host()->Find("Icon")->SetActive(button.Interactable); // the arrow of what can be entered
}

void ChooseChannel(std::shared_ptr<GameServerChannel> channel)
{
    Preferences::Set("SelectedChannelId", fmt::format("{}:{}", channel->IpAddress, channel->Port));
    GameData::Instance().SetGameServerChannel(std::move(channel));
}

// "address:port" as last chosen. None when it is gone; throws if it can't be read.
std::shared_ptr<GameServerChannel> FindChannel(const std::vector<std::shared_ptr<GameServerChannel>>& channels, std::string_view saved)
{
    const size_t colon = saved.rfind(':');
    const auto port = ReadNumber(saved.substr(colon + 1));
    if (!port) throw std::runtime_error(fmt::format("\"{}\" has no port", saved));
    const auto found = std::ranges::find_if(channels, [&](const auto& one) { return one->IpAddress == saved.substr(0, colon) && one->Port == *port; });
    return found == channels.end() ? nullptr : *found;
}
}

void SceneIntro::LoadFarmData()
{
    const auto command = std::make_shared<API::RegionCommand>();
    command->Finished.Add(*this, [this](const auto& sender) {
        _isEndDataLoading = sender.isAllOK();
        if (_isEndDataLoading) _regions = sender.Response.Regions;
        else
            _panelModal->Choice(
                TR::LocalizeInterface(sender.isOK() ? "Cannot connect to realm. Please try again." : "Cannot connect to server. Please try again."),
                &Device::Quit, TR::LocalizeInterface("OK"));
    });
    command->Run();
}

void SceneIntro::OpenPopupSelectServer()
{
    if (_isProcess || IsLoggingIn()) return;
    _popups->SetActive(true);
    _trPopupServer->SetActive(true);
    SetClicks(*_buttonServerClose, *this, {[this] { OnClickClosePopupSelectServer(); }});
    SetServerPopupRegionLists();
}

// Region and server stay as they are, also without a channel.
void SceneIntro::OnClickClosePopupSelectServer()
{
    _trPopupServer->SetActive(false);
    ShowChosenServer();
}

// ---- regions

void SceneIntro::SetServerPopupRegionLists()
{
    HideEntries(_serverRegions);
    for (size_t i = 0; i < _regions.size(); ++i)
    {
        const auto& region = _regions[i];
        const auto entry = ShowEntry(_serverRegions, i, "UserInterface/GUI/Intro/ServerRegionToggle.xml", std::to_string(region->Id));
        SetText(entry, "TextRegionName", region->Name);
        const auto toggle = entry->Get<Toggle>();
        toggle->Changed.RemoveAll();
        toggle->Changed.Add(
            *this, [this, region, label = entry->Find("TextRegionName")->Get<Label>()](bool isOn) { OnValueChangedToggleRegion(isOn, region, *label); });
        toggle->SetGroup(_serverRegions->Get<ToggleGroup>());
    }
    if (_regions.empty()) return DisplayServerPreparingMessage(true);
    const Ref<Toggle> first = _serverRegions->Child(0)->Get<Toggle>();
    first->Set(false); // so that choosing it is told in any case
    first->Set(true);
}

void SceneIntro::DisplayServerPreparingMessage(bool display)
{
    _serverListView->SetActive(!display);
    _serverPreparing->SetActive(display);
}

void SceneIntro::OnValueChangedToggleRegion(bool isOn, const std::shared_ptr<GameRegion>& region, Label& label)
{
    label.SetBold(isOn);
    if (!isOn) return;
    GameData::Instance().SetGameRegion(region);
    Preferences::Set("SelectedRegionId", region->Id);
    SetServerPopupGroupLists(*region);
}

// ---- servers

void SceneIntro::SetServerPopupGroupLists(const GameRegion& region)
{
    DisplayServerPreparingMessage(region.ServerGroups.empty());
    if (region.ServerGroups.empty()) return ChooseServer(nullptr);
    HideEntries(_serverEntries);
    size_t count = 0;
    for (const auto& group : region.ServerGroups)
        for (const auto& server : group->Servers) ShowServer(count++, server);
    if (!count) return ChooseServer(nullptr);

    const Ref<Toggle> chosen = FindServerToChoose(region)->Get<Toggle>();
    for (const Ref<Toggle>& toggle : _serverEntries->Get<ToggleGroup>()->Toggles()) toggle->Set(false); // so that choosing it is told in any case
    chosen->Set(true);
}

void SceneIntro::ShowServer(size_t index, const std::shared_ptr<GameServer>& server)
{
    const auto entry = ShowEntry(_serverEntries, index, "UserInterface/GUI/Intro/ServerPopupLeftToggles.xml", std::to_string(server->Id));
    SetText(entry, "TextServerName", server->Name);
    SetText(entry, "ImageLabel/Text", server->IsNew ? Upper(TR::LocalizeInterface("SELECT_ATTR_CHANGED")) : server->Name);
    entry->Find("ImageLabel")->SetActive(server->IsNew);
    const auto toggle = entry->Get<Toggle>();
    toggle->SetGroup(_serverEntries->Get<ToggleGroup>());
    toggle->Changed.RemoveAll();
    toggle->Changed.Add(*this, [this, server, label = entry->Find("TextServerName")->Get<Label>()](bool isOn) {
        label->SetBold(isOn);
        if (isOn) ChooseServer(server);
    });
}

// The entry of the server that was chosen last, else of a recommended one, else the first.
Ref<Object> SceneIntro::FindServerToChoose(const GameRegion& region) const
{
    const int32_t saved = Preferences::Get("SelectedServerId", -1);
    const auto server = saved < 1 ? nullptr : GetGameServer(saved);
    if (server && !server->InMaintenance)
        if (const auto entry = _serverEntries->Find(std::to_string(saved))) return entry;
    for (const auto& group : region.ServerGroups) // recommended servers stand alone in groups with their number
        if (const auto entry = group->Recommendable() ? _serverEntries->Find(std::to_string(group->Id)) : Ref<Object>()) return entry;
    return _serverEntries->Child(0);
}

std::shared_ptr<GameServer> SceneIntro::GetGameServer(int32_t id) const
{
    for (const auto& region : _regions)
        for (const auto& group : region->ServerGroups)
            if (auto server = group->GetGameServer(id)) return server;
    return nullptr;
}

// None when the region has no servers. The channel of another one can't be joined with it.
void SceneIntro::ChooseServer(std::shared_ptr<GameServer> server)
{
    GameData& data = GameData::Instance();
    const auto before = data.GetGameServer();
    const bool isSame = server && before && before->Id == server->Id;
    if (!isSame) data.SetGameServerChannel(nullptr);
    if (isSame) RefreshChannels(*server); // what is known, until the answer comes
    else HideEntries(_serverChannels);
    if (server) Preferences::Set("SelectedServerId", server->Id);
    data.SetGameServer(std::move(server));
    Restart(_enumeratorSelectServer, *this, RefreshChannelRoutine());
}

// ---- channels

Routine SceneIntro::RefreshChannelRoutine()
{
    for (;;)
    {
        SetServerPopupServerList();
        co_await Seconds{RefreshTime};
    }
}

void SceneIntro::SetServerPopupServerList()
{
    const auto server = GameData::Instance().GetGameServer();
    if (!server) return;
    const auto command = std::make_shared<API::ChannelCommand>(server->Id);
    command->Finished.Add(*this, [this, server](const auto& sender) {
        if (!sender.isAllOK() || GameData::Instance().GetGameServer() != server) return;
        server->Channels = sender.Response.Channels;
        RefreshChannels(*server);
    });
    command->Run();
}

void SceneIntro::RefreshChannels(const GameServer& server)
{
    HideEntries(_serverChannels);
    for (size_t i = 0; i < server.Channels.size(); ++i)
    {
        const auto& channel = server.Channels[i];
        const std::string text = ChannelText(*channel);
        const auto entry = ShowEntry(_serverChannels, i, "UserInterface/GUI/Intro/ButtonServerPopupRight.xml", text);
        SetText(entry, "TextServerName", text);
        const auto button = entry->Get<Button>();
        SetClicks(*button, *this, {[this, channel] { OnClickSelectServer(channel); }});
        if (server.InMaintenance) channel->Status = "OFFLINE";
        SetSeverStatusText(channel->Status, *entry->Find("ImageState")->Get<Image>(), *button);
        entry->Find("ImageLabel")->SetActive(channel->IsPremium);
        if (channel->IsPremium) SetText(entry, "ImageLabel/Text", "VIP");
    }
}

void SceneIntro::OnClickSelectServer(std::shared_ptr<GameServerChannel> channel)
{
    Stop(_enumeratorSelectServer);
    ChooseChannel(std::move(channel));
    RefreshSelectedServerText();
    OnClickClosePopupSelectServer();
}

// ---- the line on the login screen

void SceneIntro::RefreshSelectedServerText()
{
    GameData& data = GameData::Instance();
    if (!data.GetGameRegion() || !data.GetGameServer() || !data.GetGameServerChannel())
    {
        data.SetGameRegion(nullptr);
        data.SetGameServer(nullptr);
        data.SetGameServerChannel(nullptr);
    }
    ShowChosenServer();
    SetClicks(*_buttonCurrentServer, *this, {[this] { OpenPopupSelectServer(); }});
}

void SceneIntro::ShowChosenServer()
{
    const GameData& data = GameData::Instance();
    const auto region = data.GetGameRegion();
    const auto server = data.GetGameServer();
    const auto channel = data.GetGameServerChannel();
    const bool isWhole = region && server && channel;
    _textServerName->SetText(isWhole ? region->Name + " / " + server->Name + " - " + ChannelText(*channel) : TR::LocalizeGame("CHANNEL_SELECT_SERVER"));
}

void SceneIntro::OnChannelCommandFinished2(const std::vector<std::shared_ptr<GameServerChannel>>& channels, bool serverSelected)
{
    if (const auto server = GameData::Instance().GetGameServer()) server->Channels = channels;
    try
    {
        const std::string saved = Preferences::Get("SelectedChannelId", "");
        const bool isSaved = saved.find(':') != std::string::npos;
        const auto channel = isSaved ? FindChannel(channels, saved) : EnumerableExtensions::Random(channels);
        if (channel) ChooseChannel(channel);
        if (channel || serverSelected) RefreshSelectedServerText();
        else OpenPopupSelectServer();
    }
    catch (const std::exception&) // no channels, or a saved one that can't be read
    {
        OpenPopupSelectServer();
    }
}
}
