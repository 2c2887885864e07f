/*
 * Drives UDPSocket over real kernel sockets, first on loopback and then between two network
 * namespaces joined by two virtual cables. A socket is bound with an EventManager and a handler;
 * the handler stores what arrives in a Recorder, where the test thread waits for it before
 * comparing. The manager and the handlers are declared ahead of the sockets, so the sockets are
 * destroyed first. The last test needs Cables built before anything else, because a socket belongs
 * to the namespace its creating thread is in, and it is skipped where namespaces cannot be made.
 */
#include "Core/Networking/UDPSocket.h"

#include "Core/Networking/SocketAddress.h"
#include "Core/Recorder.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <net/if.h>
#include <sched.h>

#include <cstring>
#include <fstream>
#include <latch>
#include <thread>

using namespace Core;
using namespace std::string_literals;
using Networking::UDPSocket;

namespace {

constexpr uint32_t Loopback = 0x7F000001;

// Source and content of one datagram, with address and port in host byte order. Equality covers
// all three fields, so the right text from the wrong interface or port still fails a test.
struct Datagram {
    uint32_t address;
    uint16_t port;
    std::string text;
    bool operator==(const Datagram&) const = default;
};

// Gives gtest a readable mismatch such as "7f000001:6454 hello". The switch back to std::dec is
// needed because std::hex sticks to the stream and would change the port too.
std::ostream& operator<<(std::ostream& stream, const Datagram& datagram) {
    return stream << std::hex << datagram.address << std::dec << ':' << datagram.port << ' ' << datagram.text;
}

/// Several sockets may share a port, and only one of them gets what is sent to this machine alone.
uint16_t FindFreePort() {
    Platform::Descriptor probe(socket(AF_INET, SOCK_DGRAM, 0));
    sockaddr_in address = Networking::MakeSocketAddress(0, 0);
    socklen_t size = sizeof address;
    // Port 0 makes the kernel pick an unused port; getsockname then overwrites address with the
    // choice.
    bind(probe.Get(), reinterpret_cast<sockaddr*>(&address), size);
    getsockname(probe.Get(), reinterpret_cast<sockaddr*>(&address), &size);
    return ntohs(address.sin_port);
}

// Copies each datagram into a Recorder, whose lock lets the test thread read while more are still
// arriving.
class Inbox final : public UDPSocket::Handler {
  public:
    Recorder<Datagram> datagrams;

  private:
    void OnDatagram(UDPSocket*, uint32_t address, uint16_t port, const uint8_t* bytes, uint32_t length) override {
        // Building the text from pointer and length keeps zero bytes and needs no terminator.
        datagrams.Add({address, port, {reinterpret_cast<const char*>(bytes), length}});
    }
};

} // namespace

TEST(UDPSocketTest, DatagramsLeaveInOrderUpToTheLargest) {
    auto manager = EventManager::Create(u"Test"_s);
    Inbox inbox;
    UDPSocket receiver, sender;
    uint16_t port = FindFreePort(), senderPort = FindFreePort();
    // The arguments after the handler are local address, destination address, local port and
    // destination port. A receiver has no destination, hence the two zeros.
    ASSERT_TRUE(receiver.Bind(manager.get(), &inbox, Loopback, 0, port, 0));
    EXPECT_FALSE(receiver.Bind(manager.get(), &inbox, Loopback, 0, port, 0)) << "already bound";
    ASSERT_TRUE(sender.Bind(manager.get(), &inbox, Loopback, Loopback, senderPort, port));

    std::vector<Datagram> expected;
    for (int i = 0; i < 10; ++i) expected.push_back({Loopback, senderPort, std::string(1, char('0' + i))});
    // The largest payload IPv4 can carry: 65535 bytes less 20 for the IP header and 8 for the UDP
    // header.
    expected.push_back({Loopback, senderPort, std::string(65507, 'x')});
    for (const Datagram& datagram : expected) {
        EXPECT_TRUE(sender.SendTo(sender.GetDestinationAddress(), sender.GetDestinationPort(), datagram.text.data(),
                                  uint32_t(datagram.text.size())));
    }
    // Wait returns everything recorded so far, so a changed order, a wrong sender port or a
    // surplus datagram already there breaks the comparison.
    EXPECT_EQ(inbox.datagrams.Wait(expected.size()), expected);

    // One byte above the limit; SendTo has to report the failure instead of cutting the text.
    std::string tooLong(65508, 'x');
    EXPECT_FALSE(sender.SendTo(Loopback, port, tooLong.data(), uint32_t(tooLong.size())));
    sender.Close();
    EXPECT_FALSE(sender.SendTo(Loopback, port, "x", 1));
}

