#pragma once
#include "core/Namespaces.h"
#include "runtime/Enumeration.h"

// Directions in degrees, normally 0 to 360: 0 looks along +y, 90 along +x.
namespace VuriZaz
{
// In a turn to the right, the degree grows.
OPEN_ENUMERATION(EnumDegreeDirection, int32_t, DEGREE_DIRECTION_SAME, DEGREE_DIRECTION_RIGHT, DEGREE_DIRECTION_LEFT)

float ClampDegree(float degree);    // wraps into 0 to 360; below -360 the result is negative
float ToSignedDegree(float degree); // wraps into -180 to 180, by one turn at most

EnumDegreeDirection GetRotatingDirection(float source, float target); // of the shorter turn; never SAME
float GetDegreeDifference(float source, float target);                // size of the shorter turn

// These call a turn with growing degrees "CCW" and one with falling degrees "CW". A direct turn doesn't cross 0.
inline bool IsCCWRotation(float begin, float end) { return begin - end < 0; } // whether the direct turn grows
inline bool IsCWRotation(float begin, float end) { return !IsCCWRotation(begin, end); }
bool IsCCWAcuteAngle(float begin, float end); // for begin < end: whether the direct turn is the shorter one
bool IsCWAcuteAngle(float begin, float end);  // the same for begin >= end

inline float GetLinearInterpolation(float begin, float end, float rate) { return (end - begin) * rate + begin; }
// Takes the shorter turn; the result may lie outside 0 to 360.
float GetInterpolatedRotation(float begin, float end, float rate);

float GetDegreeFromPosition(float x, float y); // direction of an offset, rounded down to whole units; 90 for 0, 0
}
