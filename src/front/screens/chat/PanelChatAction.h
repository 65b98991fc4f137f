#pragma once
#include "core/Enumerations.h"
#include "runtime/Clock.h"
#include "ui/Button.h"
#include "ui/Image.h"
#include "ui/Label.h"

namespace GameMain
{
using namespace Platform;

// The menu for the sender of a chat line.
class PanelChatAction final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Chat/PanelChatAction";
    Signal<void()> Closed;

    // `hash` identifies the chat line when the player reports it.
    void ShowAction(const std::string& characterName, EnumChatType type, const std::string& message, UtcTime time,
                    uint32_t hash);
    void OnClickWhisper(const std::string& characterName);
    void OnClickReport(const std::string& characterName, EnumChatType type, const std::string& message, UtcTime time,
                       uint32_t hash);
    void OnClickFriend(const std::string& characterName);
    void OnClickExclude(const std::string& characterName);
    void OnClickGuildInvite(const std::string& characterName);
    void OnButtonCloseClick() { Host()->SetActive(false); }

    void Created() override;
    void Deactivated() override { Closed(); }
    void Widgets(auto&& bind)
    {
        bind(".", _buttonBackground);
        bind("Window/Close", _buttonClose);
        bind("Window/Actions/Whisper", _buttonWhisper);
        bind("Window/Actions/Friend", _buttonFriend);
        bind("Window/Actions/Exclude", _buttonExclude);
        bind("Window/Actions/GuildInvite", _buttonGuildInvite);
        bind("Window/Actions/Report", _buttonReport);
        bind("Window/Name", _textCharacterName);
        bind("Window/Avatar/Face", _imageIcon);
    }

private:
    void ShowFace(const std::string& characterName);
    void UpdateButtons(const std::string& characterName);

    Ref<Button> _buttonBackground, _buttonClose, _buttonWhisper, _buttonFriend, _buttonExclude, _buttonGuildInvite,
        _buttonReport;
    Ref<Label> _textCharacterName;
    Ref<Image> _imageIcon;
};
}
