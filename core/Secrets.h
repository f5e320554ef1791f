#pragma once
#include <string>
#include <string_view>

/// Texts as the log may show them. ZQCommon hides what stands behind an equals sign in every entry; addresses, and
/// secrets that stand alone, pass here first.
namespace ZQ::Common::secrets {

/// Attributes and parameters that let somebody in (passwords, session values, tokens, the device's code) lose their
/// values, whether the text is plain or percent-encoded.
std::string hide(std::string_view text);
/// Hides this text, too, wherever it stands from now on.
void keep(std::string secret);
/// Scheme, host and path: what stands behind them may be a secret.
std::string hideAddress(std::string_view url);
/// Enough of a secret to tell two apart.
std::string hint(std::string_view secret);

}  // namespace ZQ::Common::secrets

namespace secrets = ZQ::Common::secrets;
