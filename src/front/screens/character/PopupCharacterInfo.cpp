#include "screens/character/PopupCharacterInfo.h"
#include "entities/CommonColours.h"
#include "locale/TR.h"
#include "model/GameChat.h"
#include "model/GamePlayer.h"
#include "model/events/CharacterEvents.h"
#include "runtime/Clock.h"
#include "runtime/Instantiate.h"
#include "screens/character/PlayerCopy.h"
#include "screens/character/Portraits.h"
#include "session/GameNetworkStream.h"
#include "ui/Clicks.h"
#include "ui/LiveView.h"
#include "ui/Panel.h"

namespace GameMain
{
namespace
{
constexpr uint32_t PreviewVid = 2147483627; // of the copy that this window shows; no real character has it

int32_t GetPoint(int32_t type) { return GamePlayer::Instance().GetStatus(type); }
int32_t SumPoints(std::initializer_list<int32_t> types)
{
    int64_t sum = 0;
    for (const int32_t type : types)
        sum += GetPoint(type);
    return Saturate<int32_t>(sum);
}
std::string ValueOfMaxText(int32_t value, int32_t max) { return ToStatStr(value) + " / " + ToStatStr(max); }
std::string RangeText(int32_t min, int32_t max, bool isSingleValue)
{
    return isSingleValue ? ToStatStr(min) : ToStatStr(min) + " - " + ToStatStr(max);
}
}

void PopupCharacterInfo::Created()
{
    CharacterEvents::Instance().EventOnUpdateStatus.Add(*this, [this] { Refresh(); });
    CharacterEvents::Instance().EventOnUpdateAlignment.Add(*this, [this] { RefreshAlignment(); });
    for (int32_t i = 0; i < int32_t(std::size(_stats)); ++i)
        _stats[i].Selector->Changed.Add(*this, [this, i](bool isOn) {
            if (isOn) _selectedStat = i;
        });
    SetClickActions(*_btnPlus, *this, {[this] { SendCommand("/stat "); }});
    SetClickActions(*_btnMinus, *this, {[this] { SendCommand("/stat- "); }});
    SetClickActions(*_btnStatScreen, *this, {[this] { _trStatScreen->SetActive(!_trStatScreen->Active()); }});
    RefreshFace();
    BuildDetails();
}

void PopupCharacterInfo::Activated()
{
    ShowPlayerCopy(*_preview, PreviewVid);
    Refresh();
}

void PopupCharacterInfo::Update(float)
{
    constexpr double Interval = 1;                   // seconds
    if (Clock::Time() - _time > Interval) Refresh(); // health and level don't raise EventOnUpdateStatus
}

void PopupCharacterInfo::SendCommand(const char* command) const
{
    // GameRequests::SendCommand() sends another chat type. The local server runs lines with a slash of any type.
    constexpr const char* stats[] = {"st", "ht", "dx", "iq"};
    GameRequests::Instance().SendChatPacket(std::string(command) + stats[_selectedStat], CHAT_TYPE_COMMAND);
}

void PopupCharacterInfo::RefreshFace()
{
    const Asset<Picture> face = GetPortrait(GameNetworkStream::Instance().GetMainActorRace());
    _imgFace->Host()->SetActive(bool(face));
    if (face) _imgFace->SetPicture(face);
}

void PopupCharacterInfo::BuildDetails()
{
    const auto updateHeader = [](const Ref<Object>& header, bool isOpen) {
        header->Get<Panel>()->State = isOpen ? "chosen" : "";
        Rectangle::GetOrAdd(*header->Find("Arrow")).SetRotation(isOpen ? 180 : 0);
    };
    std::vector<Ref<Object>> headers;
    for (const CharacterDetailCategory& category : GetCharacterDetails())
    {
        const Ref<Object> header = Instantiate(_headerTemplate, _accordion->Host());
        const Ref<Object> content = Instantiate(_contentTemplate, _accordion->Host());
        const bool isOpen = headers.empty(); // only the first one at the beginning
        SetText(header, "Text", TR::LocalizeGame(category.Name));
        const std::string icon = fmt::format("ui/Main/{}.png", category.Icon);
        header->Find("ImageIcon")->Get<Image>()->SetPicture(TextureManager::Instance().GetOrCreateSprite(icon));
        const auto list = content->Find("List")->Get<ListViewCharacterPoints>();
        list->SetDataSource(std::make_shared<ObservableList<CharacterPoint>>(GetPointsOf(category)));
        header->SetActive(true);
        _accordion->Add(header, content, isOpen);
        updateHeader(header, isOpen);
        headers.push_back(header);
    }
    _accordion->Changed.Add(
        *this, [updateHeader, headers](int index, bool isOpen) { updateHeader(headers[size_t(index)], isOpen); });
    _headerTemplate->SetActive(false);
    _contentTemplate->SetActive(false);
}

// ---- values

void PopupCharacterInfo::Refresh()
{
    _time = Clock::Time();
    const GamePlayer& player = GamePlayer::Instance();
    _expBonus->SetActive(GetPoint(POINT_MALL_EXPBONUS) > 0);
    RefreshAlignment();
    _textName->SetText(player.GetName());
    const std::string guild = player.GetGuildName();
    _trGuild->SetActive(!IsBlank(guild));
    _textGuild->SetText(guild);
    RefreshStats();
    RefreshExperience();
    RefreshValues();
}

void PopupCharacterInfo::RefreshAlignment()
{
    const auto [grade, alignment] = GamePlayer::Instance().GetAlignmentData();
    const AlignmentTitle& title = AlignmentTitles[std::min<size_t>(grade, std::size(AlignmentTitles) - 1)];
    _textAlignmentName->SetText(TR::LocalizeGame(title.Key));
    _textAlignmentName->SetColour(title.Tint);
    _textAlignment->SetText(ToStatStr(alignment));
}

void PopupCharacterInfo::RefreshStats()
{
    for (int32_t i = 0; i < int32_t(std::size(_stats)); ++i)
    {
        Stat& stat = _stats[i];
        const int32_t base = GetPoint(POINT_REAL_ST + i);
        const int32_t bonus = Saturate<int32_t>(int64_t(GetPoint(POINT_ST + i)) - base);
        stat.Value->SetText(bonus > 0 ? fmt::format("<color=green>({})+</color>{}", bonus, base)
                                      : fmt::to_string(base));
        const int32_t previousBase = std::exchange(stat.Base, base);
        if (previousBase >= 0 && base > previousBase) stat.Glow->Play();
    }
    const int32_t pointsToSpend = GetPoint(POINT_STAT), pointsToTakeBack = GetPoint(POINT_STAT_RESET_COUNT);
    _textPlus->SetText(fmt::to_string(pointsToSpend));
    _textMinus->SetText(fmt::to_string(pointsToTakeBack));
    _btnPlus->Interactable = pointsToSpend > 0;
    _btnMinus->Interactable = pointsToTakeBack > 0;
}

void PopupCharacterInfo::RefreshExperience()
{
    const int32_t current = GetPoint(POINT_EXP), next = GetPoint(POINT_NEXT_EXP);
    const bool isHighestLevel = next < 0;
    _textLevel->SetText(fmt::format("Lv. {}", GetPoint(POINT_LEVEL)));
    _textExp->SetText(isHighestLevel ? ToStatStr(current) : ValueOfMaxText(current, next));
    const float fraction = next > 0 ? float(current) / float(next) : 0;
    _sliderExp->Set(isHighestLevel ? 1 : fraction);
}

void PopupCharacterInfo::RefreshValues()
{
    const std::string texts[] = {// in the order of _values
                                 ValueOfMaxText(GetPoint(POINT_HP), GetPoint(POINT_MAX_HP)),
                                 ValueOfMaxText(GetPoint(POINT_SP), GetPoint(POINT_MAX_SP)),
                                 GetTotalAttackText(),
                                 ToStatStr(GetPoint(POINT_DEF_GRADE)),
                                 GetTotalMagicAttackText(),
                                 ToStatStr(GetPoint(POINT_MAGIC_DEF_GRADE)),
                                 ToStatStr(GetPoint(POINT_ATT_SPEED)),
                                 ToStatStr(GetPoint(POINT_CASTING_SPEED)),
                                 ToStatStr(GetPoint(POINT_MOV_SPEED)),
                                 ToStatStr(GetPoint(POINT_EVADE_RATE))};
    for (size_t i = 0; i < std::size(texts); ++i)
        _values[i]->SetText(texts[i]);
}

std::string PopupCharacterInfo::GetTotalAttackText()
{
    return RangeText(SumPoints({POINT_MIN_ATK, POINT_ATT_BONUS, POINT_PARTY_ATT_GRADE}),
                     SumPoints({POINT_MAX_ATK, POINT_ATT_BONUS, POINT_PARTY_ATT_GRADE}),
                     GetPoint(POINT_MIN_ATK) == GetPoint(POINT_MAX_ATK));
}

std::string PopupCharacterInfo::GetTotalMagicAttackText()
{
    const int32_t min = SumPoints({POINT_MAGIC_ATT_GRADE, POINT_MIN_MAGIC_WEP});
    const int32_t max = SumPoints({POINT_MAGIC_ATT_GRADE, POINT_MAX_MAGIC_WEP});
    return RangeText(min, max, min == max);
}
}
