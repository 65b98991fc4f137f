#pragma once
#include "assets/AssetUpdates.h"
#include "scenes/BootDialog.h"
#include "ui/Group.h"
#include "ui/PointerEvents.h"
#include "ui/ProgressBar.h"

namespace GameMain
{
// The first scene: logo, the operators' settings, the question whether this version may play, newer content. Then comes the
// scene "Main". There are no tables and no texts yet, so it speaks English.
class ScenePreIntro final : public Component, public ClickHandler
{
public:
    static constexpr auto Template = "UserInterface/GUI/Boot/PreIntro";

    static std::string FormatSize(int64_t bytes);                       // "0.6 MB"
    static std::string GetDownloadError(const AssetTransfer& transfer); // as the line told it; empty when that wasn't the reason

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
    // ---- beside what is seen: what the services of the operators need (ScenePreIntroServices.cpp)
    Routine StartServices();
    Routine AskOperators();
    void CreateConfiguration(); // and the key of encrypted replies; later scenes need both whatever has failed

    // ---- the sequence; each link starts the next
    Routine ShowLogo();
    Routine FadeOut(); // a second each
    Routine FadeIn();
    void EndLogo();
    void CheckVersion(); // the list server decides
    Routine LoadMain();

    // ---- newer content (ScenePreIntroUpdates.cpp)
    Routine CheckCatalogs();
    void AskForDownload(uint64_t size);
    Routine DownloadPatches();
    Routine Watch(AssetUpdates::Transfer transfer, std::string format); // until it is done

    void ShowStep(float share, std::string_view percent);

    bool _hasConfiguration = false;
    RoutineHandle _iEnumerator; // the running link
    RoutineHandle _services;

    Ref<Object> _logo, _resourcesLoad;
    Ref<Group> _imageLogo, _trFade;
    Ref<Label> _textInfo, _textPercent;
    Ref<ProgressBar> _slider;
    Ref<BootDialog> _dialog;
};
}
