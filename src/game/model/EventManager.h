#pragma once
#include "core/Singleton.h"
#include "model/IQuestDialog.h"
#include <map>
#include <memory>

namespace GameMain
{
// A running quest script. See ScriptGroup.h for the format of scripts.
struct EventSet
{
    static constexpr float NormalWaitingTime = 0.1f;

    int32_t Index = 0;  // also the index of its dialog
    std::string Script; // as sent by the server
    ScriptGroup Commands;
    bool IsLock = false; // the script has ended
    // Seconds of the script's clock, which runs about twice as fast as the game's, see UpdateEventSet().
    float LastDelayTime = 0;               // until the next command; below 0 within a step
    float WaitingTime = NormalWaitingTime; // after each row
    Colour CurrentColor;
    bool IsConfirmWait = false; // waits until another player confirms
    double ConfirmEndTime = 0;  // ElapsedTimer seconds; 0 = not waiting
};

// Runs the scripts that the server sends for quests and conversations. Each script gradually fills the dialog of the
// same index.
class EventManager : public Singleton<EventManager>
{
public:
    int32_t RegisterEventSetFromString(std::string message); // returns its new index; -1 for an empty script
    void UpdateEventSet(int32_t index);                      // called each frame while its dialog exists
    void ClearEventSet(int32_t index) { _eventSets.erase(index); }
    void Clear() { _eventSets.clear(); }
    const std::map<int32_t, std::shared_ptr<EventSet>>& GetEventSets() const { return _eventSets; }

private:
    void ProcessEventSet(EventSet& set);

    // Shared, because a command may close the dialog of its own script.
    std::map<int32_t, std::shared_ptr<EventSet>> _eventSets;
    int32_t _nextIndex = 0;
};
}
