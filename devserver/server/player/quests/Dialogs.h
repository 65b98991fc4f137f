#pragma once
#include "net/packets/CGPlay.h"
#include "net/packets/GCQuest.h"
#include "server/player/Feature.h"

namespace DevServer
{
// Dialogs with NPCs and of quests. Their text is a script that the client runs.
class Dialogs final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    void Forget() { _dialog = {}; } // ignores later answers; the client's window stays as it is
    bool IsAboutQuest() const { return _dialog.quest; }
    // `speaker`: VID of the NPC; 0 = none. `quest`: null if the dialog belongs to none.
    void OpenPages(const std::vector<DialogPage>& pages, uint32_t speaker, const Quest* quest = nullptr,
                   size_t firstPage = 0);
    void SendScript(std::string script, uint32_t speaker, EnumQuestSkin skin);
    bool IsNpcWaiting() const; // for the answer of the player, who is still near

private:
    void ShowPage(size_t number);
    const char* FindRefusal(const DialogPage& page); // the key of the text that is shown instead; null = none
    void ExchangeItems(const DialogPage& page, const std::vector<GameItemData>& givenItems);
    void SendPage(const DialogPage& page);
    void HandleAnswer(uint8_t answer);
    void HandleTypedText(const PacketCGQuestInputString& request);
    void HandleSelectedItem(const PacketCGScriptSelectItem& request);
    std::vector<QuestRewardItem> AvailableRewards(const DialogPage& page) const;
    void ChooseReward(size_t number); // counted from 1; 0 = the player takes none

    struct
    {
        const std::vector<DialogPage>* pages = nullptr; // null = no dialog is open
        const Quest* quest = nullptr;
        uint32_t speaker = 0; // VID
        size_t page = 0;
    } _dialog;
    std::string _input; // the last text that was typed, or the last selected item; a page may contain it
};
}
