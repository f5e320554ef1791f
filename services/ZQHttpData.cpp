/*
 * Adds texts, and on top of them XML trees, to the plain HTTP exchange. queryData() writes its
 * tree as text for queryStr(), which keeps a copy for the log and passes it to query(). On the way
 * back readAnswer() turns the body into m_responseStr, and ZQHttpData::onResponseOk() parses that.
 */
#include "services/ZQHttpData.h"

#include "core/Utf16.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"

namespace ZQ::Common::Http {

bool ZQHttpString::queryStr(std::string url, std::optional<std::string> text, ZQCallbackPtr cb, ZQCallbackPtr cbEvent) {
    m_requestStr = text;
    m_responseStr.reset();
    return query(std::move(url), std::move(text), std::move(cb), std::move(cbEvent));
}

void ZQHttpString::clean() {
    ZQHttp::clean();
    m_requestStr.reset();
    m_responseStr.reset();
}

void ZQHttpString::onRequest() {
    const std::string text = m_requestStr.value_or("");
    logRequest(utf16::length(text), text);
}

void ZQHttpString::readAnswer(const char* how) {
    if (!answer().empty()) m_responseStr = ZQCommon::bytesToString(answer());
    const std::string text = m_responseStr.value_or("");
    logResponse(how, utf16::length(text), text);
}

void ZQHttpString::onResponseFail() {
    readAnswer("fail");
}

void ZQHttpString::onResponseOk() {
    readAnswer("ok");
}

bool ZQHttpData::queryData(std::string url, ZQDataPtr tree, ZQCallbackPtr cb, ZQCallbackPtr cbEvent) {
    m_requestXML = std::move(tree);
    m_responseXML = nullptr;
    return queryStr(std::move(url), m_requestXML ? std::optional(m_requestXML->toString()) : std::nullopt,
                    std::move(cb), std::move(cbEvent));
}

namespace {
// Stores the result in the caller's member, so a text that can't be parsed is replaced by an empty
// tree and not parsed again.
ZQDataPtr readOnce(ZQDataPtr& tree, const std::optional<std::string>& text) {
    if (!tree && text) tree = zqDataFromString(*text);
    if (!tree && text) tree = zqData();
    return tree;
}
}  // namespace

ZQDataPtr ZQHttpData::requestData() {
    return readOnce(m_requestXML, m_requestStr);
}

ZQDataPtr ZQHttpData::responseData() {
    return readOnce(m_responseXML, m_responseStr);
}

void ZQHttpData::clean() {
    ZQHttpString::clean();
    m_requestXML = m_responseXML = nullptr;
}

void ZQHttpData::onResponseOk() {
    ZQHttpString::onResponseOk();
    m_responseXML = m_responseStr ? zqDataFromString(*m_responseStr) : nullptr;
    // Runs before onReceive() passes m_error to the callback, so a 200 whose body gives no tree is
    // reported as error 1.
    m_error = m_responseXML ? 0 : 1;
}

}  // namespace ZQ::Common::Http
