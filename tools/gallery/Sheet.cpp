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
// A picture on the sheet: a page on a screen, in a language.
struct SheetPicture
{
    std::string title;
    const Page* page;
    EnumGameLanguage language = EnumGameLanguage::English;
    TestScreen screen = TestScreens[0];
};

std::vector<SheetPicture> ListPictures(const std::string& pageName, SheetKind kind)
{
    std::vector<SheetPicture> pictures;
    for (const Page& page : AllPages())
    {
        if (kind == SheetKind::AllPages) pictures.push_back({page.name, &page});
        if (page.name != pageName) continue;
        if (kind == SheetKind::Languages)
            for (int i = 0; i < int(EnumGameLanguage::MAX); ++i)
                pictures.push_back({std::string(EnumName(EnumGameLanguage(i))), &page, EnumGameLanguage(i)});
        if (kind == SheetKind::Sizes)
            for (const EnumGameLanguage language : {EnumGameLanguage::English, EnumGameLanguage::Arabic})
                for (const TestScreen& screen : TestScreens)
                    pictures.push_back({fmt::format("{} x {}", screen.size.x, screen.size.y), &page, language, screen});
    }
    return pictures;
}

// Arranges the pictures in columns, each below its title. In units of the canvas.
struct SheetLayout
{
    explicit SheetLayout(size_t pictures) : columns(std::max(2, int(std::ceil(std::sqrt(float(pictures)))))) {}
    static constexpr float Gap = 12, TitleHeight = 22;
    int columns;
    float width = (Canvas::Reference.x - Gap * float(columns + 1)) / float(columns); // of a picture
    float height = width * Canvas::Reference.y / Canvas::Reference.x;
    float Left(size_t index) const { return Gap + float(index % size_t(columns)) * (width + Gap); }
    float Top(size_t index) const { return Gap + float(index / size_t(columns)) * (height + TitleHeight + Gap); }
};

void SavePicture(Ref<Object> canvas, const SheetPicture& picture, glm::ivec2 size, const std::string& file)
{
    const float scale = float(size.y) / float(picture.screen.size.y);
    TestScreen{size, picture.screen.margins * scale}.Use();
    if (LocalizationManager::Instance().GetCurrent() != picture.language)
        LocalizationManager::Instance().SetCurrent(picture.language);
    Show(*picture.page, canvas);
    WaitUntilStill();
    WritePicture(file, size.x, size.y, Surface::Pixels());
    while (canvas->ChildCount())
        Destroy(canvas->Child(0));
    Frame::Run(0);
}

// Saves every `step`th picture, in the size that it has on the sheet. Files are named by the picture's index.
void SavePictures(Ref<Object> canvas, const std::vector<SheetPicture>& pictures, size_t first, size_t step,
                  const std::string& folder)
{
    OpenGameData();
    std::filesystem::create_directories(folder);
    const SheetLayout layout(pictures.size());
    const glm::ivec2 sheetSize = Surface::Size();
    for (size_t i = first; i < pictures.size(); i += step)
    {
        const glm::vec2 screen = pictures[i].screen.size;
        const float scale =
            std::min(layout.width / screen.x, layout.height / screen.y) * float(sheetSize.x) / Canvas::Reference.x;
        SavePicture(canvas, pictures[i], screen * scale, fmt::format("{}/{}.png", folder, i));
    }
    TestScreen{sheetSize}.Use();
}

constexpr size_t HelperCount = 8;
// Saves the pictures of all pages. Many pages wait for a server of their own, so several galleries run in parallel,
// each with its own data folder below `folder`.
void RunHelpers(const std::string& folder)
{
    std::vector<FILE*> helpers;
    for (size_t i = 0; i < HelperCount; ++i)
    {
        const std::string command =
            fmt::format("'{}/bin/gallery' --all --size {}x{} --offscreen --part {} --data '{}/{}'", Folders::Game(),
                        Surface::Size().x, Surface::Size().y, i + 1, folder, i);
        helpers.push_back(popen(command.c_str(), "w"));
    }
    for (FILE* helper : helpers)
        if (helper) pclose(helper); // waits for its end
}

std::string FileByHelper(const std::string& folder, size_t index)
{
    return fmt::format("{}/{}/data/{}.png", folder, index % HelperCount, index);
}

void AddToSheet(const Ref<Object>& canvas, const SheetLayout& layout, size_t index, const std::string& titleText,
                const std::optional<std::string>& file)
{
    const auto add = [&](const char* name, float offset, glm::vec2 size) {
        const Ref<Object> object = Object::Create(name, canvas);
        Rectangle::GetOrAdd(*object).Read(
            fmt::format("top left {} {} {}x{}", layout.Left(index), layout.Top(index) + offset, size.x, size.y));
        return object;
    };
    const Ref<Label> title = add("Title", 0, {layout.width, SheetLayout::TitleHeight})->Add<Label>();
    title->SetStyle("tiny.strong");
    title->SetText(titleText);
    if (!file) return; // the helper has printed the reason
    const std::shared_ptr<const Texture> picture = ReadPicture(*file);
    const float pixelsPerUnit = float(Surface::Size().x) / Canvas::Reference.x;
    const glm::vec2 size = glm::vec2(picture->Width(), picture->Height()) / pixelsPerUnit;
    add("Picture", SheetLayout::TitleHeight, size)->Add<Image>()->SetTexture(picture);
}
}

void ResizeToSheet(const std::string& pageName, SheetKind kind, int& width, int& height)
{
    const size_t count = ListPictures(pageName, kind).size();
    const SheetLayout layout(count);
    width = std::max(width, kind == SheetKind::AllPages ? 1920 : 2560);
    const size_t belowLastRow = count + size_t(layout.columns) - 1;
    height = int(layout.Top(belowLastRow) * float(width) / Canvas::Reference.x);
}

void SaveSheetPart(Ref<Object> canvas, int part)
{
    SavePictures(canvas, ListPictures("", SheetKind::AllPages), size_t(part) - 1, HelperCount, Folders::Data());
}

void ShowSheet(Ref<Object> canvas, const std::string& pageName, SheetKind kind)
{
    const std::vector<SheetPicture> pictures = ListPictures(pageName, kind);
    const SheetLayout layout(pictures.size());
    const std::string folder = fmt::format("{}/sheet-{}", Folders::Caches(), getpid());
    const bool hasHelpers = kind == SheetKind::AllPages;
    if (hasHelpers)
        RunHelpers(folder);
    else
    {
        SavePictures(canvas, pictures, 0, 1, folder);
        LocalizationManager::Instance().SetCurrent(EnumGameLanguage::English);
    }
    canvas->Get<Canvas>()->SetMatch(0); // fits the width, as the sheet may be higher than a screen
    canvas->Add<Panel>()->Style = "screen";
    for (size_t i = 0; i < pictures.size(); ++i)
    {
        const auto file = Files::Read(hasHelpers ? FileByHelper(folder, i) : fmt::format("{}/{}.png", folder, i));
        AddToSheet(canvas, layout, i, pictures[i].title, file);
    }
    std::filesystem::remove_all(folder);
}
