#include "core/Angles.h"
#include "core/GameTypes.h"
#include "core/Log.h"
#include "core/Timer.h"
#include "entities/CharacterManager.h"
#include "entities/CommonEffects.h"
#include "entities/GameEntity.h"
#include "machine/Random.h"
#include "model/GamePlayer.h"
#include "runtime/Clock.h"
#include "world/MapManager.h"

// Fishing, emoticons and emotions. For some emotions two players have to meet first.
namespace GameMain
{
static constexpr float Blend = 0.1f;

// An idle entity starts at once. Later motions then wait for the end of this one, not of the idle motion.
bool GameEntity::PushOnceMotion(EnumAnimationName motion, float blendTime, float speedRatio)
{
    const bool isIdle = _actor->GetMotionName() == NAME_WAIT && _actor->GetMotionQueue().empty();
    return isIdle ? _actor->InterceptOnceMotion(motion, blendTime, 0, speedRatio)
                  : _actor->PushOnceMotion(motion, blendTime, speedRatio);
}
bool GameEntity::PushLoopMotion(EnumAnimationName motion, float blendTime, float speedRatio)
{
    return _actor->PushLoopMotion(motion, blendTime, speedRatio);
}

// ---- fishing

static constexpr float LineLength = 6;

bool GameEntity::IsFishingMode() const { return _actor->GetMotionMode() == MODE_FISHING; }
bool GameEntity::IsFishing() const { return _actor->IsFishing(); }
bool GameEntity::CanFishing() const { return _actor->CanFishing(); }

static std::optional<float> WaterAt(glm::vec3 point)
{
    return MapManager::Instance().GetWaterHeight(std::trunc(point.x), std::trunc(point.z));
}

void GameEntity::StartFishing(float rotation)
{
    if (IsMain() && IsMoving()) EndMoving(Blend); // other entities follow their commands
    BlendRotation(rotation, Blend);
    SetAdvancingRotation(rotation);
    const glm::vec3 here = GetPixelPosition();
    glm::vec3 end = PlainCoord_GetRotatedPixelPosition(here.x, here.z, LineLength, rotation - 180);
    end.y = WaterAt(end).value_or(here.y);
    _actor->SetFishingPosition(end);
    _actor->StartFishEffect();
    PushOnceMotion(NAME_FISHING_THROW, Blend, 1);
    PushLoopMotion(NAME_FISHING_WAIT, Blend, 1);
}

void GameEntity::ReactFishing()
{
    PushOnceMotion(NAME_FISHING_REACT, Blend, 1);
    PushLoopMotion(NAME_FISHING_WAIT, Blend, 1);
    _actor->ReachFishing();
}

void GameEntity::StopFishing() { EndFishing(NAME_FISHING_STOP); }
void GameEntity::CatchSuccess() { EndFishing(NAME_FISHING_CATCH); }
void GameEntity::CatchFail() { EndFishing(NAME_FISHING_FAIL); }
void GameEntity::EndFishing(EnumAnimationName motion)
{
    _actor->InterceptOnceMotion(motion, Blend, 0, 1);
    PushLoopMotion(NAME_WAIT, Blend, 1);
    _actor->EndFishEffect();
}

std::optional<int32_t> GameEntity::GetFishingRot() const
{
    const float ahead = GetAdvancingRotation() + float(Random::Int(-30, 30));
    _actor->SetAdvancingRotation(ClampDegree(ahead));
    const glm::vec3 here = GetPixelPosition();
    const float first = std::fmod(GetAdvancingRotation(), 360.0f) - 180;
    enum { Land, HighLand, Water };
    const auto look = [&](float angle) {
        const glm::vec3 point = PlainCoord_GetRotatedPixelPosition(here.x, here.z, LineLength, angle);
        if (!MapManager::Instance().IsAttrOn(point.x, point.z, AttrFlags::Water)) return Land;
        const std::optional<float> surface = WaterAt(point);
        return !surface || *surface >= MapManager::Instance().GetTerrainHeight(point.x, point.z) ? Water : HighLand;
    };
    for (float turn = 0; turn <= 180; turn += 10)
        for (const float angle : {first + turn, first - turn})
        {
            constexpr int32_t Step = 5; // degrees; the server only gets multiples of it, and casts the line there
            const int32_t rotation = int32_t(angle), told = int32_t(ClampDegree(float(rotation))) / Step * Step;
            const auto seen = std::min(look(angle), look(float(told)));
            if (seen == Water) return rotation;
            if (seen == HighLand) break;
        }
    return {};
}

// ---- emoticons

void GameEntity::SetFishEmoticon() { SetEmoticon(EMOTICON_FISH); }

void GameEntity::SetEmoticon(EnumEmoticon emoticon)
{
    if (emoticon >= EMOTICON_NUM)
        return Log::Warning("GameEntity[VID:{0}].SetEmoticon(emoticon:{1}<EMOTICON_NUM:{2})", _vid, EnumName(emoticon),
                            EnumName(EMOTICON_NUM));
    if ((_emoticon && _emoticon->IsAlive()) || ElapsedTimer::GetTime() - _emoticonTime < 1) return;
    _emoticonTime = ElapsedTimer::GetTime();
    constexpr float AboveMiddle = 0.85f, Rider = 0.7f; // units; the name of a rider is that much higher, too
    const uint32_t effect = uint32_t(EFFECT_EMOTICON) + emoticon;
    const glm::vec3 place = _actor->GetBounds().Center + glm::vec3(0, AboveMiddle + (IsMountingHorse() ? Rider : 0), 0);
    if (CommonEffects::Find(effect))
        _actor->AttachEffect(PART_MAIN, "", std::to_string(effect), _emoticon, place, glm::vec3(0), false);
}

// ---- emotions

bool GameEntity::IsActingEmotion() const { return _actor->IsActEmotion(); }
void GameEntity::ActEmotion(EnumAnimationName motion) { PushOnceMotion(motion, Blend, 1); }

static void TellPlayer(bool isActing)
{
    if (!GamePlayer::Instantiated()) return;
    if (isActing)
        GamePlayer::Instance().StartEmotionProcess();
    else
        GamePlayer::Instance().EndEmotionProcess();
}

void GameEntity::ActDualEmotion(IGameEntity& other, EnumAnimationName motion, EnumAnimationName othersMotion)
{
    ReleaseEmotion(); // releases the partner of an earlier emotion
    if (!IsWaiting()) _actor->SetLoopMotion(NAME_WAIT, 0.05f, 1);
    if (!other.IsWaiting()) other.GetActor()->SetLoopMotion(NAME_WAIT, 0.05f, 1);
    const glm::vec3 there = other.GetPixelPosition(), way = (GetPixelPosition() - there) * glm::vec3(1, 0, 1);
    const float distance = glm::length(way);
    const glm::vec3 meeting = glm::vec3(there.x, 0, there.z) + (distance > 0 ? way / distance : way);
    const uint32_t motions = uint32_t(othersMotion) << 16 | (uint32_t(motion) & 0xFFFF);
    PushTCPState(uint64_t(ElapsedTimer::GetServerTime()) + 500, meeting, 0, FUNC_EMOTION, motions, other.GetVID());
    DisableChangingTCPState();
    other.DisableChangingTCPState();
    _emotion = {true, IsMain() || other.IsMain(), other.GetVID(), Clock::Time() + 10};
    if (_emotion.IsPlayers) TellPlayer(true);
}

static Ref<IGameEntity> FindEntity(uint32_t vid)
{
    return CharacterManager::Instantiated() ? CharacterManager::Instance().GetEntity(vid) : nullptr;
}

void GameEntity::UpdateEmotion() // ends the emotion if the two can't meet
{
    if (!_emotion.IsWanted) return;
    const Ref<IGameEntity> partner = FindEntity(_emotion.PartnerVID);
    // Hit, or led elsewhere on the way.
    const bool isHeldUp = _moveAfterFunc.Func == FUNC_EMOTION && !(_isGoing && IsMoving());
    if (!partner || partner->IsDead() || IsDead() || isHeldUp || Clock::Time() > _emotion.EndTime) ReleaseEmotion();
}

void GameEntity::ReleaseEmotion()
{
    if (!std::exchange(_emotion.IsWanted, false)) return;
    EnableChangingTCPState();
    if (_moveAfterFunc.Func == FUNC_EMOTION) _moveAfterFunc.Func = FUNC_WAIT;
    if (const Ref<IGameEntity> partner = FindEntity(_emotion.PartnerVID)) partner->EnableChangingTCPState();
    if (_emotion.IsPlayers) TellPlayer(false);
}

static void PlayTogether(IActor& actor, uint16_t motion, uint32_t partnersRace)
{
    actor.InterceptOnceMotion(EnumAnimationName(motion + RaceToJob(partnersRace)), Blend, 0, 1);
    const float rotation = actor.GetTargetRotation();
    actor.SetRotation(rotation);
    actor.SetAdvancingRotation(rotation);
}

void GameEntity::ProcessFunctionEmotion(uint32_t motions, uint32_t partnerVid)
{
    if (IsMoving()) EndMoving(0.15f);
    EnableChangingTCPState();
    _emotion.IsWanted = false;
    const Ref<IGameEntity> partner = FindEntity(partnerVid);
    if (partner)
    {
        partner->EnableChangingTCPState();
        if (partner->IsMoving()) partner->EndMoving(0.15f);
        LookAtDestEntity(*partner);
        PlayTogether(*_actor, uint16_t(motions >> 16), partner->GetRace());
        partner->LookAtDestEntity(*this);
        PlayTogether(*partner->GetActor(), uint16_t(motions), _race);
    }
    if (IsMain() || (partner && partner->IsMain())) TellPlayer(false);
}
}
