/*
 * Pays the reward for the first sign-in once per key. The marks on this device are checked first,
 * then the receipts in the player's cloud document are merged in and the check is repeated, and
 * only then is the reward claimed.
 */
#include "accounts/sign_in/sign_in_reward.h"

#include "accounts/identity/identity.h"
#include "connection/cloud.h"
#include "core/store/receipts.h"
#include "core/store/sprefs.h"
#include "core/store/stored_texts.h"
#include "records/documents/document_field.h"
#include "records/documents/document_paths.h"

namespace vantorel {
namespace {

/// Takes over the receipts of the player's other devices, which otherwise come with the sync.
Routine readReceipts(const Mortal& /*host*/, Answer<bool> done) {
    // Kept to compare after the wait: if the player has changed by then, the receipts belong to
    // somebody else and are dropped.
    const std::string player = Identity::saveId();
    if (documents() && Identity::isSignedIn()) {
        const auto [reply, document] = co_await documents()->get(FirebaseDocumentPaths::GetLBUserData(player));
        std::string receipts;
        readField(document[Receipts::PaidReceipts], receipts);
        if (!receipts.empty() && player == Identity::saveId()) addToStored(Receipts::PaidReceipts, {receipts});
    }
    // Given on each path, also for guests, because paySignInReward waits for it. The value itself
    // isn't used.
    done.give(true);
}

}  // namespace

bool isSignInRewardPaid(const std::string& paidKey) { return SPrefs::HasKey(paidKey) || Receipts::has(paidKey); }

Answer<Shown> paySignInReward(std::string paidKey, Ref<Object> flyFrom) {
    if (isSignInRewardPaid(paidKey)) return Answer<Shown>(nullptr);
    const Answer<Shown> paid;
    run(lastingHost(), [=]() -> Routine {
        const Answer<bool> read;
        readReceipts(lastingHost(), read);
        co_await read;
        // The receipts just read may contain this key.
        if (isSignInRewardPaid(paidKey)) co_return paid.give(nullptr);
        paid.give(claim({.box = RewardBoxType::None, .flyFrom = flyFrom, .allowDouble = false, .receipts = {paidKey}},
                        {SignInReward}, [&] { SPrefs::SetBool(paidKey, true); }));
    });
    return paid;
}

}  // namespace vantorel
