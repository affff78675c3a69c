// server [PORT]: answers the game on the loopback address until it is interrupted, and forgets all then.

#include <unistd.h>

#include <cstdlib>
#include <iostream>

#include "library/foundation/program/SystemUtil.h"
#include "tests/server/SmallServer.h"

int main(int argc, char** argv) {
    constexpr uint16_t UsualPort = 8152;
    try {
        const auto port = argc > 1 ? static_cast<uint16_t>(std::stoi(argv[1])) : UsualPort;
        SmallServer server(port, vorel::SystemUtil::CurrentTimeMillis);
        server.Watch([](const GameRequest& request, HttpAnswer&) { std::cout << request.path << std::endl; });
        std::cout << "Put this line into the game's settings.txt:\nserver = " << server.GetAddress()
                  << std::endl;
        for (;;) pause();
    } catch (const std::exception& error) {
        std::cerr << "server: " << error.what() << '\n';
        return EXIT_FAILURE;
    }
}
