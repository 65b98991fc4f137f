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
namespace
{
constexpr float MaxDistance = 100; // units; the panel shows nobody farther away
}

void PanelTargetGUI::Created()
{
    for (size_t i = 0; i < _possibleButtons.size(); ++i)
    {
        const auto press = [this, i] {
            PressTargetButton(EnumTargetButton(i), _vid, _name);
            // A quick second tap sends no second request.
            EventSystem::Current()->CancelPresses(*_actionList->Child(i), EventSystem::ExpectedContentDelay);
        };
        SetClickActions(*_actionList->Child(i)->Get<Button>(), *this, {press});
    }
    SetClickActions(*_buttonClose, *this, {[this] { ClearTarget(); }});
    SetClickActions(*_buttonInfo, *this, {[this] {
        if (!MayActOnTarget(_vid)) return;
        const bool isOwnCard = !_isShowButton && _possibleButtons.any();
        if (!isOwnCard) RefreshButton(); // the own card keeps the button that ShowOwnMenu() has set
        OpenActions(!_actionList->Active());
    }});
    SetClickActions(*_buttonInfoClose, *this, {[this] {
        OpenActions(false);
        ClearTarget();
    }});
    _traitIcons = Rows(_templateTrait);
    const auto onFriendsChanged = [this](const auto&, const std::string& name) { RefreshByName(name); };
    MessengerEvents::Instance().EventMessengerAdd.Add(*this, onFriendsChanged);
    MessengerEvents::Instance().EventMessengerLogin.Add(*this, onFriendsChanged); // a new friend may arrive this way
    MessengerEvents::Instance().EventMessengerRemove.Add(*this, onFriendsChanged);
    const auto onPartyChanged = [this](const auto&...) { _hasPartyChanged = true; }; // LateUpdate refreshes the buttons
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
    constexpr float Margin = 12, Gap = 8; // units
    constexpr float EnemyPanelBottom = 129;
    if (!Host()->ActiveInTree()) return Margin;
    if (IsShowingEnemy()) return EnemyPanelBottom;
    if (!_info->Active()) return Margin; // buildings have no card
    return Margin + Rectangle::GetOrAdd(*_info).Size().y + Gap;
}

void PanelTargetGUI::Hide() { Host()->SetActive(false); }

