#pragma once
#include <string>

namespace Platform
{
struct Options;

// Starts, runs and ends the program.
class Application
{
public:
    // Opens what the options ask for, calls `start`, runs the frames or a script, and closes everything in order.
    // Returns the exit code for main: 0, or 1 with a reason in the log.
    static int Main(const Options& options, void (*start)());

    static void Quit();                   // ends the program after this frame
    static void Fail(std::string reason); // the same, with a message box for the player and exit code 1
    static bool Quitting();

    // Waits until the next frame is due at `Clock::TargetFrameRate`, and runs it.
    static void RunFrame();
    static void SkipFrame(double seconds); // runs a frame of this length without waiting: all clocks are set forward

    static void ReturnMemory();   // gives free parts of the heap back to the system; takes some milliseconds
    static void DestroyObjects(); // scene by scene, the persistent ones last

private:
    static void Open(const Options& options);
    static bool Play(const Options& options);
    static void Close();
};
}
