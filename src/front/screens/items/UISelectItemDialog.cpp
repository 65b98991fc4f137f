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
    const char* belowTitle = "fill 32 90 32 100";
    const char* belowTwoLines = "fill 32 154 32 100";
    _list->Read(IsBlank(content) ? belowTitle : belowTwoLines);
}

void UISelectItemDialog::ClearItems()
{
    _itemTemplate->SetActive(false);
    std::vector<Ref<Object>> rows; // collected first, because Destroy() changes the list of children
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
    const auto selectButton = row->Get<Button>();
    const auto mallButton = row->Find("Button")->Get<Button>();
    SetClickActions(*selectButton, *this, {std::move(action)});
    selectButton->Interactable = !isNotFound;
    SetClickActions(*mallButton, *this, {std::move(actionOnMall)});
    mallButton->Host()->SetActive(isNotFound && API::RemoteConfig::Instance().GetCurrentServer().IsMallEnabled);
    row->SetActive(true);
}
}
