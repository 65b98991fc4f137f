#include "models/Sketch.h"

using namespace Platform;

// `blob 0.6`: a soft shadow of that radius, upright; who shows it lays it down.
void AddBlob(Sketch& sketch, const Line& line) { sketch[Sketch::Air].Haze({0, 0, 0}, {line.At(0), 0, 0}, {0, line.At(0), 0}, Colour(8, 12, 20, 150)); }

// `float 0.12`: of a fishing line, so high; its middle lies on the water.
void AddFloat(Sketch& sketch, const Line& line)
{
    const float high = line.At(0);
    LowPoly& mesh = sketch[Sketch::Stone];
    mesh.Tube({0, -high * 0.5f, 0}, {0, 0, 0}, high * 0.08f, high * 0.3f, Colour::Hex(0xF2EDE0), 7);
    mesh.Tube({0, 0, 0}, {0, high * 0.4f, 0}, high * 0.3f, high * 0.1f, Colour::Hex(0xC8402E), 7);
    mesh.Tube({0, high * 0.4f, 0}, {0, high, 0}, high * 0.06f, high * 0.03f, Colour::Hex(0x3A2E22), 5);
}

// `thread`: one unit ahead, one thick; who shows it stretches it.
void AddThread(Sketch& sketch, const Line&) { sketch[Sketch::Glow].Tube({0, 0, 0}, {0, 0, 1}, 0.5f, 0.5f, Colour::Hex(0xDCE4E8), 4); }
