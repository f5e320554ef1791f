#pragma once
#include "screens/ZQSCategory.h"

/// The club's first category, where every player arrives. It reads the lobby's tree from the navigator's data; going
/// back from here means to log out.
class ZQSLobby : public ZQSCategory {
public:
    void onStart() override;
    void OnZQSceneCreate() override;
    void OnZQSceneOpen() override;
    void OnZQSceneShowBegin() override;
    void OnZQSceneShowEnd() override;
    void onNavbarBackButtonPress() override;

    /// The root of the tree, kept as long as the client runs.
    static inline std::shared_ptr<ZQMCategory> s_lobby;
    /// A game that opens by itself once the lobby stands.
    std::shared_ptr<ZQMCategory> m_cat;

private:
    void read(const ZQData& space);
    /// Whether the root was read: entries before it in the file belong to no category.
    bool rootRead_ = false;
    /// Seconds after a return by "Back" in which the button to log out asks first.
    static constexpr double asksFor = 5;
    double cameBack_ = -asksFor;  // time of the last such return
};
