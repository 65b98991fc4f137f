#include "screens/settings/PopupGameSetting.h"
#include "core/CommandWords.h"
#include "locale/TR.h"
#include "machine/Preferences.h"
#include "model/GamePlayer.h"
#include "model/events/ChatWindowEvents.h"
#include "model/events/MessageEvents.h"
#include "model/events/PopupEvents.h"
#include "session/GameRequests.h"
#include "ui/Panel.h"
#include "ui/popup/PopupMain.h"

namespace GameMain::UI
{
constexpr const char *CompassItemId = "27989", *BraveryCapeItemId = "70038"; // Star Finder, Cape of Courage

void PopupGameSetting::InitializeUI()
{
    MessageEvents::Instance().EventServerCommand.Add(*this,
                                                     [this](const std::string& command) { OnServerCommand(command); });
    SetClickActions(*_buttonDestroy, *this, {[this] { Destroy(Host()); }});
    PopupEvents::Instance().EventCloseAllPopup.Add(*this, [this] { Destroy(Host()); });
    if (Host()->FindInParents<PopupMain>()) // PopupMain has its own frame and close button
    {
        _frame->SetActive(false);
        Host()->Get<Panel>()->SetEnabled(false);
        Rectangle::GetOrAdd(*Host()->Find("Window")).SetPosition({});
    }
    _textCompass->SetText(TR::LocalizeItem(CompassItemId, false));
    _textBraveryCape->SetText(TR::LocalizeItem(BraveryCapeItemId, false));
    Refresh();
    ListenToToggles();
}

void PopupGameSetting::Refresh() const
{
    const GamePlayer& player = GamePlayer::Instance();
    for (size_t bit = 0; bit < _blocks.size(); ++bit)
        _blocks[bit]->SetQuiet((player.BlockMode >> bit) & 1);
    _buttonEnableTutorial->SetQuiet(player.EnableTutorial);
    _buttonEnableMiniChat->SetQuiet(player.EnableMiniChat);
    _buttonEnableQuickItemCompass->SetQuiet(player.EnableQuickItemCompass);
    _buttonEnableQuickItemBraveryCape->SetQuiet(player.EnableQuickItemBraveryCape);
}

void PopupGameSetting::ListenToToggles()
{
    for (size_t bit = 0; bit < _blocks.size(); ++bit)
        _blocks[bit]->Changed.Add(*this, [bit](bool) {
            const int32_t newMode = GamePlayer::Instance().BlockMode ^ (1 << bit); // stored when the server confirms it
            GameRequests::SendCommand(fmt::format("/setblockmode {}", newMode));
        });
    _buttonEnableTutorial->Changed.Add(*this, [](bool isOn) {
        GameRequests::SendCommand(fmt::format("/enable_tutorial {:d}", isOn));
        GamePlayer::Instance().EnableTutorial = isOn;
    });
    const auto saveOnChange = [this](const Ref<Toggle>& toggle, bool GamePlayer::* field, const char* name) {
        toggle->Changed.Add(*this, [field, name](bool isOn) {
            GamePlayer::Instance().*field = isOn;
            Preferences::Set(name, int32_t(isOn));
        });
    };
    saveOnChange(_buttonEnableMiniChat, &GamePlayer::EnableMiniChat, "EnableMiniChat");
    _buttonEnableMiniChat->Changed.Add(*this,
                                       [](bool isOn) { ChatWindowEvents::Instance().OnMiniChatEnableChanged(isOn); });
    saveOnChange(_buttonEnableQuickItemCompass, &GamePlayer::EnableQuickItemCompass, "EnableQuickItemCompass");
    saveOnChange(_buttonEnableQuickItemBraveryCape, &GamePlayer::EnableQuickItemBraveryCape,
                 "EnableQuickItemBraveryCape");
}

void PopupGameSetting::OnServerCommand(const std::string& command) const
{
    const CommandWords words(command);
    int32_t value = 0;
    // Only "block" can arrive: the session doesn't pass on "enable_tutorial" and "setblockmode".
    if ((words[0] == "block" || words[0] == "enable_tutorial") && words.Read(1, value)) Refresh();
}
}
