#include "scenes/SceneIntro.h"

namespace GameMain
{
void SceneIntro::OnCharacterSelect()
{
    _isProcess = false;
    _panelModal->CloseCommonModal();
    Start(*this, ShowCharacters());
    Start(*this, PlayBGM("bgm/characterselect.mp3"));
}

Routine SceneIntro::ShowCharacters()
{
    BlendShots(ShotTime);
    if (_vcLogin) _vcLogin->SetActive(false);
    _trLogin->SetActive(false);
    _isLoginScreen = false;
    co_await FadeOut([this] {
        if (_vcAfterLogin) _vcAfterLogin->SetActive(false);
    });
    _trCharacterSelect->SetActive(true);
    CloseAutoLogin(false);
    co_await FadeIn();
}
}
