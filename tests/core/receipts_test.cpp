/*
 * Checks that Receipts::has answers for the whole device, while the list under PaidReceipts
 * follows the account that is signed in.
 */
#include "core/store/receipts.h"

#include "core/store/sprefs.h"
#include "support/game_test.h"

using namespace vantorel;

namespace {

struct ReceiptsTest : GameTest {};

TEST_F(ReceiptsTest, StayWithTheirAccountOnASharedDevice) {
    const auto travelling = [] { return SPrefs::GetString(Receipts::PaidReceipts); };
    Receipts::add("Invitation");
    Receipts::belongTo("ann");
    Receipts::add("Box 1 2027-01-02");
    EXPECT_EQ(travelling(), "Invitation$Box 1 2027-01-02") << "She has taken along what she got as a guest.";

    Receipts::belongTo("");
    EXPECT_EQ(travelling(), "");
    EXPECT_TRUE(Receipts::has("Box 1 2027-01-02")) << "This device has paid it.";
    Receipts::add("Update 1.10.0");
    // What a guest received goes to the next account that signs in, here ben; ann's own list comes
    // back without it.
    Receipts::belongTo("ben");
    EXPECT_EQ(travelling(), "Update 1.10.0");

    Receipts::belongTo("ann");
    EXPECT_EQ(travelling(), "Invitation$Box 1 2027-01-02");
    EXPECT_TRUE(Receipts::has("Update 1.10.0"));
}

}  // namespace
