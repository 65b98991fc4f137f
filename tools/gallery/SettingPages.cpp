#include "ItemWindows.h"
#include "assets/Template.h"
#include "drawing/Backdrop.h"
#include "inspector/PlayedSession.h"
#include "screens/settings/PopupGameSetting.h"
#include "screens/settings/SettingsMenu.h"
#include "ui/Tabs.h"
#include "webapi/RemoteConfig.h"

using namespace GameMain;

void BuildSettings(Ref<Object> page)
{
    OpenGameData();
    static GameSetting settings;
    static API::RemoteConfig config;
    GameSetting::Create(settings);
    API::RemoteGameConfig& global = API::RemoteConfig::Create(config).Global; // the window shows a button for each link
    global.LinkTerms = global.LinkPrivacy = global.LinkRules = global.LinkAccountDelete = "http://localhost/";
    page->Add<Backdrop>()->Show(Assets::LoadNow<Template>("Backdrop/Login.xml"));
    const Ref<Object> window = OpenScreen<PopupSettings>(page)->Host();
    window->SetActive(true);
    if (PageArguments.empty()) return;
    if (const Ref<Object> tab = window->Find("Window/Tabs")->Find(PageArguments)) tab->Get<Toggle>()->Set(true);
}

namespace
{
class GameSettingPage final : public PlayedSession
{
    Routine RunPage() override
    {
        if (PageArguments.empty())
            OpenScreen<UI::PopupGameSetting>(Host());
        else
            OpenItemWindows(Host())->OpenPopup(EnumMainMenu::GameSetting, EnumSubMenu::GameSetting);
        co_await Until{[this] { return Host()->FindDeep("GameSetting"); }};
    }
};
}

void BuildGameSetting(Ref<Object> page)
{
    page->Add<Backdrop>()->Show(Assets::LoadNow<Template>("Backdrop/Login.xml"));
    page->Add<GameSettingPage>();
}
