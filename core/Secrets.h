#pragma once
#include <string>
#include <string_view>

/// Removes secrets from texts before they reach the log. ZQCommon hides the values of secret attributes in every log
/// entry by itself; addresses, and secrets that stand alone, must pass these functions first.
namespace ZQ::Common::secrets {

/// Removes the values of attributes and parameters that give access (passwords, session values, tokens, the device's
/// code), in plain and in percent-encoded text.
std::string hide(std::string_view text);
/// Remembers this secret: from now on hide() removes it wherever it stands.
void keep(std::string secret);
/// Returns scheme, host and path. The query behind them may hold a secret.
std::string hideAddress(std::string_view url);
/// Returns a short part of a secret, enough to tell two secrets apart.
std::string hint(std::string_view secret);

}  // namespace ZQ::Common::secrets

namespace secrets = ZQ::Common::secrets;
