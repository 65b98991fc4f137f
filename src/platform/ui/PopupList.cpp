#include "ui/PopupList.h"
#include "ui/Blank.h"
#include "ui/Canvas.h"
#include "ui/Panel.h"
#include <fmt/format.h>

namespace Platform
{
namespace
{
constexpr int MaxVisibleRows = 6;
constexpr int TopOrder = 30000; // above all windows

Ref<Object> CreateObject(const char* name, Ref<Object> parent, std::string_view rectangle)
{
    const auto object = Object::Create(name, parent);
    Rectangle::GetOrAdd(*object).Read(rectangle);
    return object;
}

struct Closer final : Component, ClickHandler, BackHandler
{
    void PointerClick(const PointerEvent&) override { GoBack(); }
    void GoBack() override { Destroy(Host()->Parent()); }
};
}

Ref<PopupList> PopupList::Open(Ref<Object> below, std::vector<std::string> texts, int chosen)
{
    const auto top = CreateObject("Popup", below, "fill");
    const auto canvas = top->Add<Canvas>();
    canvas->OverrideOrder = true;
    canvas->SortingOrder = TopOrder;
    const auto outside = CreateObject("Beside", top, "10000x10000");
    outside->Add<Blank>();
    outside->Add<Closer>();

    const auto popup = top->Add<PopupList>();
    popup->_frame = CreateObject("Frame", top, "bottom *x100 pivot 0.5 1"); // Show() replaces this area
    popup->_frame->Add<Panel>()->Style = "list";
    popup->_list = CreateObject("List", popup->_frame, "fill 7")->Add<StringList>();
    popup->Show(std::move(texts), chosen);
    popup->_list->ItemSelected.Add(*popup, [self = popup](int index) {
        self->Chosen(index);
        if (self) self->Close();
    });
    return popup;
}

void PopupList::Show(std::vector<std::string> texts, int chosen)
{
    constexpr float Gap = 6, FrameHeight = 14; // units below the widget; height of both edges of the frame
    const size_t rows = std::min(texts.size(), size_t(MaxVisibleRows));
    const float height = FrameHeight + float(rows) * _list->RowHeight;
    Rectangle::Of(*_frame)->Read(fmt::format("bottom 0 {} *x{}", -Gap - height, height));
    _frame->SetActive(rows > 0);
    _list->SetTexts(std::move(texts));
    _list->ShowSelected(chosen);
}
}
