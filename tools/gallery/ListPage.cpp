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
constexpr int Many = 10000;
constexpr const char* First[] = {"Amber",   "Raven", "Thorn", "Silver", "Grey",
                                 "Lantern", "North", "Ember", "Frost",  "Wolf"};
constexpr const char* Second[] = {"fall", "moor", "watch", "brook", "fen", "guard", "gate", "hollow", "ridge", "mere"};
constexpr const char* Shapes[] = {"broadsword",   "visored-helm",  "round-shield", "leather-boot",
                                  "diamond-ring", "health-potion", "bow-arrow",    "gems"};

std::string NameOf(int i) { return fmt::format("{}{} {}", First[i % 10], Second[i / 10 % 10], i + 1); }

void AddPart(Accordion& accordion, const char* title, const char* text, bool open)
{
    const auto make = [&](const char* style, const char* words, const char* textStyle, const char* place) {
        const auto object = Object::Create(title, accordion.Host());
        Rectangle::GetOrAdd(*object).Read(place);
        object->Add<Panel>()->Style = style;
        const auto inner = Object::Create("Text", object);
        Rectangle::GetOrAdd(*inner).Read("fill 14 0 14 0");
        const auto label = inner->Add<Label>();
        label->SetStyle(textStyle);
        label->SetText(words);
        return object;
    };
    const auto header = make("row", title, "strong", "top *x44"), content = make("well", text, "small", "top *x50");
    accordion.Add(header, content, open);
}
}

void BuildLists(Ref<Object> page)
{
    Ref<StringList> names;
    Ref<IconList> things;
    Ref<Calendar> calendar;
    Ref<Autocomplete> search;
    Ref<Accordion> parts;
    const Ref<Object> window = page->Find("Window");
    if (!Bind(window, "Names/List", names) || !Bind(window, "Things/List", things) ||
        !Bind(window, "Calendar", calendar) || !Bind(window, "Search", search) || !Bind(window, "Parts", parts))
        return;
    std::vector<std::string> texts;
    std::vector<NamedPicture> pictures;
    for (int i = 0; i < Many; ++i)
    {
        texts.push_back(NameOf(i));
        pictures.push_back({fmt::format("icons/{}.png", Shapes[i * 7 % 8]), std::to_string(i + 1)});
    }
    names->SetTexts(texts);
    names->ScrollTo(4999);
    names->Select(5001);
    things->SetDataSource(std::make_shared<ObservableList<NamedPicture>>(std::move(pictures)));
    search->SetSource(std::move(texts));
    using namespace std::chrono_literals;
    calendar->SetDate(2026y / 12 / 23);
    AddPart(*parts, "Attack", "Strength and the weapon decide it.", true);
    AddPart(*parts, "Defence", "What you wear.", false);
}
