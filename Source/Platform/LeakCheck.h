#pragma once

// For the files with a main function, when the address sanitizer is built in.

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/lsan_interface.h>

/// Of what libraries loaded at run time keep for each thread, the sanitizer guesses the size, and may crash on it.
extern "C" const char* __asan_default_options() {
    return "intercept_tls_get_addr=0";
}
#endif

/// For the end of main, where the graphics driver's threads rest. By itself the check would run while the libraries are
/// being taken apart; it runs only once.
inline void CheckForLeaks() {
#ifdef __SANITIZE_ADDRESS__
    __lsan_do_leak_check();
#endif
}
