#pragma once
#include "core/Names.h"
#include "services/ZQHttp.h"

namespace ZQ::Common::Http {

/// An HTTP exchange of texts.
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

    /// The texts of request and answer. The answer's text is there after a failure too. It isn't set if the answer had
    /// no body.
    std::optional<std::string> m_requestStr, m_responseStr;

private:
    void readAnswer(const char* how);
};

/// An HTTP exchange of data trees, sent and read as XML text. An answer without a tree is an error.
class ZQHttpData : public ZQHttpString {
public:
    bool queryData(std::string url, ZQDataPtr tree, ZQCallbackPtr cb = nullptr, ZQCallbackPtr cbEvent = nullptr);
    bool queryData(std::string url, ZQCallbackPtr cb) { return queryData(std::move(url), nullptr, std::move(cb)); }
    /// The trees of request and answer, read from their texts once. Null without a text; an empty tree if the text is
    /// no XML.
    ZQDataPtr requestData();
    ZQDataPtr responseData();
    void clean() override;
    void onResponseOk() override;

    ZQDataPtr m_requestXML, m_responseXML;
};

}  // namespace ZQ::Common::Http

using ZQ::Common::Http::ZQHttpData;
using ZQ::Common::Http::ZQHttpString;
