#pragma once
#include <QtGlobal>

namespace cad {

// What becomes of a call that the host puts off, or does not answer.
struct IOleMessageFilter {
    static void RegisterFilter();
    static void RevokeFilter();

    // A busy host is asked again, for some seconds; any other refusal stands.
    static bool RetryRejectedCall(qint64 millisecondsSinceCall);
    // While the answer is awaited. False: the user has broken the call off.
    static bool MessagePending(qint64 millisecondsSinceCall);
};

}  // namespace cad
