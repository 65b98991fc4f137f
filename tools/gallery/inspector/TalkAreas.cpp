// Chat and quests.
#include "core/UIExtensions.h"
#include "inspector/Areas.h"
#include "inspector/ItemSlot.h"
#include "locale/TR.h"
#include "model/GameChat.h"
#include "model/QuestManager.h"
#include "model/events/ChatWindowEvents.h"
#include "model/events/PopupEvents.h"
#include "runtime/Instantiate.h"
#include "session/GameRequests.h"
#include "text/Format.h"
#include "ui/Button.h"
#include "ui/InputField.h"
#include "ui/ScrollArea.h"

using namespace Platform;
using namespace GameMain;

namespace
{
std::string Coloured(Colour colour, std::string_view text)
{
    return fmt::format("<color=#{:02X}{:02X}{:02X}>{}</color>", colour.r, colour.g, colour.b, text);
}

std::string FormatLine(const ChatLine& line) // "18:30:05  Odrin  Anyone selling a chain mail?"
{
    const std::string name = line.Username.empty() ? "" : fmt::format("<b>{}</b>  ", line.Username);
    return fmt::format("<color=#8491A3>{}</color>  {}{}\n", Format("{0:HH:mm:ss}", std::array{FormatArg(line.Time)}),
                       name, Coloured(GameChat::GetColor(line.Type), line.Text));
}

class ChatArea final : public LiveView
{
public:
    void Created() override { RedrawOn(ChatWindowEvents::Instance().EventChattingMessageReceived); }

protected:
    void Redraw() override
    {
        std::string all;
        for (const ChatLine& line : GameChat::Instance().GetChatSet(0)->Lines) // set 0 gets every line
            all += FormatLine(line);
        Host()->Find("List/Lines")->Get<Label>()->SetText(all);
        Layout::UpdateNow(*Rectangle::Of(*Host()));
        Host()->Find("List")->Get<ScrollArea>()->SetPosition({0, 0}); // the end
    }
};

// A quest dialog, row by row. Each row is a copy of one of its samples.
class InspectedDialog final : public IQuestDialog
{
public:
    void Clear() override
    {
        for (const auto& row : _rows)
            Destroy(row);
        _rows.clear();
    }
    void CreateText(const std::string& text, Colour color) override { SetText(AddRow("Text"), text, color); }
    void CreateItem(const QuestItemRow& row) override { AddItem(row.ItemId, row.Count, row.Text, row.Color); }
    void CreateItemEvent(const QuestTradeItem& required, const QuestTradeItem& given) override
    {
        for (const QuestTradeItem* side : {&required, &given})
            if (side->ItemId) AddItem(side->ItemId, side->Count, fmt::format("{}  {}", side->Name, side->Price), {});
    }
    void CreateInput() override { _input = AddRow("Input")->Get<InputField>(); }
    void MakeQuestion(const std::vector<ScriptArgument>& answers) override
    {
        for (uint8_t index = 0; const ScriptArgument& answer : answers)
            AddAnswer(answer.Value, index++);
    }
    void MakeButton(EnumButtonType type) override
    {
        constexpr uint8_t NoChoice = 254; // sent for "next" and "cancel" in place of an answer's index
        constexpr const char* Texts[] = {"CREATE_NEXT", "ACCEPT", "CANCEL"}; // by EnumButtonType
        std::optional<uint8_t> answer;
        if (type != EnumButtonType::BUTTON_TYPE_DONE) answer = NoChoice;
        AddAnswer(TR::LocalizeInterface(Texts[size_t(type)]), answer);
    }
    void Done() override {}
    void OnComplete() override {}
    void OnTitleImage() override { Host()->SetActive(true); }
    void CloseSelf() override { Host()->SetActive(false); }

private:
    Ref<Object> AddRow(std::string_view sample)
    {
        const auto rows = Host()->Find("Rows/Content");
        const auto row = Instantiate(Host()->Find("Samples")->Find(sample), rows);
        _rows.push_back(row);
        return row;
    }
    static void SetText(const Ref<Object>& row, std::string_view text, Colour colour)
    {
        const auto label = row->FindInChildren<Label>(true);
        label->SetText(text);
        label->SetColour(colour);
    }
    void AddItem(uint32_t itemId, int32_t count, std::string_view text, Colour colour)
    {
        const auto row = AddRow("Item");
        ShowItem(*row->Find("Slot")->Get<UISlot>(), itemId, uint32_t(count));
        SetText(row->Find("Text"), text, colour);
    }
    void AddAnswer(std::string_view text, std::optional<uint8_t> answer) // no answer: the button only closes
    {
        const auto row = AddRow("Answer");
        row->Find("Text")->Get<Label>()->SetText(text);
        row->Get<Button>()->Clicked.Add(*this, [this, answer] {
            if (_input) GameRequests::Instance().SendQuestInputStringPacket(_input->Value());
            if (answer) GameRequests::Instance().SendScriptAnswerPacket(*answer);
            CloseSelf();
        });
    }

    std::vector<Ref<Object>> _rows;
    Ref<InputField> _input;
};

// Opens the dialogs of quests; the last one is visible.
class QuestArea final : public Component
{
public:
    void Created() override
    {
        PopupEvents::Instance().EventOpenQuestWindow.Add(*this, [this](EnumQuestSkin, int32_t index, uint32_t) {
            if (_latestDialog) _latestDialog->CloseSelf();
            _latestDialog = QuestManager::Instance().CreateDialog(index);
            _latestDialog->Host()->SetActive(true);
        });
    }

private:
    Ref<IQuestDialog> _latestDialog;
};
}

void RegisterTalkAreas()
{
    RegisterComponent<ChatArea>("ChatArea");
    RegisterComponent<InspectedDialog>("InspectedDialog");
    RegisterComponent<QuestArea>("QuestArea");
}
