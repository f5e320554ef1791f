#pragma once
#include "core/Names.h"
#include "services/ZQHttp.h"

namespace ZQ::Common::Http {

/// An exchange of texts.
class ZQHttpString : public ZQHttp {
public:
    bool queryStr(std::string url, std::optional<std::string> text, ZQCallbackPtr cb = nullptr,
                  ZQCallbackPtr cbEvent = nullptr);
    bool queryStr(std::string url, ZQCallbackPtr cb) { return queryStr(std::move(url), std::nullopt, std::move(cb)); }
    const std::optional<std::string>& requestString() const { return m_requestStr; }
    const std::optional<std::string>& responseString() const { return m_responseStr; }
    void clean() override;
    void onRequest() override;
    void onResponseFail() override;
    void onResponseOk() override;

    /// The answer's is there after a failure too; none when it had no body.
    std::optional<std::string> m_requestStr, m_responseStr;

private:
    void readAnswer(const char* how);
};

/// An exchange of data trees, sent and read as XML text. An answer without a tree is an error.
class ZQHttpData : public ZQHttpString {
public:
    bool queryData(std::string url, ZQDataPtr tree, ZQCallbackPtr cb = nullptr, ZQCallbackPtr cbEvent = nullptr);
    bool queryData(std::string url, ZQCallbackPtr cb) { return queryData(std::move(url), nullptr, std::move(cb)); }
    /// Read once from the texts; none without a text, an empty tree when the text is not XML.
    ZQDataPtr requestData();
    ZQDataPtr responseData();
    void clean() override;
    void onResponseOk() override;

    ZQDataPtr m_requestXML, m_responseXML;
};

}  // namespace ZQ::Common::Http

using ZQ::Common::Http::ZQHttpData;
using ZQ::Common::Http::ZQHttpString;
