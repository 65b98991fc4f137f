#include "screens/hud/UIAffectShower.h"
#include "core/CommandWords.h"
#include "core/GameTypes.h"
#include "core/TextureManager.h"
#include "locale/TR.h"
#include "model/GamePlayer.h"
#include "model/events/CharacterEvents.h"
#include "model/events/MessageEvents.h"
#include "runtime/Instantiate.h"
#include "ui/Clicks.h"
#include "ui/LiveView.h"

namespace GameMain
{
// ---- one icon

void UIAffectElement::Set(EnumAffect affect, std::string description, int32_t duration)
{
    _affect = affect;
    _description = std::move(description);
    // There is no end at 0 or less, and above INFINITE_AFFECT_DURATION.
    const bool hasEnd = duration > 0 && duration <= UIAffectShower::INFINITE_AFFECT_DURATION;
    _timeEnd = hasEnd ? Clock::UnscaledTime() + duration : 0;
    UpdateDescription();
}

bool UIAffectElement::SetPicture(const std::string& path)
{
    const Asset<Picture> picture = Assets::Exists(path) ? TextureManager::Instance().GetOrCreateSprite(path) : nullptr;
    _image->SetPicture(picture);
    return bool(picture);
}

void UIAffectElement::SetBad(bool isBad)
{
    _frame->Style = isBad ? "affect.bad" : "affect";
    _badMark->SetActive(isBad);
}

void UIAffectElement::UpdateDescription()
{
    if (_affect == NEW_AFFECT_AUTO_HP_RECOVERY || _affect == NEW_AFFECT_AUTO_SP_RECOVERY)
        return UpdateAutoPotionDescription();
    const double secondsLeft = _timeEnd - Clock::UnscaledTime();
    _timeLeft.clear();
    if (secondsLeft <= 0) return;
    constexpr double Rounding = 0.001; // else 5 s might be shown as 4 s at once
    const std::string duration = TimeHelper::SecondToDHM(int32_t(secondsLeft + Rounding));
    _timeLeft = fmt::format("({} : {})", TR::LocalizeGame("LEFT_TIME"), duration);
}

// Shows how much is left in the automatic potion that is switched on. Its sockets hold: whether it is on, the amount
// used, and the whole amount.
void UIAffectElement::UpdateAutoPotionDescription()
{
    const auto isPotion = _affect == NEW_AFFECT_AUTO_HP_RECOVERY ? &IsAutoPotionHp : &IsAutoPotionSp;
    for (const GameItemData& item : GamePlayer::Instance().GetItems())
    {
        const auto [isOn, used, total] = item.Sockets;
        if (!isPotion(item.Vnum) || !isOn) continue;
        const double percentLeft = 100 - double(used) / std::max(total, 1u) * 100;
        _description = TR::LocalizeGame("TOOLTIP_AUTO_POTION_REST", percentLeft);
    }
}

// ---- all icons

void UIAffectShower::Created()
{
    _template->Host()->SetActive(false);
    _templateRow->SetActive(false);
    for (const auto& button : {_buttonOwnState, _buttonIcons})
        SetClickActions(*button, *this, {[this] { ShowList(true); }});
    SetClickActions(*_buttonClose, *this, {[this] { ShowList(false); }});
    MessageEvents::Instance().EventServerCommand.Add(*this, [this](const std::string& line) { OnServerCommand(line); });
    CharacterEvents::Instance().EventClearAffects.Add(*this, [this] { ClearFlags(); });
    LimitIcons();
}

void UIAffectShower::ShowList(bool isShown)
{
    if (isShown) Host()->MoveLast(); // above the party
    _updateTime = -1;                // makes OnUpdate() below update the list at once
    _list->SetActive(isShown && !_affects.empty());
    _icons->SetActive(!_list->Active());
    OnUpdate(0);
}

bool UIAffectShower::CanShow(EnumAffect key) const
{
    const AffectRow* row = FindAffectRow(key);
    return row && Assets::Exists(row->Picture) && !_affects.contains(key);
}

void UIAffectShower::SetAffect(EnumAffect affect)
{
    if (!CanShow(affect)) return;
    const AffectRow& row = *FindAffectRow(affect);
    Show(row, TR::LocalizeGame(row.Name), /*duration*/ 0);
}

void UIAffectShower::AddAffect(EnumAffect affect, EnumPointTypes pointType, int32_t value, int32_t duration)
{
    if (affect < NEW_AFFECT_EXP_BONUS) return; // the server also sends these as flags
    const EnumAffect key = KeyOf(affect, pointType);
    if (!CanShow(key)) return;
    const AffectRow& row = *FindAffectRow(key);
    const bool isPotion = affect == NEW_AFFECT_AUTO_HP_RECOVERY || affect == NEW_AFFECT_AUTO_SP_RECOVERY;
    const bool isSingleUse = affect == NEW_AFFECT_NO_DEATH_PENALTY || affect == NEW_AFFECT_SKILL_BOOK_BONUS ||
                             affect == NEW_AFFECT_SKILL_BOOK_NO_DELAY;
    // These texts show the total drop rate, which is 100% without a bonus.
    const bool isDropRate = pointType == POINT_MALL_ITEMBONUS || pointType == POINT_MALL_GOLDBONUS;
    const bool isLarge = pointType == POINT_MAX_HP || pointType == POINT_MAX_SP; // all others use the lowest byte only
    const float shownValue = float(isLarge ? value : uint8_t(value)) + (isDropRate ? 100.0f : 0.0f);
    const std::string description = isPotion ? "" : TR::LocalizeGame(row.Name, shownValue); // potions update their own
    const bool showsNoEnd = isPotion || isSingleUse || affect == NEW_AFFECT_AUTOLOOT;
    Show(row, description, showsNoEnd ? 0 : duration);
}

Ref<UIAffectElement> UIAffectShower::CreateIcon()
{
    const Ref<Object> icon = Instantiate(_template->Host(), _icons);
    _more->MoveLast();
    return icon->Get<UIAffectElement>();
}

void UIAffectShower::Show(const AffectRow& affect, const std::string& description, int32_t duration)
{
    const EnumAffect key{uint32_t(affect.Key)};
    const ShownAffect shown{.icon = CreateIcon(), .listRow = Instantiate(_templateRow, _templateRow->Parent())};
    for (const Ref<UIAffectElement>& icon : {shown.icon, shown.listRow->Find("Icon")->Get<UIAffectElement>()})
    {
        icon->SetPicture(affect.Picture);
        icon->SetBad(affect.IsBad);
    }
    shown.listRow->SetActive(true);
    shown.icon->Set(key, description, duration);
    _affects.emplace(key, shown);
    UpdateListRow(shown);
    LimitIcons();
}

void UIAffectShower::UpdateListRow(const ShownAffect& shown)
{
    // Changes a label only if necessary, as each change causes a new layout.
    const auto setText = [&](const char* path, const std::string& text) {
        const Ref<Label> label = shown.listRow->Find(path)->Get<Label>();
        if (label->Text() != text) label->SetText(text);
        if (label->Host()->Active() == text.empty()) label->Host()->SetActive(!text.empty());
    };
    setText("Texts/Name", shown.icon->Description());
    setText("Texts/Time", shown.icon->TimeLeft());
}

void UIAffectShower::OnUpdate(float)
{
    constexpr double Interval = 1; // seconds
    if (!_list->Active() || Clock::Time() < _updateTime + Interval) return;
    _updateTime = Clock::Time();
    for (const auto& [affect, shown] : _affects)
    {
        shown.icon->UpdateDescription();
        UpdateListRow(shown);
    }
}

void UIAffectShower::RemoveAffect(EnumAffect key)
{
    const auto found = _affects.find(key);
    if (found == _affects.end()) return;
    Destroy(found->second.icon->Host());
    Destroy(found->second.listRow);
    _affects.erase(found);
    LimitIcons();
}

void UIAffectShower::ClearAffects()
{
    while (!_affects.empty())
        RemoveAffect(_affects.begin()->first);
}

void UIAffectShower::ClearFlags()
{
    // The map is sorted, and flags have the lowest keys.
    while (!_affects.empty() && _affects.begin()->first < NEW_AFFECT_EXP_BONUS)
        RemoveAffect(_affects.begin()->first);
}

// Shows up to two rows of seven icons. If there are more, the last position shows how many are hidden.
void UIAffectShower::LimitIcons()
{
    constexpr size_t MaxIcons = 14;
    std::vector<Ref<Object>> icons;
    for (const auto& child : _icons->Children())
        if (child.get() != _template->Host().Get() && child.get() != _more.Get()) icons.push_back(*child);
    const size_t shown = icons.size() > MaxIcons ? MaxIcons - 1 : icons.size();
    for (size_t i = 0; i < icons.size(); ++i)
        icons[i]->SetActive(i < shown);
    _more->SetActive(shown < icons.size());
    _textMore->SetText(fmt::format("+{}", icons.size() - shown));
    if (_affects.empty() && _list->Active()) ShowList(false);
}

// ---- the horse

void UIAffectShower::OnServerCommand(const std::string& line)
{
    const CommandWords words(line);
    if (words[0] == "hide_horse_state") return HideHorse();
    if (words[0] != "horse_state") return; // "horse_state LEVEL HEALTH BATTERY"
    uint8_t level, health, battery;
    const bool isValid = ReadField(words[1], level) && ReadField(words[2], health) && ReadField(words[3], battery);
    if (isValid) SetHorse(level, health, battery);
}

// Shows the horse's health and "battery" (strength), each from 0 to 3, by which its pictures are named.
// Level 0 = no horse.
void UIAffectShower::SetHorse(uint8_t level, uint8_t health, uint8_t battery)
{
    if (level == 0) return HideHorse();
    if (!_horse) _horse = CreateIcon();
    const int pictureNumber = health == 0 ? 0 : health * 10 + battery;
    const bool hasPicture = _horse->SetPicture(fmt::format("ui/pattern/horsestate/{:02}.png", pictureNumber));
    if (!hasPicture) Destroy(_horse->Host());
    LimitIcons();
}

void UIAffectShower::HideHorse()
{
    if (_horse) Destroy(_horse->Host());
    LimitIcons();
}
}
