#pragma once
#include "actors/IActorEvent.h"
#include "core/Singleton.h"
#include "effects/FlyTarget.h"
#include "entities/IGameEntity.h"

namespace GameMain
{
// Reports the actions of the main character's actor to the server: movement, hits and the positions of pushed victims.
class GamePlayerEventHandler final : public IActorEvent, public Singleton<GamePlayerEventHandler>
{
public:
    GamePlayerEventHandler();
    ~GamePlayerEventHandler() override;

    void OnSyncing(const State& state) override { _posPrevWaiting = state.Position; }
    void OnWaiting(const State& state) override;
    void OnMoving(const State& state) override;
    void OnMove(const State& state) override;
    void OnStop(const State& state) override;
    void OnWarp(const State& state) override { OnStop(state); }
    void OnSetAffect(EnumAffect affect) override;
    void OnResetAffect(EnumAffect affect) override;
    void OnClearAffects() override;
    void OnAttack(const State& state, uint32_t motion) override;
    void OnUseSkill(const State& state, uint32_t motion, uint32_t loopCount) override;
    void OnHit(uint32_t skill, IActor& victim, bool isSendPacket) override;
    void OnChangeShape() override;
    void OnPickPetOrderPick(uint32_t petVid, uint32_t vid) override;
    void FlushVictimList(); // once a frame
    // Once a frame, and with 0 before actions that a later report would interrupt.
    void ReportRest(double minRest = 0.5); // seconds

    // Returns the handler for arrows shot at this target; null if this object doesn't exist. There is only one, so the
    // latest target also applies to arrows in flight.
    static IFlyEventHandler* ForBow(IGameEntity& targetEntity);

private:
    struct Victim
    {
        uint32_t VID;
        glm::vec2 Position; // x and z of the scene
    };
    struct BowEvents final : IFlyEventHandler
    {
        void OnSetFlyTarget() override;
        void OnShoot(uint32_t skillIndex) override;
        Ref<IGameEntity> Target;
    };

    bool UpdateProgress(glm::vec3 position, bool isGalloping);

    double _nextWaitingNotifyTime = 0, _nextMovingNotifyTime = 0; // game time
    glm::vec3 _posPrevWaiting{0};                                 // position in the last report of a standing character
    glm::vec3 _progressPosition{0};                               // where the character last made progress
    double _progressTime = 0;                                     // game time when it got there
    bool _isProgressing = true;                                   // whether it got there fast enough
    bool _mustReportRest = false;                                 // after attacks and emotions
    double _restStartTime = 0;                                    // game time
    std::vector<Victim> _victimList;                              // pushed in this frame
    BowEvents _bowEvents;
};
}
