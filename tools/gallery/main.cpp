// Shows screens and widgets with sample data: in a window, as pictures, as text.
#include "EffectPages.h"
#include "PacketList.h"
#include "Pages.h"
#include "SheetPart.h"
#include "app/ShaderPictures.h"
#include "app/developer/Components.h"
#include "assets/Assets.h"
#include "machine/Application.h"
#include "machine/Device.h"
#include "machine/Options.h"
#include "scenes/Components.h"
#include "ui/Canvas.h"
#include "ui/Components.h"
#include "ui/Panel.h"
#include "ui/ScreenCheck.h"
#include <cstdio>

using namespace Platform;

namespace
{
constexpr const char* Help = R"(The gallery of Corvane's screens.

  --list             names its pages
  --page NAME        shows one: a name of the list or the address of any layout
                     "map_a1 484 538 -26" is a place on a map and where one looks
  --all              all pages on one sheet
  --languages        one page in all languages on a sheet; --sizes: on screens of four sizes, in English and Arabic
  --check            opens all pages on screens of four sizes and in all languages and says what is cut off or overlaps;
                     with --page only that one, with --part N only a 20th of it
  --picture FILE     saves it as PNG instead of opening a window
  --dump FILE        saves it as text: places, texts, what is shown
  --size WxH         of the window or picture in pixels, 1280x720
  --hole             as on a phone with a camera hole at the left and round corners
)";
std::string wanted;
SheetKind sheet = SheetKind::None;
bool check = false, hole = false;
int part = 0;

bool IsThere() // tells whether the wanted page exists; only real pages can be checked or put on sheets
{
    if (wanted.empty() ||
        std::ranges::find(AllPages(), wanted.substr(0, wanted.find(' ')), &Page::name) != AllPages().end())
        return true;
    return !check && sheet == SheetKind::None && (wanted.starts_with("map_") || Assets::Exists(wanted));
}

void Fill(Ref<Object> canvas)
{
    while (canvas->ChildCount())
        Destroy(canvas->Child(0));
    if (sheet != SheetKind::None) return part ? SaveSheetPart(canvas, part) : ShowSheet(canvas, wanted, sheet);
    if (check) return CheckAll(canvas, wanted, part);
    if (wanted.empty()) wanted = "widgets";
    for (const Page& page : AllPages())
        if (page.name == wanted.substr(0, wanted.find(' ')))
        {
            PageWords = wanted.substr(std::min(wanted.find(' '), wanted.size()));
            return Show(page, canvas);
        }
    if (wanted.starts_with("map_")) return ShowLand(Object::Create("Land", canvas), wanted);
    Show({"page", "", wanted.c_str()}, canvas);
}

void ShowHole(const Ref<Object>& canvas)
{
    const auto lens = Object::Create("Hole", canvas);
    Rectangle::GetOrAdd(*lens).Read("left -52 0 32x32");
    lens->Add<Panel>()->Style = "hole";
}

void Open()
{
    GameMain::RegisterGameComponents();
    GameMain::RegisterDeveloperComponents();
    RegisterPacketList();
    RegisterInspector();
    RegisterEffectPages();
    RegisterWardrobe();
    RegisterWorldPage();
    Assets::Init();
    if (!IsThere()) return Application::Fail("there is no page \"" + wanted + "\"; --list names all");
    GameMain::OpenWindowSystems();
    GameMain::SetShaderPictures();
    const Ref<Object> canvas = Object::Create("Canvas");
    canvas->Add<Canvas>();
    Fill(canvas);
    if (hole) ShowHole(canvas);
    if (Options::Given.offscreen) return;
    Assets::Watch(); // with `assetc --watch` beside it, a changed layout shows at once
    Assets::Changed.Add(*canvas, [canvas](const std::string&) { Fill(canvas); });
}
}

int main(int count, char** words)
{
    std::vector<const char*> rest;
    for (int i = 1; i < count; ++i)
    {
        const std::string_view word = words[i];
        if (word == "--help")
        {
            std::fputs(Help, stdout);
            return 0;
        }
        if (word == "--list")
        {
            for (const Page& page : AllPages())
                std::printf("%-12s %s\n", page.name, page.what);
            return 0;
        }
        if (word == "--all")
            sheet = SheetKind::AllPages;
        else if (word == "--languages")
            sheet = SheetKind::Languages;
        else if (word == "--sizes")
            sheet = SheetKind::Sizes;
        else if (word == "--check")
            check = true;
        else if (word == "--part" && i + 1 < count)
            part = std::clamp(std::atoi(words[++i]), 1, CheckParts);
        else if (word == "--hole")
            hole = true;
        else if (word == "--page" && i + 1 < count)
            wanted = words[++i];
        else
            rest.push_back(words[i]);
    }
    std::string error;
    auto options = Options::Parse(rest, error);
    if (!options)
    {
        std::fprintf(stderr, "%s\n", error.c_str());
        return 2;
    }
    if (sheet != SheetKind::None) FitSheet(wanted, sheet, options->width, options->height);
    if (hole) Device::Margins = Phone.margins * (float(options->height) / float(Phone.size.y));
    options->offscreen |= check || !options->picture.empty() || !options->dump.empty();
    return Application::Main(*options, [] {
        Open();
        if (!Options::Given.offscreen || !Options::Given.script.empty()) return;
        Settle();
        Application::Quit(); // with its picture
    });
}
