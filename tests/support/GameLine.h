#pragma once

#include "common/network/Http.h"
#include "common/utils/Config.h"
#include "common/utils/MasterSLocator.h"
#include "engine/base/Clock.h"
#include "engine/files/Files.h"
#include "network/AccountSync.h"
#include "network/CredentialsManager.h"
#include "network/GameProtocol.h"
#include "server/GameServer.h"
#include "tests/support/Answers.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Pump.h"
#include "tests/support/TemporaryFolder.h"

#include <memory>
#include <string>

/// A client's protocol and a game server of its own, joined over TLS on the loopback interface. Both go by one clock,
/// which stands still but for the steps.
class GameLine
{
public:
    /// The device is the folder in which the game may write; without one it is new.
    explicit GameLine(server::GameServer::Options options = {}, const std::string& device = {})
        : server(WithOurClock(std::move(options)))
    {
        engine::clock::stopAt(server.Now() * 1'000'000);
        engine::files::setWritablePath(device.empty() ? folder.path() : device);
        CredentialsManager::Instance()->LoadCredentials();
        config::Set("server.endpoint", server.Endpoint());
        Http::Init();
        Http::SetTrustFile(server.CaFile());
        Sl::Register<IAccountSync>(std::make_shared<Accounts>(*this), Sl::Tenure::Replaceable);
    }
    ~GameLine()
    {
        protocol.reset();
        Http::sharedInstance()->ClearData();
        engine::clock::use({});
    }

    /// Starts a client program: protocol and credentials as stored on the device.
    void StartClient()
    {
        Http::sharedInstance()->ClearData();
        CredentialsManager::Instance()->LoadCredentials();
        protocol = std::make_unique<GameProtocol>();
    }

    /// Registers a new player, or logs the stored one in.
    bool Connect()
    {
        if (!protocol)
            StartClient();
        protocol->Register();
        return Pump([this] { return protocol->GetStatus().code == GameProtocol::StatusCode::Ok; });
    }

    /// One frame, a tenth of a second long, which hears the answers to the last one. It takes no time while the server
    /// keeps silent: the transport measures its time-outs by the real clock.
    void Step()
    {
        AwaitAnswers(server);
        int transfers = 0;
        Http::sharedInstance()->Process(&transfers, nullptr);
        engine::clock::advance(transfers == 0 ? 0.1 : 0);
        protocol->Process();
    }

    template <class Done>
    bool Pump(Done done)
    {
        return PumpUntil([this] { Step(); }, done);
    }

    TemporaryFolder folder;
    LogCapture log;
    server::GameServer server;
    std::unique_ptr<GameProtocol> protocol;
    int logins = 0;

private:
    static server::GameServer::Options WithOurClock(server::GameServer::Options options)
    {
        engine::clock::use({}); // the content is for these days
        options.clock = [] { return engine::clock::microseconds() / 1'000'000; };
        options.onUnknownCall = ComplainOfUnknownCall;
        return options;
    }

    /// The stored account, or a new one.
    struct Accounts final : IAccountSync
    {
        explicit Accounts(GameLine& owner) : line(owner) {}

        void InitUser() override
        {
            if (CredentialsManager::Instance()->HaveCredentials())
                line.protocol->Login();
            else
                line.protocol->LoginAsNew("en");
        }
        void OnLoggedIn() override { ++line.logins; }
        void OnRegisteredNew(const std::string& userId, const std::string& authKey,
                             const std::string& password) override
        {
            CredentialsManager::Instance()->SetCredentials(userId, authKey, password);
            line.protocol->SetCredentials(userId, authKey);
        }

        GameLine& line;
    };
};
