#pragma once

namespace Platform
{
// The loop around the frames.
class Application
{
public:
    // Frames, as many a second as `Clock::TargetFrameRate` says, until somebody quits. Then all objects are destroyed:
    // scene by scene, the persistent ones last.
    static void Run();
    static void Quit(); // after this frame
    static bool Quitting();
    static void End(); // the last call of a program: saves, ends all threads and drops what still waits for them
};
}
