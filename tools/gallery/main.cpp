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
                     "map_a1 484 538 -26" is a position on a map and the direction of the camera
  --all              all pages on one sheet
  --languages        one page in all languages on a sheet; --sizes: on screens of four sizes, in English and Arabic
  --check            opens all pages on screens of four sizes and in all languages and prints what is cut off or
                     overlaps; with --page only that one, with --part N only a 20th of them
  --picture FILE     saves the page or sheet as PNG instead of opening a window
  --dump FILE        saves the page as text: rectangles, texts and what is visible
  --size WxH         of the window or picture in pixels, 1280x720
  --hole             as on a phone with a camera hole at the left and round corners
)";
// The options of the command line.
std::string request; // of --page
SheetKind sheet = SheetKind::None;
bool isCheck = false, hasHole = false;
int part = 0; // 0 = everything; of a check a 20th, of a sheet an eighth: see SheetPart.h

const Page* FindRequestedPage()
{
    const auto found = std::ranges::find(AllPages(), PageRequest(request).name, &Page::name);
    return found == AllPages().end() ? nullptr : &*found;
}

bool CanShowRequest()
{
    if (request.empty() || FindRequestedPage()) return true;
    // Maps and layouts can be shown, but only pages can be checked or put on sheets.
    if (isCheck || sheet != SheetKind::None) return false;
    return request.starts_with("map_") || Assets::Exists(request);
}

void ShowRequest(Ref<Object> canvas)
{
    while (canvas->ChildCount())
        Destroy(canvas->Child(0));
    if (sheet != SheetKind::None) return part ? SaveSheetPart(canvas, part) : ShowSheet(canvas, request, sheet);
    if (isCheck) return CheckPages(canvas, request, part);
    if (request.empty()) request = "widgets";
    if (const Page* page = FindRequestedPage())
    {
        PageArguments = PageRequest(request).arguments;
        return Show(*page, canvas);
    }
    if (request.starts_with("map_")) return ShowLand(Object::Create("Land", canvas), request);
    Show({"page", "", request.c_str()}, canvas);
}

void ShowCameraHole(const Ref<Object>& canvas)
{
    const auto hole = Object::Create("Hole", canvas);
    Rectangle::GetOrAdd(*hole).Read("left -52 0 32x32");
    hole->Add<Panel>()->Style = "hole";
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
    if (!CanShowRequest()) return Application::Fail("there is no page \"" + request + "\"; --list names all");
    GameMain::OpenWindowSystems();
    GameMain::SetShaderPictures();
    const Ref<Object> canvas = Object::Create("Canvas");
    canvas->Add<Canvas>();
    ShowRequest(canvas);
    if (hasHole) ShowCameraHole(canvas);
    if (Options::Given.offscreen) return;
    Assets::Watch(); // while `assetc --watch` runs, a changed layout is shown at once
    Assets::Changed.Add(*canvas, [canvas](const std::string&) { ShowRequest(canvas); });
}
}

int main(int argumentCount, char** arguments)
{
    std::vector<const char*> commonOptions; // those of all programs of the engine
    for (int i = 1; i < argumentCount; ++i)
    {
        const std::string_view argument = arguments[i];
        const bool hasNext = i + 1 < argumentCount;
        if (argument == "--help")
        {
            std::fputs(Help, stdout);
            return 0;
        }
        if (argument == "--list")
        {
            for (const Page& page : AllPages())
                std::printf("%-12s %s\n", page.name, page.description);
            return 0;
        }
        if (argument == "--all")
            sheet = SheetKind::AllPages;
        else if (argument == "--languages")
            sheet = SheetKind::Languages;
        else if (argument == "--sizes")
            sheet = SheetKind::Sizes;
        else if (argument == "--check")
            isCheck = true;
        else if (argument == "--part" && hasNext)
            part = std::clamp(std::atoi(arguments[++i]), 1, CheckParts);
        else if (argument == "--hole")
            hasHole = true;
        else if (argument == "--page" && hasNext)
            request = arguments[++i];
        else
            commonOptions.push_back(arguments[i]);
    }
    std::string error;
    auto options = Options::Parse(commonOptions, error);
    if (!options)
    {
        std::fprintf(stderr, "%s\n", error.c_str());
        return 2;
    }
    if (sheet != SheetKind::None) ResizeToSheet(request, sheet, options->width, options->height);
    if (hasHole) Device::Margins = Phone.margins * (float(options->height) / float(Phone.size.y));
    options->offscreen |= isCheck || !options->picture.empty() || !options->dump.empty();
    return Application::Main(*options, [] {
        Open();
        if (!Options::Given.offscreen || !Options::Given.script.empty()) return; // a window or a script ends by itself
        WaitUntilStill();
        Application::Quit(); // saves the picture
    });
}
