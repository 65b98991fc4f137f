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
    const bool hasEnd =
        duration > 0 && duration <= UIAffectShower::INFINITE_AFFECT_DURATION && affect != NEW_AFFECT_AUTOLOOT;
    _timeEnd = hasEnd ? Clock::FrameTime() + duration : 0;
    UpdateDescription();
}

bool UIAffectElement::SetPicture(const std::string& path)
{
    const Asset<Picture> picture = Assets::Exists(path) ? TextureManager::Instance().GetOrCreateSprite(path) : nullptr;
    _image->SetPicture(picture);
    return bool(picture);
}

void UIAffectElement::Mark(bool isBad)
{
    _ground->Style = isBad ? "affect.bad" : "affect";
    _badSign->SetActive(isBad);
}

void UIAffectElement::UpdateDescription()
{
    if (_affect == NEW_AFFECT_AUTO_HP_RECOVERY || _affect == NEW_AFFECT_AUTO_SP_RECOVERY)
        return UpdateAutoPotionDescription();
    constexpr double Rounding = 0.001;
    const double left = _timeEnd - Clock::FrameTime();
    _timeLeft = left > 0 ? fmt::format("({} : {})", TR::LocalizeGame("LEFT_TIME"),
                                       TimeHelper::SecondToDHM(int32_t(left + Rounding)))
                         : "";
}

// Shows how much is left in the automatic potion that is switched on.
void UIAffectElement::UpdateAutoPotionDescription()
{
    const auto isKind = _affect == NEW_AFFECT_AUTO_HP_RECOVERY ? &IsAutoPotionHp : &IsAutoPotionSp;
    for (const GameItemData& item : GamePlayer::Instance().GetItems())
        if (isKind(item.Vnum) && item.Sockets[0])
            _description = TR::LocalizeGame("TOOLTIP_AUTO_POTION_REST",
                                            100 - double(item.Sockets[1]) / std::max(item.Sockets[2], 1u) * 100);
}

// ---- all icons

void UIAffectShower::Created()
{
    _template->Host()->SetActive(false);
    _templateRow->SetActive(false);
    for (const auto& button : {_buttonOwnState, _buttonIcons})
        SetClicks(*button, *this, {[this] { ShowList(true); }});
    SetClicks(*_buttonClose, *this, {[this] { ShowList(false); }});
    MessageEvents::Instance().EventServerCommand.Add(*this, [this](const std::string& line) { OnServerCommand(line); });
    CharacterEvents::Instance().EventClearAffects.Add(*this, [this] { ClearFlags(); });
    Arrange();
}

void UIAffectShower::ShowList(bool isShown)
{
    if (isShown) Host()->MoveLast(); // above the party
    _updateTime = -1;                // updates at once
    _list->SetActive(isShown && !_affects.empty());
    _icons->SetActive(!_list->Active());
    OnUpdate(0);
}

bool UIAffectShower::CanShow(EnumAffect affect) const
{
    const AffectRow* row = FindAffectRow(affect);
    return row && Assets::Exists(row->Picture) && !_affects.contains(affect);
}

void UIAffectShower::SetAffect(EnumAffect affect)
{
    if (!CanShow(affect)) return;
    const AffectRow& row = *FindAffectRow(affect);
    Make(row, TR::LocalizeGame(row.Name), 0);
}

void UIAffectShower::AddAffect(EnumAffect affect, EnumPointTypes pointType, int32_t value, int32_t duration)
{
    if (affect < NEW_AFFECT_EXP_BONUS) return; // these arrive as flags
    affect = KeyOf(affect, pointType);
    if (!CanShow(affect)) return;
    const AffectRow& row = *FindAffectRow(affect);
    const bool isPotion = affect == NEW_AFFECT_AUTO_HP_RECOVERY || affect == NEW_AFFECT_AUTO_SP_RECOVERY;
    const bool isSingleUse = affect == NEW_AFFECT_NO_DEATH_PENALTY || affect == NEW_AFFECT_SKILL_BOOK_BONUS ||
                             affect == NEW_AFFECT_SKILL_BOOK_NO_DELAY;
    // These texts show the total drop rate, which is 100% without a bonus.
    const bool isDropRate = pointType == POINT_MALL_ITEMBONUS || pointType == POINT_MALL_GOLDBONUS;
    const bool isLarge = pointType == POINT_MAX_HP || pointType == POINT_MAX_SP; // all others use the lowest byte only
    const float shownValue = float(isLarge ? value : uint8_t(value)) + (isDropRate ? 100.0f : 0.0f);
    const std::string description = isPotion ? "" : TR::LocalizeGame(row.Name, shownValue);
    const bool hasNoEnd = isPotion || isSingleUse;
    Make(row, description, hasNoEnd ? 0 : duration);
}

