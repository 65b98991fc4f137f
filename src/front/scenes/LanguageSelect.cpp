#include "scenes/LanguageSelect.h"
#include "core/TextureManager.h"
#include "locale/TR.h"
#include "model/events/ProgramEvents.h"
#include "text/Encoding.h"

namespace GameMain
{
namespace
{
std::string NameOf(EnumGameLanguage language)
{
    return TR::LocalizeInterface("LANGUAGE_" + Upper(LanguageCodes[size_t(language)]));
}
Asset<Picture> FlagOf(EnumGameLanguage language)
{
    return TextureManager::Instance().GetOrCreateSprite(
        fmt::format("ui/Flags/{}.png", LanguageCodes[size_t(language)]));
}
}

void LanguageSelect::Created()
{
    SetClickActions(*_button, *this, {[this] { _list->SetActive(true); }});
    SetClickActions(*_close, *this, {[this] { _list->SetActive(false); }});
    ProgramEvents::Instance().EventLanguageChange.Add(*this, [this] { OnLanguageChange(); });
    for (size_t i = 1; i < LanguageCodes.size(); ++i) // the layout has one entry
        Instantiate(_languages->Child(0), _languages);
    for (size_t i = 0; i < LanguageCodes.size(); ++i)
    {
        const auto language = EnumGameLanguage(i);
        const Ref<Object> entry = _languages->Child(i);
        entry->Find("Flag")->Get<Image>()->SetPicture(FlagOf(language));
        entry->Find("Text")->Get<Label>()->SetText(NameOf(language));
        const Ref<Toggle> toggle = entry->Get<Toggle>();
        toggle->Changed.Add(*this, [this, language](bool on) {
            // A tap on the current language switches its toggle off, too: this only closes the list.
            const bool wasReplaced = !on && _languages->Get<ToggleGroup>()->Chosen(); // by another language
            if (wasReplaced) return;
            LocalizationManager::Instance().SetCurrent(language);
            _list->SetActive(false);
        });
    }
    OnLanguageChange();
}

void LanguageSelect::OnLanguageChange()
{
    const EnumGameLanguage language = LocalizationManager::Instance().GetCurrent();
    _name->SetText(NameOf(language));
    _flag->SetPicture(FlagOf(language));
    _languages->Child(size_t(language))->Get<Toggle>()->SetQuiet(true);
}
}
