#pragma once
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
    void Close() { _dialog = {}; }
    bool IsAboutQuest() const { return _dialog.quest; }
    void OpenPages(const std::vector<DialogPage>& pages, uint32_t speaker, const Quest* quest = nullptr,
                   size_t first = 0);
    void SendScript(std::string script, uint32_t speaker, EnumQuestSkin skin);
    bool IsOpen() const; // and waits for an answer

private:
    void ShowPage(size_t number);
    void Answer(uint8_t answer);
    std::vector<QuestRewardItem> OffersNow(const DialogPage& page) const;
    void ChooseReward(size_t number); // counted from 1; 0 = none

    struct // the open one
    {
        const std::vector<DialogPage>* pages = nullptr;
        const Quest* quest = nullptr;
        uint32_t speaker = 0;
        size_t page = 0;
    } _dialog;
    std::string _typed; // the last input, which a page may contain
};
}
