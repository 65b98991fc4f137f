#include "ui/PopupList.h"
#include "ui/Blank.h"
#include "ui/Canvas.h"
#include "ui/Panel.h"
#include <fmt/format.h>

namespace Platform
{
namespace
{
constexpr int RowsShown = 6;
constexpr int Above = 30000; // over all windows

Ref<Object> Make(const char* name, Ref<Object> parent, std::string_view place)
{
    const auto made = Object::Create(name, parent);
    Rectangle::GetOrAdd(*made).Read(place);
    return made;
}

struct Closer final : Component, ClickHandler, BackHandler
{
    void PointerClick(const PointerEvent&) override { GoBack(); }
    void GoBack() override { Destroy(Host()->Parent()); }
};
}

Ref<PopupList> PopupList::Open(Ref<Object> below, std::vector<std::string> texts, int chosen)
{
    const auto top = Make("Popup", below, "fill");
    const auto canvas = top->Add<Canvas>();
    canvas->OverrideOrder = true;
    canvas->SortingOrder = Above;
    const auto beside = Make("Beside", top, "10000x10000");
    beside->Add<Blank>();
    beside->Add<Closer>();

    const auto popup = top->Add<PopupList>();
    popup->_frame = Make("Frame", top, "bottom *x100 pivot 0.5 1");
    popup->_frame->Add<Panel>()->Style = "list";
    popup->_list = Make("List", popup->_frame, "fill 7")->Add<StringList>();
    popup->Show(std::move(texts), chosen);
    popup->_list->ItemSelected.Add(*popup, [self = popup](int index) {
        self->Chosen(index);
        if (self) self->Close();
    });
    return popup;
}

void PopupList::Show(std::vector<std::string> texts, int chosen)
{
    const size_t rows = std::min(texts.size(), size_t(RowsShown));
    const float height = 14 + float(rows) * _list->RowHeight;
    Rectangle::Of(*_frame)->Read(fmt::format("bottom 0 {} *x{}", -6 - height, height));
    _frame->SetActive(rows > 0);
    _list->SetTexts(std::move(texts));
    _list->ShowSelected(chosen);
}
}
