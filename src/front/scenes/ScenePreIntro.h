#pragma once
#include "assets/AssetUpdates.h"
#include "scenes/BootDialog.h"
#include "ui/Group.h"
#include "ui/PointerEvents.h"
#include "ui/ProgressBar.h"

namespace GameMain
{
// The first scene: shows the logo, loads the operators' settings, checks the version and downloads newer content. The
// scene "Main" follows. Its texts are English, as tables and translations aren't loaded yet.
class ScenePreIntro final : public Component, public ClickHandler
{
public:
    static constexpr auto Template = "UserInterface/GUI/Boot/PreIntro";

    static std::string FormatSize(int64_t bytes); // "0.6 MB"
    // Message of the failed request; empty if there was another reason.
    static std::string GetDownloadError(const AssetTransfer& transfer);

    void Created() override;
    void Started() override;
    void PointerClick(const PointerEvent&) override; // skips the logo

    void Widgets(auto&& bind)
    {
        bind("Logo", _logo);
        bind("Logo/ImageLogo", _imageLogo);
        bind("ResourcesLoad", _resourcesLoad);
        bind("ResourcesLoad/TextInfo", _textInfo);
        bind("ResourcesLoad/TextPercent", _textPercent);
        bind("ResourcesLoad/Progress", _slider);
        bind("Fade", _trFade);
        bind("PanelDialog", _dialog);
    }

private:
    // ---- services of the operators, in the background (ScenePreIntroServices.cpp)
    Routine StartServices();
    Routine RequestOperatorSettings();
    void CreateConfiguration(); // also sets the key of encrypted replies; later scenes need both, even after a failure

    // ---- sequence; each step starts the next
    Routine ShowLogo();
    Routine FadeOut(); // a second each
    Routine FadeIn();
    void EndLogo();
    void CheckVersion(); // asks the list server whether this version may play
    Routine LoadMain();

    // ---- newer content (ScenePreIntroUpdates.cpp)
    Routine CheckCatalogs();
    void AskForDownload(uint64_t size);
    Routine DownloadPatches();
    // Shows the progress until the transfer is done. format: of the percentage.
    Routine ShowProgressOf(AssetUpdates::Transfer transfer, std::string format);

    void ShowProgress(float share, std::string_view percent); // share: 0 to 1

    bool _hasConfiguration = false; // CreateConfiguration() has run
    RoutineHandle _iEnumerator;     // the running step
    RoutineHandle _services;        // StartServices()

    Ref<Object> _logo, _resourcesLoad;
    Ref<Group> _imageLogo, _trFade;
    Ref<Label> _textInfo, _textPercent;
    Ref<ProgressBar> _slider;
    Ref<BootDialog> _dialog;
};
}
