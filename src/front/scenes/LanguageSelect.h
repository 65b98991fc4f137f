#pragma once
#include "locale/Languages.h"
#include "ui/Clicks.h"
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/Toggle.h"

namespace GameMain
{
// A button with the player's language, and the list of all languages that it opens.
class LanguageSelect final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Intro/LanguageSelect";

    void Created() override;
    void Widgets(auto&& bind)
    {
        bind("Button", _button);
        bind("Button/Flag", _flag);
        bind("Button/Text", _name);
        bind("List", _list);
        bind("List/Window/Close", _close);
        bind("List/Window/Scroll/Languages", _languages);
    }

private:
    void OnLanguageChange();

    Ref<Button> _button, _close;
    Ref<Image> _flag;
    Ref<Label> _name;
    Ref<Object> _list, _languages; // _languages: a toggle for each, in the order of EnumGameLanguage
};
}
