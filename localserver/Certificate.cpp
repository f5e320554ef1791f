/*
 * Makes a fresh P-256 key and a self-signed X.509 certificate for localhost, and returns both as
 * PEM text. Each OpenSSL object has an owner that frees it, also when an exception is thrown.
 * Names and extensions must be set before the signature, which covers them; only then is the text
 * written to memory buffers and copied out.
 */
#include "localserver/Transport.h"

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>
#include <memory>
#include <stdexcept>

namespace localserver {

namespace {

// The release function is part of the type, so an owner needs no function pointer of its own.
template <class T, auto release>
struct Release {
    void operator()(T* value) const { release(value); }
};
template <class T, auto release>
using Held = std::unique_ptr<T, Release<T, release>>;

std::string text(BIO* bio) {
    char* data = nullptr;
    const long size = BIO_get_mem_data(bio, &data);
    // The bytes belong to the BIO and have no terminating zero, so they are copied by length
    // before it is freed.
    return {data, static_cast<std::size_t>(size)};
}

void extend(X509* certificate, int kind, const char* value) {
    const Held<X509_EXTENSION, X509_EXTENSION_free> extension(X509V3_EXT_conf_nid(nullptr, nullptr, kind, value));
    // X509_add_ext stores a copy, so the extension is still freed here; -1 appends it.
    X509_add_ext(certificate, extension.get(), -1);
}

}  // namespace

Certificate makeCertificate() {
    const Held<EVP_PKEY, EVP_PKEY_free> key(EVP_EC_gen("P-256"));
    const Held<X509, X509_free> certificate(X509_new());
    if (!key || !certificate) throw std::runtime_error("no certificate could be made");

    // Versions count from 0: 2 means version 3, the one that has extensions.
    X509_set_version(certificate.get(), 2);
    ASN1_INTEGER_set(X509_get_serialNumber(certificate.get()), 1);
    // Valid at any date: this machine's clock may be wrong, and set right while somebody plays.
    ASN1_TIME_set_string_X509(X509_getm_notBefore(certificate.get()), "19700101000000Z");
    ASN1_TIME_set_string_X509(X509_getm_notAfter(certificate.get()), "99991231235959Z");
    X509_set_pubkey(certificate.get(), key.get());
    X509_NAME* name = X509_get_subject_name(certificate.get());
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_UTF8, reinterpret_cast<const unsigned char*>("localhost"), -1, -1,
                               0);
    // The issuer is the subject itself, as the certificate is signed with its own key.
    X509_set_issuer_name(certificate.get(), name);
    extend(certificate.get(), NID_basic_constraints, "critical,CA:TRUE");
    extend(certificate.get(), NID_subject_alt_name, "DNS:localhost,IP:127.0.0.1");
    if (!X509_sign(certificate.get(), key.get(), EVP_sha256()))
        throw std::runtime_error("the certificate could not be signed");

    const Held<BIO, BIO_free_all> certificateText(BIO_new(BIO_s_mem()));
    const Held<BIO, BIO_free_all> keyText(BIO_new(BIO_s_mem()));
    PEM_write_bio_X509(certificateText.get(), certificate.get());
    PEM_write_bio_PrivateKey(keyText.get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr);
    return {text(certificateText.get()), text(keyText.get())};
}

}  // namespace localserver
