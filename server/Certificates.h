#pragma once

#include <ctime>
#include <filesystem>

namespace server
{

/// The files of a certificate and its private key.
struct Identity
{
    std::filesystem::path certificate;
    std::filesystem::path key;
};

/// A certificate authority for this machine, made in the folder at the first start and kept until its last year.
/// Its certificate may be read by everyone, the keys only by their owner.
class Certificates
{
public:
    explicit Certificates(const std::filesystem::path& folder, std::time_t now = std::time(nullptr));

    /// What clients have to trust.
    const std::filesystem::path& Authority() const { return m_authority.certificate; }

    /// The server's certificate for localhost and the loopback addresses; the authority vouches for it.
    const Identity& Server() const { return m_server; }

    /// A certificate for localhost that nobody vouches for: clients must refuse it.
    const Identity& Stranger() const { return m_stranger; }

private:
    Identity m_authority;
    Identity m_server;
    Identity m_stranger;
};

} // namespace server
