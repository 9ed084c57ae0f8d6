// Handles find their object while it lives, and nothing afterwards.
#include "platform/base/ScriptVisible.h"

#include <gtest/gtest.h>

TEST(ScriptVisible, HandleFindsItsObjectUntilItEnds) {
    struct TObiect : ScriptVisible {};
    quint64 handle;
    {
        TObiect a;
        handle = a.ScriptHandle();
        EXPECT_EQ(ScriptVisible::OfHandle(handle), &a);
        TObiect copie = a;
        EXPECT_NE(copie.ScriptHandle(), handle);
    }
    EXPECT_EQ(ScriptVisible::OfHandle(handle), nullptr);
    EXPECT_EQ(ScriptVisible::OfHandle(0), nullptr);
}
