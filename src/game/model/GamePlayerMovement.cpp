#include "core/Angles.h"
#include "drawing/Camera.h"
#include "entities/IGameEntity.h"
#include "entities/Rotation.h"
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
// Returns the direction of an offset in degrees: 0 = along +y, 90 = along +x.
float DirectionDegrees(float x, float y) { return ClampDegree(glm::degrees(std::atan2(x, y))); }

// Turns the camera towards the direction in which the character runs: fastest if it runs sideways, not at all if it
// runs away from the camera or towards it.
void TurnCamera(Transform& camera, float screenRotation)
{
    constexpr float MaxDegreesPerSecond = 20;
    float sideways = screenRotation > 180 ? screenRotation - 360 : screenRotation; // -90 = left, 90 = right
    if (sideways > 90)
        sideways = 180 - sideways;
    else if (sideways < -90)
        sideways = -180 - sideways;
    const float turn = sideways * MaxDegreesPerSecond * Clock::Delta() / 90;
    camera.SetRotation(glm::angleAxis(glm::radians(turn), glm::vec3(0, 1, 0)) * camera.Rotation());
}
}

float GamePlayer::GetMouseDirRotation(float screenX, float screenY)
{
    const glm::ivec2 screen = Device::ScreenSize();
    const glm::ivec2 pointer{Truncate<int32_t>(float(screen.x) * screenX),
                             Truncate<int32_t>(float(screen.y) * screenY)};
    const glm::ivec2 offset = pointer - screen / 2;
    return DirectionDegrees(float(offset.x), float(offset.y));
}

float GamePlayer::GetMultiKeyDirRotation(bool isLeft, bool isRight, bool isUp, bool isDown)
{
    // The same as a pointer at the edge of the screen; 0.5 is the middle.
    const float screenX = isLeft ? 0.0f : isRight ? 1.0f : 0.5f;
    const float screenY = isUp ? 1.0f : isDown ? 0.0f : 0.5f;
    return GetMouseDirRotation(screenX, screenY);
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
    return DirectionDegrees(camera.x - character.x, camera.z - character.z);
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
    bool* const keys[] = {&_isUp, &_isDown, &_isLeft, &_isRight}; // by EnumDirection
    if (direction >= std::size(keys)) return;
    const bool wasSteered = IsSteeredByKeys();
    *keys[direction] = isPress;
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
    const glm::vec2 pointer = Input::PointerPosition() / glm::vec2(glm::max(Device::ScreenSize(), glm::ivec2(1)));
    return MoveToDirection(GetMouseDirRotation(pointer.x, pointer.y));
}

// Cancels the reserved action, except a skill. A skill waits while the player steers. Afterwards the character runs to
// its target only if that is near or ahead, or if a dash has been paid for.
void GamePlayer::OnSteeringChanged()
{
    const auto actor = GetMainActor();
    const auto victim = GetReservedMode() == TM_USE_SKILL ? FindActor(_reserved.VID) : Ref<IGameEntity>();
    if (!actor || !victim) return ClearReservedAction();
    if (JoystickDown || IsSteeredByKeys()) return;

    constexpr float NearDistance = 6;
    const glm::vec3 offset = victim->GetPixelPosition() - actor->GetPixelPosition();
    const bool isNear = glm::length(offset) < NearDistance;
    const bool isAhead = glm::dot(DirectionOf(actor->GetAdvancingRotation()), glm::vec2(offset.x, offset.z)) >= 0;
    if (isNear || isAhead || actor->IsAffect(AFFECT_DASH)) return;
    actor->ChatMessage(TR::LocalizeGame("CANNOT_SKILL_APPROACH"));
    SetTarget(0, true); // otherwise the next skill would run back there
    ClearReservedAction();
}

bool GamePlayer::MoveToDirection(float screenRotation)
{
    if (GetReservedMode() != TM_USE_SKILL) ClearReservedAction(); // a reserved skill waits, see OnSteeringChanged()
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
    if (GetReservedMode() != TM_USE_SKILL) ClearReservedAction(); // a reserved skill waits, see OnSteeringChanged()
    const auto camera = Camera::Main();
    const bool isLocked = actor->IsLock() && !actor->IsUsingMovingSkill();
    if (JoystickAngle != 0 && camera && !isLocked) actor->MoveToCameraDirection(GetStickRotation(), *camera->Host());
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
