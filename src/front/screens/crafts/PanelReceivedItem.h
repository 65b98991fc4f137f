#pragma once
#include "core/UpdateManager.h"
#include "sound/SoundSource.h"
#include "ui/Label.h"
#include "ui/ObjectPool.h"
#include "ui/slots/UISlot.h"

namespace GameMain
{
// A row for an item or gold that the player has just received.
class PickupItemComponent final : public Component
{
public:
    static constexpr float Height = 52, SmallHeight = 40;

    void SetItem(uint32_t itemId, int64_t count, uint32_t socket0); // ID 0 = gold
    void SetSmall(bool isSmall);
    void ShortenName(); // if it doesn't fit; call it once the row is laid out
    void SetTime(float time) { _time = time; }
    float GetTime() const { return _time; }
    void Widgets(auto&& bind)
    {
        bind("Body/Slot", _uiSlot);
        bind("Body/Texts/Name", _textItemName);
        bind("Body/Texts/Count", _textCount);
    }

private:
    Ref<UISlot> _uiSlot;
    Ref<Label> _textItemName, _textCount;
    bool _isSmall = false;
    float _time = 0; // seconds since the row appeared
};

// Shows what the player receives, for five seconds each, the newest at the bottom. Gold that arrives in quick
// succession is added up.
class PanelReceivedItem final : public UpdateableBehaviour
{
public:
    static constexpr auto Template = "UserInterface/GUI/Character/PanelReceivedItem";
    static constexpr float GOLD_ACCUMULATE_DELAY = 0.5f, ShownTime = 5; // seconds

    // Returns the lower end of the panel above the rows, in units from the upper edge of the screen; 0 = no such panel.
    std::function<float()> GetTop;
    std::function<bool()> IsAreaOccupied; // true while a window needs the place; hides the rows

    void Create(uint32_t itemId, uint32_t count, uint32_t socket0); // shows an item; ID 0 = gold
    void OnReceiveGold(int64_t amount);

    void Created() override;
    void OnUpdate(float time) override;
    void Widgets(auto&& bind)
    {
        bind("Rows/Content", _trParent);
        bind("Rows/Content/Row", _prefab);
        bind("Coins", _coins);
    }

private:
    void Show(uint32_t itemId, int64_t count, uint32_t socket0);
    void LayOutRows();

    Ref<Object> _trParent;
    Ref<PickupItemComponent> _prefab;
    Ref<SoundSource> _coins;
    std::vector<Ref<PickupItemComponent>> _listItems; // the oldest first
    // Keeps up to 20 unused rows; has room for 10 at first.
    ObjectPool<Ref<PickupItemComponent>> _pool{{.create = [this] { return MakeRow(); },
                                                .take = [this](Ref<PickupItemComponent>& row) { TakeRow(row); },
                                                .giveBack = [this](Ref<PickupItemComponent>& row) { ReturnRow(row); },
                                                .destroy =
                                                    [](Ref<PickupItemComponent>& row) {
                                                        if (row) Destroy(row->Host());
                                                    }},
                                               10,
                                               20};
    Ref<PickupItemComponent> MakeRow();
    void TakeRow(const Ref<PickupItemComponent>& row);
    void ReturnRow(const Ref<PickupItemComponent>& row);
    float _goldAccumulateTimer = 0; // seconds until the gold is shown
    int64_t _accumulatedGold = 0;
};
}
