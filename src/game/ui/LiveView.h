#pragma once
#include "core/Delegate.h"
#include "runtime/Instantiate.h"
#include "ui/Label.h"

namespace GameMain
{
// A part of a screen that shows a model. After events of the model it redraws once, at the end of the frame.
// While it is hidden, the redraw waits until it is shown again.
//
//     void Created() override { RedrawOn(ShopEvents::Instance().EventShopRefresh); }
//     void Redraw() override
//     {
//         _rows.Fill(items, [](const Ref<Object>& row, const Item& item) { SetText(row, "Name", item.Name); });
//     }
class LiveView : public Component
{
public:
    void LateUpdate(float) override
    {
        if (std::exchange(_isOutdated, false)) Redraw();
    }
    void RedrawSoon() { _isOutdated = true; } // with the next LateUpdate()

protected:
    virtual void Redraw() = 0;
    template<class... Payload> void RedrawOn(Delegate<Payload...>& event)
    {
        event.Add(*this, [this](const Payload&...) { RedrawSoon(); });
    }

private:
    bool _isOutdated = true;
};

// Sets the text of the label at this path below `parent`.
inline void SetText(const Ref<Object>& parent, std::string_view path, std::string_view text)
{
    parent->Find(path)->Get<Label>()->SetText(text);
}

// Shows a list as copies of a sample object. Copies that aren't needed are hidden and reused later.
class Rows
{
public:
    Rows() = default;
    explicit Rows(Ref<Object> sample) : _sample(sample) { _sample->SetActive(false); }

    void Fill(const auto& items, auto&& show) // calls show(row, item) for each item
    {
        size_t count = 0;
        for (const auto& item : items)
        {
            if (count == _rows.size()) _rows.push_back(Instantiate(_sample, _sample->Parent()));
            const Ref<Object> row = _rows[count++];
            row->SetActive(true);
            show(row, item);
        }
        for (size_t i = count; i < _rows.size(); ++i)
            _rows[i]->SetActive(false);
    }

private:
    Ref<Object> _sample;
    std::vector<Ref<Object>> _rows;
};
}
