#include "screens/hud/PanelTargetGUI.h"
#include "core/TextureManager.h"
#include "entities/CharacterManager.h"
#include "model/GamePlayer.h"
#include "model/events/MessengerEvents.h"
#include "model/events/PartyEvents.h"
#include "model/events/TargetEvents.h"
#include "ui/Clicks.h"
#include "ui/EventSystem.h"
#include "ui/logic/UILogicHelper.h"

namespace GameMain
{
void PanelTargetGUI::Created()
{
    for (size_t i = 0; i < _buttons.size(); ++i)
    {
        const auto press = [this, i] {
            PressTargetButton(EnumTargetButton(i), _vid, _name);
            // Ignores a quick second tap.
            EventSystem::Current()->CancelPresses(*_actionList->Child(i), EventSystem::ExpectedContentDelay);
        };
        SetClicks(*_actionList->Child(i)->Get<Button>(), *this, {press});
    }
    SetClicks(*_buttonClose, *this, {[this] { ClearTarget(); }});
    SetClicks(*_buttonInfo, *this, {[this] {
        if (!MayActOnTarget(_vid)) return;
        if (_isShowButton || _buttons.none()) RefreshButton(); // except in the player's own menu
        OpenActions(!_actionList->Active());
    }});
    SetClicks(*_buttonInfoClose, *this, {[this] {
        OpenActions(false);
        ClearTarget();
    }});
    _shownKinds = Rows(_templateKind);
    const auto onFriendsChanged = [this](const auto&, const std::string& name) { RefreshByName(name); };
    MessengerEvents::Instance().EventMessengerAdd.Add(*this, onFriendsChanged);
    MessengerEvents::Instance().EventMessengerLogin.Add(*this, onFriendsChanged); // a new friend may arrive this way
    MessengerEvents::Instance().EventMessengerRemove.Add(*this, onFriendsChanged);
    const auto onPartyChanged = [this](const auto&...) { _isPartyNew = true; }; // LateUpdate refreshes the buttons
    PartyEvents::Instance().EventPartyLinkMember.Add(*this, onPartyChanged);
    PartyEvents::Instance().EventPartyUpdateMemberInfo.Add(*this, onPartyChanged);
    PartyEvents::Instance().EventPartyRemoveMember.Add(*this, onPartyChanged);
    TargetEvents::Instance().EventRefreshTargetBoardByName.Add(
        *this, [this](const std::string& name) { RefreshByName(name); });
    OpenActions(false);
    Host()->SetActive(false);
}

float PanelTargetGUI::GetBottom() const
{
    constexpr float Margin = 12, EnemyPanelEnd = 129, Gap = 8; // units
    if (!Host()->ActiveInTree()) return Margin;
    if (_top->Active()) return EnemyPanelEnd;
    if (!_info->Active()) return Margin; // a building has no card
    return Margin + Rectangle::GetOrAdd(*_info).Size().y + Gap;
}

void PanelTargetGUI::Hide() { Host()->SetActive(false); }

// Closes the card. If it doesn't show the target, the fight goes on. The next tap on the character counts as the first
// again.
void PanelTargetGUI::ClearTarget()
{
    CharacterManager::Instance().ClearPicked();
    if (!GamePlayer::Instance().IsSameTargetVID(_vid)) return Hide();
    GamePlayer::Instance().ClearTarget();
}

void PanelTargetGUI::ResetGui()
{
    ShowButtons({});
    _isShowButton = false;
    _vid = 0;
    SetTargetName("");
    _seq.Kill();
    _hp->Set(0);
    _hp->Behind = 0;
    _hpBar->SetActive(false);
    _info->SetActive(false);
    _shownKinds.Fill(std::initializer_list<int>{}, [](const auto&, int) {});
    _description->Reset();
}

void PanelTargetGUI::SetTargetVID(uint32_t vid)
{
    _vid = vid;
    ShowLevel();
}

void PanelTargetGUI::ShowLevel()
{
    const auto entity = CharacterManager::Instance().GetEntity(_vid);
    if (entity && !entity->IsMain()) _textInfoLevel->SetText(fmt::format("Lv. {}", entity->GetLevel()));
}

void PanelTargetGUI::SetTargetName(const std::string& name)
{
    _name = name;
    _textName->SetText(name);
    _textInfoName->SetText(name);
}

// ---- the card of another player

void PanelTargetGUI::Show(uint32_t vid, const std::string& name)
{
    _top->SetActive(false);
    _centre->SetActive(true);
    if (vid != _vid)
    {
        ResetGui();
        SetTargetVID(vid);
        SetTargetName(name);
    }
    if (GamePlayer::Instance().IsMainCharacterIndex(vid)) return ShowOwnMenu();
    const auto entity = CharacterManager::Instance().GetEntity(vid);
    if (!entity || entity->IsBuilding()) return;
    if (entity->IsPC())
        _face->SetPicture(TextureManager::Instance().GetOrCreateSprite(
            UILogicHelper::GetRaceToFaceImage(EnumRace(entity->GetRace()))));
    _info->SetActive(true);
    Host()->SetActive(true);
    Refresh();
}

// The player's own card only offers to dismount.
void PanelTargetGUI::ShowOwnMenu()
{
    const GamePlayer& player = GamePlayer::Instance();
    if (!player.IsMountingHorse()) return Hide();
    _textInfoLevel->SetText("");
    _face->SetPicture(TextureManager::Instance().GetOrCreateSprite(
        UILogicHelper::GetRaceToFaceImage(EnumRace(player.GetMainActor()->GetRace()))));
    ShowButtons(TargetButtons().set(TARGET_BUTTON_DISMOUNT));
    _isShowButton = false;
    OpenActions(true);
    _info->SetActive(true);
    Host()->SetActive(true);
}

void PanelTargetGUI::Refresh()
{
    if (Host()->ActiveInTree()) RefreshButton();
}

void PanelTargetGUI::RefreshByVID(uint32_t vid)
{
    if (vid == _vid && _isShowButton) Refresh();
}

void PanelTargetGUI::RefreshByName(const std::string& name)
{
    if (name == _name && _isShowButton) Refresh();
}

void PanelTargetGUI::RefreshButton()
{
    _isShowButton = MayActOnTarget(_vid);
    ShowButtons(_isShowButton ? FindTargetButtons(_vid, _name) : TargetButtons());
    if (!_isShowButton) OpenActions(false);
}

// While the list is open, its buttons keep their places below the finger: actions that become impossible are disabled,
// and new ones are added when the list is opened again. Only the trade is added at once, when the player has walked up
// to somebody.
void PanelTargetGUI::ShowButtons(TargetButtons buttons)
{
    // The buttons of a group replace each other at the same position.
    static const TargetButtons groups[] = {
        TargetButtons().set(TARGET_BUTTON_FIGHT).set(TARGET_BUTTON_ACCEPT_FIGHT).set(TARGET_BUTTON_AVENGE),
        TargetButtons().set(TARGET_BUTTON_INVITE_PARTY).set(TARGET_BUTTON_LEAVE_PARTY).set(TARGET_BUTTON_EXCLUDE)};
    TargetButtons listed = buttons;
    const bool isListOpen = _listedButtons.any() && _actionList->ActiveInTree();
    if (buttons.any() && isListOpen)
    {
        listed = _listedButtons | (buttons & TargetButtons().set(TARGET_BUTTON_EXCHANGE));
        for (const TargetButtons& group : groups)
            if ((buttons & group).any() && (_listedButtons & group).any())
                listed = (listed & ~group) | (buttons & group);
        // New buttons ignore taps until the player can have read them; so does the whole list if other buttons move.
        const bool doOthersMove = listed.count() != _listedButtons.count();
        for (size_t i = 0; i < listed.size(); ++i)
            if (listed[i] && !_listedButtons[i])
                EventSystem::Current()->CancelPresses(doOthersMove ? *_actionList : *_actionList->Child(i),
                                                      EventSystem::UnexpectedContentDelay);
    }
    _buttons = buttons;
    _listedButtons = listed;
    for (size_t i = 0; i < buttons.size(); ++i)
    {
        _actionList->Child(i)->SetActive(listed[i]);
        _actionList->Child(i)->Get<Button>()->Interactable = buttons[i] == listed[i];
    }
}

void PanelTargetGUI::OpenActions(bool isOpen)
{
    _actionList->SetActive(isOpen);
    if (!isOpen) ShowButtons(_buttons);
    _signOpen->SetActive(isOpen);
    _signClosed->SetActive(!isOpen);
}

// Hides the card if the character is gone or too far away. Updates the actions when the party or the distance for a
// trade changes.
void PanelTargetGUI::LateUpdate(float)
{
    constexpr float MaxDistance = 100; // units
    const float distance = GamePlayer::Instance().GetCharacterDistance(_vid);
    if (_vid && (!CharacterManager::Instance().GetEntity(_vid) || distance > MaxDistance)) return Hide();
    ShowLevel();                                          // the level may have changed
    _buttonInfo->Host()->SetActive(MayActOnTarget(_vid)); // else there is nothing to open
    if (!_isShowButton) return;
    if (std::exchange(_isPartyNew, false)) RefreshButton();
    const bool canTrade = _buttons[TARGET_BUTTON_EXCHANGE];
    if (distance >= 0 && (canTrade ? distance > float(ExchangeLimitRange) : distance < float(ExchangeLimitRange)))
        RefreshButton();
}
}
