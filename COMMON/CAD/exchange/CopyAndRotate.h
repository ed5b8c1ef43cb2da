#pragma once

// The user copies or moves an element with the host's own command, and turns it at once about the place where he put
// it. `repeat`: on MicroStation again and again, until he stops. The result is -100 on a host that has no way to do it.
namespace cad {

int CadCopyAndRotateElement(bool repeat);
int CadMoveAndRotateElement(bool repeat);

}  // namespace cad
