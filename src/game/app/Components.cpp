#include "app/Components.h"
#include "actors/ActorView.h"
#include "actors/NamedSwings.h"
#include "app/FollowCamera.h"
#include "app/MainApplication.h"
#include "app/ReferralQrCode.h"
#include "effects/AudioEventManager.h"
#include "effects/DamageEffectManager.h"
#include "effects/legacy/CustomParticleEmitter.h"
#include "effects/legacy/ParticleSystem.h"
#include "effects/legacy/PlayableEffects.h"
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
    RegisterComponent<AudioEventManager>("AudioEventManager");
    RegisterComponent<DamageEffectManager>("DamageEffectManager");
    RegisterComponent<DamageText>("DamageText");
    RegisterComponent<ParticleEffectMono>("ParticleEffectMono");
    RegisterComponent<ParticleSystem>("ParticleSystem");
    RegisterComponent<VisualEffect>("VisualEffect");
    RegisterComponent<VuriZaz::Effect::CustomParticleEmitter>("CustomParticleEmitter");
    RegisterComponent<VuriZaz::Effect::MeshEffect>("MeshEffect");
    RegisterComponent<VuriZaz::Effect::MeshEffectModel>("MeshEffectModel");
    RegisterComponent<VuriZaz::Effect::ParticleEffect>("ParticleEffect");
    RegisterComponent<ActorView>("ActorView");
    RegisterComponent<NamedSwings>("NamedSwings");
    RegisterComponent<RigShakeController>("CameraShakeController");
    RegisterComponent<CameraRigHeightExtension>("CameraRigHeightExtension");
    RegisterComponent<CameraPinchZoom>("CameraPinchZoom");
    RegisterComponent<CameraPitchYaw>("CameraPitchYaw");
}
}