// Hides the panel. Also ends the fight if it is against the character shown.
void PanelTargetGUI::ClearTarget()
{
    CharacterManager::Instance().ClearPicked(); // the next tap on the character selects it again
    if (GamePlayer::Instance().IsSameTargetVID(_vid))
        GamePlayer::Instance().ClearTarget(); // the panel hides with the reply of the server
    else
        Hide();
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
    _traitIcons.Fill(std::initializer_list<int>{}, [](const auto&, int) {}); // hides them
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

// ---- the card of another player's character

bool PanelTargetGUI::CanOpenCard(uint32_t vid) const
{
    const GamePlayer& player = GamePlayer::Instance();
    const auto entity = CharacterManager::Instance().GetEntity(vid);
    const bool hasCard = entity && entity->IsPC() && (!entity->IsMain() || player.IsMountingHorse());
    const bool isOpen = vid == _vid && _info->Active();
    return hasCard && !isOpen && player.GetCharacterDistance(vid) <= MaxDistance;
}

void PanelTargetGUI::Show(uint32_t vid, const std::string& name)
{
    if (GamePlayer::Instance().GetCharacterDistance(vid) > MaxDistance) return Hide(); // a second tap runs there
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

// The card of the player's own character only offers to dismount.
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

namespace
{
// Returns the buttons of an open list after the possible actions have changed. The buttons keep their positions below
// the finger: impossible actions stay in the list, and new ones are added when it is opened again. There are two
// exceptions: a button may replace another one of its group, and the trade is added at once, when the player has come
// near enough.
TargetButtons UpdateOpenList(TargetButtons listed, TargetButtons possible)
{
    static const TargetButtons groups[] = {
        TargetButtons().set(TARGET_BUTTON_FIGHT).set(TARGET_BUTTON_ACCEPT_FIGHT).set(TARGET_BUTTON_AVENGE),
        TargetButtons().set(TARGET_BUTTON_INVITE_PARTY).set(TARGET_BUTTON_LEAVE_PARTY).set(TARGET_BUTTON_EXCLUDE)};
    static const TargetButtons trade = TargetButtons().set(TARGET_BUTTON_EXCHANGE);
    TargetButtons updated = listed | (possible & trade);
    for (const TargetButtons& group : groups)
    {
        const bool isReplaced = (possible & group).any() && (listed & group).any();
        if (isReplaced) updated = (updated & ~group) | (possible & group);
    }
    return updated;
}
}

// New buttons in an open list ignore taps until the player can have read them. If they move other buttons, the whole
// list ignores taps.
void PanelTargetGUI::IgnoreTapsOnNewButtons(TargetButtons listed) const
{
    const bool doOthersMove = listed.count() != _listedButtons.count();
    for (size_t i = 0; i < listed.size(); ++i)
    {
        const bool isNew = listed[i] && !_listedButtons[i];
        if (!isNew) continue;
        const Object& changed = doOthersMove ? *_actionList : *_actionList->Child(i);
        EventSystem::Current()->CancelPresses(changed, EventSystem::UnexpectedContentDelay);
    }
}

void PanelTargetGUI::ShowButtons(TargetButtons possible)
{
    const bool isListOpen = _listedButtons.any() && _actionList->ActiveInTree();
    TargetButtons listed = possible;
    if (possible.any() && isListOpen)
    {
        listed = UpdateOpenList(_listedButtons, possible);
        IgnoreTapsOnNewButtons(listed);
    }
    _possibleButtons = possible;
    _listedButtons = listed;
    for (size_t i = 0; i < listed.size(); ++i)
    {
        _actionList->Child(i)->SetActive(listed[i]);
        const bool isImpossible = listed[i] && !possible[i]; // an open list keeps such a button, but disables it
        _actionList->Child(i)->Get<Button>()->Interactable = !isImpossible;
    }
}

void PanelTargetGUI::OpenActions(bool isOpen)
{
    _actionList->SetActive(isOpen);
    if (!isOpen) ShowButtons(_possibleButtons); // removes buttons that only the open list has kept
    _arrowOpen->SetActive(isOpen);
    _arrowClosed->SetActive(!isOpen);
}

// Hides the card if the character is gone or too far away, and the player's own one after dismounting. Updates the
// actions when the party or the distance for a trade changes.
void PanelTargetGUI::LateUpdate(float)
{
    const GamePlayer& player = GamePlayer::Instance();
    const float distance = player.GetCharacterDistance(_vid);
    CharacterManager& characters = CharacterManager::Instance();
    const bool hasDismounted = _info->Active() && player.IsMainCharacterIndex(_vid) && !player.IsMountingHorse();
    if (_vid && (!characters.GetEntity(_vid) || distance > MaxDistance || hasDismounted))
    {
        // Otherwise the next skill for friends would run after the player.
        if (_info->Active() && characters.GetPickedEntityVID() == _vid) characters.ClearPicked();
        return Hide();
    }
    ShowLevel(); // the level may have changed
    _buttonInfo->Host()->SetActive(MayActOnTarget(_vid));
    if (!_isShowButton) return;
    if (std::exchange(_hasPartyChanged, false)) RefreshButton();

    if (distance < 0) return; // one of the two characters isn't in view
    constexpr auto MaxTradeDistance = float(ExchangeLimitRange);
    const bool canTrade = _possibleButtons[TARGET_BUTTON_EXCHANGE];
    const bool isOutdated = canTrade ? distance > MaxTradeDistance : distance < MaxTradeDistance;
    if (isOutdated) RefreshButton();
}
}
