#include "Core/Windows/Dialogs/FileRequest.h"

#include "Core/Windows/ModalLoop.h"
#include "Core/Windows/Native.h"

#include <QFileDialog>

namespace Core::Windows::Dialogs {

/// "Pictures (*.png;*.jpg) (*.png *.jpg)": the dialog hides the last part, which is for itself.
static QString GetFilter(const FileRequest::FileFormat& format) {
    QString pattern = Native::ToQt(format.pattern);
    QString filter = Native::ToQt(format.description);
    if (format.showPattern) filter += " (" + pattern + ")";
    return filter + " (" + pattern.replace(';', ' ') + ")";
}

/// "png" for "*.png;*.jpg".
static QString GetSuffix(const FileRequest::FileFormat& format) {
    QString first = Native::ToQt(format.pattern).section(';', 0, 0, QString::SectionSkipEmpty);
    return first.startsWith("*.") ? first.mid(2) : QString();
}

static void Prepare(QFileDialog& dialog, const FileRequest::FileFormats& formats, const String& path) {
    QStringList filters;
    for (const FileRequest::FileFormat* format : formats) filters += GetFilter(*format);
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
        qsizetype chosen = dialog.nameFilters().indexOf(dialog.selectedNameFilter());
        if (chosen >= 0) dialog.setDefaultSuffix(GetSuffix(*formats[size_t(chosen)]));
    };
    QObject::connect(&dialog, &QFileDialog::filterSelected, follow);
    follow();
    return Run(dialog, owner, path);
}

} // namespace Core::Windows::Dialogs
