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
    const auto befriended = [this](const auto&, const std::string& name) { RefreshByName(name); };
    MessengerEvents::Instance().EventMessengerAdd.Add(*this, befriended);
    MessengerEvents::Instance().EventMessengerLogin.Add(*this, befriended); // a new friend may arrive this way
    MessengerEvents::Instance().EventMessengerRemove.Add(*this, befriended);
    const auto regrouped = [this](const auto&...) { _isPartyNew = true; };
    PartyEvents::Instance().EventPartyLinkMember.Add(*this, regrouped);
    PartyEvents::Instance().EventPartyUpdateMemberInfo.Add(*this, regrouped);
    PartyEvents::Instance().EventPartyRemoveMember.Add(*this, regrouped);
    TargetEvents::Instance().EventRefreshTargetBoardByName.Add(
        *this, [this](const std::string& name) { RefreshByName(name); });
    OpenActions(false);
    Host()->SetActive(false);
}

float PanelTargetGUI::FreeFrom() const
{
    constexpr float Margin = 12, BelowEnemy = 129, Apart = 8;
    if (!Host()->ActiveInTree()) return Margin;
    if (_top->Active()) return BelowEnemy;
    return _info->Active() ? Margin + Rectangle::GetOrAdd(*_info).Size().y + Apart : Margin; // a building has no card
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
    static const TargetButtons relatives[] = {
        TargetButtons().set(TARGET_BUTTON_FIGHT).set(TARGET_BUTTON_ACCEPT_FIGHT).set(TARGET_BUTTON_AVENGE),
        // These replace each other.
        TargetButtons().set(TARGET_BUTTON_INVITE_PARTY).set(TARGET_BUTTON_LEAVE_PARTY).set(TARGET_BUTTON_EXCLUDE)};
    TargetButtons places = buttons;
    if (buttons.any() && _places.any() && _actionList->ActiveInTree())
    {
        places = _places | (buttons & TargetButtons().set(TARGET_BUTTON_EXCHANGE));
        for (const TargetButtons& relative : relatives)
            if ((buttons & relative).any() && (_places & relative).any())
                places = (places & ~relative) | (buttons & relative);
        const bool othersMove = places.count() != _places.count();
        for (size_t i = 0; i < places.size(); ++i) // new buttons ignore taps until they can be read
            if (places[i] && !_places[i])
                EventSystem::Current()->CancelPresses(othersMove ? *_actionList : *_actionList->Child(i),
                                                      EventSystem::UnexpectedContentDelay);
    }
    _buttons = buttons;
    _places = places;
    for (size_t i = 0; i < buttons.size(); ++i)
    {
        _actionList->Child(i)->SetActive(places[i]);
        _actionList->Child(i)->Get<Button>()->Interactable = buttons[i] == places[i];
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
    constexpr float Far = 100;
    const float distance = GamePlayer::Instance().GetCharacterDistance(_vid);
    if (_vid && (!CharacterManager::Instance().GetEntity(_vid) || distance > Far)) return Hide();
    ShowLevel();                                          // the level may have changed
    _buttonInfo->Host()->SetActive(MayActOnTarget(_vid)); // else there is nothing to open
    if (!_isShowButton) return;
    if (std::exchange(_isPartyNew, false)) RefreshButton();
    const bool canTrade = _buttons[TARGET_BUTTON_EXCHANGE];
    if (distance >= 0 && (canTrade ? distance > float(ExchangeLimitRange) : distance < float(ExchangeLimitRange)))
        RefreshButton();
}
}
