#include "Pages.h"
#include "drawing/Surface.h"
#include "locale/LocalizationManager.h"
#include "machine/Application.h"
#include "machine/Device.h"
#include "runtime/Frame.h"
#include "text/Json.h"
#include "ui/ScreenDump.h"
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <fmt/format.h>
#include <glm/vec2.hpp>

using namespace Platform;
using GameMain::EnumGameLanguage, GameMain::LocalizationManager;

namespace
{
constexpr glm::ivec2 Sizes[] = {{1280, 720}, {1920, 1080}, PhoneSize, {2048, 1536}};

struct Thing // something to read or to press
{
    std::string path;
    int left, bottom, right, top;
    bool isCut, isRound;

    bool Holds(const Thing& other) const { return other.path.starts_with(path) && (other.path.size() == path.size() || other.path[path.size()] == '/'); }
    bool Meets(const Thing& other) const
    {
        if (isRound && other.isRound)
            return std::hypot(left + right - other.left - other.right, bottom + top - other.bottom - other.top) < right - left + other.right - other.left - 2;
        return left < other.right - 1 && other.left < right - 1 && bottom < other.top - 1 && other.bottom < top - 1;
    }
};

// Menus that are open, the button that all of the hero's state is, and for two seconds what the player is told at the lower edge.
bool MayCover(const Thing& upper, const Thing& lower)
{
    const auto lies = [](const Thing& thing, const char* within) { return thing.path.find(within) != std::string::npos; };
    return lies(upper, "/Popup/") || lies(upper, "/UIAffectShower/OwnState") || (lies(upper, "/PanelToastBottom/") && lies(lower, "/PanelMiniChat/"));
}

std::vector<Thing> ShownThings()
{
    std::vector<Thing> things;
    const std::string dump = DumpScreens();
    for (size_t at = 0, end; (end = dump.find('\n', at)) != std::string::npos; at = end + 1)
    {
        const auto record = Json::Parse(std::string_view(dump).substr(at, end - at));
        const bool isInWorld = record->Find("path")->As<std::string>()->find("/PanelHUD/") != std::string::npos; // names lie as people stand
        if (isInWorld || !*record->Find("shown")->As<bool>()) continue;
        const auto add = [&](const char* area, bool isCut) {
            const auto& r = *record->Find(area)->As<Json::Array>();
            const auto side = [&](size_t i) { return *r[i].As<int32_t>(); };
            things.push_back(
                {*record->Find("path")->As<std::string>(), side(0), side(1), side(0) + side(2), side(1) + side(3), isCut, record->Find("round") != nullptr});
        };
        if (record->Find("interactable")) add("rectangle", false);
        if (const Json* text = record->Find("text"); text && !text->As<std::string>()->empty()) add("written", record->Find("cut") != nullptr);
    }
    return things;
}

void CheckShown(const char* page, glm::ivec2 size)
{
    const std::string language(LocalizationManager::Instance().GetLanguageKey());
    const auto say = [&](const std::string& what) { std::printf("%s at %dx%d in %s: %s\n", page, size.x, size.y, language.c_str(), what.c_str()); };
    const auto things = ShownThings();
    for (const Thing& one : things)
    {
        if (one.isCut) say(one.path + " is too long");
        if (one.left < 0 || one.bottom < 0 || one.right > size.x || one.top > size.y) say(one.path + " leaves the screen");
        for (const Thing* other = &one + 1; other < things.data() + things.size(); ++other)
            if (one.Meets(*other) && !one.Holds(*other) && !other->Holds(one) && !MayCover(*other, one))
                say(fmt::format("{} and {} overlap", one.path, other->path));
    }
}

void CheckPages(Ref<Object> canvas, glm::ivec2 size, EnumGameLanguage language, std::string_view wanted)
{
    Device::Margins = size == PhoneSize ? PhoneMargins : glm::vec4(0);
    Surface::Resize(size.x, size.y);
    for (const Page& page : AllPages())
    {
        const bool isForUs = std::string_view(page.layout).starts_with("gallery/") || std::string_view(page.name).starts_with("land-");
        constexpr std::string_view Games[] = {"gallery/world-play.xml", "gallery/sandbox.xml", "gallery/preview.xml"}; // they bring all managers: only alone
        const bool isWholeGame = std::ranges::find(Games, std::string_view(page.layout)) != std::end(Games);
        if (!wanted.empty() && page.name != wanted) continue;
        if (isWholeGame ? wanted.empty() : isForUs && language != EnumGameLanguage::English) continue;
        LocalizationManager::Instance().SetCurrent(language); // a page may speak others
        OpenGameData();
        Show(page, canvas);
        WaitForPages();
        Frame::Run(0);
        CheckShown(page.name, size);
        while (canvas->ChildCount()) Destroy(canvas->Child(0));
        Frame::Run(0);
    }
}
}

void CheckAll(Ref<Object> canvas, const std::string& wanted, int part)
{
    OpenGameData();
    const std::string_view page = std::string_view(wanted).substr(0, wanted.find(' '));
    PageWords = wanted.substr(page.size());
    int look = 0;
    const auto check = [&](glm::ivec2 size, EnumGameLanguage language) {
        if (part == 0 || look++ % CheckParts == part - 1) CheckPages(canvas, size, language, page);
    };
    for (const glm::ivec2 size : Sizes) check(size, EnumGameLanguage::English);
    for (int32_t language = 0; language < int32_t(EnumGameLanguage::MAX); ++language) check(Sizes[0], EnumGameLanguage(language));
    Application::Quit();
}
