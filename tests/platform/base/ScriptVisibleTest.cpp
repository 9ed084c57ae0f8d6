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
    // Nor when another object has taken its place.
    TObiect alt, celalalt;
    EXPECT_EQ(ScriptVisible::OfHandle(alt.ScriptHandle()), &alt);
    EXPECT_EQ(ScriptVisible::OfHandle(celalalt.ScriptHandle()), &celalalt);
    EXPECT_EQ(ScriptVisible::OfHandle(handle), nullptr);
    for (quint64 strain : {quint64(0), quint64(1), ~quint64(0), handle + 1000000})
        EXPECT_EQ(ScriptVisible::OfHandle(strain), nullptr);
}
