#include "Core/Windows/Native.h"

#include "Core/CriticalSection.h"
#include "Core/Windows/ModalLoop.h"
#include "Core/Windows/Toolkit.h"
#include "Core/Windows/Window.h"

#include <QApplication>
#include <QWidget>
#include <deque>
#include <unordered_map>

namespace Core::Windows {

namespace {

struct Entry {
    QWidget* widget;
    DragAndDropWindow* object;
    bool gated;
    uint32_t dpi;
    bool visible = false;
    bool repaint = false;
};

struct PostedCall {
    WindowHandle window;
    std::function<void()> call;
    uint64_t number;
};

/// Never destroyed, since late threads may still ask.
struct Table {
    CriticalSection lock; // guards everything but the identifiers
    std::unordered_map<uint64_t, Entry> entries;
    uint64_t lastId = 0;
    std::deque<PostedCall> posted;
    uint64_t lastPosted = 0;
    bool waking = false;
    std::unordered_map<const QObject*, uint64_t> ids; // main thread only
};

Table& GetTable() {
    static Table& table = *new Table;
    return table;
}

Native::Call* innermostCall = nullptr;

} // namespace

WindowHandle Native::Register(QWidget* widget, DragAndDropWindow* object, bool gated) {
    Table& table = GetTable();
    CriticalSectionGuard guard(table.lock);
    uint64_t id = ++table.lastId;
    table.entries[id] = {widget, object, gated, uint32_t(widget->logicalDpiX())};
    table.ids[widget] = id;
    return WindowHandle(id);
}

/// Calls the function with the entry of a window that exists; otherwise the result is a default one.
template<class F>
static auto WithEntry(uint64_t id, F&& function) -> decltype(function(std::declval<Entry&>())) {
    Table& table = GetTable();
    CriticalSectionGuard guard(table.lock);
    auto found = table.entries.find(id);
    return found == table.entries.end() ? decltype(function(found->second))() : function(found->second);
}

QWidget* Native::GetWidget(WindowHandle window) {
    return WithEntry(window.id_, [](Entry& entry) { return entry.widget; });
}

DragAndDropWindow* Native::GetObject(WindowHandle window) {
    return WithEntry(window.id_, [](Entry& entry) { return entry.object; });
}

void Native::SetVisible(WindowHandle window, bool visible) {
    WithEntry(window.id_, [=](Entry& entry) { entry.visible = visible; });
}

void Native::SetDpi(WindowHandle window, uint32_t dpi) {
    WithEntry(window.id_, [=](Entry& entry) { entry.dpi = dpi; });
}

WindowHandle::operator bool() const {
    return WithEntry(id_, [](Entry&) { return true; });
}

bool WindowHandle::IsVisible() const {
    return WithEntry(id_, [](Entry& entry) { return entry.visible; });
}

uint32_t WindowHandle::GetDpi() const {
    uint32_t dpi = WithEntry(id_, [](Entry& entry) { return entry.dpi; });
    return dpi ? dpi : 96;
}

WindowHandle Native::FindHandle(const QObject* widget) {
    const auto& ids = GetTable().ids;
    for (; widget; widget = widget->parent()) {
        auto found = ids.find(widget);
        if (found != ids.end()) return WindowHandle(found->second);
    }
    return {};
}

bool Native::IsInside(const QWidget* widget, const QWidget* tree) {
    while (widget && widget != tree) widget = widget->parentWidget();
    return widget != nullptr;
}

Native::Call::Call(WindowHandle window)
    : widget_(GetWidget(window))
    , outer_(std::exchange(innermostCall, this)) {}

Native::Call::~Call() {
    innermostCall = outer_;
    // The toolkit below may still stand in one of the widgets' own functions, so they go with the event loop's next
    // turn.
    for (QWidget* widget : doomedWidgets_) widget->deleteLater();
}

Native::Handler::Handler(WindowHandle window)
    : call_(window) {
    if (WithEntry(window.id_, [](Entry& entry) { return entry.gated; })) gate_.emplace();
}

void Native::Destroy(WindowHandle window) {
    QWidget* widget = GetWidget(window);
    // A window that is being destroyed has no object any more.
    std::unique_ptr<DragAndDropWindow> object(
        WithEntry(window.id_, [](Entry& entry) { return std::exchange(entry.object, nullptr); }));
    if (!object) return;
    Call call(window);
    call.destroys_ = true;
    CancelDrag(window);
    if (auto* toolkitWindow = dynamic_cast<Window*>(object.get())) {
        Handler handler(window);
        Window::Event event{window};
        toolkitWindow->OnDestroy(event);
    }
    for (QWidget* child : widget->findChildren<QWidget*>()) {
        if (GetTable().ids.contains(child)) Destroy(FindHandle(child));
    }
    widget->hide();
    // What is still focused must hear that it no longer is while its object exists.
    if (QWidget* focus = QApplication::focusWidget(); IsInside(focus, widget)) focus->clearFocus();
    {
        Table& table = GetTable();
        CriticalSectionGuard guard(table.lock);
        table.entries.erase(window.id_);
        table.ids.erase(widget);
    }
    ModalLoop::EndDestroyed();

    Call* outermost = &call;
    for (Call* outer = call.outer_; outer; outer = outer->outer_) {
        // Controls of a window that goes as a whole go together, since widgets tell each other of their end.
        if (outer->destroys_ || IsInside(outer->widget_, widget)) outermost = outer;
    }
    outermost->doomedWidgets_.push_back(widget);
    outermost->doomedObjects_.push_back(std::move(object));
}

void WindowHandle::Destroy() const {
    if (Toolkit::IsMainThread()) {
        Native::Destroy(*this);
    } else {
        PostCallback([window = *this] { Native::Destroy(window); });
    }
}

void Native::DestroyAll() {
    while (!GetTable().ids.empty()) Destroy(WindowHandle(GetTable().ids.begin()->second));
}

void WindowHandle::PostCallback(std::function<void()> call) const {
    Table& table = GetTable();
    {
        CriticalSectionGuard guard(table.lock);
        if (!table.entries.contains(id_)) return;
        table.posted.push_back({*this, std::move(call), ++table.lastPosted});
    }
    Native::WakePosted();
}

void Native::WakePosted() {
    Table& table = GetTable();
    CriticalSectionGuard guard(table.lock);
    QCoreApplication* application = QCoreApplication::instance();
    if (!application || std::exchange(table.waking, true)) return;
    QCoreApplication::postEvent(application, new QEvent(QEvent::User));
}

void Native::RequestRepaint(WindowHandle window) {
    if (!WithEntry(window.id_, [](Entry& entry) { return std::exchange(entry.repaint, true); })) WakePosted();
}

/// The oldest call up to the given number that no modal dialog holds back.
static std::optional<PostedCall> TakePosted(uint64_t last, WindowHandle window) {
    Table& table = GetTable();
    CriticalSectionGuard guard(table.lock);
    for (auto posted = table.posted.begin(); posted != table.posted.end() && posted->number <= last; ++posted) {
        if (ModalLoop::IsBlocked(posted->window)) continue;
        if (window != WindowHandle() && posted->window.GetTopLevel() != window.GetTopLevel()) continue;
        std::optional<PostedCall> taken(std::move(*posted));
        table.posted.erase(posted);
        return taken;
    }
    return {};
}

void Native::ServePosted(WindowHandle window) {
    Table& table = GetTable();
    uint64_t last;
    {
        CriticalSectionGuard guard(table.lock);
        table.waking = false;
        last = table.lastPosted;
        for (auto& [id, entry] : table.entries) {
            if (std::exchange(entry.repaint, false)) entry.widget->update();
        }
    }
    // What is posted from now on gets a turn of its own, so that input comes in between.
    while (std::optional<PostedCall> posted = TakePosted(last, window)) {
        Handler handler(posted->window);
        if (posted->window) posted->call();
    }
}

} // namespace Core::Windows