Ref<UIAffectElement> UIAffectShower::MakeIcon()
{
    const Ref<Object> made = Instantiate(_template->Host(), _icons);
    _more->MoveLast();
    return made->Get<UIAffectElement>();
}

void UIAffectShower::Make(const AffectRow& row, const std::string& description, int32_t duration)
{
    const EnumAffect affect{uint32_t(row.Key)};
    const Shown made{MakeIcon(), Instantiate(_templateRow, _templateRow->Parent())};
    for (const Ref<UIAffectElement>& one : {made.icon, made.row->Find("Icon")->Get<UIAffectElement>()})
    {
        one->SetPicture(row.Picture);
        one->Mark(row.IsBad);
    }
    made.row->SetActive(true);
    made.icon->Set(affect, description, duration);
    _affects.emplace(affect, made);
    ShowTexts(made);
    Arrange();
}

void UIAffectShower::ShowTexts(const Shown& shown)
{
    const auto show = [&](const char* path, const std::string& text) {
        const Ref<Label> label = shown.row->Find(path)->Get<Label>();
        if (label->Text() != text) label->SetText(text);
        if (label->Host()->Active() == text.empty()) label->Host()->SetActive(!text.empty());
    };
    show("Texts/Name", shown.icon->Description());
    show("Texts/Time", shown.icon->TimeLeft());
}

void UIAffectShower::OnUpdate(float)
{
    if (!_list->Active() || Clock::Time() < _updateTime + 1) return;
    _updateTime = Clock::Time();
    for (const auto& [affect, shown] : _affects)
    {
        shown.icon->UpdateDescription();
        ShowTexts(shown);
    }
}

void UIAffectShower::RemoveAffect(EnumAffect affect)
{
    const auto found = _affects.find(affect);
    if (found == _affects.end()) return;
    Destroy(found->second.icon->Host());
    Destroy(found->second.row);
    _affects.erase(found);
    Arrange();
}

void UIAffectShower::ClearAffects()
{
    while (!_affects.empty())
        RemoveAffect(_affects.begin()->first);
}

void UIAffectShower::ClearFlags()
{
    while (!_affects.empty() && _affects.begin()->first < NEW_AFFECT_EXP_BONUS)
        RemoveAffect(_affects.begin()->first);
}

// Shows up to two rows of seven icons. If there are more, the last place shows how many.
void UIAffectShower::Arrange()
{
    constexpr size_t MaxIcons = 14;
    std::vector<Ref<Object>> icons;
    for (const auto& icon : _icons->Children())
        if (icon.get() != _template->Host().Get() && icon.get() != _more.Get()) icons.push_back(*icon);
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
    if (words[0] == "hide_horse_state") return SetHorse(0, 0, 0);
    uint8_t level, health, battery;
    if (words[0] == "horse_state" && ReadField(words[1], level) && ReadField(words[2], health) &&
        ReadField(words[3], battery))
        SetHorse(level, health, battery);
}

void UIAffectShower::SetHorse(uint8_t level, uint8_t health, uint8_t battery)
{
    if (level && !_horse) _horse = MakeIcon();
    const std::string picture = fmt::format("ui/pattern/horsestate/{:02}.png", health * 10 + (health ? battery : 0));
    if (_horse && (!level || !_horse->SetPicture(picture))) Destroy(_horse->Host());
    Arrange();
}
}
