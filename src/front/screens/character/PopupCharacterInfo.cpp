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
constexpr uint32_t PreviewVid = 2147483627; // VID of the copy that this window shows

int32_t Point(int32_t type) { return GamePlayer::Instance().GetStatus(type); }
int32_t Sum(std::initializer_list<int32_t> points)
{
    int64_t sum = 0;
    for (const int32_t point : points)
        sum += Point(point);
    return Saturate<int32_t>(sum);
}
std::string ShareText(int32_t value, int32_t max) { return ToStatStr(value) + " / " + ToStatStr(max); }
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
        _stats[i].Choice->Changed.Add(*this, [this, i](bool isOn) {
            if (isOn) _selectedStat = i;
        });
    SetClicks(*_btnPlus, *this, {[this] { SendCommand("/stat "); }});
    SetClicks(*_btnMinus, *this, {[this] { SendCommand("/stat- "); }});
    SetClicks(*_btnStatScreen, *this, {[this] { _trStatScreen->SetActive(!_trStatScreen->Active()); }});
    RefreshFace();
    BuildDetails();
}

void PopupCharacterInfo::Activated()
{
    ShowPlayer(*_preview, PreviewVid);
    Refresh();
}

void PopupCharacterInfo::Update(float)
{
    if (Clock::Time() - _time > 1) Refresh(); // health and level don't raise EventOnUpdateStatus
}

void PopupCharacterInfo::SendCommand(const char* command) const
{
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
    const auto showOpen = [](const Ref<Object>& header, bool isOpen) {
        header->Get<Panel>()->State = isOpen ? "chosen" : "";
        Rectangle::GetOrAdd(*header->Find("Arrow")).SetRotation(isOpen ? 180 : 0);
    };
    std::vector<Ref<Object>> headers;
    for (const CharacterDetailCategory& category : GetCharacterDetails())
    {
        const Ref<Object> header = Instantiate(_headerTemplate, _accordion->Host()),
                          content = Instantiate(_contentTemplate, _accordion->Host());
        SetText(header, "Text", TR::LocalizeGame(category.Name));
        header->Find("ImageIcon")
            ->Get<Image>()
            ->SetPicture(TextureManager::Instance().GetOrCreateSprite(fmt::format("ui/Main/{}.png", category.Icon)));
        const auto list = content->Find("List")->Get<ListViewCharacterPoints>();
        list->SetDataSource(std::make_shared<ObservableList<CharacterPoint>>(GetPointsOf(category)));
        header->SetActive(true);
        _accordion->Add(header, content, headers.empty());
        showOpen(header, headers.empty());
        headers.push_back(header);
    }
    _accordion->Changed.Add(*this,
                            [showOpen, headers](int index, bool isOpen) { showOpen(headers[size_t(index)], isOpen); });
    _headerTemplate->SetActive(false);
    _contentTemplate->SetActive(false);
}

// ---- values

void PopupCharacterInfo::Refresh()
{
    _time = Clock::Time();
    const GamePlayer& player = GamePlayer::Instance();
    _expBonus->SetActive(Point(POINT_MALL_EXPBONUS) > 0);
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
        const int32_t base = Point(POINT_REAL_ST + i), bonus = Saturate<int32_t>(int64_t(Point(POINT_ST + i)) - base);
        stat.Value->SetText(bonus > 0 ? fmt::format("<color=green>({})+</color>{}", bonus, base)
                                      : fmt::to_string(base));
        if (const int32_t before = std::exchange(stat.Shown, base); before >= 0 && base > before) stat.Glow->Play();
    }
    const int32_t plus = Point(POINT_STAT), minus = Point(POINT_STAT_RESET_COUNT);
    _textPlus->SetText(fmt::to_string(plus));
    _textMinus->SetText(fmt::to_string(minus));
    _btnPlus->Interactable = plus > 0;
    _btnMinus->Interactable = minus > 0;
}

void PopupCharacterInfo::RefreshExperience()
{
    const int32_t now = Point(POINT_EXP), next = Point(POINT_NEXT_EXP); // below 0: there is no higher level
    _textLevel->SetText(fmt::format("Lv. {}", Point(POINT_LEVEL)));
    _textExp->SetText(next < 0 ? ToStatStr(now) : ShareText(now, next));
    _sliderExp->Set(next < 0 ? 1 : next == 0 ? 0 : float(now) / float(next));
}

void PopupCharacterInfo::RefreshValues()
{
    const std::string texts[] = {ShareText(Point(POINT_HP), Point(POINT_MAX_HP)),
                                 ShareText(Point(POINT_SP), Point(POINT_MAX_SP)),
                                 GetTotalAttackText(),
                                 ToStatStr(Point(POINT_DEF_GRADE)),
                                 GetTotalMagicAttackText(),
                                 ToStatStr(Point(POINT_MAGIC_DEF_GRADE)),
                                 ToStatStr(Point(POINT_ATT_SPEED)),
                                 ToStatStr(Point(POINT_CASTING_SPEED)),
                                 ToStatStr(Point(POINT_MOV_SPEED)),
                                 ToStatStr(Point(POINT_EVADE_RATE))};
    for (size_t i = 0; i < std::size(texts); ++i)
        _values[i]->SetText(texts[i]);
}

std::string PopupCharacterInfo::GetTotalAttackText()
{
    return RangeText(Sum({POINT_MIN_ATK, POINT_ATT_BONUS, POINT_PARTY_ATT_GRADE}),
                     Sum({POINT_MAX_ATK, POINT_ATT_BONUS, POINT_PARTY_ATT_GRADE}),
                     Point(POINT_MIN_ATK) == Point(POINT_MAX_ATK));
}

std::string PopupCharacterInfo::GetTotalMagicAttackText()
{
    const int32_t min = Sum({POINT_MAGIC_ATT_GRADE, POINT_MIN_MAGIC_WEP});
    const int32_t max = Sum({POINT_MAGIC_ATT_GRADE, POINT_MAX_MAGIC_WEP});
    return RangeText(min, max, min == max);
}
}
