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
struct PkMode
{
    const char *name, *description;
    EnumPkMode shown; // PK_MODE_PROTECT shows as peace
};

const PkMode& Current()
{
    static constexpr PkMode Modes[] = {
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
    const auto hero = GamePlayer::Instance().GetMainActor();
    return hero && hero->GetGuildID() != 0;
}
}

// ---- the button on the playing view

void PanelPkBar::Created()
{
    CharacterEvents::Instance().EventChangePkMode.Add(*this, [this] {
        ShowMode();
        PopupEvents::Instance().OnInfoMessage(TR::LocalizeGame(Current().name));
    });
    // The mode may change with the land.
    GameEventToInGame::Instance().EventMyCharacterDataReceived.Add(*this, [this](const auto&...) { ShowMode(); });
    SetClicks(*_buttonChange, *this, {[this] { OpenPopup(); }});
    ShowMode();
}

void PanelPkBar::ShowMode()
{
    const EnumPkMode mode = Current().shown;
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

// ---- the choice

void PopupPkMode::Created()
{
    CharacterEvents::Instance().EventChangePkMode.Add(*this, [this] { ShowMode(); });
    PopupEvents::Instance().EventCloseAllPopup.Add(*this, [this] { Close(); });
    SetClicks(*_buttonClose, *this, {[this] { Close(); }});
    _togglePkModeGuild->Interactable = HasGuild();
    for (const auto& [toggle, mode] : Toggles())
        toggle->Changed.Add(*this, [this, mode](bool isOn) {
            if (isOn || !_modes->Chosen()) ChangeMode(mode); // no mode chosen: the active one was pressed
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
        toggle->SetQuiet(mode == Current().shown);
        toggle->Host()->Find("Check")->SetActive(toggle->On());
    }
    _textPkModeDesc->SetText(TR::LocalizeInterface(Current().description));
}

void PopupPkMode::ChangeMode(EnumPkMode mode)
{
    if (mode == PK_MODE_GUILD && !HasGuild()) mode = PK_MODE_PEACE;
    if (mode == GamePlayer::Instance().GetPkMode()) return Close();
    GameRequests::SendCommand(fmt::format("/PKMode {}", mode));
    ShowMode(); // the old mode, until the server confirms the new one
}
}
