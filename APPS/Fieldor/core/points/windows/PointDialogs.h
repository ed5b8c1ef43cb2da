#pragma once

namespace fieldor {

class Session;

// From now on the dialogs answer when a point is missing or its number taken.
void UsePointDialogs(Session& session);

}  // namespace fieldor
