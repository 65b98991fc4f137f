#include "app/Components.h"
#include "actors/NamedSwings.h"
#include "app/FollowCamera.h"
#include "app/MainApplication.h"
#include "app/ReferralQrCode.h"
#include "effects/legacy/ParticleSystem.h"
#include "model/QuestManager.h"
#include "world/Components.h"

namespace GameMain
{
void RegisterAppComponents()
{
    RegisterWorldComponents();
    RegisterComponent<MainApplication>("MainApplication");
    RegisterComponent<ReferralQrCode>("ReferralQrCode");
    RegisterComponent<QuestManager>("QuestManager");
    RegisterComponent<ParticleEffectMono>("ParticleEffectMono");
    RegisterComponent<ParticleSystem>("ParticleSystem");
    RegisterComponent<VisualEffect>("VisualEffect");
    RegisterComponent<NamedSwings>("NamedSwings");
    RegisterComponent<RigShakeController>("CameraShakeController");
    RegisterComponent<CameraRigHeightExtension>("CameraRigHeightExtension");
    RegisterComponent<CameraPinchZoom>("CameraPinchZoom");
    RegisterComponent<CameraPitchYaw>("CameraPitchYaw");
}
}
