#pragma once
#include <QString>
#include <optional>

// The bridge server and the libraries that it runs inside the host. Neither comes with the suite, and every caller has
// a slower road for when they are missing.
namespace cad {

// Its list of hosts, by which one program hands a host over to another.
int TandemServerAppCount();                   // -1 when it does not run
bool AttachServerApp(int number);             // from 1; initialises the bridge for that host and leaves it connected
std::optional<int> RegisterHostWithServer();  // the connected one; its index from 0
void RegisterRunningCadWithServer();          // one that shows no object: by typing into its window
void TakeDdeHostFromServer();                 // gives an AutoCAD that answers only by DDE an object model

bool CadIsTandemServerAvailable();  // inside the host; tried once after each initialisation

// `library`: a path without extension, a bare name beside the program, or empty for the program's own. The argument is
// the name of a request file in the temporary folder. True when the function has run to its end.
bool CadRunTandemLibraryFunction(const QString& library, const QString& function, const QString& argument);
bool CadRunTandemInprocFunction(const QString& function, const QString& argument);  // of the shared library

}  // namespace cad
