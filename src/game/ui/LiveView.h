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
//     void Redraw() override { _rows.Fill(items, [](const Ref<Object>& row, const Item& item) { SetText(row, "Name",
//     item.Name); }); }
class LiveView : public Component
{
public:
    void LateUpdate(float) override
    {
        if (std::exchange(_isOld, false)) Redraw();
    }
    void RedrawSoon() { _isOld = true; }

protected:
    virtual void Redraw() = 0;
    template<class... Payload> void RedrawOn(Delegate<Payload...>& event)
    {
        event.Add(*this, [this](const Payload&...) { RedrawSoon(); });
    }

private:
    bool _isOld = true;
};

inline void SetText(const Ref<Object>& below, std::string_view path, std::string_view text)
{
    below->Find(path)->Get<Label>()->SetText(text);
}

// Shows a list as copies of a sample object. Copies that aren't needed are hidden and reused later.
class Rows
{
public:
    Rows() = default;
    explicit Rows(Ref<Object> sample) : _sample(sample) { _sample->SetActive(false); }

    void Fill(const auto& items, auto&& show) // show(row, item)
    {
        size_t count = 0;
        for (const auto& item : items)
        {
            if (count == _rows.size()) _rows.push_back(Instantiate(_sample, _sample->Parent()));
            _rows[count]->SetActive(true);
            show(_rows[count++], item);
        }
        while (count < _rows.size())
            _rows[count++]->SetActive(false);
    }

private:
    Ref<Object> _sample;
    std::vector<Ref<Object>> _rows;
};
}
