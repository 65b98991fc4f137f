#include "app/Components.h"
#include "actors/NamedSwings.h"
#include "app/MainApplication.h"
#include "app/ReferralQrCode.h"
#include "effects/legacy/ParticleSystem.h"
#include "model/QuestManager.h"

namespace GameMain
{
void RegisterAppComponents()
{
    RegisterComponent<MainApplication>("MainApplication");
    RegisterComponent<ReferralQrCode>("ReferralQrCode");
    RegisterComponent<QuestManager>("QuestManager");
    RegisterComponent<ParticleEffectMono>("ParticleEffectMono");
    RegisterComponent<ParticleSystem>("ParticleSystem");
    RegisterComponent<VisualEffect>("VisualEffect");
    RegisterComponent<NamedSwings>("NamedSwings");
}
}
