#pragma once
#include "ui/Clicks.h"
#include "ui/Image.h"
#include "ui/Label.h"

namespace GameMain
{
// A character in the account's list; an empty slot if it has no name.
class CharacterInfoUI final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Intro/CharacterInfo";

    void SetSelected(bool selected);
    void SetImage(const Asset<Picture>& face); // null hides the frame
    void SetName(const std::string& name);
    void SetLevel(uint32_t level); // 0 = not shown
    void SetGuildName(const std::string& guildName) { _guildName->SetText(guildName); }
    void SetPlayedTime(uint32_t playedTime); // minutes; 0 = not shown
    void OnClick(ClickAction action) { SetClickActions(*_buttonSelect, *this, {std::move(action)}); }

    void Widgets(auto&& bind)
    {
        bind("Selected", _selectedOverlay);
        bind("Empty", _empty);
        bind("Name", _name);
        bind("Level", _level);
        bind("Guild", _guildName);
        bind("PlayedTime", _playedTime);
        bind("Face/Image", _image);
        bind(".", _buttonSelect);
    }

private:
    Ref<Object> _selectedOverlay, _empty;
    Ref<Label> _name, _level, _guildName, _playedTime;
    Ref<Image> _image;
    Ref<Button> _buttonSelect;
};
}
