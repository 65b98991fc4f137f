#include "ui/StringList.h"
#include "assets/Assets.h"
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/Panel.h"
#include "ui/WidgetIcons.h"

namespace Platform
{
namespace
{
struct CheckMark final : Graphic // at the end of the chosen row
{
    CheckMark() { PointerTarget = false; }
    void Draw(Painter& painter) override
    {
        const glm::vec2 middle(FromEnd(29), Area().Centre().y);
        if (Host()->Get<StringRow>()->State() == RowState::Selected)
            DrawWidgetIcon(painter, "check", {middle - 11.0f, middle + 11.0f}, painter.FrameBelow());
    }
};
}

void StringRow::SetData(const std::string& text)
{
    if (const auto label = Host()->FindInChildren<Label>(true)) label->SetText(text);
}

void StringList::Attached()
{
    ListView::Attached();
    const auto row = Object::Create("PlainRow", Host(), false);
    Rectangle::GetOrAdd(*row).Read("top *x56");
    row->Add<Panel>()->Style = "option";
    row->Add<CheckMark>();
    row->Add<StringRow>();
    const auto text = Object::Create("Text", row);
    Rectangle::GetOrAdd(*text).Read("fill 19 0 56 0");
    text->Add<Label>()->SetStyle("strong");
    Template = row;
}

void IconRow::SetData(const NamedPicture& item)
{
    if (const auto image = Host()->FindInChildren<Image>(true))
        image->SetPicture(Assets::LoadNow<Picture>(item.picture));
    if (const auto label = Host()->FindInChildren<Label>(true)) label->SetText(item.name);
}
}
