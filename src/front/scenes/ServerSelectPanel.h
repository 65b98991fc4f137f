#pragma once
#include "model/ServerList.h"
#include "runtime/Routine.h"
#include "ui/Clicks.h"
#include "ui/LiveView.h"

namespace GameMain
{
std::string ChannelText(const GameServerChannel& channel);      // the name to show
void ChooseChannel(std::shared_ptr<GameServerChannel> channel); // also saves it for the next start

// Lets the player choose a region, a server and a channel. GameData holds the choice, and the preferences keep it for
// the next start.
class ServerSelectPanel final : public LiveView
{
public:
    static constexpr auto Template = "UserInterface/GUI/Intro/ServerSelectPanel";
    Signal<void()> Closed; // after a channel was chosen, or without one

    void Created() override;
    void Open(std::vector<std::shared_ptr<GameRegion>> regions);
    void Close();

    void Widgets(auto&& bind)
    {
        bind("ImageBackground/ButtonClose", _close);
        bind("ImageBackground/TextPreparing", _preparing);
        bind("ImageBackground/ListView", _listView);
        bind("ImageBackground/ImageFrameServerRegion/Viewport/Content/Region", _regionRow);
        bind("ImageBackground/ListView/Scroll View/Viewport/Content/Server", _serverRow);
        bind("ImageBackground/ListView/Display1/Scroll View/Viewport/Content/Channel", _channelRow);
    }

private:
    void Redraw() override;
    // Shows a region or a server in a list. text: child of the row with the label; choose: runs when the row is tapped.
    void ShowRow(const Ref<Object>& row, const char* text, const std::string& name, bool isChosen, ClickAction choose);
    void ShowChannel(const Ref<Object>& row, const std::shared_ptr<GameServerChannel>& channel);

    void ChooseRegion(std::shared_ptr<GameRegion> region);
    void ChooseServer(std::shared_ptr<GameServer> server);
    Routine RefreshChannelRoutine();
    void RequestChannels();
    void RequestMaintenance(std::shared_ptr<GameServer> server);

    std::vector<std::shared_ptr<GameRegion>> _regions;
    RoutineHandle _enumeratorSelectServer; // refreshes the channels
    Ref<Button> _close;
    Ref<Object> _preparing, _listView, _regionRow, _serverRow, _channelRow;
    Rows _regionRows, _serverRows, _channelRows;
};
}
