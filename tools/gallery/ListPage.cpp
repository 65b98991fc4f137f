#include "Pages.h"
#include "runtime/Instantiate.h"
#include "ui/Accordion.h"
#include "ui/Autocomplete.h"
#include "ui/Calendar.h"
#include "ui/Label.h"
#include "ui/Panel.h"
#include "ui/StringList.h"
#include <fmt/format.h>

using namespace Platform;

namespace
{
constexpr int RowCount = 10000;
constexpr const char* FirstParts[] = {"Amber",   "Raven", "Thorn", "Silver", "Grey",
                                      "Lantern", "North", "Ember", "Frost",  "Wolf"};
constexpr const char* SecondParts[] = {"fall",  "moor", "watch",  "brook", "fen",
                                       "guard", "gate", "hollow", "ridge", "mere"};
constexpr const char* Shapes[] = {"broadsword",   "visored-helm",  "round-shield", "leather-boot",
                                  "diamond-ring", "health-potion", "bow-arrow",    "gems"};

std::string MakeName(int i) { return fmt::format("{}{} {}", FirstParts[i % 10], SecondParts[i / 10 % 10], i + 1); }

void AddSection(Accordion& accordion, const char* title, const char* text, bool isOpen)
{
    const auto add = [&](const char* style, const char* content, const char* textStyle, const char* rectangle) {
        const auto object = Object::Create(title, accordion.Host());
        Rectangle::GetOrAdd(*object).Read(rectangle);
        object->Add<Panel>()->Style = style;
        const auto inner = Object::Create("Text", object);
        Rectangle::GetOrAdd(*inner).Read("fill 14 0 14 0");
        const auto label = inner->Add<Label>();
        label->SetStyle(textStyle);
        label->SetText(content);
        return object;
    };
    const auto header = add("row", title, "strong", "top *x44");
    const auto content = add("well", text, "small", "top *x50");
    accordion.Add(header, content, isOpen);
}
}

void BuildLists(Ref<Object> page)
{
    Ref<StringList> names;
    Ref<IconList> icons;
    Ref<Calendar> calendar;
    Ref<Autocomplete> search;
    Ref<Accordion> sections;
    const Ref<Object> window = page->Find("Window");
    if (!Bind(window, "Names/List", names) || !Bind(window, "Things/List", icons) ||
        !Bind(window, "Calendar", calendar) || !Bind(window, "Search", search) || !Bind(window, "Parts", sections))
        return;
    std::vector<std::string> texts;
    std::vector<NamedPicture> pictures;
    for (int i = 0; i < RowCount; ++i)
    {
        texts.push_back(MakeName(i));
        pictures.push_back({fmt::format("icons/{}.png", Shapes[i * 7 % 8]), std::to_string(i + 1)});
    }
    names->SetTexts(texts);
    names->ScrollTo(RowCount / 2 - 1);
    names->Select(RowCount / 2 + 1);
    icons->SetDataSource(std::make_shared<ObservableList<NamedPicture>>(std::move(pictures)));
    search->SetSource(std::move(texts));
    using namespace std::chrono_literals;
    calendar->SetDate(2026y / 12 / 23);
    AddSection(*sections, "Attack", "Strength and the weapon decide it.", true);
    AddSection(*sections, "Defence", "What you wear.", false);
}
