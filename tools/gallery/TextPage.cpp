#include "Pages.h"
#include "locale/LocalizedLabel.h"
#include "locale/TR.h"
#include "text/Encoding.h"
#include "ui/Button.h"
#include "ui/Panel.h"

using namespace Platform;
using namespace GameMain;

namespace
{
constexpr float LanguageCount = float(LanguageCodes.size());
constexpr float RowHeight = 630 / LanguageCount, ButtonWidth = 680 / LanguageCount, Margin = 16;

struct Column
{
    const char* title;
    float width;
    std::string (*text)();
};
constexpr Column Columns[] = {
    {"", 30, [] { return std::string(LocalizationManager::Instance().GetLanguageKey()); }},
    {"Language", 96,
     [] { return TR::LocalizeInterface("LANGUAGE_" + Upper(LocalizationManager::Instance().GetLanguageKey())); }},
    {"Game", 100, [] { return TR::LocalizeGame("JOB_WARRIOR"); }},
    {"Interface", 112, [] { return TR::LocalizeInterface("GAMEOPTION_TITLE"); }},
    {"Item", 94, [] { return TR::LocalizeItem("27001", false); }},
    {"Monster", 80, [] { return TR::LocalizeMob("102"); }},
    {"Skill", 106, [] { return TR::LocalizeSkill("4_NAME1"); }},
    {"Quest", 98, [] { return TR::LocalizeQuest("SAMPLE_GREETING"); }},
    {"System", 130, [] { return TR::LocalizeSystem("188"); }},
    {"Formatted", 160, [] { return TR::LocalizeGame("SAMPLE_GAIN", "Ilveth", 1250, 12.345); }},
    {"Duration", 88, [] { return TimeHelper::SecondToDHM(90061); }}, // a day, an hour, a minute and a second
    {"Of the server", 154, [] { return LocalizationManager::Instance().ParseLocalized("<{SAMPLE_LEARNED}{s|4}>"); }},
};

Ref<Object> AddObject(const Ref<Object>& parent, const std::string& name, float x, float y, float width, float height)
{
    const auto object = Object::Create(name, parent);
    Rectangle::GetOrAdd(*object).Read(fmt::format("top left {} {} {}x{}", x, y, width, height));
    return object;
}

void AddText(const Ref<Object>& object, const std::string& text, const char* style)
{
    const auto label = object->Add<Label>();
    label->SetStyle(style);
    label->SetText(text);
}

void AddRow(const Ref<Object>& page, float y)
{
    AddObject(page, "Line", Margin, y, 1248, 1)->Add<Panel>()->Style = "divider";
    float x = Margin;
    for (const Column& column : Columns)
    {
        AddText(AddObject(page, column.title, x, y, column.width - 8, RowHeight), column.text(), "tiny.dense");
        x += column.width;
    }
}

void AddButton(const Ref<Object>& page, int32_t language)
{
    const auto object = AddObject(page, "Choose", Margin + ButtonWidth * float(language), 668, ButtonWidth - 2, 40);
    const auto button = object->Add<Button>();
    button->Clicked.Add(*button,
                        [language] { LocalizationManager::Instance().SetCurrent(EnumGameLanguage(language)); });
    AddText(object, std::string(LanguageCodes[size_t(language)]), "tiny.strong");
    object->Get<Label>()->SetTextPosition(TextPosition::Centre);
}
}

void BuildTexts(Ref<Object> page)
{
    OpenGameData();
    page->Add<Panel>()->Style = "screen";
    float x = Margin;
    for (const Column& column : Columns)
    {
        AddText(AddObject(page, "Title", x, 10, column.width, 22), column.title, "tiny.strong");
        x += column.width;
    }
    for (int32_t i = 0; i < int32_t(EnumGameLanguage::MAX); ++i)
    {
        LocalizationManager::Instance().SetCurrent(EnumGameLanguage(i));
        AddRow(page, 34 + RowHeight * float(i));
        AddButton(page, i);
    }
    LocalizationManager::Instance().SetCurrent(EnumGameLanguage::English);

    // A label and a field that follow the chosen language. At first, their texts are keys.
    const auto label = AddObject(page, "Live", 710, 668, 200, 40);
    AddText(label, "GAMEOPTION_TITLE", "strong");
    label->Add<LocalizedLabel>()->Kind = EnumLocalizeType::Interface;
    const auto field = AddObject(page, "Typed", 920, 664, 344, 48);
    field->Add<InputField>()->PlaceholderLabel()->SetText("ENTER_NAME");
    field->Add<LocalizedTextInput>()->Kind = EnumLocalizeType::Interface;
}
