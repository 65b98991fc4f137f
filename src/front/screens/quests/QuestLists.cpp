#include "screens/quests/QuestLists.h"
#include "locale/LocalizationManager.h"
#include "model/QuestManager.h"
#include "model/events/ConnectionEvents.h"
#include "model/events/PopupEvents.h"
#include "model/events/QuestEvents.h"
#include "session/GameRequests.h"
#include "ui/Clicks.h"

namespace GameMain
{
static std::string ParseText(std::string_view text) { return LocalizationManager::Instance().ParseLocalized(text); }

// ---- rows

void QuestRowCellView::SetData(const QuestData& quest)
{
    _questName->SetText(quest.QuestName);
    SetClickActions(*_button, *this, {[id = quest.Id, name = quest.QuestName] {
        QuestManager::Instance().SetRequestedQuest(name);
        QuestEvents::Instance().OnQuestClear(id); // removes this row, as the player has seen it
        GameRequests::Instance().SendScriptButtonPacket(id);
    }});
}

std::string QuestListData::TimeText() const
{
    std::string text;
    const auto add = [&text](const std::string& name, int32_t value) {
        if (value <= 0) return;
        if (!text.empty()) text += "<br>";
        text += fmt::format("{}<br><b><color=#F4DFA9>{}</color></b>", ParseText(name), value);
    };
    add(CounterName, CounterValue);
    add(ClockName, ClockValue);
    return text;
}

void QuestListRowCellView::SetData(const QuestListData& quest)
{
    constexpr float SideMargin = 12, TopMargin = 2, Gap = 8;
    constexpr uint32_t ActiveQuestFlag = 0x80000000; // distinguishes active quests from script buttons in requests
    _questName->SetText(ParseText(quest.QuestName));
    const std::string time = quest.TimeText();
    _questTime->Host()->SetActive(!time.empty());
    _questTime->SetStyle(quest.CounterValue > 0 && quest.ClockValue > 0 ? "tiny.dense" : "tiny");
    _questTime->SetText(time);
    // The name gets the width that the time leaves.
    const float timeWidth =
        time.empty() ? 0 : std::min(_questTime->PreferredSize().x, _questTime->GetRectangle().Size().x) + Gap;
    _questName->GetRectangle().SetOffsets({SideMargin, TopMargin}, {-SideMargin - timeWidth, -TopMargin});
    SetClickActions(*_button, *this, {[id = int32_t(quest.Id ^ ActiveQuestFlag), name = _questName->Text()] {
        QuestManager::Instance().SetRequestedQuest(name);
        GameRequests::Instance().SendScriptButtonPacket(id);
    }});
}

// ---- pending quests

void PanelQuest::Created()
{
    QuestEvents& quests = QuestEvents::Instance();
    quests.EventQuestReceive.Add(*this,
                                 [this](int32_t id, const std::string& name, const std::string&, const std::string&) {
                                     _data.push_back({id, name});
                                     Refresh();
                                 });
    quests.EventQuestClear.Add(*this, [this](int32_t id) {
        if (const auto found = std::ranges::find(_data, id, &QuestData::Id); found != _data.end()) _data.erase(found);
        Refresh();
    });
    ConnectionEvents::Instance().EventPhaseChanged.Add(*this, [this](EnumPhaseNetwork phase) {
        if (phase != Phase_Loading) return;
        _data.clear();
        Refresh();
    });
    PopupEvents::Instance().EventCloseAllPopup.Add(*this, [this] { _window->SetActive(false); });
    _toggle->Changed.Add(*this, [this](bool isOn) { ShowPendingQuests(isOn); });
    ShowPendingQuests(_toggle->On());
}

void PanelQuest::ShowPendingQuests(bool isShown)
{
    _canvas->SetEnabled(isShown);
    _layoutItem->Ignore = !isShown;
    Layout::ContentChanged(*_layoutItem->Host());
}

void PanelQuest::Refresh()
{
    if (_window->Active()) Restart(_reload, *this, Reload());
}

Routine PanelQuest::Reload()
{
    co_await Seconds{1}; // Refresh() starts this anew, so changes in quick succession rebuild the list once
    _controller->SetDataSource(std::make_shared<ObservableList<QuestData>>(_data));
}

// ---- active quests

void PanelQuestList::Created()
{
    QuestEvents::Instance().EventRefreshQuest.Add(*this, [this] {
        if (IsActive()) Rebuild();
    });
    ConnectionEvents::Instance().EventPhaseChanged.Add(*this, [this](EnumPhaseNetwork phase) {
        if (phase == Phase_Loading) _controller->SetDataSource({});
    });
    SetClickActions(*_buttonHide, *this, {[this] { Host()->SetActive(false); }});
}

void PanelQuestList::Activated()
{
    Rebuild();
    Host()->FindInParents<PanelQuest>()->Refresh();
}

void PanelQuestList::Rebuild()
{
    const GameQuest& quests = GameQuest::Instance();
    std::vector<QuestListData> rows;
    for (size_t i = 0; i < quests.GetQuestCount(); ++i)
    {
        const Quest& quest = quests.GetQuestData(i);
        rows.push_back({.Id = quest.Id,
                        .QuestName = quest.Title,
                        .CounterName = quest.CounterName,
                        .ClockName = quest.ClockName,
                        .CounterValue = quest.CounterValue,
                        .ClockValue = quest.ClockValue});
    }
    _controller->SetDataSource(std::make_shared<ObservableList<QuestListData>>(std::move(rows)));
}
}