// A handler may delete its socket from within OnDatagram. Two more datagrams are queued at that
// moment, and neither may reach the handler afterwards.
TEST(UDPSocketTest, MayBeDeletedWhileMoreWaits) {
    class Deleter final : public UDPSocket::Handler {
      public:
        Recorder<std::string> datagrams;

      private:
        void OnDatagram(UDPSocket* socket, uint32_t, uint16_t, const uint8_t* bytes, uint32_t length) override {
            std::string text(reinterpret_cast<const char*>(bytes), length);
            // The text was copied beforehand, so nothing that belongs to the socket is used after
            // this.
            delete socket;
            // Recorded after the deletion, so once Wait(1) returns in the test thread the socket
            // is already gone.
            datagrams.Add(text);
        }
    };
    auto manager = EventManager::Create(u"Test"_s);
    Deleter handler;
    uint16_t port = FindFreePort();
    auto receiver = std::make_unique<UDPSocket>();
    ASSERT_TRUE(receiver->Bind(manager.get(), &handler, Loopback, 0, port, 0));
    // The handler deletes the socket, so the unique_ptr has to give it up or it would be deleted
    // twice.
    receiver.release();

    std::latch allSent(1);
    // Holds up the manager until all three datagrams are sent. Otherwise the first could be
    // handled, and the socket deleted, before the others were waiting.
    manager->Post([&] { allSent.wait(); });
    Platform::Descriptor sender(socket(AF_INET, SOCK_DGRAM, 0));
    sockaddr_in to = Networking::MakeSocketAddress(Loopback, port);
    for (const char* text : {"1", "2", "3"}) {
        sendto(sender.Get(), text, 1, 0, reinterpret_cast<sockaddr*>(&to), sizeof to);
    }
    allSent.count_down();
    EXPECT_EQ(handler.datagrams.Wait(1), (std::vector<std::string>{"1"}));
    manager->Send([] {}); // whatever the manager had begun is done
    EXPECT_EQ(handler.datagrams.Get().size(), 1u);
}

TEST(UDPSocketTest, ForeignAddressCannotBeBound) {
    auto manager = EventManager::Create(u"Test"_s);
    Inbox inbox;
    UDPSocket socket;
    EXPECT_FALSE(socket.Bind(manager.get(), &inbox, 0xC0000201, 0, 20200, 0)); // 192.0.2.1 is for documentation
}

namespace {

// Two machines on two cables: this one is 10.77.1.1 on the first and 10.77.2.1 on the second, its neighbour 10.77.1.2
// and 10.77.2.2. Each is a network namespace of its own, so nothing touches the real network.
constexpr uint32_t HereFirst = 0x0A4D0101, HereSecond = 0x0A4D0201, ThereFirst = 0x0A4D0102;
constexpr uint32_t Everybody = 0xFFFFFFFF, Group = 0xEFFF0001, OtherGroup = 0xEFFF0002;
constexpr uint16_t Port = 6454;

// True only when the shell reports exit status 0, so a missing tool counts as a failure like a
// refused command. The output is thrown away.
bool Run(const std::string& command) {
    return std::system((command + " >/dev/null 2>&1").c_str()) == 0;
}

// Leaves the calling thread on the machine here_, with interfaces here1 and here2 whose far ends
// there1 and there2 are on there_. When a step fails, works turns false and the remaining commands
// are not run.
class Cables {
  public:
    Cables()
        : before_(open("/proc/thread-self/ns/net", O_RDONLY | O_CLOEXEC)) {
        there_ = MakeMachine();
        // Made last, so the thread is now in this namespace and the loop below creates the cables
        // from here.
        here_ = MakeMachine();
        // A socket stays on the machine where it was made, wherever the thread goes.
        works = there_ && here_;
        for (const char* cable : {"1", "2"}) {
            // The ip tool is a process of its own, so the path names this process by number;
            // /proc/self would mean ip itself.
            std::string there = "/proc/" + std::to_string(getpid()) + "/fd/" + std::to_string(there_.Get());
            works = works &&
                    Run("ip link add here"s + cable + " type veth peer name there" + cable + " netns " + there) &&
                    Connect("here"s + cable, "10.77."s + cable + ".1");
            // The far end can only be configured from inside its namespace, which commands inherit
            // from the calling thread. Both moves happen even after a failure, so the thread ends
            // up on here_ regardless.
            MoveTo(there_);
            works = works && Connect("there"s + cable, "10.77."s + cable + ".2");
            MoveTo(here_);
        }
    }
    ~Cables() { MoveTo(before_); }

