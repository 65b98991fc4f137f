#pragma once
#include "model/GameQuest.h"
#include "runtime/Routine.h"
#include "ui/Button.h"
#include "ui/Canvas.h"
#include "ui/ListView.h"
#include "ui/Toggle.h"

namespace GameMain
{
struct QuestData // a pending quest: a button that a server script has sent
{
    int32_t Id = 0;
    std::string QuestName;
    bool operator==(const QuestData&) const = default;
};

struct QuestListData // an active quest; its texts come from the server
{
    uint32_t Id = 0;
    std::string QuestName{}, CounterName{}, ClockName{};
    int32_t CounterValue = 0, ClockValue = 0;
    uint32_t Key() const { return Id; }
    // Returns two lines for the counter and two for the clock, a name and a value each; none for values below 1.
    std::string TimeText() const;
};

class QuestRowCellView final : public ListRow<QuestData>
{
public:
    void SetData(const QuestData& quest) override;
    void Widgets(auto&& bind)
    {
        bind("Button", _button);
        bind("Button/QuestName", _questName);
    }

private:
    Ref<Button> _button;
    Ref<Label> _questName;
};

class QuestListRowCellView final : public ListRow<QuestListData>
{
public:
    void SetData(const QuestListData& quest) override;
    void Widgets(auto&& bind)
    {
        bind("Button", _button);
        bind("Button/QuestName", _questName);
        bind("Button/QuestTime", _questTime);
    }

private:
    Ref<Button> _button;
    Ref<Label> _questName, _questTime;
};

// Their layout sets the number of columns.
using PanelQuestController = TileView<QuestData>;
using PanelQuestListController = TileView<QuestListData>;

// The quest window: pending quests above, active ones below. It collects pending quests from the start of the game,
// even while hidden.
class PanelQuest final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Quest/PanelQuest";

    void ToggleQuestList() { _window->SetActive(!_window->Active()); }
    bool IsListOpen() const { return _window->Active(); }
    // Reloads the list of pending quests one second after the last call. Does nothing while the window is hidden.
    void Refresh();

    void Created() override;
    void Widgets(auto&& bind)
    {
        bind("Window", _window);
        bind("Window/Body/New/Toggle", _toggle);
        bind("Window/Body/Waiting", _canvas);
        bind("Window/Body/Waiting", _layoutItem);
        bind("Window/Body/Waiting/List", _controller);
    }

private:
    void ShowPendingQuests(bool isShown);
    Routine Reload();

    std::vector<QuestData> _data; // all pending quests
    RoutineHandle _reload;
    Ref<Object> _window;
    Ref<Toggle> _toggle;
    Ref<Canvas> _canvas;
    Ref<LayoutItem> _layoutItem; // of the list of pending quests
    Ref<PanelQuestController> _controller;
};

// The part of the quest window with the active quests.
class PanelQuestList final : public Component
{
public:
    void Created() override;
    void Activated() override;
    void Widgets(auto&& bind)
    {
        bind("Body/Running/List", _controller);
        bind("Close", _buttonHide);
    }

private:
    void Rebuild();
    Ref<PanelQuestListController> _controller;
    Ref<Button> _buttonHide;
};
}
