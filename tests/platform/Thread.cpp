/*
 * Checks that work passes between threads through events, and that an event is used up by the wait
 * it releases.
 */
#include "platform/Thread.h"

#include <gtest/gtest.h>

#include <atomic>

using namespace platform;

TEST(Thread, PassesWorkThroughEvents)
{
    Event  asked, answered;
    int    value = 0;
    Thread thread;
    ASSERT_TRUE(thread.Start([&] {
        for (int i = 0; i < 3; ++i) {
            asked.Wait();
            // The two events let only one side at a time touch the value, so it needs no lock.
            ++value;
            answered.Set();
        }
    }));
    EXPECT_FALSE(thread.Start([] {}));
    for (int i = 1; i <= 3; ++i) {
        asked.Set();
        ASSERT_TRUE(answered.Wait(10'000));
        EXPECT_EQ(value, i);
    }
    thread.Join();
    EXPECT_FALSE(thread.IsStarted());
}

TEST(Thread, AnEventLetsOnePass)
{
    Event event;
    EXPECT_FALSE(event.Wait(0));
    event.Set();
    // Setting twice still lets only one wait through.
    event.Set();
    EXPECT_TRUE(event.Wait(0));
    EXPECT_FALSE(event.Wait(1));
}
