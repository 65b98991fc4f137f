#pragma once
#include "core/Namespaces.h"
#include "runtime/Enumeration.h"

namespace GameMain
{
ENUMERATION(EnumCameraMode, uint8_t, CameraAuto = 1, Camera3D, Camera2D)
ENUMERATION(EnumCameraPlay, uint8_t, None, Normal, Acceleartion, AttackRush, EnterAction1, EnterAction2, BossAppear,
            BossDead, Domination, Clear)
ENUMERATION(EnumDashState, uint8_t, None, Dash, DashEnd)
ENUMERATION(EnCameraValueType, uint8_t, HeightOffset, WidthOffset, ForwardOffset, ZoomOffset, Length, Height,
            ScreenYHeight, Pivot2D_X, Pivot2D_Y, UpAndDown, RightAndLeft, Zoom, FieldOfView)

// A view of the main character.
struct CsCameraValue
{
    float Duration = 3; // seconds of the transition to this view
    float HeightOffset = 0, WidthOffset = 0, ForwardOffset = 0.15f;
    float Length = 7, Height = 5, ScreenYHeight = 0, Pivot2D_X = 0, Pivot2D_Y = 0;
    float UpAndDown = 0, RightAndLeft = 1.57079f; // radians, the latter 0 to 6.28
    float Zoom = 1.15f, FieldOfView = 45;

    static constexpr float CsCameraValue::* Blended[] = {
        &CsCameraValue::HeightOffset, &CsCameraValue::WidthOffset, &CsCameraValue::ForwardOffset,
        &CsCameraValue::Length,       &CsCameraValue::Height,      &CsCameraValue::ScreenYHeight,
        &CsCameraValue::Pivot2D_X,    &CsCameraValue::Pivot2D_Y,   &CsCameraValue::UpAndDown,
        &CsCameraValue::RightAndLeft, &CsCameraValue::Zoom,        &CsCameraValue::FieldOfView};
};
}
