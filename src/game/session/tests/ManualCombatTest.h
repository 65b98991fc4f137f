#pragma once
#include "CombatTest.h"
#include "drawing/Camera.h"
#include "entities/EntityHUD.h"
#include "runtime/Pool.h"
#include "ui/Input.h"

namespace GameMain::Testing
{
inline constexpr CharacterBuild Warrior{MAIN_RACE_WARRIOR_M, 1, ItemIds::Sword};
inline constexpr CharacterBuild Healer{MAIN_RACE_SHAMAN_W, 2, ItemIds::Bell};

// IDs of the warrior's skills
inline constexpr uint32_t ThreefoldCut = 1, WhirlingSteel = 2, BattleRage = 3, Ram = 5;

// Attacks and skills by touch, as the player controls them on the main screen. Each tap must affect the intended
// target, or the player must be told why it can't.
struct ManualCombatTest : CombatTest
{
    void SetUp() override;

    static Ref<IGameEntity> Character() { return CharacterManager::Instance().GetMainEntity(); }
    static Ref<IGameEntity> EntityOf(const DevServer::WorldEntity& creature)
    {
        return CharacterManager::Instance().GetEntity(creature.Vid());
    }

    // ---- time

    // Plays faster than real time until the condition is true, for at most `seconds` of game time.
    template<class Condition> void PlayUntil(double seconds, Condition isDone)
    {
        for (double passed = 0; passed < seconds && !isDone(); passed += frameTime)
            PlayFrame();
    }
    void PlayFor(double seconds)
    {
        PlayUntil(seconds, [] { return false; });
    }
    // The same as PlayUntil(), and then gives a slow server some real time. Returns whether the condition is true.
    template<class Condition> bool WaitUntil(double seconds, Condition condition)
    {
        PlayUntil(seconds, condition);
        for (int i = 0; i < 100 && !condition(); ++i)
        {
            Frames(1, 0.001);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return condition();
    }
    using CombatTest::WaitUntil;
    bool IsHurtWithin(double seconds, const DevServer::WorldEntity& creature)
    {
        return WaitUntil(seconds, [&] { return IsHurt(creature); });
    }
    bool LosesHealthWithin(double seconds, const DevServer::WorldEntity& creature) // may be hurt already
    {
        const int32_t health = creature.health;
        return WaitUntil(seconds, [&] { return creature.health < health; });
    }

    // ---- the player's character

    void MoveCharacterTo(glm::vec3 position); // at once; the character stands there and faces +z
    void MountHorse();                        // also learns riding, well enough for skills
    // Shows the character as a monster, which can't use skills.
    void WearMask(uint32_t race = Dog, DevServer::Milliseconds duration = 60'000);
    // Learns a skill, lets all cooldowns pass and returns the skill's slot.
    uint32_t PrepareSkill(uint32_t skillId);

    // ---- touch, attack button and stick

    void Select(const DevServer::WorldEntity& creature); // a single tap
    void DoubleTap(const DevServer::WorldEntity& creature);
    static void HoldAttackButton() { GamePlayer::Instance().SetAttackKeyState(true); }
    static void ReleaseAttackButton() { GamePlayer::Instance().SetAttackKeyState(false); }
    static void TapAttackButton()
    {
        HoldAttackButton();
        ReleaseAttackButton();
    }
    static constexpr float AwayFromCamera = 90; // directions of the stick, in degrees
    static constexpr float TowardsCamera = -90;
    static constexpr float Aside = 180; // 0 would mean that the stick has no direction
    static void PushStick(float direction = AwayFromCamera) { SetStick(true, direction); }
    static void ReleaseStick() { SetStick(false, AwayFromCamera); }
    static void SetStick(bool isPushed, float direction);
    static void ReleaseAllControls(); // also gives up the target
    void EndFight(const DevServer::WorldEntity& enemy)
    {
        ReleaseAllControls();
        server.GameWorld.Remove(enemy.Vid());
    }

    // ---- others. Offsets are x and z from the player's character, which faces +z.

    // A dog that dies of the first hit. Returns its VID, as it disappears after its death.
    uint32_t SpawnWeakDog(glm::vec2 offset);
    DevServer::WorldEntity& SpawnAlly(glm::vec2 offset); // a player of the same empire, who has only 1 health
    DevServer::WorldEntity& SpawnHostilePlayer(glm::vec2 offset);
    void SetInvisible(DevServer::WorldEntity& player, bool isInvisible);

    static constexpr uint32_t Potion = 27001;
    uint32_t DropPotion(); // at the character's feet; returns its VID

    static constexpr double NormalFrameTime = 0.02; // seconds
    double frameTime = NormalFrameTime;
    std::string message; // why the last action was refused, or what the character last said

protected:
    virtual void RunFrame(); // and passes its time, also for the server

private:
    struct SpeechBubble final : Referable, EntityHUD
    {
        explicit SpeechBubble(std::string& text) : _text(text) {}
        void SetType(uint32_t, EnumActorType) override {}
        void SetVisibleName(const std::string&) override {}
        void SetGuildName(const std::string&) override {}
        void SetMessageBubbleActive(bool) override {}
        void SetMessageBubbleText(const std::string& text) override { _text = text; }

    private:
        std::string& _text;
    };

    void PlayFrame();
    DevServer::WorldEntity& SpawnPlayer(EnumRace race, glm::vec2 offset, uint8_t empire, uint32_t vid);

    Ref<Object> _camera;
    SpeechBubble _speechBubble{message};
};
}
