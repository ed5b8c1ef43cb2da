// What the sanitizers ask of a program, so that a test started by hand behaves as it does under ./test.
extern "C" {

const char* __lsan_default_options() { return "print_suppressions=0"; }

// Caches that the font and theme libraries keep until the end of the process.
const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\n"
           "leak:libQt6Gui\n"
           "leak:libQt6XcbQpa\n"
           "leak:libglib\n"
           "leak:FcPattern\n"
           "leak:QGenericUnixTheme\n";
}

const char* __ubsan_default_options() { return "print_stacktrace=1"; }
}
