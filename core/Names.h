/*
 * Lets headers name pointers, references and parameters of these classes without including their
 * definitions, which avoids include cycles. The using declarations then lift each class into the
 * global namespace, so no other global type may take one of these names. Code that creates an
 * object, calls a member or derives from a class must include the header that defines it.
 */
#pragma once
#include <memory>

// Forward declarations of the services and models that most files pass around.

namespace ZQ::Common {
class ZQApplication;
class ZQApplicationUpdator;
// An incomplete type is enough to declare, copy and destroy a ZQDataPtr, because a shared_ptr
// fixes its deleter when it takes ownership.
class ZQData;
class ZQGameCenter;
class ZQImage;
class ZQLocalizator;
class ZQPush;
class ZQSocial;
class ZQStateMachine2;
class ZQTracker;
class ZQVRoot;
class ZQWebBridge;
}  // namespace ZQ::Common
namespace ZQ::Common::Asset {
// The namespace must match the one of the class's definition. A wrong one would declare a second,
// separate type, and the using declaration would bind to that.
class ZQAssetStorage;
}
namespace ZQ::Common::Events {
class ZQEventManager;
}
namespace ZQ::Common::Http {
class ZQHttp;
class ZQHttpData;
}  // namespace ZQ::Common::Http
namespace ZQ::Common::Sound {
class ISounds;
}
namespace ZQ::Models {
class ZQMRoom;
class ZQMTable;
class ZQMUser;
}  // namespace ZQ::Models
namespace ZQ::Modules {
class ZQApplicationBase;
}
namespace ZQ::Modules::Bank {
class ZQBank;
}
namespace ZQ::Modules::Chat {
class ZQContact;
}
namespace ZQ::Modules::Modal {
class ZQVModalManager;
}
namespace ZQ::Modules::Navigator {
class ZQVNavigator;
}
namespace ZQ::Modules::News {
class ZQNews;
}
namespace ZQ::Modules::Session {
class ZQSession;
class ZQSessionRequest;
}  // namespace ZQ::Modules::Session
namespace ZQ::Modules::Storage {
class ZQStorage;
}

using ZQ::Common::ZQApplication;
using ZQ::Common::ZQApplicationUpdator;
using ZQ::Common::ZQData;
using ZQ::Common::ZQGameCenter;
using ZQ::Common::ZQImage;
using ZQ::Common::ZQLocalizator;
using ZQ::Common::ZQPush;
using ZQ::Common::ZQSocial;
using ZQ::Common::ZQStateMachine2;
using ZQ::Common::ZQTracker;
using ZQ::Common::ZQVRoot;
using ZQ::Common::ZQWebBridge;
using ZQ::Common::Asset::ZQAssetStorage;
using ZQ::Common::Events::ZQEventManager;
using ZQ::Common::Http::ZQHttp;
using ZQ::Common::Http::ZQHttpData;
using ZQ::Common::Sound::ISounds;
using ZQ::Models::ZQMRoom;
using ZQ::Models::ZQMTable;
using ZQ::Models::ZQMUser;
using ZQ::Modules::ZQApplicationBase;
using ZQ::Modules::Bank::ZQBank;
using ZQ::Modules::Chat::ZQContact;
using ZQ::Modules::Modal::ZQVModalManager;
using ZQ::Modules::Navigator::ZQVNavigator;
using ZQ::Modules::News::ZQNews;
using ZQ::Modules::Session::ZQSession;
using ZQ::Modules::Session::ZQSessionRequest;
using ZQ::Modules::Storage::ZQStorage;

using ZQDataPtr = std::shared_ptr<ZQData>;
