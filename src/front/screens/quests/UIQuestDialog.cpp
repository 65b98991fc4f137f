#include "screens/quests/UIQuestDialog.h"
#include "core/TextExtensions.h"
#include "entities/CharacterManager.h"
#include "locale/TR.h"
#include "model/EventManager.h"
#include "model/GamePlayer.h"
#include "model/QuestManager.h"
#include "runtime/Instantiate.h"
#include "session/GameRequests.h"
#include "ui/EventSystem.h"
#include "ui/slots/UISlot.h"

namespace GameMain
{
namespace
{
void SetText(const Ref<Object>& row, const std::string& text, Colour color)
{
    const Ref<Label> label = row->FindInChildren<Label>(true);
    label->SetText(ReplaceAll(text, "\\n", "<br>")); // the server's texts have line breaks as \n
    label->SetColour(color);
}

void ShowTradeItem(const Ref<Object>& side, const QuestTradeItem& item)
{
    side->SetActive(item.ItemId != 0);
    if (!item.ItemId) return;
    side->Find("ItemSlot")->Get<UISlot>()->SetItem(int32_t(item.ItemId), item.Count, false);
    const auto setLine = [&](const char* name, const std::string& text) {
        const Ref<Object> line = side->Find("Lines")->Find(name);
        line->SetActive(!text.empty());
        line->Get<Label>()->SetText(text);
    };
    setLine("ItemName", item.Name);
    setLine("ItemCount", item.CountText);
    setLine("ItemPrice", item.Price);
}
}

// Returns true if another dialog of this speaker runs the same script: the server sends the script twice if the player
// taps the speaker again before the first reply arrives.
bool UIQuestDialog::IsAlreadyOpen(int32_t index, uint32_t vid)
{
    const auto& scripts = EventManager::Instance().GetEventSets();
    const auto requested = scripts.find(index);
    if (requested == scripts.end()) return false;
    return std::ranges::any_of(scripts, [&](const auto& entry) {
        const auto& [otherIndex, other] = entry;
        if (otherIndex == index || other->Script != requested->second->Script) return false;
        const Ref<IQuestDialog> dialog = QuestManager::Instance().GetDialog(otherIndex);
        return dialog && dialog->Host()->Active() && dialog->Host()->template Get<UIQuestDialog>()->_speaker == vid;
    });
}

// Closes the dialogs that other characters have opened: the player has walked away from them without an answer. They
// send none now, because the server would take it as the answer to the new speaker.
void UIQuestDialog::CloseDialogsOfOthers(uint32_t vid)
{
    QuestManager& quests = QuestManager::Instance();
    const auto scripts = EventManager::Instance().GetEventSets(); // a copy, because closing a dialog removes its script
    for (const auto& [index, script] : scripts)
    {
        const Ref<IQuestDialog> dialog = quests.GetDialog(index);
        if (!dialog || !dialog->Host()->Active()) continue;
        const uint32_t speaker = dialog->Host()->Get<UIQuestDialog>()->_speaker;
        if (speaker && speaker != vid) quests.DestroyDialog(index);
    }
}

void UIQuestDialog::Open(EnumQuestSkin skin, int32_t index, uint32_t vid)
{
    if (IsAlreadyOpen(index, vid)) return EventManager::Instance().ClearEventSet(index);
    if (vid) CloseDialogsOfOthers(vid);
    const auto dialog = QuestManager::Instance().CreateDialog(index)->Host()->Get<UIQuestDialog>();
    dialog->Initialize(skin, index, vid);
    if (skin != QUEST_SKIN_NOWINDOW) dialog->Show();
}

void UIQuestDialog::Created()
{
    SetClickActions(*_window, *this, {[this] { OnClick(); }});
}

void UIQuestDialog::Initialize(EnumQuestSkin skin, int32_t index, uint32_t vid)
{
    Clear();
    _window->Interactable = false;
    _skin = skin;
    _descIndex = index;
    _speaker = vid;
    const Ref<IGameEntity> speaker = CharacterManager::Instance().GetEntity(vid);
    QuestManager& quests = QuestManager::Instance();
    if (skin != QUEST_SKIN_NOWINDOW)
    {
        const bool isExpected = quests.TakeExpectedReply() || speaker; // by the player, who has just tapped something
        EventSystem::Current()->CancelPresses(*Host(), isExpected ? EventSystem::ExpectedContentDelay
                                                                  : EventSystem::UnexpectedContentDelay);
        if (!isExpected || speaker) quests.ClearRequestedQuest(); // the dialog isn't about that quest
    }
    std::string title = speaker ? Escape(speaker->GetName()) : quests.GetRequestedQuest();
    if (title.empty())
        title = Escape(GamePlayer::Instance().GetName()); // no speaker and no quest: the dialog is about the player
    _textTitle->SetText(title);
    _titleOrnament->SetActive(!title.empty());
}

void UIQuestDialog::SetCloseEvent(ClickAction action)
{
    _eventClose.clear();
    AddOnCloseEvent(std::move(action));
}

// ---- rows

void UIQuestDialog::Clear()
{
    for (const Ref<Object>& row : std::exchange(_contents, {}))
        if (row) Destroy(row);
    _lastItemRow = {};
    _createdInput = {};
    _answerIndex = -1;
    _spacer->SetActive(false);
}

Ref<Object> UIQuestDialog::AddRow(const Ref<Object>& sample)
{
    _lastItemRow = {};
    return _contents.emplace_back(Instantiate(sample, _content));
}

void UIQuestDialog::CreateText(const std::string& text, Colour color) { SetText(AddRow(_templateText), text, color); }

void UIQuestDialog::CreateItem(const QuestItemRow& row)
{
    constexpr size_t ItemsPerRow = 2;
    if (!_lastItemRow || _lastItemRow->ChildCount() == ItemsPerRow)
    {
        const Ref<Object> itemRow = AddRow(_templateItems); // clears _lastItemRow
        _lastItemRow = itemRow;
    }
    const Ref<Object> item = Instantiate(_templateItem, _lastItemRow);
    if (row.ItemId) item->Find("ItemSlot")->Get<UISlot>()->SetItem(int32_t(row.ItemId), row.Count, false);
    SetText(item->Find("ItemName"), row.Text, row.Color);
}

void UIQuestDialog::CreateItemEvent(const QuestTradeItem& required, const QuestTradeItem& given)
{
    const Ref<Object> row = AddRow(_templateItemTrade);
    ShowTradeItem(row->Find("ImageReqItem"), required);
    ShowTradeItem(row->Find("ImageBuyItem"), given);
    row->Find("Arrow")->SetActive(required.ItemId && given.ItemId);
}

void UIQuestDialog::CreateInput()
{
    _createdInput = AddRow(_templateInput)->Get<InputField>();
    _createdInput->Submitted.Add(*this,
                                 [this](const std::string&) { ContinueScript(EnumButtonType::BUTTON_TYPE_DONE); });
    MakeButton(EnumButtonType::BUTTON_TYPE_DONE);
}

// ---- answers, at the bottom of the window

Ref<Object> UIQuestDialog::AddButton(std::string_view text, ClickAction action)
{
    if (!_spacer->Active())
    {
        _spacer->SetActive(true);
        _spacer->MoveLast();
    }
    const Ref<Object> row = AddRow(_templateButton);
    row->FindInChildren<Label>(true)->SetText(text);
    SetClickActions(*row->Get<Button>(), *this, {std::move(action)});
    return row;
}

void UIQuestDialog::MakeQuestion(const std::vector<ScriptArgument>& answers)
{
    for (int32_t i = 0; i < int32_t(answers.size()); ++i)
    {
        _answerIndex = i;
        const Ref<Object> button = AddButton(answers[size_t(i)].Value, [this, i] { OnAnswerClick(uint8_t(i)); });
        button->Name = fmt::format("Answer {}", i);
    }
}

void UIQuestDialog::MakeButton(EnumButtonType type)
{
    static constexpr const char* Texts[] = {"CREATE_NEXT", "ACCEPT", "CANCEL"}; // by EnumButtonType
    if (size_t(type) >= std::size(Texts)) throw std::invalid_argument("UIQuestDialog.MakeButton - no such button");
    _nextButtonType = type;
    AddButton(TR::LocalizeInterface(Texts[size_t(type)]), [this, type] { ContinueScript(type); });
}

void UIQuestDialog::ContinueScript(EnumButtonType type)
{
    // Any text is allowed, not only names, but the server can't store all letters.
    if (_createdInput && !GameRequests::ValidateName(_createdInput->Value())) return _createdInput->Focus();
    if (type == EnumButtonType::BUTTON_TYPE_DONE)
        CloseSelf(); // sends the typed text, if the script has asked for one
    else
        OnAnswerClick(NoChoice);
}

void UIQuestDialog::OnAnswerClick(uint8_t answer)
{
    GameRequests::Instance().SendScriptAnswerPacket(answer);
    QuestManager::Instance().ExpectReply();
    CloseSelf();
}

// ---- closing

void UIQuestDialog::Done()
{
    if (_skin != QUEST_SKIN_NOWINDOW && _skin != QUEST_SKIN_CINEMATIC) return; // the player closes the others
    for (const ClickAction& action : std::exchange(_eventClose, {}))
        action();
    CloseSelf();
}

// A tap anywhere continues the dialog only if there is nothing to choose or to type: it would answer in the player's
// place.
void UIQuestDialog::OnComplete()
{
    if (!Host()->Active())
        CloseSelf(); // hidden, so the player can't close it
    else
        _window->Interactable = _answerIndex < 0 && !_createdInput;
}

void UIQuestDialog::OnClick()
{
    if (_buttonNext) // the game's layout has one
        ContinueScript(_nextButtonType);
    else
        OnAnswerClick(uint8_t(_answerIndex)); // 255, as there are no answers to choose from
}

void UIQuestDialog::CloseSelf()
{
    if (const Ref<InputField> input = std::exchange(_createdInput, {}))
    {
        GameRequests::Instance().SendQuestInputStringPacket(Trim(input->Value()));
        QuestManager::Instance().ExpectReply();
    }
    Hide();
    Clear();
    QuestManager::Instance().DestroyDialog(_descIndex);
}
}
