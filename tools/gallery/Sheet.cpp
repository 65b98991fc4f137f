#include "SheetPart.h"
#include "drawing/PictureFile.h"
#include "drawing/Surface.h"
#include "locale/LocalizationManager.h"
#include "machine/Files.h"
#include "machine/Folders.h"
#include "runtime/Frame.h"
#include "ui/Canvas.h"
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/Panel.h"
#include "ui/ScreenCheck.h"
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <fmt/format.h>
#include <unistd.h>

using namespace Platform;
using GameMain::EnumGameLanguage, GameMain::LocalizationManager;

namespace
{
struct Sight
{
    std::string title;
    const Page* page;
    EnumGameLanguage language = EnumGameLanguage::English;
    TestScreen screen = TestScreens[0];
};

std::vector<Sight> LooksFor(const std::string& wanted, SheetKind kind)
{
    std::vector<Sight> looks;
    for (const Page& page : AllPages())
    {
        if (kind == SheetKind::AllPages) looks.push_back({page.name, &page});
        if (page.name != wanted) continue;
        if (kind == SheetKind::Languages)
            for (int i = 0; i < int(EnumGameLanguage::MAX); ++i)
                looks.push_back({std::string(EnumName(EnumGameLanguage(i))), &page, EnumGameLanguage(i)});
        if (kind == SheetKind::Sizes)
            for (const EnumGameLanguage language : {EnumGameLanguage::English, EnumGameLanguage::Arabic})
                for (const TestScreen& screen : TestScreens)
                    looks.push_back({fmt::format("{} x {}", screen.size.x, screen.size.y), &page, language, screen});
    }
    return looks;
}

// Looks side by side, each drawn as on a screen of its own. Units of the canvas.
struct Sheet
{
    explicit Sheet(size_t looks) : columns(std::max(2, int(std::ceil(std::sqrt(float(looks)))))) {}
    static constexpr float Gap = 12, Caption = 22;
    int columns;
    float width = (Canvas::Reference.x - Gap * float(columns + 1)) / float(columns);
    float height = width * Canvas::Reference.y / Canvas::Reference.x;
    float Left(size_t i) const { return Gap + float(i % size_t(columns)) * (width + Gap); }
    float Top(size_t i) const { return Gap + float(i / size_t(columns)) * (height + Caption + Gap); }
};

// Saves a picture of a single page, after a second for its opening animations.
void SavePicture(Ref<Object> canvas, const Sight& look, glm::ivec2 size, const std::string& file)
{
    TestScreen{size, look.screen.margins * (float(size.y) / float(look.screen.size.y))}.Use();
    if (LocalizationManager::Instance().GetCurrent() != look.language)
        LocalizationManager::Instance().SetCurrent(look.language);
    Show(*look.page, canvas);
    Settle();
    WritePicture(file, size.x, size.y, Surface::Pixels());
    while (canvas->ChildCount())
        Destroy(canvas->Child(0));
    Frame::Run(0);
}

void SavePictures(Ref<Object> canvas, const std::vector<Sight>& looks, size_t first, size_t step,
                  const std::string& folder)
{
    OpenGameData();
    std::filesystem::create_directories(folder);
    const Sheet sheet(looks.size());
    const glm::ivec2 before = Surface::Size();
    for (size_t i = first; i < looks.size(); i += step)
    {
        const glm::vec2 size = looks[i].screen.size;
        const float fit = std::min(sheet.width / size.x, sheet.height / size.y) * float(before.x) / Canvas::Reference.x;
        SavePicture(canvas, looks[i], size * fit, fmt::format("{}/{}.png", folder, i));
    }
    TestScreen{before}.Use();
}

// Many pages wait for a server of their own, so several galleries in parallel share the pages, each with its own data
// folder.
constexpr size_t Helpers = 8;
void RunHelpers(const std::string& folder)
{
    std::vector<FILE*> running;
    for (size_t i = 0; i < Helpers; ++i)
        running.push_back(popen(fmt::format("'{}/bin/gallery' --all --size {}x{} --offscreen --part {} --data '{}/{}'",
                                            Folders::Game(), Surface::Size().x, Surface::Size().y, i + 1, folder, i)
                                    .c_str(),
                                "w"));
    for (FILE* one : running)
        if (one) pclose(one);
}
}

void FitSheet(const std::string& wanted, SheetKind kind, int& width, int& height)
{
    const size_t looks = LooksFor(wanted, kind).size();
    const Sheet sheet(looks);
    width = std::max(width, kind == SheetKind::AllPages ? 1920 : 2560);
    height = int(sheet.Top(looks + size_t(sheet.columns) - 1) * float(width) / Canvas::Reference.x);
}

void SaveSheetPart(Ref<Object> canvas, int part)
{
    SavePictures(canvas, LooksFor("", SheetKind::AllPages), size_t(part) - 1, Helpers, Folders::Data());
}

void ShowSheet(Ref<Object> canvas, const std::string& wanted, SheetKind kind)
{
    const std::vector<Sight> looks = LooksFor(wanted, kind);
    const Sheet sheet(looks.size());
    const float scale = float(Surface::Size().x) / Canvas::Reference.x;
    const std::string folder = fmt::format("{}/sheet-{}", Folders::Caches(), getpid());
    const bool hasHelpers = kind == SheetKind::AllPages;
    if (hasHelpers)
        RunHelpers(folder);
    else
    {
        SavePictures(canvas, looks, 0, 1, folder);
        LocalizationManager::Instance().SetCurrent(EnumGameLanguage::English);
    }
    canvas->Get<Canvas>()->SetMatch(0);
    canvas->Add<Panel>()->Style = "screen";
    for (size_t i = 0; i < looks.size(); ++i)
    {
        const auto make = [&](const char* name, float down, glm::vec2 size) {
            const Ref<Object> made = Object::Create(name, canvas);
            Rectangle::GetOrAdd(*made).Read(
                fmt::format("top left {} {} {}x{}", sheet.Left(i), sheet.Top(i) + down, size.x, size.y));
            return made;
        };
        const Ref<Label> title = make("Title", 0, {sheet.width, Sheet::Caption})->Add<Label>();
        title->SetStyle("tiny.strong");
        title->SetText(looks[i].title);
        const auto file = Files::Read(hasHelpers ? fmt::format("{}/{}/data/{}.png", folder, i % Helpers, i)
                                                 : fmt::format("{}/{}.png", folder, i));
        if (!file) continue; // its helper has printed the reason
        const std::shared_ptr<const Texture> picture = ReadPicture(*file);
        make("Picture", Sheet::Caption, glm::vec2(picture->Width(), picture->Height()) / scale)
            ->Add<Image>()
            ->SetTexture(picture);
    }
    std::filesystem::remove_all(folder);
}
