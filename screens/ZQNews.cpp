#include "screens/ZQNews.h"

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "screens/ZQMNews.h"
#include "screens/ZQVNews.h"
#include "services/ZQHttp.h"
#include "session/ZQSession.h"

namespace ZQ::Modules::News {

static std::string address(const std::string& file) {
    return fmt::format("https://{}/xml/news/{}/{}.xml", ZQSession::getUrlImg(), ZQApplication::app()->projectId(),
                       file);
}

/// The answer's text; nothing after an error. An error page has a text, too.
static std::optional<std::string> textOf(const ZQEvent& e) {
    const auto* http = e.m_data.as<ZQHttp>();
    if (!http || e.isError() || http->code() < 200 || http->code() > 299) return {};
    return http->response();
}

bool ZQNews::onCreate() {
    return ZQObject::onCreate() && eventSign(ZQSession::eventLocator, &ZQNews::onLocator);
}

/// Asks later: the connection that is open now is for the session's next request. On a slow network a new connection
/// would take too long for that, but not for the news.
void ZQNews::onLocator(ZQEvent&) {
    callbackDelay(&ZQNews::onAsk);
}

void ZQNews::onAsk(ZQEvent&) {
    m_path = address(ZQApplication::app()->language());
    request_ = std::make_shared<ZQHttp>();
    request_->create();
    request_->query(m_path, zqCallback(this, &ZQNews::onList));
}

void ZQNews::onList(ZQEvent& e) {
    const auto text = textOf(e);
    if (!text) return;
    m_newsData = *text;
    onGetNewsList();
}

/// The file holds several elements, without a root element around them.
void ZQNews::onGetNewsList() {
    m_news.clear();
    for (const std::string& piece : ZQCommon::stringToArray(m_newsData, ">")) {
        const auto node = piece.size() > 1 ? zqDataFromString(piece + ">") : nullptr;
        const std::int32_t id = node ? node->attrInt("id") : 0;
        if (id < 1 || m_news.contains(std::to_string(id))) continue;
        auto item = std::make_shared<Models::ZQMNews>(id);
        item->m_name = ZQCommon::urlDecode(node->attr("name").value_or(""));
        const std::string time = ZQCommon::urlDecode(node->attr("time").value_or(""));
        item->m_time = time.substr(0, time.find(' '));
        item->m_path = address(std::to_string(id));
        m_news[std::to_string(id)] = item;
        item->download();
    }
    eventSend(eventList, this);
}

std::vector<std::shared_ptr<Models::ZQMNews>> ZQNews::news() const {
    std::vector<std::shared_ptr<Models::ZQMNews>> all;
    for (const auto& [id, item] : m_news) all.push_back(item);
    return all;
}

}  // namespace ZQ::Modules::News

namespace ZQ::Models {

void ZQMNews::download() {
    request_ = std::make_shared<ZQHttp>();
    request_->create();
    request_->query(m_path, zqCallback(this, &ZQMNews::onText));
}

void ZQMNews::onText(ZQEvent& e) {
    const auto text = Modules::News::textOf(e);
    if (!text) return;
    m_content = ZQCommon::urlDecode(*text);
    if (m_cell) m_cell->update();
}

}  // namespace ZQ::Models
