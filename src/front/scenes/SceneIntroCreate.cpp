#include "locale/TR.h"
#include "scenes/SceneIntro.h"
#include "session/GameNetworkStream.h"
#include "text/Encoding.h"

// Empire selection and character creation.
namespace GameMain
{
void SceneIntro::ShowEmpireSelectPanel()
{
    _trCharacterSelect->SetActive(false);
    _empireSelect->Open(GameNetworkStream::Instance().GetEmpire());
    _isProcess = false;
}

void SceneIntro::HideEmpireSelectPanel()
{
    _trEmpireSelect->SetActive(false);
    _trCharacterCreate->SetActive(false);
    _trCharacterSelect->SetActive(true);
}

void SceneIntro::SelectEmpire()
{
    if (_isProcess || !GameNetworkStream::Instance().SendSelectEmpirePacket(_empireSelect->Chosen())) return;
    _selectedEmpire = _empireSelect->Chosen();
    _isProcess = true; // until the server confirms the empire
    StartReplyTimeout();
    HideEmpireSelectPanel();
    CreateCharacter(); // only opens the creation
}

void SceneIntro::CloseEmpireSelectPanel()
{
    _selectedEmpire = EMPIRE_NONE;
    HideEmpireSelectPanel();
}

// ---- a new character

void SceneIntro::OnCharacterCreateClick()
{
    if (_isProcess) return;
    if (_selectedEmpire == EMPIRE_NONE)
        ShowEmpireSelectPanel();
    else
        CreateCharacter(); // only opens the creation
}

void SceneIntro::CreateCharacter()
{
    const auto slot = CharacterSelectPanel::FindEmptySlot();
    if (!slot) return;
    GameNetworkStream::Instance().SetCharacterSlot(*slot);
    Restart(_iEnumerator, *this, ShowCharacterCreatePanel());
}

Routine SceneIntro::ShowCharacterCreatePanel()
{
    _trCharacterSelect->SetActive(false);
    co_await FadeOut([this] {
        SetCameraBlendTime(0);
        if (_vcCharacterCreate) _vcCharacterCreate->SetActive(true);
        _inputName->Set("");
        _characterCreate->RefreshSelectedCharacter();
    });
    _trCharacterCreate->SetActive(true);
    co_await FadeIn();
}

Routine SceneIntro::OnBackToCharacterSelect(std::optional<size_t> newCharacterSlot)
{
    Stop(_iEnumeratorPhase);
    _trCharacterName->SetActive(false);
    _trCharacterCreate->SetActive(false);
    co_await FadeOut([this, newCharacterSlot] {
        SetCameraBlendTime(0);
        CloseCharacterCreation();
        _characterSelect->RecreateCharacter(CharacterCreatePanel::PreviewVID);
        if (newCharacterSlot)
            _characterSelect->SelectSlot(*newCharacterSlot);
        else
            _characterSelect->SelectFirst();
    });
    _trCharacterSelect->SetActive(true);
    co_await FadeIn();
    _isProcess = false;
}

void SceneIntro::CloseCharacterCreation()
{
    _characterCreate->DestroyPreview();
    if (_vcCharacterCreate) _vcCharacterCreate->SetActive(false);
}

// ---- name of the new character

void SceneIntro::OnCreateCharacter()
{
    _trCharacterName->SetActive(true);
    _inputName->Focus();
}

void SceneIntro::OnNameConfirmed()
{
    if (std::exchange(_isProcess, true)) return;
    _trCharacterName->SetActive(false);
    CreateNewCharacter();
}

void SceneIntro::CreateNewCharacter()
{
    // Also resets _isProcess, so that the player can try again.
    const auto showError = [this](const std::string& message) {
        ShowPopupMessage(message, /*disconnect=*/false, /*closeButton=*/true);
    };
    const std::string name(Trim(_inputName->Value()));
    const std::string unsupportedLetters = LostInLatin1(name); // the server can't store them
    if (name.empty()) return showError(TR::LocalizeGame("CREATE_INPUT_NAME"));
    if (Lower(name).starts_with("gm")) return showError(TR::LocalizeGame("CREATE_ERROR_GM_NAME"));
    if (!unsupportedLetters.empty()) return showError(TR::LocalizeGame("NAME_LETTERS_LOST", unsupportedLetters));
    GameNetworkStream& session = GameNetworkStream::Instance();
    constexpr uint8_t NoStat = 0; // the server sets the values of a new character
    _isProcess =
        session.SendCreateCharacterPacket(session.GetCharacterSlot(), name, uint8_t(_characterCreate->SelectedRace()),
                                          _characterCreate->SelectedShape(), NoStat, NoStat, NoStat, NoStat);
    if (_isProcess) StartReplyTimeout();
}

// A late reply doesn't interrupt a player who has left the creation meanwhile.
void SceneIntro::OnCharacterCreateSuccess()
{
    if (_trCharacterCreate->Active())
    {
        Stop(_iEnumeratorPhase);
        Restart(_iEnumerator, *this, OnCharacterCreateSuccessRoutine());
    }
    else if (_isFading || _trCharacterSelect->Active()) // during a fade, the selection may not be active yet
        Start(*this, PreLoad());
}

Routine SceneIntro::OnCharacterCreateSuccessRoutine()
{
    co_await PreLoad();
    co_await OnBackToCharacterSelect(GameNetworkStream::Instance().GetCharacterSlot());
}

void SceneIntro::OnCharacterCreateFailure(int32_t errorCode)
{
    if (!_trCharacterCreate->Active()) return;
    constexpr int32_t NameExists = 1;
    Stop(_iEnumeratorPhase);
    ShowPopupMessage(TR::LocalizeGame(errorCode == NameExists ? "CREATE_EXIST_SAME_NAME" : "CREATE_FAILURE"),
                     /*disconnect=*/false, /*closeButton=*/true);
}
}
