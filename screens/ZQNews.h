#pragma once
#include <vector>

#include "core/Names.h"
#include "core/ZQObject.h"
#include "models/OrderedMap.h"

namespace ZQ::Common::Http {
class ZQHttp;
}
namespace ZQ::Models {
class ZQMNews;
}

namespace ZQ::Modules::News {

/// The club's news, fetched again whenever the locator has answered: a list, and a short file for each piece.
class ZQNews : public ZQObject {
public:
    static constexpr const char* eventList = "/event/news/list";

    bool onCreate() override;
    /// In the order of the server's list.
    std::vector<std::shared_ptr<Models::ZQMNews>> news() const;

    std::string m_path, m_newsData;
    Models::OrderedMap<std::shared_ptr<Models::ZQMNews>> m_news;

private:
    void onLocator(ZQEvent& e);
    void onAsk(ZQEvent& e);
    void onList(ZQEvent& e);
    void onGetNewsList();
    std::shared_ptr<Common::Http::ZQHttp> request_;
};

}  // namespace ZQ::Modules::News
