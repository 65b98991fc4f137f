#include "locale/LocalizedLabel.h"
#include "core/TextExtensions.h"
#include "locale/TR.h"
#include "runtime/Object.h"

namespace GameMain
{
void LocalizedLabel::Started()
{
    if (const auto label = Host()->Get<Label>()) _key = Trim(label->Text());
    if (auto* changed = LanguageChange()) changed->Add(*this, [this] { Localize(); });
    Localize();
}

void LocalizedLabel::Localize()
{
    constexpr size_t MaxPlaceholders = 9; // of a text; all get an empty argument
    const auto label = Host()->Get<Label>();
    if (label) label->SetText(Format(TR::L(_key, Kind), std::array<FormatArg, MaxPlaceholders>()));
}

void LocalizedTextInput::Localize()
{
    const auto field = Host()->Get<InputField>();
    if (!field) return;
    const auto localize = [this](const Ref<Label>& label, const std::string& key) {
        if (label && !IsBlank(key)) label->SetText(TR::L(key, Kind));
    };
    localize(field->TextLabel(), field->Value());
    if (const auto placeholder = field->PlaceholderLabel()) localize(placeholder, placeholder->Text());
}

void RegisterLocalizedWidgets()
{
    RegisterComponent<LocalizedLabel>("LocalizedLabel");
    RegisterComponent<LocalizedTextInput>("LocalizedTextInput");
}
}
