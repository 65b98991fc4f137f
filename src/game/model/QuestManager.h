#pragma once
#include "assets/Template.h"
#include "core/Singleton.h"
#include "model/IQuestDialog.h"
#include "net/packets/GCQuest.h"
#include "runtime/Clock.h"
#include <map>

namespace GameMain
{
// The open quest dialogs of the main scene, hidden ones too, by the index of their scripts.
class QuestManager final : public SingletonBehaviour<QuestManager>
{
public:
    Ref<IQuestDialog> CreateDialog(int32_t index); // hidden; the one that is there already
    Ref<IQuestDialog> GetDialog(int32_t index) const;
    void DestroyDialog(int32_t index); // and its script
    void Clear();                      // all of them, also scripts that no dialog has opened

    // The quest that the player has asked about in a list: it heads the dialogs in which nobody speaks, as long as they answer him.
    void SetAskedQuest(std::string name)
    {
        _askedQuest = std::move(name);
        Expect();
    }
    void ForgetAskedQuest() { _askedQuest.clear(); }
    const std::string& GetAskedQuest() const { return _askedQuest; }
    void Expect() { _expectsUntil = Clock::Time() + LongestAnswer; }                // the next dialog: the player has asked or answered
    bool TakeExpected() { return std::exchange(_expectsUntil, 0) > Clock::Time(); } // false: it opens by itself

    // What the open trade of an event offers.
    void SetQuestRewardItems(std::vector<QuestRewardItem> items) { _rewardItems = std::move(items); }
    const std::vector<QuestRewardItem>& GetQuestRewardItems() const { return _rewardItems; }

    void Update(float) override;
    void Destroyed() override;
    static void Fields(auto& self, auto&& field)
    {
        field("Root", self._questRoot);
        field("Dialog", self._questDialogTemplate);
    }

private:
    Ref<Object> _questRoot; // where dialogs stand
    Asset<Template> _questDialogTemplate;
    std::map<int32_t, Ref<IQuestDialog>> _dialogs;
    std::vector<QuestRewardItem> _rewardItems;
    static constexpr double LongestAnswer = 2; // seconds; what comes later has come by itself
    std::string _askedQuest;
    double _expectsUntil = 0;
};
}
