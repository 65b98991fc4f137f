#pragma once
#include "assets/Template.h"
#include "core/Singleton.h"
#include "model/IQuestDialog.h"
#include "net/packets/GCQuest.h"
#include "runtime/Clock.h"
#include <map>

namespace GameMain
{
// The open quest dialogs of the main scene, including hidden ones. A dialog has the index of its script, see
// EventManager.
class QuestManager final : public SingletonBehaviour<QuestManager>
{
public:
    Ref<IQuestDialog> CreateDialog(int32_t index); // returns the existing one, or creates it hidden
    Ref<IQuestDialog> GetDialog(int32_t index) const;
    void DestroyDialog(int32_t index); // also removes its script
    void Clear();                      // removes all dialogs and scripts

    // The quest that the player has opened in a list. Its name is the title of the dialogs that reply, if nobody speaks
    // in them.
    void SetRequestedQuest(std::string name)
    {
        _requestedQuest = std::move(name);
        ExpectReply();
    }
    void ClearRequestedQuest() { _requestedQuest.clear(); }
    const std::string& GetRequestedQuest() const { return _requestedQuest; }

    // Called when the player has sent a request to which the server replies with a dialog.
    void ExpectReply() { _replyDeadline = Clock::Time() + MaxReplyDelay; }
    // Returns whether a dialog that opens now is such a reply; only the first one is.
    bool TakeExpectedReply() { return std::exchange(_replyDeadline, 0) > Clock::Time(); }

    // Offers in the open event trade, in which players exchange items of an event for rewards.
    void SetQuestRewardItems(std::vector<QuestRewardItem> items) { _rewardItems = std::move(items); }
    const std::vector<QuestRewardItem>& GetQuestRewardItems() const { return _rewardItems; }

    void Update(float) override; // continues the scripts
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
    std::string _requestedQuest;
    static constexpr double MaxReplyDelay = 2; // seconds; a later dialog is no reply
    double _replyDeadline = 0;                 // game time
};
}
