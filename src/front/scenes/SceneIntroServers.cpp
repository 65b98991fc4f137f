#include "core/EnumerableExtensions.h"
#include "locale/TR.h"
#include "machine/Device.h"
#include "machine/Preferences.h"
#include "model/GameData.h"
#include "scenes/SceneIntro.h"
#include "webapi/ListCommands.h"

namespace GameMain
{
namespace
{
// Finds a channel saved as "address:port". Null if it no longer exists; throws if `saved` is invalid.
std::shared_ptr<GameServerChannel> FindChannel(const std::vector<std::shared_ptr<GameServerChannel>>& channels,
                                               std::string_view saved)
{
    const size_t colon = saved.rfind(':');
    int32_t port;
    if (!ReadField(saved.substr(colon + 1), port)) throw std::runtime_error(fmt::format("\"{}\" has no port", saved));
    const auto found = std::ranges::find_if(
        channels, [&](const auto& one) { return one->IpAddress == saved.substr(0, colon) && one->Port == port; });
    return found == channels.end() ? nullptr : *found;
}

// Finds a server by its ID, or the region's first one if no ID was saved. Null if there is none.
std::shared_ptr<GameServer> FindServer(const GameRegion& region, int32_t savedId)
{
    const bool isSaved = savedId >= 1;
    for (const auto& group : region.ServerGroups)
        if (isSaved)
        {
            if (const auto server = group->GetGameServer(savedId)) return server;
        }
        else if (!group->Servers.empty())
            return group->Servers.front();
    return nullptr;
}
}

void SceneIntro::LoadFarmData()
{
    const auto command = std::make_shared<API::RegionCommand>();
    command->Finished.Add(*this, [this](const auto& sender) {
        if (sender.isAllOK())
        {
            _regions = sender.Response.Regions;
            if (!std::exchange(_isEndDataLoading, true))
                _panelModal->CloseCommonModal(); // the message of an earlier failure
        }
        else if (!_isEndDataLoading)
            Start(*this, RetryLoadFarmData(sender.isOK()));
    });
    command->Run();
}

// Loads the names of the regions again, which the server sends in the player's language.
void SceneIntro::OnLanguageChange()
{
    ShowSelectedServer();
    const auto command = std::make_shared<API::RegionCommand>();
    command->Finished.Add(*this, [this, language = LocalizationManager::Instance().GetCurrent()](const auto& sender) {
        if (!sender.isAllOK() || language != LocalizationManager::Instance().GetCurrent()) return;
        for (const auto& translated : sender.Response.Regions)
            for (const auto& region : _regions)
                if (region->Id == translated->Id) region->Name = translated->Name;
        ShowSelectedServer();
    });
    command->Run();
}

// Tries again after a pause. The player can only wait or quit.
Routine SceneIntro::RetryLoadFarmData(bool hasReply)
{
    constexpr float RetryInterval = 3; // seconds
    const char* message =
        hasReply ? "Cannot connect to realm. Please try again." : "Cannot connect to server. Please try again.";
    if (!_panelModal->Host()->Active())
        _panelModal->Choice(TR::LocalizeInterface(message), &Device::Quit, TR::LocalizeInterface("OK"),
                            /*endsGame=*/true);
    co_await Seconds{RetryInterval};
    LoadFarmData();
}

void SceneIntro::OpenPopupSelectServer()
{
    if (_isProcess || IsLoggingIn()) return;
    _trLogin->SetActive(false);
    _popups->SetActive(true);
    _serverSelect->Open(_regions);
}

// ---- last used server

// Selects the last region and server, then requests the channels to select the last one. Without a saved server, the
// player has to choose one.
void SceneIntro::RestoreServer()
{
    const bool canJoin = SelectSavedServer();
    const auto server = GameData::Instance().GetGameServer();
    if (!server || !GameData::Instance().GetGameRegion()) return OpenPopupSelectServer();
    const auto command = std::make_shared<API::ChannelCommand>(server->Id);
    const auto channel = GameData::Instance().GetGameServerChannel();
    command->Finished.Add(*this, [this, server, channel, canJoin](const auto& sender) {
        _isWaitingForChannels = false;
        const bool wantsLogin = std::exchange(_wantsLogin, false);
        if (wantsLogin) EndWaitingForChannels();
        const GameData& data = GameData::Instance();
        const bool isUnchanged = data.GetGameServer() == server && data.GetGameServerChannel() == channel;
        const bool isPlayerSelecting = _serverSelect->Host()->Active();
        if (sender.isAllOK() && isUnchanged && !isPlayerSelecting)
            OnChannelCommandFinished2(sender.Response.Channels, canJoin);
        if (wantsLogin && !_serverSelect->Host()->Active()) SendLogin();
    });
    _isWaitingForChannels = true;
    command->Run();
}

bool SceneIntro::SelectSavedServer()
{
    const int32_t regionId = Preferences::Get("SelectedRegionId", -1),
                  serverId = Preferences::Get("SelectedServerId", -1);
    if (regionId < 1 || _regions.empty()) return false; // the player has never selected one
    const auto region = std::ranges::find(_regions, regionId, &GameRegion::Id);
    if (region == _regions.end())
    {
        GameData::Instance().SetGameRegion(_regions.front());
        Preferences::Set("SelectedRegionId", _regions.front()->Id);
        return false;
    }
    GameData::Instance().SetGameRegion(*region);

    const std::shared_ptr<GameServer> server = FindServer(**region, serverId);
    if (!server) return false;
    GameData::Instance().SetGameServer(server);
    Preferences::Set("SelectedServerId", server->Id);
    return !server->InMaintenance;
}

// If the saved channel no longer exists, the login screen asks for another one. If the server can't be joined either
// (`serverSelected` is false), the selection opens at once, so that the player finds another server.
void SceneIntro::OnChannelCommandFinished2(const std::vector<std::shared_ptr<GameServerChannel>>& channels,
                                           bool serverSelected)
{
    if (const auto server = GameData::Instance().GetGameServer()) server->Channels = channels;
    try
    {
        const std::string saved = Preferences::Get("SelectedChannelId", "");
        const bool isSaved = saved.find(':') != std::string::npos;
        const auto channel = isSaved ? FindChannel(channels, saved) : EnumerableExtensions::Random(channels);
        if (channel) ChooseChannel(channel);
        if (channel || serverSelected)
            RefreshSelectedServerText();
        else
            OpenPopupSelectServer();
    }
    catch (const std::exception&) // no channels, or a saved one that can't be read
    {
        OpenPopupSelectServer();
    }
}

// ---- selected server on the login screen

// Also clears an incomplete selection, so that the player selects region, server and channel together.
void SceneIntro::RefreshSelectedServerText()
{
    GameData& data = GameData::Instance();
    if (!data.GetGameRegion() || !data.GetGameServer() || !data.GetGameServerChannel())
    {
        data.SetGameRegion(nullptr);
        data.SetGameServer(nullptr);
        data.SetGameServerChannel(nullptr);
    }
    ShowSelectedServer();
}

void SceneIntro::ShowSelectedServer()
{
    const GameData& data = GameData::Instance();
    const auto region = data.GetGameRegion();
    const auto server = data.GetGameServer();
    const auto channel = data.GetGameServerChannel();
    const bool isComplete = region && server && channel;
    _textServerName->SetText(isComplete ? region->Name + " / " + server->Name + " - " + ChannelText(*channel)
                                        : TR::LocalizeGame("CHANNEL_SELECT_SERVER"));
}
}
