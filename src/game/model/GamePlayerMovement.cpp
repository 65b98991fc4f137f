#include "core/Angles.h"
#include "drawing/Camera.h"
#include "entities/IGameEntity.h"
#include "locale/TR.h"
#include "machine/Device.h"
#include "model/GamePlayer.h"
#include "runtime/Numbers.h"
#include "ui/Input.h"

// Movement by keys, stick and pointer.
namespace GameMain
{
namespace
{
float Yaw(float x, float z) { return ClampDegree(glm::degrees(std::atan2(x, z))); } // yaw of that direction, in degrees

// Turns the camera towards the player's direction. The more sideways that is, the faster it turns.
void TurnCamera(Transform& camera, float screenRotation)
{
    constexpr float DegreesPerSecond = 20;
    float side = screenRotation > 180 ? screenRotation - 360 : screenRotation;
    if (side > 90)
        side = 180 - side;
    else if (side < -90)
        side = -180 - side;
    const float turn = side * DegreesPerSecond * Clock::Delta() / 90;
    camera.SetRotation(glm::angleAxis(glm::radians(turn), glm::vec3(0, 1, 0)) * camera.Rotation());
}
}

float GamePlayer::GetMouseDirRotation(float screenX, float screenY)
{
    const glm::ivec2 screen = Device::ScreenSize(),
                     point{Truncate<int32_t>(float(screen.x) * screenX), Truncate<int32_t>(float(screen.y) * screenY)};
    const glm::ivec2 way = point - screen / 2;
    return Yaw(float(way.x), float(way.y));
}

float GamePlayer::GetMultiKeyDirRotation(bool isLeft, bool isRight, bool isUp, bool isDown)
{
    const auto side = [](bool isLow, bool isHigh) { return isLow ? 0.0f : isHigh ? 1.0f : 0.5f; };
    return GetMouseDirRotation(side(isLeft, isRight), isUp ? 1 : side(isDown, false));
}

float GamePlayer::GetDegreeFromDirection(EnumKeyboard_UD upDown, EnumKeyboard_LR leftRight)
{
    const float side = leftRight == KEYBOARD_LR_LEFT ? 1 : leftRight == KEYBOARD_LR_RIGHT ? -1 : 0;
    if (upDown == KEYBOARD_UD_NONE) return 90 * side;
    if (upDown == KEYBOARD_UD_UP) return 45 * side;
    return side == 0 ? 180 : 135 * side;
}

float GamePlayer::CameraRotationToCharacterRotation(glm::vec3 character, glm::vec3 camera)
{
    return Yaw(camera.x - character.x, camera.z - character.z);
}

float GamePlayer::GetRotationInScene(const IGameEntity& mainEntity, float screenRotation)
{
    const auto camera = Camera::Main();
    if (!camera) return screenRotation;
    return ClampDegree(CameraRotationToCharacterRotation(mainEntity.GetPixelPosition(), camera->Host()->Position()) +
                       screenRotation);
}

void GamePlayer::SetSingleDIKKeyState(Key key, bool isPress)
{
    switch (key)
    {
    case Key::A:
    case Key::Left: return SetSingleDirKeyState(DIR_LEFT, isPress);
    case Key::D:
    case Key::Right: return SetSingleDirKeyState(DIR_RIGHT, isPress);
    case Key::S:
    case Key::Down: return SetSingleDirKeyState(DIR_DOWN, isPress);
    case Key::W:
    case Key::Up: return SetSingleDirKeyState(DIR_UP, isPress);
    default: return;
    }
}

void GamePlayer::SetSingleDirKeyState(EnumDirection direction, bool isPress)
{
    bool* const held[] = {&_isUp, &_isDown, &_isLeft, &_isRight};
    if (direction >= std::size(held)) return;
    const bool wasSteered = IsSteeredByKeys();
    *held[direction] = isPress;
    if (!wasSteered && IsSteeredByKeys()) ClearAutoAttackTargetActorID(); // moving away ends the fight
    if (wasSteered != IsSteeredByKeys()) OnSteeringChanged();
    SetMultiDirKeyState(_isLeft, _isRight, _isUp, _isDown);
}

void GamePlayer::SetMultiDirKeyState(bool isLeft, bool isRight, bool isUp, bool isDown)
{
    if (!isLeft && !isRight && !isUp && !isDown)
        Stop();
    else if (!MoveToDirection(GetMultiKeyDirRotation(isLeft, isRight, isUp, isDown)))
        Log::Error("SetMultiDirKeyState - Move");
}

bool GamePlayer::MoveToMouseScreenDirection()
{
    const glm::vec2 place = Input::PointerPosition() / glm::vec2(glm::max(Device::ScreenSize(), glm::ivec2(1)));
    return MoveToDirection(GetMouseDirRotation(place.x, place.y));
}

// Drops the pending action, except a skill. A skill waits while the player is steered. Afterwards the player
// runs to its target only if that is near or ahead, or if a dash has been paid for.
void GamePlayer::OnSteeringChanged()
{
    const auto actor = GetMainActor(),
               victim = GetReservedMode() == TM_USE_SKILL ? FindActor(_reserved.VID) : Ref<IGameEntity>();
    if (!actor || !victim) return ClearReservedAction();
    constexpr float Near = 6;
    const float turn = glm::radians(actor->GetAdvancingRotation()); // direction of the character's back
    const glm::vec3 way = victim->GetPixelPosition() - actor->GetPixelPosition();
    const bool goesOn = glm::length(way) < Near || way.x * std::sin(turn) + way.z * std::cos(turn) <= 0;
    if (JoystickDown || IsSteeredByKeys() || goesOn || actor->IsAffect(AFFECT_DASH)) return;
    actor->ChatMessage(TR::LocalizeGame("CANNOT_SKILL_APPROACH"));
    SetTarget(0, true); // otherwise the next skill would run back there
    ClearReservedAction();
}

bool GamePlayer::MoveToDirection(float screenRotation)
{
    if (GetReservedMode() != TM_USE_SKILL) ClearReservedAction(); // a pending skill is used once its target is in range
    const auto actor = GetMainActor();
    if (!actor) return false;
    if (actor->IsLock() && !actor->IsUsingMovingSkill()) return true;
    const float rotation = GetRotationInScene(*actor, screenRotation);
    if (const auto camera = Camera::Main()) TurnCamera(*camera->Host(), screenRotation);
    actor->MoveToDirection(rotation);
    return true;
}

void GamePlayer::SetJoystickDragging(bool dragging)
{
    JoystickDragging = dragging;
    JoyStickMovement();
}

bool GamePlayer::JoyStickMovement()
{
    const auto actor = GetMainActor();
    if (!actor || !CanMove() || _isAutoPlay) return false;
    if (!JoystickDragging && !JoystickDown)
    {
        if (actor->IsMoving()) Stop();
        return true;
    }
    if (GetReservedMode() != TM_USE_SKILL) ClearReservedAction(); // a pending skill is used once its target is in range
    const auto camera = Camera::Main();
    if (JoystickAngle != 0 && camera && (!actor->IsLock() || actor->IsUsingMovingSkill()))
        actor->MoveToCameraDirection(GetStickRotation(), *camera->Host());
    return true;
}

void GamePlayer::Stop()
{
    const auto actor = GetMainActor();
    if (!actor) return;
    actor->Stop();
    JoystickDown = JoystickWalk = JoystickDragging = false;
    JoystickAngle = 0;
    _isUp = _isDown = _isLeft = _isRight = false;
}

bool GamePlayer::CanMove() const
{
    const auto actor = GetMainActor();
    return !_isProcessingEmotion && actor && (actor->CanMove() || actor->IsUsingMovingSkill());
}
}
