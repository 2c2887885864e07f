/*
 * Shows HTML in a QTextBrowser and hands requests for a context menu to an optional handler, which
 * must outlive the widget because only its pointer is kept.
 */
#include "Core/Windows/Controls/WebBrowser.h"

#include "Core/Windows/Native.h"

#include <QTextBrowser>

namespace Core::Windows::Controls {

WebBrowser* WebBrowser::Create(WindowHandle parent, WebBrowserHandler* handler) {
    QWidget* host = Native::GetWidget(parent);
    if (!host) return nullptr;
    auto* browser = new QTextBrowser(host);
    browser->setOpenExternalLinks(true);
    // Only the custom policy makes Qt emit the signal connected below; without a handler there is
    // no menu at all.
    browser->setContextMenuPolicy(handler ? Qt::CustomContextMenu : Qt::NoContextMenu);
    auto* result = new WebBrowser;
    result->Attach(browser);
    QObject::connect(browser, &QWidget::customContextMenuRequested, [handler, result, window = WindowHandle(*result)] {
        Native::Handler scope(window);
        if (handler && window) handler->ContextMenu(result, window);
    });
    return result;
}

void WebBrowser::ShowHtml(const String& text) {
    static_cast<QTextBrowser*>(Native::GetWidget(*this))->setHtml(Native::ToQt(text));
}

} // namespace Core::Windows::Controls
