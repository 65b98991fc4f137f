// The script commands that look at screens, see tests/roads/windows.txt.
#include "PlayCommands.h"
#include "drawing/Surface.h"
#include "locale/LocalizationManager.h"
#include "machine/Application.h"
#include "machine/Device.h"
#include "machine/Script.h"
#include "runtime/Scene.h"
#include "ui/ScreenCheck.h"
#include <fmt/format.h>
#include <set>

using namespace Platform;
using namespace GameMain;

namespace
{
std::set<std::string, std::less<>> seen; // classes of screens, those that nothing opens included

std::string NameOf(const ComponentType& type) // "UI.PopupGameSetting" is known as PopupGameSetting
{
    const std::string name(type.name());
    return name.substr(name.rfind('.') + 1);
}

void Look(const Object& object)
{
    if (!object.Active()) return;
    for (const auto& component : object.Components())
        if (!component->Type().layout.empty()) seen.insert(NameOf(component->Type()));
    for (const auto& child : object.Children()) Look(*child);
}

// What is shown now, once it has come to rest: on screens of all sizes and in all languages.
std::string Check(const ScriptLine& line)
{
    constexpr double Rest = 0.1;
    for (int i = 0; i < 5; ++i) Application::SkipFrame(Rest);
    for (const Scene* scene : Scene::All())
        for (size_t i = 0; i < scene->RootCount(); ++i) Look(*scene->Root(i));
    const TriedScreen before{Surface::Size(), Device::Margins};
    std::string faults;
    const auto look = [&](const TriedScreen& screen, std::string_view language) {
        screen.Use();
        Application::SkipFrame(0);
        for (const std::string& fault : FindScreenFaults())
            faults += fmt::format("\n{} at {}x{} in {}: {}", line.text, screen.size.x, screen.size.y, language, fault);
    };
    for (const TriedScreen& screen : TriedScreens) look(screen, "en");
    if (LocalizationManager::Instantiated()) // not yet while the game starts
    {
        LocalizationManager& languages = LocalizationManager::Instance();
        const EnumGameLanguage spoken = languages.GetCurrent();
        for (int32_t language = 0; language < int32_t(EnumGameLanguage::MAX); ++language)
        {
            languages.SetCurrent(EnumGameLanguage(language));
            look(TriedScreens[0], languages.GetLanguageKey());
        }
        languages.SetCurrent(spoken);
    }
    before.Use();
    Application::SkipFrame(0);
    return faults;
}

// "without UIActionBar: quick bars have taken its place"
std::string Without(const ScriptLine& line)
{
    const std::string name = line.text.substr(0, line.text.find(": "));
    if (name == line.text) return "there is no reason why";
    const auto isIt = [&](const ComponentType* type) { return !type->layout.empty() && NameOf(*type) == name; };
    if (std::ranges::none_of(ComponentTypes(), isIt)) return "there is no screen " + name;
    return seen.insert(name).second ? "" : name + " has been seen";
}

std::string Complete(const ScriptLine&)
{
    std::string missing;
    for (const ComponentType* type : ComponentTypes())
        if (!type->layout.empty() && !seen.contains(NameOf(*type))) missing += "\nnobody has seen " + NameOf(*type);
    return missing;
}
}

void PlayCommands::AddForScreens()
{
    Script::AddCommand("check", Check);
    Script::AddCommand("without", Without);
    Script::AddCommand("complete", Complete);
}
