#pragma once
#include <string>

namespace Platform
{
struct Options;

// The program around the frames.
class Application
{
public:
    // The whole life of a program: opens what the options ask for, calls `start`, plays, and ends in order. Answers what
    // main does: 0, or 1 with a reason in the log.
    static int Main(const Options& options, void (*start)());

    static void Quit();                // after this frame
    static void Fail(std::string why); // the same, with a message box for the player and 1 for whoever started the program
    static bool Quitting();

    // One frame when it is due, as many a second as `Clock::TargetFrameRate` says.
    static void RunFrame();
    static void SkipFrame(double seconds); // one of that much time at once: all clocks go ahead

    static void ReturnMemory();   // what is free between the parts of the heap, to the machine; takes some milliseconds
    static void DestroyObjects(); // scene by scene, the persistent ones last

private:
    static void Open(const Options& options);
    static bool Play(const Options& options);
    static void Close();
};
}
