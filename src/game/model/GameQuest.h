#pragma once
#include "core/Singleton.h"
#include "core/Timer.h"
#include "runtime/Find.h"
#include <vector>

namespace GameMain
{
// A quest as the server lists it. It may have a countdown, here called clock, and a counter, such as of killed
// monsters.
struct Quest
{
    uint32_t Id = 0;
    std::string IconFileName{};
    int32_t CounterValue = 0;
    std::string CounterName{};
    int32_t ClockValue = 0; // length of the countdown in seconds; below 0 = none
    std::string ClockName{}, Title{};
    double StartTime = 0; // of the countdown, in ElapsedTimer seconds

    // Remaining seconds of the countdown; below 0 once it is over, and 0 without one.
    float GetLastTime() const { return ClockValue < 0 ? 0 : float(StartTime + ClockValue - ElapsedTimer::GetTime()); }
};

// The player's quests, the latest last. Setters for an ID that isn't listed do nothing.
class GameQuest : public Singleton<GameQuest>
{
public:
    void Clear() { _quests.clear(); }
    void RegisterQuest(Quest quest) // replaces a quest with the same ID
    {
        DeleteQuest(quest.Id);
        quest.StartTime = ElapsedTimer::GetTime();
        Log::Info(" RegisterQuest: {} {} {} {} {} {} {}", quest.Id, quest.Title, quest.ClockName, quest.ClockValue,
                  quest.CounterName, quest.CounterValue, quest.IconFileName);
        _quests.push_back(std::move(quest));
    }
    void MakeQuest(uint32_t id) { RegisterQuest({.Id = id}); }
    void DeleteQuest(uint32_t id)
    {
        std::erase_if(_quests, [id](const Quest& quest) { return quest.Id == id; });
    }
    bool IsQuest(uint32_t id) const { return FindBy(_quests, id, &Quest::Id); }

    void SetQuestTitle(uint32_t id, const std::string& text) { Set(id, &Quest::Title, text); }
    void SetQuestClockName(uint32_t id, const std::string& text) { Set(id, &Quest::ClockName, text); }
    void SetQuestCounterName(uint32_t id, const std::string& text) { Set(id, &Quest::CounterName, text); }
    void SetQuestIconFileName(uint32_t id, const std::string& text) { Set(id, &Quest::IconFileName, text); }
    void SetQuestCounterValue(uint32_t id, int32_t value) { Set(id, &Quest::CounterValue, value); }
    void SetQuestClockValue(uint32_t id, int32_t seconds) // restarts the countdown
    {
        Set(id, &Quest::ClockValue, seconds);
        Set(id, &Quest::StartTime, ElapsedTimer::GetTime());
    }

    size_t GetQuestCount() const { return _quests.size(); }
    const Quest& GetQuestData(size_t index) const { return _quests.at(index); }

private:
    template<class T> void Set(uint32_t id, T Quest::* field, const T& value)
    {
        if (Quest* quest = FindBy(_quests, id, &Quest::Id)) quest->*field = value;
    }

    std::vector<Quest> _quests;
};
}
