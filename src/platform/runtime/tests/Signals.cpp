#include "testing/Testing.h"
#include <thread>

using namespace Platform;
using namespace Platform::Testing;

struct Signals : SceneTest
{
    Ref<Component> NewOwner() { return Object::Create("owner")->Add<Component>(); }
    Ref<Component> a = NewOwner(), b = NewOwner();
};

TEST_F(Signals, RaiseCallsHandlersPresentWhenItBegan)
{
    Signal<void(int)> s;
    Token second = 0;
    s.Add(*a, [&](int i) {
        RecordEvent("a" + std::to_string(i));
        if (i != 1) return;
        s.Remove(second);
        s.Add(*a, [](int) { RecordEvent("new"); });
        s(2);
    });
    second = s.Add(*b, [](int i) { RecordEvent("b" + std::to_string(i)); });
    s(1);
    EXPECT_EQ(TakeEvents(), "a1 a2 new b1")
        << "a removed handler still gets this raise, but no inner one; an added one waits for the next";

    s.RemoveAll();
    s.Add(*a, [&](int) {
        RecordEvent("a");
        Destroy(b->Host());
    });
    s.Add(*b, [](int) { RecordEvent("b"); });
    const Operation operation{"Tell", nullptr, [](Component&, const void* i) {
                                  RecordEvent("stored" + std::to_string(*static_cast<const int*>(i)));
                              }};
    s.AddStored({a, &operation});
    s(0);
    EXPECT_EQ(TakeEvents(), "a stored0") << "an owner that died meanwhile is not called";
    s.RemoveAll();
    s(0);
    EXPECT_EQ(TakeEvents(), "stored0");
}

TEST_F(Signals, RaiseReturnsLastHandlersResult)
{
    Signal<int(int)> asks;
    EXPECT_EQ(asks(3), 0);
    struct Model
    {
        Lifetime Life;
    };
    auto model = std::make_unique<Model>();
    asks.Add(*a, [](int i) { return i + 1; });
    asks.Add(*model, [](int i) { return i + 2; });
    EXPECT_EQ(asks(3), 5);
    model.reset();
    EXPECT_EQ(asks(3), 4);
}

TEST_F(Signals, ExceptionsReachTheRaiserAndHandlerMayDestroyTheSignal)
{
    auto s = std::make_unique<Signal<void()>>();
    s->Add(*a, [] { throw std::runtime_error("oops"); });
    EXPECT_THROW((*s)(), std::runtime_error);
    s = std::make_unique<Signal<void()>>();
    s->Add(*a, [&, text = std::string("a text that lives in the closure, not in the handler")] {
        s.reset();
        RecordEvent(text.substr(0, 6));
    });
    s->Add(*a, [] { RecordEvent("next"); });
    (*s)();
    EXPECT_EQ(TakeEvents(), "a text next");
}

TEST_F(Signals, ManyThreadsSubscribeRaiseAndRemove)
{
    Signal<void(int)> s;
    std::atomic<long> calls = 0;
    {
        std::vector<std::jthread> threads;
        for (int t = 0; t < 6; ++t)
            threads.emplace_back([&] {
                for (int i = 0; i < 2000; ++i)
                {
                    struct Model
                    {
                        Lifetime Life;
                    } model;
                    const Token token = s.Add(model, [&calls](int) { ++calls; });
                    s(i);
                    if (i % 3 == 0)
                        s.Remove(token);
                    else if (i % 3 == 1)
                        s.Remove(model);
                }
            });
    }
    const long before = calls;
    EXPECT_GE(before, 12000); // 6 * 2000 raises, each with at least the handler added before it
    s(0);
    EXPECT_EQ(calls, before);
}
