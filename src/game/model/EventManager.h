#pragma once
#include "core/Singleton.h"
#include "model/IQuestDialog.h"
#include <map>
#include <memory>

namespace GameMain
{
// One running script.
struct EventSet
{
    static constexpr float NormalWaitingTime = 0.1f;

    int32_t Index = 0;  // also of its dialog
    std::string Script; // as the server has sent it
    ScriptGroup Commands;
    bool IsLock = false;                   // nothing more happens
    float LastDelayTime = 0;               // seconds until the next command; below 0 within a step
    float WaitingTime = NormalWaitingTime; // seconds behind each row
    Colour CurrentColor;
    bool IsConfirmWait = false; // for another player
    double ConfirmEndTime = 0;  // on the client's clock
};

// Runs the scripts with which the server leads quests and talks through characters. Each has a dialog of the same index, which
// it fills little by little.
class EventManager : public Singleton<EventManager>
{
public:
    int32_t RegisterEventSetFromString(std::string message); // its index, which none had before; -1 for an empty script
    void UpdateEventSet(int32_t index);                      // once a frame while its dialog lives
    void ClearEventSet(int32_t index) { _eventSets.erase(index); }
    void Clear() { _eventSets.clear(); }
    const std::map<int32_t, std::shared_ptr<EventSet>>& GetEventSets() const { return _eventSets; }

private:
    void ProcessEventSet(EventSet& set);

    std::map<int32_t, std::shared_ptr<EventSet>> _eventSets; // shared, as a command may close the dialog of its own script
    int32_t _nextIndex = 0;
};
}
