// Makes a test program, and the programs that it starts, run as on a Romanian machine: numbers have a decimal comma, in Qt
// and in the C library. A number that follows the machine into a filter, a statement or a file then fails its test.
#include <cstdlib>

[[gnu::constructor]] static void UseDecimalComma() {
    unsetenv("LC_ALL");
    setenv("LANG", "C.UTF-8", 1);
    setenv("LOCPATH", NV_LOCALES, 1);
    setenv("LC_NUMERIC", "ro_RO.UTF-8", 1);
    setenv("LSAN_OPTIONS", "print_suppressions=0:suppressions=" NV_LEAKS, 0);
}
