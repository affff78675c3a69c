// The OpenGL driver keeps memory for as long as the program runs. Once unloaded, it would count as a leak.
extern "C" int dlclose(void*) {
    return 0;
}

// Under X, SDL opens a connection to the desktop's message bus, which never gives all its memory back. Nor
// does the library through which FluidSynth reads instruments, from Debian 13 on; of that, only `libglib` is
// seen.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libdbus-1\n"
           "leak:libglib-2.0\n";
}

// The leak check guesses the size of a library's thread-local memory from its address, and crashes when it
// guesses wrong. It finds that memory without guessing, too.
extern "C" const char* __asan_default_options() {
    return "intercept_tls_get_addr=0:print_suppressions=0";
}

// The OpenGL driver isn't built for the search for races: its threads look like some, and so does the lock of
// the compiler's library, which it takes for what it compiles. `libgallium` is its name from Debian 13 on. Nor
// are the libraries that trace the painter's rays.
extern "C" const char* __tsan_default_suppressions() {
    return "called_from_lib:swrast_dri.so\n"
           "called_from_lib:libgallium\n"
           "called_from_lib:libLLVM\n"
           "called_from_lib:libEGL_mesa\n"
           "called_from_lib:libgcc_s\n"
           "called_from_lib:libembree\n"
           "called_from_lib:libtbb.so\n";
}
