#include "screens/items/UISelectItemDialog.h"
#include "core/UIExtensions.h"
#include "runtime/Instantiate.h"
#include "webapi/RemoteConfig.h"

namespace GameMain
{

void UISelectItemDialog::SetQuestionDialog(std::string_view title, std::string_view content, std::string_view ok,
                                           std::string_view cancel)
{
    QuestionWindow::SetQuestionDialog(title, content, ok, cancel);
    _list->Read(IsBlank(content) ? "fill 32 90 32 100" : "fill 32 154 32 100"); // makes room for two lines
}

void UISelectItemDialog::ClearItems()
{
    _itemTemplate->SetActive(false);
    std::vector<Ref<Object>> rows;
    for (const auto& child : _trItems->Children())
        if (const Ref<Object> row = *child; row != _itemTemplate) rows.push_back(row);
    for (const Ref<Object>& row : rows)
        Destroy(row);
}

void UISelectItemDialog::AddItem(std::string_view itemName, std::string_view itemCount, std::string_view icon,
                                 bool isNotFound, ClickAction action, ClickAction actionOnMall)
{
    const Ref<Object> row = Instantiate(_itemTemplate, _trItems);
    SetImage(*row->Find("ImageIcon/Background/ImageSkill")->Get<Image>(), icon);
    row->Find("TextName")->Get<Label>()->SetText(itemName);
    row->Find("Grade/TextGrade")->Get<Label>()->SetText(itemCount);
    const auto choice = row->Get<Button>(), mall = row->Find("Button")->Get<Button>();
    SetClicks(*choice, *this, {std::move(action)});
    choice->Interactable = !isNotFound;
    SetClicks(*mall, *this, {std::move(actionOnMall)});
    mall->Host()->SetActive(isNotFound && API::RemoteConfig::Instance().GetCurrentServer().IsMallEnabled);
    row->SetActive(true);
}
}
