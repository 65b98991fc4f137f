#pragma once
#include "drawing/Shapes.h"
#include "model/ScriptGroup.h"
#include "runtime/Component.h"
#include "runtime/Enumeration.h"

namespace GameMain
{
ENUMERATION(EnumButtonType, int32_t, BUTTON_TYPE_NEXT, BUTTON_TYPE_DONE, BUTTON_TYPE_CANCEL)

// An item with a text.
struct QuestItemRow
{
    uint32_t ItemId = 0; // 0 shows an empty slot
    int32_t Count = 0;
    std::string Text;
    Colour Color;
};

// The offer of one side in a trade.
struct QuestTradeItem
{
    uint32_t ItemId = 0; // 0 hides this side
    int32_t Count = 0;
    std::string Name, CountText, Price;
};

// The window in which a quest script talks to the player. EventManager fills it row by row, from top to bottom.
// The window itself sends the player's answers.
class IQuestDialog : public Component
{
public:
    virtual void Clear() = 0; // removes all rows
    virtual void CreateText(const std::string& text, Colour color) = 0;
    virtual void CreateItem(const QuestItemRow& row) = 0;
    virtual void CreateItemEvent(const QuestTradeItem& required, const QuestTradeItem& given) = 0;
    virtual void CreateInput() = 0; // a text field, whose content is sent when the dialog closes
    // Adds a button for each answer, labelled with its value. The button sends its index.
    virtual void MakeQuestion(const std::vector<ScriptArgument>& answers) = 0;
    virtual void MakeButton(EnumButtonType type) = 0;
    virtual void Done() = 0;         // the script no longer needs the window, which may close itself
    virtual void OnComplete() = 0;   // the script has ended: a touch anywhere continues
    virtual void OnTitleImage() = 0; // shows the dialog
    virtual void CloseSelf() = 0;
};
}