    /// A plain socket of the neighbour that uses one cable only.
    Platform::Descriptor OpenNeighbour(const std::string& cable) {
        // Both the socket and the lookup of the device index depend on the thread's current
        // namespace, so they must come between the two moves.
        MoveTo(there_);
        Platform::Descriptor result(socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0));
        std::string device = "there" + cable;
        int on = 1;
        // Limits each recvfrom to 20 seconds, so a lost datagram fails the test instead of hanging
        // it.
        timeval patience = {.tv_sec = 20, .tv_usec = 0};
        sockaddr_in local = Networking::MakeSocketAddress(0, Port);
        ip_mreqn group = {.imr_multiaddr = {.s_addr = htonl(Group)},
                          .imr_address = {},
                          .imr_ifindex = int(if_nametoindex(device.c_str()))};
        // Ties the socket to one cable for sending and receiving, which keeps the two neighbours
        // apart although they share a port.
        setsockopt(result.Get(), SOL_SOCKET, SO_BINDTODEVICE, device.c_str(), socklen_t(device.size()));
        // Without this option the kernel refuses to send to broadcast addresses.
        setsockopt(result.Get(), SOL_SOCKET, SO_BROADCAST, &on, sizeof on);
        setsockopt(result.Get(), SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
        setsockopt(result.Get(), SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
        setsockopt(result.Get(), IPPROTO_IP, IP_ADD_MEMBERSHIP, &group, sizeof group);
        EXPECT_EQ(bind(result.Get(), reinterpret_cast<sockaddr*>(&local), sizeof local), 0);
        MoveTo(here_);
        return result;
    }

    bool works = false;

  private:
    static Platform::Descriptor MakeMachine() {
        if (unshare(CLONE_NEWNET) != 0) {
            // Without privileges, a user namespace lends those that are needed.
            uid_t user = getuid();
            // An empty descriptor makes works false. When this call succeeds, the thread holds the
            // privileges for the next unshare, so the second machine needs no further user
            // namespace.
            if (unshare(CLONE_NEWUSER | CLONE_NEWNET) != 0) return {};
            // Maps the user to root inside the namespace, so that ip still has its privileges
            // after being executed. The id was read before unshare, since an unmapped user no
            // longer sees his own.
            std::ofstream("/proc/self/uid_map") << "0 " << user << " 1";
        }
        Run("ip link set lo up");
        // The open descriptor keeps the namespace alive after the thread has left it. The path
        // goes through thread-self because each thread has a network namespace of its own.
        return Platform::Descriptor(open("/proc/thread-self/ns/net", O_RDONLY | O_CLOEXEC));
    }
    static void MoveTo(const Platform::Descriptor& machine) { setns(machine.Get(), CLONE_NEWNET); }
    static bool Connect(const std::string& device, const std::string& address) {
        return Run("ip address add " + address + "/24 broadcast + dev " + device) &&
               Run("ip link set " + device + " up");
    }

    Platform::Descriptor before_, there_, here_;
};

void SendFrom(const Platform::Descriptor& neighbour, uint32_t address, const std::string& text) {
    sockaddr_in to = Networking::MakeSocketAddress(address, Port);
    EXPECT_EQ(sendto(neighbour.Get(), text.data(), text.size(), 0, reinterpret_cast<sockaddr*>(&to), sizeof to),
              ssize_t(text.size()))
        << text << ": " << strerror(errno);
}

// On a timeout count is -1, which becomes length 0, and from stays zeroed. The result is then an
// empty datagram from 0:0, which equals nothing the test expects.
Datagram Receive(const Platform::Descriptor& neighbour) {
    char text[100];
    sockaddr_in from = {};
    socklen_t size = sizeof from;
    ssize_t count = recvfrom(neighbour.Get(), text, sizeof text, 0, reinterpret_cast<sockaddr*>(&from), &size);
    return {ntohl(from.sin_addr.s_addr), ntohs(from.sin_port), {text, size_t(std::max<ssize_t>(count, 0))}};
}

} // namespace

// First, what a socket sends must leave by its own interface. Then a socket on the first cable
// must hear what is meant for it there, and nothing from the second cable or from a group it did
// not join.
TEST(UDPSocketTest, BelongsToOneInterfaceForBroadcastsAndGroupsToo) {
    Cables cables;
    if (!cables.works) GTEST_SKIP() << "This system lets nobody make a network of his own";
    // Created after Cables, since a new thread starts in the namespace of the thread that creates
    // it.
    auto manager = EventManager::Create(u"Test"_s);
    Inbox inbox, otherInbox, secondInbox;
    UDPSocket socket, other, onSecond;
    ASSERT_TRUE(socket.Bind(manager.get(), &inbox, HereFirst, Everybody, Port, Port));
    ASSERT_TRUE(socket.JoinMulticastGroup(HereFirst, Group));
    ASSERT_TRUE(onSecond.Bind(manager.get(), &secondInbox, HereSecond, Everybody, Port, Port));
    ASSERT_TRUE(other.Bind(manager.get(), &otherInbox, HereFirst, Everybody, Port + 1, Port));
    // By default Linux hands a group's datagrams to a matching socket even if a different socket
    // joined the group. This membership sets up that case for the first socket.
    ASSERT_TRUE(other.JoinMulticastGroup(HereFirst, OtherGroup));

    Platform::Descriptor first = cables.OpenNeighbour("1"), second = cables.OpenNeighbour("2");
    // The first cable would be the system's own choice, or none.
    UDPSocket sender;
    ASSERT_TRUE(sender.Bind(manager.get(), &otherInbox, HereSecond, Everybody, Port + 2, Port));
    for (uint32_t address : {Everybody, Group, 0x0A4D02FFu}) {
        EXPECT_TRUE(sender.SendTo(address, Port, "hello", 5));
        EXPECT_EQ(Receive(second), (Datagram{HereSecond, Port + 2, "hello"}));
    }

    // These five must not reach the first inbox. They go out before the four expected ones, so a
    // stray would normally be recorded by the time those have arrived.
    SendFrom(second, 0x0A4D02FF, "broadcast on the other interface");
    SendFrom(second, Everybody, "to everybody on the other interface");
    SendFrom(second, Group, "group on the other interface");
    SendFrom(second, HereSecond, "other address");
    SendFrom(first, OtherGroup, "group that another socket joined");
    // What is sent to one takes another way than what is sent to all, and may overtake it.
    auto sorted = [](std::vector<Datagram> datagrams) {
        std::ranges::sort(datagrams, {}, &Datagram::text);
        return datagrams;
    };
    const Datagram alone = {0x0A4D0202, Port, "other address"};
    // How many datagrams precede this one is not fixed, so the loop asks for one more each time
    // until it appears. Reaching 8 means it did not come.
    size_t count = 1;
    while (count < 8 && !std::ranges::count(secondInbox.datagrams.Wait(count), alone)) ++count;
    EXPECT_LT(count, 8u) << "hears its own greetings and what others send";
    std::vector<Datagram> expected = {{ThereFirst, Port, "alone"},
                                      {ThereFirst, Port, "broadcast"},
                                      {ThereFirst, Port, "everybody"},
                                      {ThereFirst, Port, "group"}};
    SendFrom(first, 0x0A4D01FF, "broadcast");
    SendFrom(first, Everybody, "everybody");
    SendFrom(first, Group, "group");
    SendFrom(first, HereFirst, "alone");
    // A stray datagram in the inbox would make the sorted list differ from these four.
    EXPECT_EQ(sorted(inbox.datagrams.Wait(expected.size())), expected);
}
