#pragma once
#include "core/Names.h"
#include "core/ZQCallback.h"

namespace ZQ::Common {
namespace Http {
class ZQHttpString;
}

/// Reports what the client does: every event to the analytics service, and to the tracker script once that has given
/// this device an id. Also sends the player's reports to support.
class ZQTracker : public ZQObject {
public:
    // Names of the events that callbacks get when a report to support has ended, with the id of the log or the report
    // as data.
    static constexpr const char* eventLogSent = "/event/tracker/log/sent";
    static constexpr const char* eventComplaintSent = "/event/tracker/complaint/sent";
    static constexpr const char* eventProblemSent = "/event/tracker/problem/sent";

    // Take the settings from the locator's answer.
    void trackConfigure(const ZQDataPtr& tracker);
    void supportConfigure(const ZQDataPtr& support);

    /// Registers the device, unless its id is known.
    void trackInstall();
    void trackRemove();
    void trackLaunch();
    void trackShutdown();
    void trackEvent(const std::string& category, const std::string& action, const std::string& info,
                    std::int64_t error);
    void trackBuy(const std::string& category, const std::string& action, const std::string& trId,
                  const std::string& name, const std::string& purchase, const std::string& currency,
                  const std::string& cash, const std::string& amount, std::int64_t error);
    void trackScreen(const std::string& name);
    /// Sends the newest lines of the log, or `log`. eventLogSent reports the result on the event bus.
    void trackLog(const std::string& category, const std::string& ev, const std::string& info);
    void trackLog(const std::string& category, const std::string& ev, const std::string& info, const std::string& log);

    // These report only to the analytics service.
    void mirrorLaunch() const { mirrorRun("launch"); }
    void mirrorShutdown() const { mirrorRun("shutdown"); }
    void mirrorEvent(const std::string& category, const std::string& action, const std::string& info,
                     std::int64_t error) const;
    void mirrorBuy(const std::string& category, const std::string& action, const std::string& trId,
                   const std::string& name, const std::string& purchase, const std::string& currency,
                   const std::string& cash, const std::string& amount, std::int64_t error) const;

    bool isInstalled() const { return !m_id.empty(); }
    bool isLaunched() const { return isInstalled() && m_launch > 0; }
    bool isValid() const { return !trackerDisable && !trackerUrl.empty() && isInstalled(); }
    /// The id of the logged-on player; 0 before the logon.
    static std::int32_t userId();

    void sendMailToSupport(const std::string& name, const std::string& emailFrom, const std::string& emailCc,
                           const std::string& subject, const std::string& description, const std::string& logUrl,
                           ZQCallbackPtr cb);
    /// Sends the whole log with a description of the device. `lines` is only written to the log.
    void sendLogToSupport(const std::string& lines, ZQCallbackPtr cb);
    void sendComplaintToSupport(const std::string& email, const std::string& guidlog, const std::string& message,
                                std::int64_t uid, ZQCallbackPtr cb);
    void sendProblemToSupport(const std::string& email, const std::string& guidlog, const std::string& message,
                              ZQCallbackPtr cb);

    static inline bool trackerDisable = false;
    static inline std::string trackerUrl;
    static inline std::string supportMailUrl, supportProblemUrl, supportComplaintUrl, supportLogUrl, chatBanUrl;
    static inline std::string supportMailBugReport, supportMailFromDefault, supportMailBugReportCC;
    std::string m_id;
    std::int64_t m_launch = 0;

private:
    using Exchange = std::shared_ptr<Http::ZQHttpString>;

    void mirrorRun(const std::string& action) const;
    ZQDataPtr report(const std::string& cm, const std::int64_t* error) const;
    void onTrackInstall(ZQEvent& e);
    void onTrackRemove(ZQEvent& e);
    void onTrackEvent(ZQEvent& e);
    void onTrackLog(ZQEvent& e);

    Exchange exchange();
    void sendReport(const char* event, const std::string& url, const std::string& text, ZQCallbackPtr cb);
    void onReportSent(ZQEvent& e);
    void onReportRefused(ZQEvent& e);

    /// The exchanges under way. Finished ones are removed when the next report is sent.
    std::vector<Exchange> m_exchanges;
};

}  // namespace ZQ::Common
