#include "testing/Testing.h"
#include "ui/ObjectPool.h"
#include <fmt/format.h>

namespace Platform::Testing
{
TEST(ObjectPools, PoolLimitsItsSizeAndRejectsDoubleReturn)
{
    CapturedLog log;
    int made = 0;
    // Has room for one object at first, and keeps two free ones at most.
    ObjectPool<int> pool(
        {.create = [&] { return ++made; }, .destroy = [](int& n) { RecordEvent(fmt::format("-{}", n)); }}, 1, 2);
    const int a = pool.Take(), b = pool.Take(), c = pool.Take();
    EXPECT_TRUE(pool.Return(a));
    EXPECT_FALSE(pool.Return(a));
    EXPECT_EQ(log.Take().size(), 1u);
    pool.Return(b);
    pool.Return(c);
    EXPECT_EQ(TakeEvents(), "-3");
    EXPECT_EQ(pool.Take(), b);
    EXPECT_EQ(pool.Count(), 2u);
    pool.Clear();
    EXPECT_EQ(TakeEvents(), "-1");
}
}
