#include "entities/Emotion.h"
#include "entities/IGameEntity.h"
#include "locale/TR.h"
#include "model/GamePlayer.h"
#include "model/GamePlayerEventHandler.h"
#include "model/events/PopupEvents.h"
#include "session/GameRequests.h"

namespace GameMain
{
void GamePlayer::HandleEmotion(uint32_t emotionId)
{
    const auto actor = GetMainActor();
    const EnumEmotion emotion = EnumEmotion(emotionId);
    std::string command = Emotion::GetCommand(emotion);
    if (!actor || command.empty() || actor->IsActingEmotion()) return;
    // "I should dismount first."
    if (actor->IsMountingHorse()) return actor->ChatMessage(TR::LocalizeGame("HUNT_ON_HORSEBACK"));
    const bool needsPartner = emotion >= EMOTION_KISS;
    if (needsPartner)
    {
        if (!GetTargetEntity()) ChangeTargetToPickedInstance(); // a single tap only picks the partner
        const auto partner = GetTargetEntity();
        if (!partner || IsMainCharacterIndex(partner->GetVID()) || partner->IsNPC() || partner->IsEnemy())
            return PopupEvents::Instance().OnErrorMessage(TR::LocalizeGame("EMOTION_CHOOSE_ONE"));
        command += " " + partner->GetName();
    }
    if (GamePlayerEventHandler::Instantiated()) GamePlayerEventHandler::Instance().ReportRest(0);
    GameRequests::SendCommand(command);
}

void GamePlayer::StartEmotionProcess()
{
    ClearReservedAction();
    ClearAutoAttackTargetActorID();
    _isProcessingEmotion = true;
}

bool GamePlayer::IsActingEmotion() const
{
    const auto actor = GetMainActor();
    return actor && actor->IsActingEmotion();
}
}
