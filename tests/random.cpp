#include <gtest/gtest.h>

#include <velkor/velkor.h>

using namespace velkor;

TEST(FixedData, HandsOutItsBytesInOrderAndNoMore) {
    IRNG* rng = nullptr;
    ASSERT_EQ(createPRNGCtx(0x070F0062, &rng), Ok);
    EXPECT_EQ(rng->GetAlgId(), 0x070F0062u);
    const unsigned char data[5] = {3, 2, 7, 8, 9};
    ASSERT_EQ(rng->Init(data, sizeof data), Ok);
    EXPECT_TRUE(rng->GetBit());
    EXPECT_FALSE(rng->GetBit());
    unsigned char out[4] = {};
    EXPECT_EQ(rng->GetBuf(out, 4), ErrBadLength);
    EXPECT_EQ(rng->GetBuf(out, 3), Ok);
    EXPECT_EQ(out[0], 7);
    EXPECT_EQ(out[2], 9);
    EXPECT_EQ(rng->GetByte(), 0);
    rng->Destroy();
}
