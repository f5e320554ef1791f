#pragma once
#include <functional>

#include "engine/Template.h"
#include "ui/ZQVModal.h"

namespace engine {
class LayoutElement;
}

namespace ZQ::Models {
class ZQMNews;
}
using ZQ::Models::ZQMNews;

class ZQVModalNews;

class ZQVNewsCell : public ZQVObject {
public:
    using onCellPress = std::function<void(const std::shared_ptr<ZQMNews>&)>;

    void setModel(const std::shared_ptr<ZQMNews>& item);
    /// Called when the text has come.
    void update();
    virtual void onPress();

    engine::WeakRef<engine::Text> m_name, m_content, m_time;
    onCellPress onCellPressDelegate;
    std::shared_ptr<ZQMNews> m_model;
    /// The modal in which it is read; the text may come later.
    engine::WeakRef<ZQVModalNews> m_open;
};

/// The latest news, the newest first; a touch shows one whole.
class ZQVNews : public ZQVObject {
public:
    void onStart() override;

    engine::WeakRef<engine::Text> m_title;
    engine::WeakRef<engine::Object> m_newsPlace;
    engine::Template<ZQVNewsCell> m_newsPrefab;
    std::vector<std::shared_ptr<ZQMNews>> m_list;

private:
    void onList(ZQEvent& e);
    void showList();
    void createItem(const std::shared_ptr<ZQMNews>& item);
};

/// A text to read, with its title.
class ZQVModalNews : public ZQVModal {
public:
    void setLabes(const std::string& title, const std::string& descr, const std::string& ok);
    void onOkPress();
    void onHardBackButtonPress() override { onOkPress(); }

    engine::WeakRef<engine::Text> titleLabel, descrLabel, okButtonLabel;
    engine::WeakRef<engine::LayoutElement> View;

protected:
    void engineUpdate() override;
};
