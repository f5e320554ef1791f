#pragma once
#include "core/Names.h"
#include "engine/WeakRef.h"
#include "models/Stored.h"

namespace ZQ::Models {

/// A photo of a user's album. Lists of albums contain only ids; the rest is loaded when it is needed.
class ZQMUserPhoto : public Stored {
public:
    using Stored::Stored;
    /// The shared record of an id.
    static std::shared_ptr<ZQMUserPhoto> zqPhoto(std::int32_t id, const std::shared_ptr<ZQMUser>& user = nullptr);
    /// The same, with the name of its file.
    static std::shared_ptr<ZQMUserPhoto> zqPhoto(std::int32_t id, const std::string& url);
    /// The shared record that the data is about, filled from it.
    static std::shared_ptr<ZQMUserPhoto> photoFromData(const ZQDataPtr& photo);

    /// The event that is sent when the details have arrived, or with an error if they haven't.
    std::string eventInfoName() const;
    /// Whether the details are known and fresh, so that no request is needed.
    bool skipQuery() const;

    const std::string& m_title() const { return title_; }
    void m_title(std::string title);
    /// The image's address.
    const std::string& m_url() const { return url_; }
    void m_url(std::string url);
    const engine::WeakRef<ZQMUser>& m_user() const { return user_; }
    void m_user(const std::shared_ptr<ZQMUser>& user);

    std::int64_t m_lastUpdate = 0;

private:
    std::string title_, url_;
    engine::WeakRef<ZQMUser> user_;
};

}  // namespace ZQ::Models

using ZQ::Models::ZQMUserPhoto;
