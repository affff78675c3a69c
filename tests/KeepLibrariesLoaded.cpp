// The OpenGL driver keeps memory for as long as the program runs. Once unloaded, it would count as a leak.
extern "C" int dlclose(void*) {
    return 0;
}
