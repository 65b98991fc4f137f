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
        bind("Button", _buttonLanguageSelect);
        bind("Button/Flag", _imageLanguageSelect);
        bind("Button/Text", _textLanguageSelect);
        bind("List", _trLanguageSelect);
        bind("List/Window/Close", _close);
        bind("List/Window/Scroll/Languages", _tgLanguage);
    }

private:
    void OnLanguageChange();

    Ref<Button> _buttonLanguageSelect, _close;
    Ref<Image> _imageLanguageSelect;
    Ref<Label> _textLanguageSelect;
    Ref<Object> _trLanguageSelect, _tgLanguage; // a toggle for each language, in their order
};
}
