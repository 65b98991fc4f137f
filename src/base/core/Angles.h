#pragma once
#include "core/Names.h"
#include "runtime/Enumeration.h"

// Directions in degrees, normally 0 to 360: 0 looks along +y, 90 along +x.
namespace VuriZaz
{
OPEN_ENUMERATION(EnumDegreeDirection, int32_t, DEGREE_DIRECTION_SAME, DEGREE_DIRECTION_RIGHT, DEGREE_DIRECTION_LEFT) // right = growing

float ClampDegree(float degree);    // into 0 to 360 from -360 on; below it stays negative
float ToSignedDegree(float degree); // into -180 to 180, by one turn at most

EnumDegreeDirection GetRotatingDirection(float source, float target); // the shorter turn, never SAME
float GetDegreeDifference(float source, float target);                // its size

bool IsCWAcuteAngle(float begin, float end);
bool IsCCWAcuteAngle(float begin, float end);
inline bool IsCCWRotation(float begin, float end) { return begin - end < 0; }
inline bool IsCWRotation(float begin, float end) { return !IsCCWRotation(begin, end); }

inline float GetLinearInterpolation(float begin, float end, float rate) { return (end - begin) * rate + begin; }
float GetInterpolatedRotation(float begin, float end, float rate); // the shorter way; the result may lie outside 0 to 360

float GetDegreeFromPosition(float x, float y); // of an offset, cut to whole units first; 90 if nothing is left of it
}
