#include "Pages.h"
#include "assets/Template.h"
#include "locale/TR.h"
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
        const Ref<Object> entry = Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/Intro/ButtonServerPopupRight.xml"),
                                              lists->Find("Display1/Scroll View/Viewport/Content"));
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
