#pragma once
#include "ui/UIQuestionDialog.h"

namespace GameMain
{
// A list of materials: those that the player has, and those that the item mall sells. It can show a question, too.
class UISelectItemDialog final : public QuestionWindow
{
public:
    void ClearItems();
    // An item that isn't found in the bag can't be selected. Its button leads to the item mall, if the server has one.
    void AddItem(std::string_view itemName, std::string_view itemCount, std::string_view icon, bool isNotFound,
                 ClickAction action, ClickAction actionOnMall);
    // Shows a question above the list. Without `content`, the list is higher.
    void SetQuestionDialog(std::string_view title, std::string_view content, std::string_view ok,
                           std::string_view cancel);

    void Widgets(auto&& bind)
    {
        QuestionWindow::Widgets(bind);
        bind("Dialog/List", _list);
        bind("Dialog/List/Items", _trItems);
        bind("Dialog/List/Items/Row", _itemTemplate);
    }

private:
    Ref<Rectangle> _list;
    Ref<Object> _trItems, _itemTemplate;
};
}
