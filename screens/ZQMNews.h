#pragma once
#include "core/ZQMObject.h"

class ZQVNewsCell;
namespace ZQ::Common::Http {
class ZQHttp;
}

namespace ZQ::Models {

/// A piece of news. Its text comes after its title, and then updates the cell that shows it.
class ZQMNews : public ZQMObject {
public:
    using ZQMObject::ZQMObject;
    void download();

    std::string m_name, m_content, m_time, m_path;
    engine::WeakRef<ZQVNewsCell> m_cell;

private:
    void onText(ZQEvent& e);
    std::shared_ptr<Common::Http::ZQHttp> request_;
};

}  // namespace ZQ::Models

using ZQ::Models::ZQMNews;
