#include "machine/Application.h"
#include "log/Log.h"
#include "machine/Preferences.h"
#include "runtime/Clock.h"
#include "runtime/Death.h"
#include "runtime/Frame.h"
#include "runtime/Jobs.h"
#include "runtime/MainQueue.h"
#include "runtime/Pool.h"
#include "runtime/Scene.h"
#include <thread>

namespace Platform
{
namespace
{
bool quitting = false;

void DestroyAll()
{
    const std::vector<Scene*> scenes(Scene::All().begin(), Scene::All().end());
    for (Scene* scene : scenes)
        if (scene != &Scene::Persistent()) scene->DestroyRoots();
    Scene::Persistent().DestroyRoots();
    Death::EndFrame();
}

// Sleeps until the next frame is due. After a slow frame the next one follows at once, but none is made up for.
void WaitForNextFrame(double& due)
{
    constexpr int Usual = 60;
    const int rate = Clock::TargetFrameRate > 0 ? Clock::TargetFrameRate : Usual;
    due = std::max(due + 1.0 / rate, Clock::RealTime());
    std::this_thread::sleep_for(std::chrono::duration<double>(due - Clock::RealTime()));
}
}

void Application::Quit() { quitting = true; }
bool Application::Quitting() { return quitting; }

void Application::Run()
{
    quitting = false;
    double last = Clock::RealTime(), due = last;
    while (!quitting)
    {
        const double now = Clock::RealTime();
        Frame::Run(now - last);
        last = now;
        if (!quitting) WaitForNextFrame(due);
    }
    DestroyAll();
}

void Application::End()
{
    Preferences::WriteChanges();
    Pool::Close();       // its work may still post, so it ends first
    Jobs::SetWorkers(0); // joins the workers
    MainQueue::Close();
    Log::Flush();
}
}
