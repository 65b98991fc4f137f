#include "screens/character/PanelMyCharacterInfo.h"
#include "core/GameTypes.h"
#include "core/TextureManager.h"
#include "entities/CommonColours.h"
#include "locale/TR.h"
#include "model/GameEventToInGame.h"
#include "model/GamePlayer.h"
#include "model/events/CharacterEvents.h"
#include "session/GameNetworkStream.h"
#include "ui/logic/UILogicHelper.h"

namespace GameMain
{
// ---- bars

void AnimatedFraction::MoveTo(float target)
{
    if (target == _target) return;
    _start = Value();
    _target = target;
    _elapsed = 0;
}

float AnimatedFraction::Value() const
{
    return _elapsed < Duration ? std::lerp(_start, _target, _elapsed / Duration) : _target;
}

float AnimatedFraction::Step(float dt)
{
    _elapsed = std::min(_elapsed + dt, Duration);
    return Value();
}

void PanelMyCharacterInfo::Bar::Set(int64_t current, int64_t recovery, int64_t maximum)
{
    if (maximum < 1) return;
    const auto toFraction = [maximum](int64_t value) {
        return float(double(std::clamp<int64_t>(value, 0, maximum)) / double(maximum));
    };
    Current.MoveTo(toFraction(current));
    if (recovery)
        AfterRecovery.MoveTo(toFraction(current + recovery));
    else
        AfterRecovery.Set(0);
}

void PanelMyCharacterInfo::Update(float dt)
{
    for (Bar* bar : {&_hp, &_sp, &_stamina})
    {
        bar->Widget->Set(bar->Current.Step(dt));
        bar->Widget->Behind = bar->AfterRecovery.Step(dt);
    }
}

// ---- values

void PanelMyCharacterInfo::Created()
{
    CharacterEvents& events = CharacterEvents::Instance();
    events.EventRefreshHp.Add(*this, [this] { RefreshHp(); });
    events.EventRefreshSp.Add(*this, [this] { RefreshSp(); });
    events.EventRefreshStamina.Add(*this, [this] { RefreshStamina(); });
    events.EventRefreshLevel.Add(*this, [this] { RefreshLevel(); });
    events.EventRefreshStatus.Add(*this, [this] {
        RefreshName();
        RefreshHp();
        RefreshSp();
        RefreshStamina();
        RefreshLevel();
    });
    GameEventToInGame::Instance().EventMyCharacterDataReceived.Add(*this, [this](const auto&...) {
        RefreshFace();
        RefreshName();
    });
}

void PanelMyCharacterInfo::ResetAll()
{
    for (Bar* bar : {&_hp, &_sp, &_stamina})
    {
        bar->Current.Set(0);
        bar->AfterRecovery.Set(0);
    }
}

void PanelMyCharacterInfo::RefreshAll()
{
    ResetAll();
    RefreshHp();
    RefreshSp();
    RefreshStamina();
    RefreshLevel();
    RefreshName();
    RefreshFace();
}

static int32_t GetPoint(EnumPointTypes type) { return GamePlayer::Instance().GetStatus(type); }

void PanelMyCharacterInfo::RefreshHp()
{
    SetHP(GetPoint(POINT_HP), GetPoint(POINT_HP_RECOVERY), GetPoint(POINT_MAX_HP));
}
void PanelMyCharacterInfo::RefreshSp()
{
    SetSP(GetPoint(POINT_SP), GetPoint(POINT_SP_RECOVERY), GetPoint(POINT_MAX_SP));
}
void PanelMyCharacterInfo::RefreshStamina() { SetST(GetPoint(POINT_STAMINA), GetPoint(POINT_MAX_STAMINA)); }
void PanelMyCharacterInfo::RefreshLevel() { _textLevel->SetText(fmt::format("Lv. {}", GetPoint(POINT_LEVEL))); }
void PanelMyCharacterInfo::RefreshName() { _textName->SetText(GamePlayer::Instance().GetName()); }

void PanelMyCharacterInfo::SetSP(int64_t current, int64_t recovery, int64_t maximum)
{
    _sp.Set(current, recovery, maximum);
    if (maximum > 0) _textSP->SetText(fmt::format("{} / {}", std::min(current, maximum), maximum));
}

void PanelMyCharacterInfo::RefreshFace()
{
    _imgFace->SetPicture(TextureManager::Instance().GetOrCreateSprite(
        UILogicHelper::GetRaceToFaceImage(EnumRace(GameNetworkStream::Instance().GetMainActorRace()))));
}

// ---- alignment

void PanelAlignment::OnUpdateAlignment()
{
    struct DeathPenalty
    {
        int32_t minAlignment;
        const char *dropChance, *lostExperience;
        int32_t maxDroppedItems; // 0 = one item at most, which has a text of its own
    };
    constexpr DeathPenalty Penalties[] = {// the first row that fits counts
                                          {-3999, "2.5%", "5%", 0},
                                          {-7999, "5%", "10%", 2},
                                          {-11999, "7.5%", "15%", 4},
                                          {INT16_MIN, "10%", "20%", 4}};
    const auto [grade, alignment] = GamePlayer::Instance().GetAlignmentData();
    if (alignment >= 0) return; // no penalty: the scene closes the panel
    const AlignmentTitle& title = AlignmentTitles[std::min<size_t>(grade, std::size(AlignmentTitles) - 1)];
    _textStatus->SetText(fmt::format("{} ({})", TR::LocalizeGame(title.Key), ToStatStr(alignment)));
    _textStatus->SetColour(title.Tint);
    const DeathPenalty& penalty = *std::ranges::find_if(
        Penalties, [alignment](const DeathPenalty& candidate) { return alignment >= candidate.minAlignment; });
    if (penalty.maxDroppedItems)
        _textPenalty1->SetText(
            TR::LocalizeGame("ALIGNMENT_DEATH_PENALTY_1", penalty.dropChance, 1, penalty.maxDroppedItems));
    else
        _textPenalty1->SetText(TR::LocalizeGame("ALIGNMENT_DEATH_PENALTY_0", penalty.dropChance));
    _textPenalty2->SetText(TR::LocalizeGame("ALIGNMENT_DEATH_PENALTY_2", penalty.lostExperience));
}
}
