#include "app/Components.h"
#include "actors/ActorView.h"
#include "actors/NamedSwings.h"
#include "app/CameraController.h"
#include "app/FollowCamera.h"
#include "app/MainApplication.h"
#include "app/Orbiter.h"
#include "app/RTSCanvasController.h"
#include "app/ReferralQrCode.h"
#include "app/SkinnedMeshOptimizer.h"
#include "effects/AudioEventManager.h"
#include "effects/DamageEffectManager.h"
#include "effects/EffectInstances.h"
#include "effects/legacy/CustomParticleEmitter.h"
#include "effects/legacy/ParticleSystem.h"
#include "effects/legacy/PlayableEffects.h"
#include "entities/EntityManager.h"
#include "entities/GroundItemManager.h"
#include "entities/TextTail.h"
#include "model/QuestManager.h"
#include "world/Components.h"

namespace GameMain
{
void RegisterAppComponents()
{
    RegisterWorldComponents();
    RegisterComponent<MainApplication>("MainApplication");
    RegisterComponent<ReferralQrCode>("ReferralQrCode");
    RegisterComponent<SkinnedMeshOptimizer>("SkinnedMeshOptimizer");
    RegisterComponent<QuestManager>("QuestManager");
    RegisterComponent<EntityManager>("EntityManager");
    RegisterComponent<GroundItemManager>("GroundItemManager");
    RegisterComponent<AudioEventManager>("AudioEventManager");
    RegisterComponent<DamageEffectManager>("DamageEffectManager");
    RegisterComponent<TextTail>("TextTail");
    RegisterComponent<TextTailInstance>("TextTailInstance");
    RegisterComponent<DamageText>("DamageText");
    RegisterComponent<ParticleEffectMono>("ParticleEffectMono");
    RegisterComponent<ParticleSystem>("ParticleSystem");
    RegisterComponent<VisualEffect>("VisualEffect");
    RegisterComponent<EffectInstance>("EffectInstance");
    RegisterComponent<VuriZaz::Effect::CustomParticleEmitter>("CustomParticleEmitter");
    RegisterComponent<VuriZaz::Effect::MeshEffect>("MeshEffect");
    RegisterComponent<VuriZaz::Effect::MeshEffectModel>("MeshEffectModel");
    RegisterComponent<VuriZaz::Effect::ParticleEffect>("ParticleEffect");
    RegisterComponent<ActorView>("ActorView");
    RegisterComponent<NamedSwings>("NamedSwings");
    RegisterComponent<RigShakeController>("CameraShakeController"); // templates use the name of its base class
    RegisterComponent<CameraRigHeightExtension>("CameraRigHeightExtension");
    RegisterComponent<CameraRigZoom>("CameraRigZoom");
    RegisterComponent<CameraPinchZoom>("CameraPinchZoom");
    RegisterComponent<CameraPitchYaw>("CameraPitchYaw");
    RegisterComponent<CameraController>("CameraController");
    RegisterComponent<Orbiter::Orbiter>("Orbiter");
    RegisterComponent<RTSCameraTargetController>("RTSCameraTargetController");
    RegisterComponent<RTSCanvasController>("RTSCanvasController");
}
}
