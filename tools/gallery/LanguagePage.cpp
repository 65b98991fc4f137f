#include "Pages.h"
#include "locale/TR.h"
#include "text/Encoding.h"
#include "ui/Label.h"
#include "ui/Layout.h"
#include "ui/Panel.h"
#include <cmath>

using namespace Platform;
using namespace GameMain;

namespace
{
constexpr const char* Sentences[] = {"SHOP_NOT_ENOUGH_MONEY", "FISHING_FAILURE", "CANNOT_SHOOT_EMPTY_ARROW",
                                     "EMOTION_CHOOSE_ONE", "REFINE_WARNING2"};

void AddLine(Ref<Object> card, const std::string& text, const char* style)
{
    const auto label = Object::Create("Line", card)->Add<Label>();
    label->SetStyle(style);
    label->SetText(text);
}
}

void BuildLanguages(Ref<Object> page)
{
    OpenGameData();
    page->Add<Panel>()->Style = "screen";
    const auto cards = Object::Create("Cards", page);
    constexpr float FittingColumns = 4; // with more of them, all cards are scaled down to fit into one picture
    const float columns = std::ceil(std::sqrt(float(LanguageCodes.size()))), scale = FittingColumns / columns;
    Rectangle::GetOrAdd(*cards).Read(fmt::format("{}x{}", 1248 / scale, 688 / scale));
    cards->SetLocalScale(glm::vec3(scale));
    const auto grid = cards->Add<GridLayout>();
    grid->Columns = int(columns);
    grid->Spacing = {12, 12};
    grid->Cell = {303, 163};
    LocalizationManager& languages = LocalizationManager::Instance();
    const EnumGameLanguage previous = languages.GetCurrent();
    for (size_t i = 0; i < LanguageCodes.size(); ++i)
    {
        languages.SetCurrent(EnumGameLanguage(i));
        const std::string name = TR::LocalizeInterface("LANGUAGE_" + Upper(LanguageCodes[i]));
        const auto card = Object::Create(name, cards);
        card->Add<Panel>();
        const auto column = card->Add<ColumnLayout>();
        column->Padding = {14, 8, 10, 8};
        column->Spacing = 3;
        AddLine(card, name, "heading");
        for (const char* key : Sentences)
            AddLine(card, TR::LocalizeGame(key), key == Sentences[0] ? "tiny.strong" : "tiny");
    }
    languages.SetCurrent(previous);
}
