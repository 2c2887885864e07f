#include "Core/Windows/Dialogs/FileRequest.h"

#include "Core/Windows/ModalLoop.h"
#include "Core/Windows/Native.h"

#include <QFileDialog>

namespace Core::Windows::Dialogs {

static QString GetTitle(const FileRequest::FileFormat& format) {
    String title = format.description;
    if (format.showPattern) title = title + u" (" + format.pattern + u")";
    return Native::ToQt(title);
}

/// "png" for "*.png;*.jpg".
static QString GetSuffix(const FileRequest::FileFormat& format) {
    QString first = Native::ToQt(format.pattern).section(';', 0, 0, QString::SectionSkipEmpty);
    return first.startsWith("*.") ? first.mid(2) : QString();
}

static void Prepare(QFileDialog& dialog, const FileRequest::FileFormats& formats, const String& path) {
    QStringList filters;
    // The dialog hides the last parentheses, which are for itself.
    for (const FileRequest::FileFormat* format : formats) {
        filters += GetTitle(*format) + " (" + Native::ToQt(format->pattern).replace(';', ' ') + ")";
    }
    dialog.setOptions(QFileDialog::DontUseNativeDialog | QFileDialog::HideNameFilterDetails);
    dialog.setNameFilters(filters);
    if (!path.IsEmpty()) dialog.selectFile(Native::ToQt(path));
}

static bool Run(QFileDialog& dialog, WindowHandle owner, String& path) {
    ModalScope scope(owner);
    if (dialog.exec() != QDialog::Accepted || dialog.selectedFiles().isEmpty()) return false;
    path = Native::FromQt(dialog.selectedFiles()[0]);
    return true;
}

bool FileRequest::Open(WindowHandle owner, const String& title, const FileFormats& formats, String& path) {
    QFileDialog dialog(Native::GetWidget(owner), Native::ToQt(title));
    dialog.setFileMode(QFileDialog::ExistingFile);
    Prepare(dialog, formats, path);
    return Run(dialog, owner, path);
}

bool FileRequest::Save(WindowHandle owner, const String& title, const FileFormats& formats, String& path) {
    QFileDialog dialog(Native::GetWidget(owner), Native::ToQt(title));
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    Prepare(dialog, formats, path);
    // The ending belongs to the chosen format, and the question about an existing file is about the complete name.
    auto follow = [&] {
        for (const FileFormat* format : formats) {
            if (GetTitle(*format) == dialog.selectedNameFilter()) dialog.setDefaultSuffix(GetSuffix(*format));
        }
    };
    QObject::connect(&dialog, &QFileDialog::filterSelected, follow);
    follow();
    return Run(dialog, owner, path);
}

} // namespace Core::Windows::Dialogs
