#include "runtime/Clock.h"
#include "testing/Testing.h"
#include "web/Http.h"
#include "web/TcpSocket.h"
#include "web/WebAddress.h"
#include <dlfcn.h>
#include <netdb.h>

using namespace Platform;
using testing::HasSubstr;

namespace
{
std::atomic<bool> nameServerAnswers = true, isAsked = false;
}

// Replaces all name look-ups of this program; those of "slow.test" wait for the name server.
extern "C" int getaddrinfo(const char* name, const char* service, const addrinfo* hints, addrinfo** found)
{
    static const auto system = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    if (name != std::string_view("slow.test")) return system(name, service, hints, found);
    isAsked = true;
    for (int i = 0; i < 3000 && !nameServerAnswers; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    return EAI_NONAME;
}

namespace
{
// A server on this machine that answers every request with the same bytes, again and again if it is endless, and then
// closes. Without a reply it waits. With `keeps` the connection stays open, and closes at the next request.
struct Answers
{
    std::string reply;
    bool endless = false, keeps = false;
    std::mutex lock;
    std::vector<std::string> requests;
    std::atomic<size_t> sent = 0;
};

struct Connection : std::enable_shared_from_this<Connection>
{
    Connection(std::shared_ptr<Answers> a, std::shared_ptr<TcpSocket> s) : answers(std::move(a)), socket(std::move(s))
    {
    }
    void Read()
    {
        socket->BeginReceive(buffer, [self = shared_from_this()](SocketResult r) {
            if (!r.bytes) return self->socket->Close();
            self->request.append(self->buffer.begin(), self->buffer.begin() + ptrdiff_t(r.bytes));
            const bool whole = self->request.ends_with("\r\n\r\n") || self->request.ends_with("}");
            if (!whole || self->answers->reply.empty()) return self->Read();
            const std::lock_guard hold(self->answers->lock);
            self->answers->requests.push_back(std::exchange(self->request, {}));
            if (self->isKept) return self->socket->Close();
            self->Write();
        });
    }
    void Write()
    {
        const std::string& reply = answers->reply;
        socket->BeginSend({reinterpret_cast<const uint8_t*>(reply.data()), reply.size()},
                          [self = shared_from_this()](SocketResult r) {
                              if (r.error) return;
                              self->answers->sent += r.bytes;
                              if (self->answers->endless && self->answers->sent < 1'000'000'000) return self->Write();
                              self->isKept = self->answers->keeps;
                              if (self->isKept) return self->Read();
                              self->socket->Shutdown();
                              self->socket->Close();
                          });
    }
    std::shared_ptr<Answers> answers;
    std::shared_ptr<TcpSocket> socket;
    std::vector<uint8_t> buffer = std::vector<uint8_t>(4096);
    std::string request;
    bool isKept = false;
};

struct Server
{
    explicit Server(std::string reply = "", bool endless = false)
    {
        answers->reply = std::move(reply);
        answers->endless = endless;
        listener =
            TcpListener::Listen({}, [a = answers](auto socket) { std::make_shared<Connection>(a, socket)->Read(); });
    }
    std::string Address() const { return "http://127.0.0.1:" + std::to_string(listener->Port()); }
    std::string Request() const { return Requests().at(0); }
    std::vector<std::string> Requests() const
    {
        const std::lock_guard hold(answers->lock);
        return answers->requests;
    }
    std::shared_ptr<Answers> answers = std::make_shared<Answers>();
    std::unique_ptr<TcpListener> listener;
};

struct Transfers : testing::Test
{
    std::shared_ptr<HttpRequest> Send(HttpCall call)
    {
        const auto request = Http::Send(std::move(call));
        EXPECT_FALSE(request->Done());
        const double start = Clock::RealTime();
        while (!request->Done() && Clock::RealTime() < start + 10)
        {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            if (!request->Done()) Testing::Frames(1, 0.001);
        }
        EXPECT_TRUE(request->Done());
        return request;
    }
    Testing::CapturedLog log;
};
}

TEST_F(Transfers, RequestIsSentWithHeadersInOrder)
{
    const Server server("HTTP/1.1 404 Not Found\r\nContent-Length: 5\r\n\r\nh\xC3\xA9y!");
    const auto request =
        Send({"POST",
              server.Address() + "/farm?id=1",
              {{"deviceId", "corvane"}, {"bad", "a\r\nX: 1"}, {"version", ""}, {"Content-Type", "application/json"}},
              "{}",
              100});
    EXPECT_EQ(request->Status(), 404) << "an answer of the server is no error of the transfer";
    EXPECT_EQ(request->Text(), "h\xC3\xA9y!");
    EXPECT_EQ(request->Error(), "");
    const std::string seen = server.Request();
    EXPECT_THAT(seen, testing::StartsWith("POST /farm?id=1 HTTP/1.1\r\n"));
    EXPECT_THAT(seen, HasSubstr("\r\ndeviceId: corvane\r\nversion:\r\nContent-Type: application/json\r\n"));
    EXPECT_THAT(seen, testing::EndsWith("\r\n\r\n{}"));
    EXPECT_THAT(seen, testing::Not(testing::AnyOf(HasSubstr("Expect"), HasSubstr("X: 1"))));
}

TEST_F(Transfers, HostileServersEndAsErrorsAndAreNotReadToTheEnd)
{
    const std::string block(65536, 'x');
    const struct
    {
        std::string reply, error;
        bool endless = false;
    } rows[] = {
        {"", "timed out"},
        {"HTTP/1.1 200 OK\r\nContent-Le", "in the middle of the headers"},
        {"HTTP/1.1 200 OK\r\nContent-Length: 50\r\n\r\nshort", "closed with 45 bytes remaining"},
        {"HTTP/1.1 200 OK\r\n\r\n" + block, "The answer is longer than 100000 bytes", true},
        {"HTTP/1.1 200 a: b\r\nX: " + block.substr(0, 60000) + "\r\n", "The headers are too long", true},
        {"HTTP/1.1 302 Found\r\nLocation: file:///etc/passwd\r\nContent-Length: 0\r\n\r\n", "not supported"},
    };
    for (const auto& row : rows)
    {
        const Server server(row.reply, row.endless);
        const auto request = Send({"GET", server.Address(), {}, {}, 100'000, 0.5});
        EXPECT_THAT(request->Error(), testing::ContainsRegex(row.error));
        EXPECT_EQ(request->Text(), "");
        EXPECT_LT(server.answers->sent, 20'000'000u);
    }
}

TEST_F(Transfers, AbortedRequestIgnoresLateAnswer)
{
    const Server silent;
    const auto request = Http::Send({"GET", silent.Address(), {}, {}, 10});
    request->Abort();
    EXPECT_FALSE(request->Done()) << "changes only in the main queue";
    Testing::Frames(1);
    EXPECT_TRUE(request->Done());
    request->End(200, "late", "");
    Testing::Frames(1);
    EXPECT_EQ(request->Error() + request->Text(), "Aborted");

    // Answers long before it has read all, and closes.
    const Server hasty("HTTP/1.1 413 Too Large\r\nContent-Length: 0\r\n\r\n");
    EXPECT_EQ(Send({"POST", hasty.Address(), {}, std::string(4'000'000, '}'), 100})->Text(), "");
    EXPECT_EQ(hasty.Requests().size(), 1u);
}

TEST_F(Transfers, RequestWithBodyIsSentOnceAndToOneHostOnly)
{
    const Server shop("HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\n{}");
    shop.answers->keeps = true;
    Send({"GET", shop.Address(), {}, {}, 100});
    EXPECT_EQ(Send({"POST", shop.Address(), {}, "{1}", 100})->Text(), "{}");
    EXPECT_EQ(shop.Requests().size(), 2u);

    const Server other("HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\n{}");
    const std::string port = std::to_string(other.listener->Port());
    const auto redirect = [&](const std::string& host, const std::string& status) {
        const Server server("HTTP/1.1 " + status + " Moved\r\nLocation: http://" + host + ":" + port +
                            "/\r\nContent-Length: 0\r\n\r\n");
        return Send({"POST", server.Address(), {}, "{digest}", 100});
    };
    for (const char* status : {"302", "307"})
        EXPECT_EQ(redirect("localhost", status)->Error(), "The server sends us to another one");
    EXPECT_TRUE(other.Requests().empty());
    EXPECT_EQ(redirect("127.0.0.1", "307")->Text(), "{}");
    EXPECT_THAT(other.Request(), testing::EndsWith("{digest}"));
}

TEST_F(Transfers, EachAnswerMustCompleteItsHeaders)
{
    const Server chunked("HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n2\r\nhi\r\n0\r\nSum: 1\r\n\r\n");
    const auto whole = Send({"GET", chunked.Address(), {}, {}, 100});
    EXPECT_EQ(whole->Text() + whole->Error(), "hi");
    const Server cut("HTTP/1.1 200 OK\r\nContent-Le");
    const Server leadsThere("HTTP/1.1 302 Found\r\nLocation: " + cut.Address() + "\r\nContent-Length: 0\r\n\r\n");
    EXPECT_THAT(Send({"GET", leadsThere.Address(), {}, {}, 100})->Error(), HasSubstr("in the middle of the headers"));
}

TEST_F(Transfers, RequestsDoNotWaitForDeadNameServer)
{
    nameServerAnswers = false;
    const auto slow = Http::Send({"GET", "http://slow.test", {}, {}, 100});
    ASSERT_TRUE(Testing::FramesUntil([] { return isAsked.load(); }));
    slow->Abort();
    const double start = Clock::RealTime();
    EXPECT_EQ(Send({"GET", Server("HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nhi").Address(), {}, {}, 100})->Text(),
              "hi");
    EXPECT_LT(Clock::RealTime() - start, 3);

    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto askAndEnd = [] {
        nameServerAnswers = isAsked = false;
        (void)Http::Send({"GET", "http://slow.test", {}, {}, 100});
        while (!isAsked)
            std::this_thread::yield();
        std::exit(7);
    };
    const double end = Clock::RealTime();
    EXPECT_EXIT(askAndEnd(), testing::ExitedWithCode(7), "");
    EXPECT_LT(Clock::RealTime() - end, 15);
    nameServerAnswers = true;
}

TEST_F(Transfers, OnlyAbsoluteWebAddressesAreRequested)
{
    const std::pair<const char*, const char*> rows[] = {
        {"https://corvane.example/help?key=1#a", "https://corvane.example/help"},
        {"HTTP://user:word@host:81/a", "http://host:81/a"},
        {"", ""},
        {"corvane.example", ""},
        {"/etc/passwd", ""},
        {"//host/a", ""},
        {"file:///etc/passwd", ""},
        {"javascript:alert(1)", ""},
        {"http://", ""},
        {"http://good.example\\@bad.example/", ""},
        {"http://host/a b", ""},
        {"http://host/\n", ""},
        {"-x http://host", ""},
    };
    for (const auto& [url, plain] : rows)
    {
        const auto address = WebAddress::Parse(url);
        EXPECT_EQ(address ? address->plain : "", plain) << url;
    }
    EXPECT_EQ(Send({"GET", "file:///etc/passwd?key=1", {}, {}, 10})->Error(), "No absolute http or https address");
    EXPECT_THAT(log.Take(), testing::ElementsAre("Http.Send(GET) - No absolute http or https address"));
}
