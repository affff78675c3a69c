/*
 * Runs the test server by hand, with the real clock and random draws in place of the fixed ones
 * that it has by default. The handlers are set before the address is printed; the server then
 * answers on its own threads while main only waits, and an error on the way ends the program with
 * a message.
 */
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <iostream>

#include "engine/program/Usage.h"
#include "library/foundation/program/SystemUtil.h"
#include "tests/server/ServerFault.h"
#include "tests/server/SmallServer.h"

namespace {

constexpr const char* Usage = R"(server [PORT [FAULT]]
    Answers the game on the loopback address until it is interrupted, and forgets all then. With the name of
    a `ServerFault`, every answer is spoilt so.
)";

const ServerFault& GetFault(std::string_view name) {
    const auto fault = std::ranges::find(ServerFaults, name, &ServerFault::name);
    // Thrown inside main's try, so a mistyped name ends the program with this message.
    if (fault == std::end(ServerFaults)) throw vorel::Error("there is no fault " + std::string(name));
    return *fault;
}

}  // namespace

int main(int argc, char** argv) {
    if (argc == 2 && argv[1] == std::string_view("--help")) return engine::ShowUsage(Usage, argc, argv);
    constexpr uint16_t UsualPort = 8152;
    try {
        const auto port = argc > 1 ? static_cast<uint16_t>(std::stoi(argv[1])) : UsualPort;
        SmallServer server(port, vorel::SystemUtil::CurrentTimeMillis, SmallServer::DrawAtRandom);
        const ServerFault* const fault = argc > 2 ? &GetFault(argv[2]) : nullptr;
        server.Watch([=](const GameRequest& request, HttpAnswer& answer) {
            std::cout << request.path << std::endl;
            if (fault) fault->spoil(answer);
        });
        server.ListenForUploads([](const std::string& code) {
            std::cout << "Saves have come under the code " << code << std::endl;
        });
        std::cout << "Put this line into the game's settings.txt:\nserver = " << server.GetAddress()
                  << std::endl;
        // pause returns after a handled signal, hence the loop; leaving the block would destroy
        // the server.
        for (;;) pause();
    } catch (const std::exception& error) {
        std::cerr << "server: " << error.what() << '\n';
        return EXIT_FAILURE;
    }
}
