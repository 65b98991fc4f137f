#include "model/QuestManager.h"
#include "model/EventManager.h"
#include "runtime/Find.h"

namespace GameMain
{
Ref<IQuestDialog> QuestManager::CreateDialog(int32_t index)
{
    if (const auto dialog = GetDialog(index)) return dialog;
    const auto made = Instantiate(_questDialogTemplate, _questRoot);
    const auto dialog = made ? made->Get<IQuestDialog>() : Ref<IQuestDialog>();
    if (!dialog) throw std::runtime_error("QuestManager.CreateDialog - the template has no dialog");
    made->SetActive(false);
    return _dialogs[index] = dialog;
}

Ref<IQuestDialog> QuestManager::GetDialog(int32_t index) const
{
    const auto* dialog = FindIn(_dialogs, index);
    return dialog ? *dialog : Ref<IQuestDialog>();
}

void QuestManager::DestroyDialog(int32_t index)
{
    if (const auto dialog = GetDialog(index)) Destroy(dialog->Host());
    _dialogs.erase(index);
    if (EventManager::Instantiated()) EventManager::Instance().ClearEventSet(index);
}

void QuestManager::Update(float)
{
    const auto dialogs = _dialogs; // a copy, because scripts open and close dialogs
    for (const auto& [index, dialog] : dialogs)
        if (dialog) EventManager::Instance().UpdateEventSet(index);
}

void QuestManager::Clear()
{
    while (!_dialogs.empty())
        DestroyDialog(_dialogs.begin()->first);
    if (EventManager::Instantiated()) EventManager::Instance().Clear();
}

void QuestManager::Destroyed()
{
    Clear();
    SingletonBehaviour::Destroyed();
}
}
