#include "Pages.h"
#include "assets/Template.h"
#include "locale/TR.h"
#include "scenes/CharacterInfoUI.h"
#include "scenes/CharacterStage.h"
#include "text/Encoding.h"
#include "ui/Button.h"
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/Toggle.h"

using namespace GameMain;

namespace
{
Ref<Object> OpenPanel(Ref<Object> page)
{
    OpenGameData();
    BuildLoginBackdrop(page);
    const Ref<Object> panel = Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/Intro/ServerSelectPanel.xml"), page);
    panel->SetActive(true);
    const Ref<Object> regions = panel->Find("ImageBackground/ImageFrameServerRegion/Viewport/Content");
    for (const char* name : {"Westmark", "Southern Isles", "High Steppe"})
    {
        const Ref<Object> entry = Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/Intro/ServerRegionToggle.xml"), regions);
        entry->Find("TextRegionName")->Get<Label>()->SetText(name);
    }
    regions->Child(0)->Get<Toggle>()->Set(true);
    return panel->Find("ImageBackground");
}
}

void BuildServers(Ref<Object> page)
{
    const Ref<Object> lists = OpenPanel(page)->Find("ListView"), servers = lists->Find("Scroll View/Viewport/Content");
    for (const char* name : {"Ravenmoor", "Amberfall", "Old Harbour", "Thornwatch", "Greyfen", "Silverbrook", "Emberhollow", "Frostgate"})
    {
        const Ref<Object> entry = Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/Intro/ServerPopupLeftToggles.xml"), servers);
        entry->Find("TextServerName")->Get<Label>()->SetText(name);
        entry->Find("ImageLabel/Text")->Get<Label>()->SetText(Upper(TR::LocalizeInterface("SELECT_ATTR_CHANGED")));
        entry->Find("ImageLabel")->SetActive(entry->Index() == 1);
    }
    servers->Child(0)->Get<Toggle>()->Set(true);

    constexpr int states[] = {3, 2, 1, 1, 4};
    for (int i = 0; i < 5; ++i)
    {
        const Ref<Object> entry =
            Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/Intro/ButtonServerPopupRight.xml"), lists->Find("Display1/Scroll View/Viewport/Content"));
        entry->Find("TextServerName")->Get<Label>()->SetText(TR::LocalizeGame("CHANNEL_NORMAL", i + 1));
        entry->Find("ImageState")->Get<Image>()->SetPicture(Assets::LoadNow<Picture>(fmt::format("ui/Intro/ico_server_{}.png", states[i])));
        entry->Find("ImageLabel/Text")->Get<Label>()->SetText("VIP");
        entry->Find("ImageLabel")->SetActive(i == 3);
        entry->Get<Button>()->Interactable = states[i] != 4;
        entry->Find("Icon")->SetActive(states[i] != 4);
    }
}

void BuildServersPreparing(Ref<Object> page)
{
    const Ref<Object> window = OpenPanel(page);
    window->Find("ListView")->SetActive(false);
    window->Find("TextPreparing")->SetActive(true);
}

void BuildCharacters(Ref<Object> page)
{
    OpenGameData();
    const Ref<Object> screen = Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/Intro/CharacterSelect.xml"), page);
    screen->SetActive(true);
    struct
    {
        EnumRace race;
        const char *face, *name, *guild;
        uint32_t level, minutes;
    } const characters[] = {{MAIN_RACE_WARRIOR_M, "warrior_m", "Ilveth", "Lanternguard", 62, 20540},
                            {MAIN_RACE_SHAMAN_W, "shaman_w", "Maroun", "Lanternguard", 41, 7331},
                            {MAIN_RACE_ASSASSIN_W, "assassin_w", "Quickthorn", "", 37, 3904},
                            {MAIN_RACE_SURA_M, "sura_m", "Odrin", "", 12, 588}};
    for (size_t slot = 0; slot < std::size(characters); ++slot)
    {
        const auto& one = characters[slot];
        const Ref<CharacterInfoUI> info = screen->Find("Slots")->Child(slot)->Get<CharacterInfoUI>();
        info->SetName(one.name);
        info->SetGuildName(one.guild);
        info->SetLevel(one.level);
        info->SetPlayedTime(one.minutes);
        info->SetImage(Assets::LoadNow<Picture>(fmt::format("ui/Common/Character/Face/{}.tga", one.face)));
        info->SetSelected(slot == 0);
        screen->Get<CharacterStage>()->Show(slot, one.race);
    }
}
