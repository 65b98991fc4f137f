#pragma once
#include "server/Server.h"
#include "testing/Fakes.h"
#include <cstdlib>
#include <fstream>
#include <future>

namespace GameMain::Testing
{
using namespace Platform::Testing;

// Starts this program a second time, for a second player. It runs one test and answers each line with one line.
class SecondProgram
{
public:
    void Start(const std::string& test, const DevServer::Server& server)
    {
        ASSERT_EQ(std::system(fmt::format("mkfifo '{0}/orders' '{0}/answers'", folder.path).c_str()), 0);
        const std::string program = std::filesystem::read_symlink("/proc/self/exe");
        const std::string command = fmt::format(
            "(SECOND_PLAYER='{0} {2} {3}' timeout 7200 '{1}' --gtest_also_run_disabled_tests --gtest_filter={4}; "
            "echo over 1<>'{0}/answers') >'{0}/said' 2>&1 &",
            folder.path, program, server.GamePort(), server.AccountPort(), test);
        ASSERT_EQ(std::system(command.c_str()), 0);
        // Opened only now. Otherwise the second program would inherit them and never see their end.
        for (auto& [file, name] : {std::pair<std::fstream&, const char*>{_orders, "orders"}, {_answers, "answers"}})
            // With one direction only, this would wait for the other program.
            file.open(folder / name, std::ios::in | std::ios::out);
    }
    ~SecondProgram() { Tell("end"); }

    void Tell(const std::string& order) { _orders << order << std::endl; }
    std::string Hear()
    {
        std::string line;
        std::getline(_answers, line);
        if (line == "over") ADD_FAILURE() << Said();
        return line;
    }
    std::string Said() const { return *Files::Read(folder / "said"); }

    const OwnFolder folder;

private:
    std::fstream _orders, _answers;
};

// The same connection, as the second program sees it.
struct FirstProgram
{
    FirstProgram()
    {
        std::string folder;
        const char* given = std::getenv("SECOND_PLAYER");
        if (!given) throw std::runtime_error("Another test starts it");
        std::istringstream(given) >> folder >> gamePort >> accountPort;
        orders.open(folder + "/orders");
        answers.open(folder + "/answers");
    }
    bool Orders(std::string& line) { return std::getline(orders, line) && line != "end"; }
    void Answer(const std::string& line) { answers << line << std::endl; }

    uint16_t gamePort = 0, accountPort = 0;
    std::ifstream orders;
    std::ofstream answers;
};

// Runs frames until `work`, on another thread, is done.
template<class Work> auto WhilePlaying(Work work)
{
    auto result = std::async(std::launch::async, work);
    while (result.wait_for(std::chrono::milliseconds(1)) != std::future_status::ready)
        Frames(1, 0.001);
    return result.get();
}
}
