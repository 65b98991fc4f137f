#include "Pages.h"
#include "assets/Template.h"
#include "core/TextureManager.h"
#include "locale/TR.h"
#include "scenes/LanguageSelect.h"
#include "scenes/PopupWebView.h"
#include "ui/InputField.h"
#include "ui/PanelModal.h"

using namespace GameMain;

namespace
{
void OpenBackdrop(Ref<Object> page)
{
    OpenGameData();
    CreateShared<TextureManager>();
    BuildLoginBackdrop(page);
}

// Opens the login with only one of its parts.
Ref<Object> OpenLogin(Ref<Object> page, std::string_view shownPart)
{
    OpenBackdrop(page);
    const Ref<Object> login = Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/Intro/Login.xml"), page),
                      panel = login->Find("LoginPanel");
    login->SetActive(true);
    for (const char* name : {"Content", "PanelTapToStart", "Working/PanelLoginStatus"})
        panel->Find(name)->SetActive(name == shownPart);
    panel->Find("ButtonUser")->SetActive(shownPart == "PanelTapToStart");
    panel->Find("Content/Username")->Get<InputField>()->Set("ilveth");
    panel->Find("Content/Password")->Get<InputField>()->Set("brightwing");
    panel->Find("PanelTapToStart/Username")->Get<Label>()->SetText("ilveth");
    panel->Find("CurrentServer/TextServerName")
        ->Get<Label>()
        ->SetText("Westmark / Ravenmoor - " + TR::LocalizeGame("CHANNEL_NORMAL", 3));
    return login;
}
}

void BuildIntroLoading(Ref<Object> page)
{
    OpenGameData();
    Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/Intro/ResourcesLoad.xml"), page)->SetActive(true);
}

void BuildLogin(Ref<Object> page) { OpenLogin(page, "Content")->Find("LocalServer")->SetActive(false); }
void BuildLoginRemembered(Ref<Object> page) { OpenLogin(page, "PanelTapToStart"); }

void BuildLoginLanguages(Ref<Object> page)
{
    OpenBackdrop(page);
    OpenScreen<LanguageSelect>(page)->Host()->Find("List")->SetActive(true);
}

void BuildLoginWorking(Ref<Object> page)
{
    OpenLogin(page, "Working/PanelLoginStatus")
        ->Find("LoginPanel/Working/PanelLoginStatus/Text")
        ->Get<Label>()
        ->SetText(TR::LocalizeGame("LOGIN_CONNETING")); // the tables spell the key like this
}

void BuildLoginFull(Ref<Object> page)
{
    BuildLoginWorking(page);
    page->Find("Login/LoginPanel/Working/PanelAutoLogin")->SetActive(true);
}

void BuildLoginRefused(Ref<Object> page)
{
    OpenBackdrop(page);
    // 93784 seconds: a day, two hours, three minutes and four seconds.
    const std::string message =
        TR::LocalizeGame("LOGIN_FAILURE_BLOCK_ID") + "\n\n" +
        TR::LocalizeGame("LOGIN_FAILURE_BLOCK_REASON", "<color=red>'Spam'</color>") + "\n" +
        TR::LocalizeGame("LOGIN_FAILURE_BLOCK_TIME", "<color=red>" + TimeHelper::SecondToDHM(93784) + "</color>");
    OpenScreen<PanelModal>(page)->Choice(message, TR::LocalizeInterface("OK"));
}

void BuildConsent(Ref<Object> page)
{
    OpenBackdrop(page);
    constexpr int WaitSeconds = 5; // until the player can accept
    OpenScreen<PopupWebView>(page)->OpenWebPopupApproveWaitTime(
        WaitSeconds, "TERMS_AND_CONDITIONS", "https://corvane.example/terms", "APPROVE", {}, "NOT_APPROVE", {});
}
