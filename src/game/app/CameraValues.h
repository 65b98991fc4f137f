#pragma once
#include "core/Namespaces.h"
#include "runtime/Enumeration.h"

namespace GameMain
{
// CameraAuto returns behind the walking character, Camera3D stays as the player turns it, Camera2D looks from high
// above.
ENUMERATION(EnumCameraMode, uint8_t, CameraAuto = 1, Camera3D, Camera2D)
ENUMERATION(EnumCameraPlay, uint8_t, None, Normal, Acceleartion, AttackRush, EnterAction1, EnterAction2, BossAppear,
            BossDead, Domination, Clear) // which script moves the camera
ENUMERATION(EnumDashState, uint8_t, None, Dash, DashEnd)

// The members of CsCameraValue in their order, and ZoomOffset, which only a dash changes.
ENUMERATION(EnCameraValueType, uint8_t, HeightOffset, WidthOffset, ForwardOffset, ZoomOffset, Length, Height,
            ScreenYHeight, Pivot2D_X, Pivot2D_Y, UpAndDown, RightAndLeft, Zoom, FieldOfView)

// A view of the main character: the point that the camera looks at, and the camera's position around it. Lengths are in
// units of the scene.
struct CsCameraValue
{
    float Duration = 3; // seconds of the transition to this view

    // ---- the point, relative to the character
    float HeightOffset = 0;      // up
    float WidthOffset = 0;       // along the scene's z axis, wherever the camera looks
    float ForwardOffset = 0.15f; // in the character's direction

    // ---- the camera
    float Length = 7, Height = 5; // back and up: give distance and tilt

    float ScreenYHeight = 0;            // moves the point up, too
    float Pivot2D_X = 0, Pivot2D_Y = 0; // move the point right and forward, as the camera sees it
    float UpAndDown = 0;                // lowers the camera, so that it looks up, radians
    float RightAndLeft = 1.57079f;      // the camera's direction, radians from 0 to 6.28
    float Zoom = 1.15f;                 // the distance is multiplied by 2 - Zoom
    float FieldOfView = 45;             // degrees

    static constexpr float CsCameraValue::* Blended[] = { // all but Duration
        &CsCameraValue::HeightOffset, &CsCameraValue::WidthOffset, &CsCameraValue::ForwardOffset,
        &CsCameraValue::Length,       &CsCameraValue::Height,      &CsCameraValue::ScreenYHeight,
        &CsCameraValue::Pivot2D_X,    &CsCameraValue::Pivot2D_Y,   &CsCameraValue::UpAndDown,
        &CsCameraValue::RightAndLeft, &CsCameraValue::Zoom,        &CsCameraValue::FieldOfView};
};
}
