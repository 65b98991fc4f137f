#include "Pages.h"
#include "drawing/Surface.h"
#include "runtime/Frame.h"
#include "ui/Canvas.h"
#include "ui/Image.h"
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

// Each page alone on a screen of its own, after the second in which things move in.
std::vector<std::shared_ptr<const Texture>> TakePictures(Ref<Object> canvas, glm::ivec2 size)
{
    std::vector<std::shared_ptr<const Texture>> pictures;
    const glm::ivec2 before = Surface::Size();
    Surface::Resize(size.x, size.y);
    for (const Page& page : AllPages())
    {
        Show(page, canvas);
        Settle();
        std::vector<Colour> pixels = Surface::Pixels();
        for (Colour& pixel : pixels) pixel.a = 255;
        pictures.push_back(std::make_shared<Texture>(size.x, size.y, std::move(pixels)));
        while (canvas->ChildCount()) Destroy(canvas->Child(0));
        Frame::Run(0);
    }
    Surface::Resize(before.x, before.y);
    return pictures;
}
}

void FitSheet(int& width, int& height)
{
    const Sheet sheet;
    width = std::max(width, 1920);
    height = int(sheet.Top(AllPages().size() + size_t(sheet.columns) - 1) * float(width) / Canvas::Reference.x);
}

void ShowAll(Ref<Object> canvas)
{
    const Sheet sheet;
    const float scale = float(Surface::Size().x) / Canvas::Reference.x;
    const auto pictures = TakePictures(canvas, {int(sheet.width * scale), int(sheet.height * scale)});
    canvas->Get<Canvas>()->SetMatch(0);
    canvas->Add<Panel>()->Style = "screen";
    for (size_t i = 0; i < pictures.size(); ++i)
    {
        const auto make = [&](const char* name, float down, float height) {
            const Ref<Object> made = Object::Create(name, canvas);
            Rectangle::On(*made).Read(fmt::format("top left {} {} {}x{}", sheet.Left(i), sheet.Top(i) + down, sheet.width, height));
            return made;
        };
        const Ref<Label> title = make("Title", 0, Sheet::Caption)->Add<Label>();
        title->SetStyle("tiny.strong");
        title->SetText(AllPages()[i].name);
        make("Picture", Sheet::Caption, sheet.height)->Add<Image>()->SetTexture(pictures[i]);
    }
}
