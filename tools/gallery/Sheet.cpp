#include "Pages.h"
#include "ui/Canvas.h"
#include "ui/Clip.h"
#include "ui/Label.h"
#include "ui/Panel.h"
#include <cmath>
#include <fmt/format.h>

using namespace Platform;

namespace
{
// Pages side by side, each drawn as on a screen of its own. Units of the canvas.
struct Sheet
{
    static constexpr float Gap = 12, Caption = 22;
    int columns = std::max(2, int(std::ceil(std::sqrt(float(AllPages().size())))));
    float width = (Canvas::Reference.x - Gap * float(columns + 1)) / float(columns);
    float height = width * Canvas::Reference.y / Canvas::Reference.x;
    float Left(size_t i) const { return Gap + float(i % size_t(columns)) * (width + Gap); }
    float Top(size_t i) const { return Gap + float(i / size_t(columns)) * (height + Caption + Gap); }
};
}

void FitSheet(int& width, int& height)
{
    const Sheet sheet;
    width = std::max(width, 1920);
    height = int(sheet.Top(AllPages().size() + size_t(sheet.columns) - 1) * float(width) / Canvas::Reference.x);
}

void ShowAll(Ref<Object> canvas)
{
    canvas->Get<Canvas>()->SetMatch(0);
    canvas->Add<Panel>()->Style = "screen";
    const Sheet sheet;
    for (size_t i = 0; i < AllPages().size(); ++i)
    {
        const float x = sheet.Left(i), y = sheet.Top(i);
        const Ref<Object> title = Object::Create("Title", canvas), screen = Object::Create("Screen", canvas);
        Rectangle::On(*title).Read(fmt::format("top left {} {} {}x{}", x, y, sheet.width, Sheet::Caption));
        const Ref<Label> label = title->Add<Label>();
        label->SetStyle("tiny.strong");
        label->SetText(AllPages()[i].name);
        Rectangle& place = Rectangle::On(*screen);
        place.SetAnchor({0, 1});
        place.SetSize(Canvas::Reference);
        place.SetScale(sheet.width / Canvas::Reference.x);
        place.SetPosition({x + sheet.width / 2, -y - Sheet::Caption - sheet.height / 2});
        screen->Add<Clip>();
        Show(AllPages()[i], screen);
    }
}
