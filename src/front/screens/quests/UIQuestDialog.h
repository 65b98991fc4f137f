#pragma once
#include "core/Enumerations.h"
#include "model/IQuestDialog.h"
#include "ui/Button.h"
#include "ui/Clicks.h"
#include "ui/InputField.h"
#include "ui/Label.h"

namespace GameMain
{
// The dialog window of NPCs and quests. Its rows are copies of the sample objects in its layout.
class UIQuestDialog final : public IQuestDialog
{
public:
    // Opens the dialog of a server script; QUEST_SKIN_NOWINDOW keeps it hidden.
    static void Open(EnumQuestSkin skin, int32_t index, uint32_t vid);
    // Prepares the dialog for the script `index`; call it before Show().
    void Initialize(EnumQuestSkin skin, int32_t index, uint32_t vid);
    void Show() { Host()->SetActive(true); }
    void Hide() { Host()->SetActive(false); }
    // Actions for the end of a script whose dialog closes by itself: without a window, or cinematic. Nothing sets any
    // yet.
    void SetCloseEvent(ClickAction action); // replaces all others
    void AddOnCloseEvent(ClickAction action) { _eventClose.push_back(std::move(action)); }

    void Clear() override;
    void CreateText(const std::string& text, Colour color) override;
    void CreateItem(const QuestItemRow& row) override;
    void CreateItemEvent(const QuestTradeItem& required, const QuestTradeItem& given) override;
    void CreateInput() override;
    void MakeQuestion(const std::vector<ScriptArgument>& answers) override;
    void MakeButton(EnumButtonType type) override;
    void Done() override;
    void OnComplete() override;
    void OnTitleImage() override { Show(); }
    void CloseSelf() override;

    void Created() override;
    void Activated() override { Host()->Parent()->MoveLast(); } // in front of the windows that the player has opened
    void Widgets(auto&& bind)
    {
        bind("Window", _window);
        bind("Window/Title", _textTitle);
        bind("Window/Vane", _titleOrnament);
        bind("Window/Rows/Content", _content);
        bind("Window/Rows/Content/Room", _spacer);
        bind("Samples/Text", _templateText);
        bind("Samples/Items", _templateItems);
        bind("Samples/Item", _templateItem);
        bind("Samples/Trade", _templateItemTrade);
        bind("Samples/Input", _templateInput);
        bind("Samples/Answer", _templateButton);
    }
    static void Fields(auto& self, auto&& field) { field("ButtonNext", self._buttonNext); }

private:
    static constexpr uint8_t NoChoice = 254; // sent for "next" and "cancel" in place of an answer's index

    static bool IsAlreadyOpen(int32_t index, uint32_t vid);
    static void CloseDialogsOfOthers(uint32_t vid);
    Ref<Object> AddRow(const Ref<Object>& sample);
    Ref<Object> AddButton(std::string_view text, ClickAction action);
    void OnAnswerClick(uint8_t answer);
    void ContinueScript(EnumButtonType type);
    void OnClick(); // a tap anywhere in the window, once the script has ended

    Ref<Button> _window, _buttonNext;
    Ref<Label> _textTitle;
    Ref<Object> _titleOrnament, _content;
    Ref<Object> _spacer; // fills the space above the answers, which keeps them at the bottom
    Ref<Object> _templateText, _templateItems, _templateItem, _templateItemTrade, _templateInput, _templateButton;

    std::vector<Ref<Object>> _contents; // all rows
    std::vector<ClickAction> _eventClose;
    Ref<Object> _lastItemRow;      // null if the last row isn't one of items
    Ref<InputField> _createdInput; // null if the script hasn't asked for a text
    EnumQuestSkin _skin = QUEST_SKIN_NORMAL;
    EnumButtonType _nextButtonType = EnumButtonType::BUTTON_TYPE_NEXT;
    int32_t _descIndex = -1;   // of the script
    int32_t _answerIndex = -1; // of the last answer button; -1 = none
    uint32_t _speaker = 0;     // VID; 0 = none
};
}
