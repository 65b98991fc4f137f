#pragma once
#include "assets/Template.h"
#include "core/Singleton.h"
#include "model/IQuestDialog.h"
#include "net/packets/GCQuest.h"
#include "runtime/Clock.h"
#include <map>

namespace GameMain
{
// The open quest dialogs of the main scene, including hidden ones, by the index of their scripts.
class QuestManager final : public SingletonBehaviour<QuestManager>
{
public:
    Ref<IQuestDialog> CreateDialog(int32_t index); // returns the existing one, or creates it hidden
    Ref<IQuestDialog> GetDialog(int32_t index) const;
    void DestroyDialog(int32_t index); // also removes its script
    void Clear();                      // removes all dialogs and scripts

    // The quest that the player asked about in a list. Its name is the title of dialogs without a speaker, as long as
    // they answer the player.
    void SetAskedQuest(std::string name)
    {
        _askedQuest = std::move(name);
        Expect();
    }
    void ForgetAskedQuest() { _askedQuest.clear(); }
    const std::string& GetAskedQuest() const { return _askedQuest; }
    void Expect() { _expectsUntil = Clock::Time() + LongestAnswer; } // the next dialog answers the player
    // False if the dialog opens by itself.
    bool TakeExpected() { return std::exchange(_expectsUntil, 0) > Clock::Time(); }

    // Rewards in the open event trade.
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
    Ref<Object> _questRoot; // parent of the dialogs
    Asset<Template> _questDialogTemplate;
    std::map<int32_t, Ref<IQuestDialog>> _dialogs;
    std::vector<QuestRewardItem> _rewardItems;
    static constexpr double LongestAnswer = 2; // seconds; a later dialog is no answer
    std::string _askedQuest;
    double _expectsUntil = 0;
};
}
