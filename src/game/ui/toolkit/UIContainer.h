// The game's screens don't use this toolkit, but `Component` and `Widgets`: see "Which implementation to use" in
// docs/architecture.md.
#pragma once
#include "core/Results.h"
#include "ui/toolkit/UIItem.h"

namespace GameMain::UI
{
// A list whose views are all created in the constructor.
template<class T, class U> class UIContainer final : public UIItem<T, U>
{
    using Base = UIItem<T, U>;

public:
    UIContainer(std::vector<T> items, typename Base::Template view, typename Base::Parent container,
                typename Base::ShowAction showAction)
    {
        this->Init(items, std::move(view), std::move(container), std::move(showAction));
        for (const T& item : items)
            this->SpawnObject(item);
    }
    UIContainer(std::vector<T> items, Ref<U> view, Ref<Object> parent, typename Base::ShowAction showAction)
        : UIContainer(
              std::move(items), [view](const T&) { return view; }, [parent](const T&) { return parent; },
              std::move(showAction))
    {
    }
};

// A list whose views are created by InitAsync(), all before it returns. If the show action changes the list meanwhile,
// the creation starts over from the first item.
template<class T, class U> class UIContainerAsync final : public UIItem<T, U>
{
    using Base = UIItem<T, U>;

public:
    Task<> InitTask = MakeCompletedTask(); // the last InitAsync()

    Task<> InitAsync(std::vector<T> items, typename Base::Template view, typename Base::Parent container,
                     typename Base::ShowAction showAction)
    {
        this->Event.Remove(Life);
        this->Event.Add(Life, [this] { _loadCount = 0; });
        this->Init(std::move(items), std::move(view), std::move(container), std::move(showAction));
        TaskSource<> source;
        try
        {
            Load();
            source.Set();
        }
        catch (...)
        {
            source.Fail(std::current_exception());
        }
        InitTask = source.Task();
        HandleExceptions(InitTask);
        return InitTask;
    }
    void Dispose() override
    {
        Base::Dispose();
        this->Event.Remove(Life);
    }

private:
    static Task<> MakeCompletedTask()
    {
        TaskSource<> source;
        source.Set();
        return source.Task();
    }
    void Load()
    {
        _loadCount = 0;
        while (this->IsInitialized() && _loadCount < this->Keys().size())
        {
            const T item = this->Keys()[_loadCount++];
            this->SpawnObject(item);
        }
    }
    size_t _loadCount = 0; // index of the next item

public:
    Lifetime Life;
};
}
