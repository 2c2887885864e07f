/*
 * Connects a TCPSocket to a small server on the same machine and plays the other end by hand with
 * plain socket calls. The socket reports through its handler, which records events, and the test
 * waits for a number of them before it goes on. This waiting fixes the order in which data
 * arrives. Covered are split messages, refused connections, a full send queue and deletion from
 * within a callback.
 */
#include "Core/Networking/TCPSocket.h"

#include "Core/Recorder.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>

#include <atomic>
#include <thread>

using namespace Core;
using Networking::TCPSocket;

namespace {

constexpr uint32_t Loopback = 0x7F000001;

/// A server on a free port of this machine, read and written by the test itself.
class Server {
  public:
    Server()
        : listener_(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address = {};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(Loopback);
        socklen_t size = sizeof address;
        // The port is still 0, so the system picks a free one, which getsockname then reads back.
        bind(listener_.Get(), reinterpret_cast<sockaddr*>(&address), size);
        getsockname(listener_.Get(), reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
        // From here the system completes a connection by itself, so a test can call Connect first
        // and Accept afterwards on the same thread.
        listen(listener_.Get(), 1);
    }
    Platform::Descriptor Accept() { return Platform::Descriptor(accept(listener_.Get(), nullptr, nullptr)); }
    void StopListening() { listener_.Close(); }

    uint16_t port = 0;

  private:
    Platform::Descriptor listener_;
};

/// Takes messages that end in a full stop.
class Sentences final : public TCPSocket::Handler {
  public:
    Recorder<std::string> events;

  private:
    void OnData(TCPSocket*, IO::Buffer& received) override {
        std::string text(reinterpret_cast<const char*>(received.GetData()), received.GetLength());
        size_t end = text.find('.');
        // Without a full stop nothing is discarded, so the next call sees the old bytes with the
        // new ones behind them.
        if (end == text.npos) {
            events.Add("incomplete");
        } else {
            // Takes one sentence and leaves what follows it in the buffer.
            received.Discard(uint32_t(end + 1));
            events.Add(text.substr(0, end));
        }
    }
    void OnClosed(TCPSocket* socket) override {
        // By the time the end is reported, the socket must already refuse to send.
        EXPECT_FALSE(socket->Send("x", 1));
        events.Add("closed");
    }
};

} // namespace

TEST(TCPSocketTest, KeepsPartsOfMessagesAndReportsTheEnd) {
    auto manager = EventManager::Create(u"Test"_s);
    Sentences handler;
    Server server;
    // Declared after the manager and the handler, so it is destroyed before both.
    TCPSocket client;
    EXPECT_FALSE(client.Send("x", 1)) << "not connected";
    ASSERT_TRUE(client.Connect(manager.get(), &handler, Loopback, server.port, 1000));
    EXPECT_FALSE(client.Connect(manager.get(), &handler, Loopback, server.port, 1000)) << "already connected";
    Platform::Descriptor peer = server.Accept();

    send(peer.Get(), "first half", 10, 0);
    // Waiting here keeps the halves apart; sent at once, they could arrive together and
    // "incomplete" would be missing.
    EXPECT_EQ(handler.events.Wait(1), (std::vector<std::string>{"incomplete"}));
    send(peer.Get(), ", second half.", 14, 0);
    handler.events.Wait(2);
    send(peer.Get(), "last words.", 11, 0);
    // Closes right behind the last message, which must still be delivered before the end is
    // reported.
    peer.Close();
    EXPECT_EQ(handler.events.Wait(4),
              (std::vector<std::string>{"incomplete", "first half, second half", "last words", "closed"}));
}

TEST(TCPSocketTest, RefusedConnectionFails) {
    auto manager = EventManager::Create(u"Test"_s);
    Sentences handler;
    Server server;
    // The port was bound a moment ago and now has no listener, so connecting to it is refused.
    server.StopListening();
    TCPSocket client;
    EXPECT_FALSE(client.Connect(manager.get(), &handler, Loopback, server.port, 1000));
    EXPECT_FALSE(client.Send("x", 1));
}

TEST(TCPSocketTest, SlowReaderGetsEverythingInOrderAndAFullQueueRefusesMore) {
    auto manager = EventManager::Create(u"Test"_s);
    Sentences handler;
    Server server;
    TCPSocket client;
    ASSERT_TRUE(client.Connect(manager.get(), &handler, Loopback, server.port, 1000));
    Platform::Descriptor peer = server.Accept();

    // Nobody reads, so the queue must fill up long before a gigabyte.
    std::vector<uint32_t> block(1 << 18);
    uint32_t accepted = 0;
    for (; accepted < 1024; ++accepted) {
        // Each block of 1 MB is filled with its own number, so lost, mixed or swapped data shows.
        // The block is refilled after Send, so the check below also fails if the queue doesn't
        // keep a copy.
        std::fill(block.begin(), block.end(), accepted);
        if (!client.Send(block.data(), uint32_t(block.size() * 4))) break;
    }
    ASSERT_LT(accepted, 1024u);
    ASSERT_GT(accepted, 0u);
    std::vector<uint32_t> received(block.size());
    for (uint32_t i = 0; i < accepted; ++i) {
        // TCP may deliver a block in pieces; MSG_WAITALL gathers them until it is whole.
        ASSERT_EQ(recv(peer.Get(), received.data(), received.size() * 4, MSG_WAITALL), ssize_t(received.size() * 4));
        ASSERT_EQ(received, std::vector<uint32_t>(block.size(), i));
    }
}

TEST(TCPSocketTest, MayBeDeletedInsideItsHandler) {
    class Deleter final : public TCPSocket::Handler {
      public:
        Recorder<int> deleted;

      private:
        void OnData(TCPSocket* socket, IO::Buffer&) override {
            delete socket;
            deleted.Add(1);
        }
        // A socket deleted by its handler must not call that handler again.
        void OnClosed(TCPSocket*) override { ADD_FAILURE(); }
    };
    auto manager = EventManager::Create(u"Test"_s);
    Deleter handler;
    Server server;
    auto client = std::make_unique<TCPSocket>();
    ASSERT_TRUE(client->Connect(manager.get(), &handler, Loopback, server.port, 1000));
    Platform::Descriptor peer = server.Accept();
    // The handler will delete the socket, so ownership has to be given up before the byte is sent
    // that triggers it.
    client.release();
    send(peer.Get(), "x", 1, 0);
    ASSERT_EQ(handler.deleted.Wait(1).size(), 1u);
    char byte;
    // 0 means that the other end closed in an orderly way, so deleting the socket has closed its
    // connection.
    EXPECT_EQ(recv(peer.Get(), &byte, 1, 0), 0);
}
