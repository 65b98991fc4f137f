#include "IntroTest.h"
#include "drawing/ScreenPass.h"
#include "screens/items/tests/ItemScreenTest.h"
#include "ui/slots/UISlotList.h"
#include <cstdlib>
#include <new>

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
thread_local size_t allocations = 0;
}

void* operator new(size_t size)
{
    ++allocations;
    if (void* const memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void* operator new(size_t size, const std::nothrow_t&) noexcept
{
    ++allocations;
    return std::malloc(size);
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

TEST_F(IntroTest, ASteadyFrameOfTheLoginAllocatesNothing)
{
    Open();
    Painter painter;
    const auto draw = [&](int frames) {
        for (; frames; --frames)
        {
            Frames(1, 0.016);
            painter.Begin({1280, 720});
            PaintScreens(painter);
        }
    };
    draw(300); // its motions have ended
    const size_t before = allocations;
    ASSERT_GT(before, 0u);
    draw(100);
    EXPECT_EQ(allocations - before, 0u);
}

TEST_F(ItemScreenTest, SlotsThatNobodyTouchesAllocateNothing)
{
    std::vector<Ref<UISlotList>> lists;
    for (int i = 0; i < 4; ++i)
        lists.push_back(Instantiate(Assets::LoadNow<Template>("UserInterface/GUI/Item/Bag.xml"), canvas)->Find("Slots")->Get<UISlotList>());
    Frames(3, 0.016);
    const size_t before = allocations;
    for (const Ref<UISlotList>& list : lists)
    {
        list->OnUpdate(0.016f);
        for (const Ref<UISlot>& slot : list->GetSlots()) slot->OnUpdate(0.016f);
    }
    EXPECT_EQ(allocations - before, 0u);
}
