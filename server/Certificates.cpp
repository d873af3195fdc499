/*
 * Provides three key pairs as PEM files: an authority, a localhost server signed by it, and a
 * stranger for the same host that signed itself. The constructor tests all pairs with IsGood()
 * and, if one fails, has MakeAll() replace all three, since a server certificate fits just the
 * authority that signed it. A failed Check() throws and so leaves the constructor.
 */
#include "server/Certificates.h"

#include <cstdio>
#include <memory>
#include <stdexcept>
#include <string>

#include <fcntl.h>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/rand.h>
#include <openssl/x509v3.h>
#include <unistd.h>

namespace server
{

namespace
{

using Key = std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>;
using Certificate = std::unique_ptr<X509, decltype(&X509_free)>;
using File = std::unique_ptr<FILE, decltype(&fclose)>;

constexpr long c_year = 365L * 24 * 3600;
constexpr long c_validSeconds = 10 * c_year;

void Check(bool good, const char* what)
{
    if (!good)
        throw std::runtime_error(std::string("certificates: cannot ") + what);
}

// The rights are set as the file is created, so a new key file is at no time open to others; a
// file that exists keeps its rights. The FILE takes over the handle and closes it.
File Open(const std::filesystem::path& path, mode_t rights)
{
    const int handle = ::open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC, rights);
    Check(handle >= 0, ("write " + path.string()).c_str());
    return {fdopen(handle, "w"), &fclose};
}

void AddExtension(X509* certificate, X509* issuer, int kind, const char* value)
{
    // The context tells "hash" and "keyid" which certificates to read, so the public key has to be
    // set before. X509_add_ext() stores a copy, hence the extension is freed here.
    X509V3_CTX context;
    X509V3_set_ctx(&context, issuer, certificate, nullptr, nullptr, 0);
    X509_EXTENSION* extension = X509V3_EXT_conf_nid(nullptr, &context, kind, value);
    Check(extension, "make an extension");
    X509_add_ext(certificate, extension, -1);
    X509_EXTENSION_free(extension);
}

Certificate MakeCertificate(EVP_PKEY* key, const char* name, X509* issuer, EVP_PKEY* issuerKey, bool authority,
                            time_t now)
{
    Certificate certificate(X509_new(), &X509_free);
    // Versions count from zero: 2 stands for X.509 v3, the one that allows extensions.
    X509_set_version(certificate.get(), 2);

    unsigned char serial[8];
    Check(RAND_bytes(serial, sizeof serial) == 1, "draw a serial number");
    // A leading 1 bit would mean a negative number in DER and cost a ninth byte; 0xff becomes
    // 0x7f.
    serial[0] &= 0x7f;
    BIGNUM* number = BN_bin2bn(serial, sizeof serial, nullptr);
    BN_to_ASN1_INTEGER(number, X509_get_serialNumber(certificate.get()));
    BN_free(number);

    // Begins a day early, for clients whose clocks are behind, and so that IsGood() accepts a
    // certificate made this very second.
    X509_time_adj(X509_getm_notBefore(certificate.get()), -24 * 3600, &now);
    X509_time_adj(X509_getm_notAfter(certificate.get()), c_validSeconds, &now);
    X509_set_pubkey(certificate.get(), key);
    X509_NAME_add_entry_by_txt(X509_get_subject_name(certificate.get()), "CN", MBSTRING_UTF8,
                               reinterpret_cast<const unsigned char*>(name), -1, -1, 0);
    // Without an issuer the certificate names and signs itself. Issuer and issuer key have to be
    // given together.
    X509* const signer = issuer ? issuer : certificate.get();
    X509_set_issuer_name(certificate.get(), X509_get_subject_name(signer));

    AddExtension(certificate.get(), signer, NID_basic_constraints,
                 authority ? "critical,CA:TRUE" : "critical,CA:FALSE");
    AddExtension(certificate.get(), signer, NID_key_usage,
                 authority ? "critical,keyCertSign,cRLSign" : "critical,digitalSignature");
    AddExtension(certificate.get(), signer, NID_subject_key_identifier, "hash");
    // Reads the signer's subject key identifier. A certificate that signs itself has it just from
    // the line above, so the order matters.
    AddExtension(certificate.get(), signer, NID_authority_key_identifier, "keyid");
    if (!authority)
        AddExtension(certificate.get(), signer, NID_subject_alt_name, "DNS:localhost,IP:127.0.0.1,IP:::1");
    // Comes last because the signature covers all fields and extensions. The result is the length
    // of the signature, 0 on failure.
    Check(X509_sign(certificate.get(), issuerKey ? issuerKey : key, EVP_sha256()) > 0, "sign");
    return certificate;
}

void Write(const Identity& identity, X509* certificate, EVP_PKEY* key)
{
    const File keyFile = Open(identity.key, 0600);
    // Flushed here because a full disk may show up only then, and the result of the closing
    // fclose() is lost.
    Check(PEM_write_PrivateKey(keyFile.get(), key, nullptr, nullptr, 0, nullptr, nullptr) == 1 &&
              fflush(keyFile.get()) == 0,
          "write a key");
    const File file = Open(identity.certificate, 0644);
    Check(PEM_write_X509(file.get(), certificate) == 1 && fflush(file.get()) == 0, "write a certificate");
}

void MakeAll(const Identity& authority, const Identity& server, const Identity& stranger, time_t now)
{
    const Key authorityKey(EVP_EC_gen("P-256"), &EVP_PKEY_free);
    const Key serverKey(EVP_EC_gen("P-256"), &EVP_PKEY_free);
    const Key strangerKey(EVP_EC_gen("P-256"), &EVP_PKEY_free);
    Check(authorityKey && serverKey && strangerKey, "make keys");

    std::filesystem::remove(authority.certificate); // its presence says that all are there, and belong together
    const Certificate root = MakeCertificate(authorityKey.get(), "Development authority", nullptr, nullptr, true, now);
    Write(server, MakeCertificate(serverKey.get(), "localhost", root.get(), authorityKey.get(), false, now).get(),
          serverKey.get());
    Write(stranger, MakeCertificate(strangerKey.get(), "localhost", nullptr, nullptr, false, now).get(),
          strangerKey.get());
    // Written last, and Write() puts the certificate after the key, so ca.pem is the final file.
    // If the process dies before, it is missing and the next start makes everything anew.
    Write(authority, root.get(), authorityKey.get());
}

/// Whether both files are whole and belong together, and the certificate is valid for another year.
bool IsGood(const Identity& identity, time_t now)
{
    const File file(fopen(identity.certificate.c_str(), "r"), &fclose);
    const File keyFile(fopen(identity.key.c_str(), "r"), &fclose);
    if (!file || !keyFile)
        return false;
    const Certificate certificate(PEM_read_X509(file.get(), nullptr, nullptr, nullptr), &X509_free);
    const Key key(PEM_read_PrivateKey(keyFile.get(), nullptr, nullptr, nullptr), &EVP_PKEY_free);
    // Certificates last ten years, so they are replaced at the first start after about nine.
    // X509_cmp_time() gives 0 for a time it cannot read, which fails both comparisons below.
    time_t nextYear = now + c_year;
    return certificate && key && X509_check_private_key(certificate.get(), key.get()) == 1 &&
           X509_cmp_time(X509_get0_notBefore(certificate.get()), &now) < 0 &&
           X509_cmp_time(X509_get0_notAfter(certificate.get()), &nextYear) > 0;
}

} // namespace

Certificates::Certificates(const std::filesystem::path& folder, time_t now)
    : m_authority{folder / "ca.pem", folder / "ca-key.pem"},
      m_server{folder / "server.pem", folder / "server-key.pem"},
      m_stranger{folder / "stranger.pem", folder / "stranger-key.pem"}
{
    // Has to come first: Open() creates files, but no folders.
    std::filesystem::create_directories(folder);
    if (!IsGood(m_authority, now) || !IsGood(m_server, now) || !IsGood(m_stranger, now))
        MakeAll(m_authority, m_server, m_stranger, now);
}

} // namespace server
