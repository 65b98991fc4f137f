#include "screens/hud/PanelPkBar.h"
#include "entities/IGameEntity.h"
#include "locale/TR.h"
#include "model/GameEventToInGame.h"
#include "model/GamePlayer.h"
#include "model/events/CharacterEvents.h"
#include "model/events/PopupEvents.h"
#include "runtime/Instantiate.h"
#include "session/GameRequests.h"
#include "ui/Clicks.h"

namespace GameMain
{
namespace
{
struct PkModeTexts
{
    const char *name, *description; // text keys
    EnumPkMode shownMode;           // PK_MODE_PROTECT looks like peace
};

const PkModeTexts& CurrentMode()
{
    // By EnumPkMode; the last one is for unknown modes.
    static constexpr PkModeTexts Modes[] = {
        {"PVP_MODE_NORMAL", "OPTION_PVPMODE_PEACE_TOOLTIP", PK_MODE_PEACE},
        {"PVP_MODE_REVENGE", "OPTION_PVPMODE_REVENGE_TOOLTIP", PK_MODE_REVENGE},
        {"PVP_MODE_KILL", "OPTION_PVPMODE_FREE_TOOLTIP", PK_MODE_FREE},
        {"PVP_MODE_PROTECT", "OPTION_PVPMODE_PEACE_TOOLTIP", PK_MODE_PEACE},
        {"PVP_MODE_GUILD", "OPTION_PVPMODE_GUILD_TOOLTIP", PK_MODE_GUILD},
        {"PVP_MODE_PROTECT", "OPTION_PVPMODE_NOT_SUPPORT", PK_MODE_MAX_NUM},
    };
    return Modes[std::min<size_t>(GamePlayer::Instance().GetPkMode(), PK_MODE_MAX_NUM)];
}

bool HasGuild()
{
    const Ref<IGameEntity> character = GamePlayer::Instance().GetMainActor();
    return character && character->GetGuildID() != 0;
}
}

// ---- the button on the playing view

void PanelPkBar::Created()
{
    CharacterEvents::Instance().EventChangePkMode.Add(*this, [this] {
        ShowMode();
        PopupEvents::Instance().OnInfoMessage(TR::LocalizeGame(CurrentMode().name));
    });
    // The mode may change when the player enters another land.
    GameEventToInGame::Instance().EventMyCharacterDataReceived.Add(*this, [this](const auto&...) { ShowMode(); });
    SetClickActions(*_buttonChange, *this, {[this] { OpenPopup(); }});
    ShowMode();
}

void PanelPkBar::ShowMode()
{
    const EnumPkMode mode = CurrentMode().shownMode;
    _spritePkModePeace->SetActive(mode == PK_MODE_PEACE || mode == PK_MODE_MAX_NUM);
    _spritePkModeRevenge->SetActive(mode == PK_MODE_REVENGE);
    _spritePkModeFree->SetActive(mode == PK_MODE_FREE);
    _spritePkModeGuild->SetActive(mode == PK_MODE_GUILD);
}

void PanelPkBar::OpenPopup()
{
    if (!_goPopupPkMode)
        _goPopupPkMode =
            Assets::LoadNow<Platform::Template>(std::string(PopupPkMode::Template) + std::string(TemplateExtension));
    Instantiate(_goPopupPkMode, PopupList);
}

// ---- the window to choose a mode

void PopupPkMode::Created()
{
    CharacterEvents::Instance().EventChangePkMode.Add(*this, [this] { ShowMode(); });
    PopupEvents::Instance().EventCloseAllPopup.Add(*this, [this] { Close(); });
    SetClickActions(*_buttonClose, *this, {[this] { Close(); }});
    _togglePkModeGuild->Interactable = HasGuild();
    for (const auto& [toggle, mode] : Toggles())
        toggle->Changed.Add(*this, [this, mode](bool isOn) {
            const bool wasActiveModePressed = !isOn && !_modes->Chosen(); // this leaves no toggle on
            if (isOn || wasActiveModePressed) ChangeMode(mode);
        });
    ShowMode();
}

std::array<std::pair<Ref<Toggle>, EnumPkMode>, 4> PopupPkMode::Toggles() const
{
    return {{{_togglePkModePeace, PK_MODE_PEACE},
             {_togglePkModeRevenge, PK_MODE_REVENGE},
             {_togglePkModeFree, PK_MODE_FREE},
             {_togglePkModeGuild, PK_MODE_GUILD}}};
}

void PopupPkMode::ShowMode()
{
    for (const auto& [toggle, mode] : Toggles())
    {
        toggle->SetQuiet(mode == CurrentMode().shownMode);
        toggle->Host()->Find("Check")->SetActive(toggle->On());
    }
    _textPkModeDesc->SetText(TR::LocalizeInterface(CurrentMode().description));
}

void PopupPkMode::ChangeMode(EnumPkMode mode)
{
    if (mode == PK_MODE_GUILD && !HasGuild()) mode = PK_MODE_PEACE;
    if (mode == GamePlayer::Instance().GetPkMode()) return Close();
    GameRequests::SendCommand(fmt::format("/PKMode {}", mode));
    ShowMode(); // still the old mode: the toggle changes when the server confirms the new one
}
}
