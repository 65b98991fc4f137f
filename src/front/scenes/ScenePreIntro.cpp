#include "scenes/ScenePreIntro.h"
#include "assets/Scenes.h"
#include "machine/Preferences.h"
#include "webapi/ListCommands.h"

namespace GameMain
{
void ScenePreIntro::Created()
{
    _slider->Host()->SetActive(false);
    _resourcesLoad->SetActive(false);
    Restart(_services, *this, StartServices());
}

void ScenePreIntro::Started() { Restart(_iEnumerator, *this, ShowLogo()); }

void ScenePreIntro::PointerClick(const PointerEvent&)
{
    if (_resourcesLoad->Active()) return;
    Stop(_iEnumerator);
    EndLogo();
}

Routine ScenePreIntro::ShowLogo()
{
    constexpr float FadeTime = 1.5f; // seconds
    _logo->SetActive(true);
    while (_imageLogo->Alpha < 1)
        _imageLogo->Alpha += co_await NextFrame{} / FadeTime;
    co_await Seconds{1};
    while (_imageLogo->Alpha > 0)
        _imageLogo->Alpha -= co_await NextFrame{} / FadeTime;
    _logo->SetActive(false);
    Restart(_iEnumerator, *this, FadeOut());
}

Routine ScenePreIntro::FadeOut()
{
    _trFade->Host()->SetActive(true);
    for (_trFade->Alpha = 0; _trFade->Alpha < 1;)
        _trFade->Alpha += co_await NextFrame{};
    Restart(_iEnumerator, *this, FadeIn());
}

Routine ScenePreIntro::FadeIn()
{
    for (_trFade->Alpha = 1; _trFade->Alpha > 0;)
        _trFade->Alpha -= co_await NextFrame{};
    EndLogo();
}

void ScenePreIntro::EndLogo()
{
    _logo->SetActive(false);
    _trFade->Alpha = 0;
    _resourcesLoad->SetActive(true);
    CheckVersion();
}

void ScenePreIntro::CheckVersion()
{
    const auto command = std::make_shared<API::CheckVersionCommand>();
    command->Finished.Add(*this, [this](const auto& sender) {
        const std::string reason = sender.isOK() ? sender.Response.errorMessage.value_or("") : "";
        if (sender.isAllOK())
            Restart(_iEnumerator, *this, CheckCatalogs());
        else
            _dialog->Fail(reason.empty() ? "An unknown error occurred, please restart the game." : reason);
    });
    command->Run();
}

Routine ScenePreIntro::LoadMain()
{
    _textInfo->SetText("Loading...");
    co_await _services; // may still be running if the player has skipped the logo
    if (!_hasConfiguration) CreateConfiguration();
    Preferences::Set("FirstRun", 1); // 1 = the first run is over
    AssetUpdates::Switch();
    if (!co_await Scenes::Load("GamePlay/Scenes/Main.scene", SceneMode::Single))
        _dialog->Fail("A part of the game is damaged. Please install it again.");
}

void ScenePreIntro::ShowProgress(float share, std::string_view percent)
{
    _slider->Set(share);
    _textPercent->SetText(percent);
}
}
