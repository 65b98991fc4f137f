#pragma once
#include "core/Items.h"
#include "screens/items/UITooltip.h"
#include "ui/ListView.h"

namespace GameMain
{
struct TileViewRewardItem
{
    GameItemData ItemData;
};

class TileViewRewardComponent final : public ListRow<TileViewRewardItem>
{
public:
    void SetData(const TileViewRewardItem& item) override;
    void Widgets(auto&& bind) { bind("Slot", Slot); }
    Ref<UISlot> Slot;
    TileViewRewardItem Item;
};

class TileViewReward final : public TileView<TileViewRewardItem>
{
};

// A window with received items under a title. A long press on an item shows its details.
class PopupRewardView final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/PopupRewardView/PopupRewardView";

    void SetTitle(std::string_view title);
    void SetItems(const std::vector<GameItemData>& items);
    void SetRewardEffect();                    // adds an animation
    void SetMessage(std::string_view message); // hidden if empty

    void Created() override { Initialize(); }
    void Widgets(auto&& bind)
    {
        bind("RewardEffect", _goRewardEffect);
        bind("Window/Title", _textTitle);
        bind("Window/Body/Message", _textMessage);
        bind("Window/Body/Ground/Tiles", _tileViewReward);
        bind("Window/Body/Count", _textCount);
        bind("Window/ButtonOk", _buttonOk);
    }

private:
    void Initialize();

    bool _initialized = false;
    TileViewReward::Source _rewardItems = std::make_shared<ObservableList<TileViewRewardItem>>();
    Ref<TileViewReward> _tileViewReward;
    Ref<Label> _textTitle, _textMessage, _textCount;
    Ref<Button> _buttonOk;
    Ref<Object> _goRewardEffect;
};

// A window with a single item and its full tooltip.
class PopupItemView final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/PopupItemView/PopupItemView";

    void SetItem(const GameItemData& item);

    void Created() override { Initialize(); }
    void Widgets(auto&& bind)
    {
        bind("TooltipPanel/Name", _textTitle);
        bind("TooltipPanel/Icon", _slotItem);
        bind(UITooltip::PathBelow("TooltipPanel"), _tooltip);
        bind("TooltipPanel/Close", _buttonClose);
    }

private:
    void Initialize();

    bool _initialized = false;
    Ref<Label> _textTitle;
    Ref<UISlot> _slotItem;
    Ref<UITooltip> _tooltip;
    Ref<Button> _buttonClose;
};
}
