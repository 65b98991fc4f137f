#include "screens/events/WebWindows.h"
#include "core/CommandWords.h"
#include "core/GameTypes.h"
#include "locale/TR.h"
#include "log/Analytics.h"
#include "machine/Device.h"
#include "model/GameEventToUI.h"
#include "session/GameNetworkStream.h"
#include "session/GameRequests.h"
#include "ui/Rectangle.h"
#include "webapi/RemoteConfig.h"

namespace GameMain
{
namespace
{
// Adds the character's sex to an address that has parameters already, or that ends with "&" to await one.
void AddGender(std::string& address)
{
    if (address.find('?') == std::string::npos && !address.ends_with('&')) return;
    const auto gender = int32_t(RaceToSex(GameNetworkStream::Instance().GetMainActorRace()));
    address += fmt::format("{}gender={}", address.ends_with('&') ? "" : "&", gender);
}

void ShowPage(WebView& browser, const std::string& address)
{
    browser.SetOpenText(TR::LocalizeInterface("WEB_PAGE_OPEN"));
    browser.Load(address);
    browser.Show();
    browser.FitTo(Rectangle::Of(*browser.Host())->Local());
}
}

void PopupItemMall::Created()
{
    GameEventToUI& model = GameEventToUI::Instance();
    model.EventServerCommand.Add(*this, [this](const std::string& command) {
        const CommandWords words(command);
        if (words[0] == "mall" && words.Count() > 1) Load(std::string(words[1]));
    });
    model.EventGameOver.Add(*this, [this] { _browser->Hide(); });
    model.EventCloseRestartWindow.Add(*this, [this] { _browser->Show(); });
}

void PopupItemMall::Activated()
{
    GameRequests::SendCommand("/in_game_mall"); // the server replies with "mall ADDRESS"
    Analytics::Event("open_mall", {{"user", GameNetworkStream::Instance().GetUsername()}});
}

void PopupItemMall::Load(std::string address)
{
    _browser->CloseRequested.RemoveAll();
    _browser->CloseRequested.Add(*this, [this] {
        Close();
        return true; // the browser may hide
    });
    _browser->LoadFailed.RemoveAll();
    _browser->LoadFailed.Add(*this, [this](const std::string&) { Close(); });
    _browser->SetHeader("Accept-Language", std::string(LocalizationManager::Instance().GetLanguageKey()));
    _browser->SetHeader("deviceId", Device::ApplicationId());
    _browser->SetHeader("version", Device::Version());
    _browser->SetHeader("platform", Device::PlatformName());
    AddGender(address);
    ShowPage(*_browser, address);
}

void PopupItemMall::Destroyed()
{
    Analytics::Event("close_mall", {{"user", GameNetworkStream::Instance().GetUsername()}});
}

void PopupHelp::Created()
{
    const std::string& address = API::RemoteConfig::Instance().GetCurrentServer().LinkHelp;
    if (address.empty()) return;
    _browser->SetHeader("Accept-Language", std::string(LocalizationManager::Instance().GetLanguageKey()));
    ShowPage(*_browser, address);
}
}
