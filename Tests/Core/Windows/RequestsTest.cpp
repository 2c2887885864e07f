/*
 * Runs the file, colour and message dialogs against a real window system and checks what they hand
 * back. A dialog call returns only once the dialog is answered, so a test first hands the answer
 * to the driver with Then() and makes the call afterwards; with the order reversed, nothing would
 * be there to answer. The path or colour is passed in as the starting value and read back from the
 * same variable. The fixture supplies two formats and a folder that already holds "old.png".
 */
#include "Core/Windows/ChooseColor.h"
#include "Core/Windows/Dialogs/FileRequest.h"
#include "Core/Windows/Dialogs/MessageBox.h"
#include "Support/WindowDriver.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

using namespace Core;
using namespace Core::Windows;
using Dialogs::FileRequest;

class RequestsTest : public testing::Test {
  protected:
    // The order counts: a name without a known ending gets the first format, so JPEG has to stay
    // in front.
    RequestsTest() {
        formats.Append(new FileRequest::FileFormat(u"JPEG (photographs)"_s, u"*.jpg;*.jpeg"_s));
        formats.Append(new FileRequest::FileFormat(u"PNG"_s, u"*.png"_s));
        std::filesystem::create_directory(folder);
        std::ofstream(folder / "old.png") << "x";
    }
    ~RequestsTest() override { std::filesystem::remove_all(folder); }

    WindowDriver& driver = WindowDriver::Get();
    // The process id keeps test runs that share the temporary folder from deleting each other's
    // files.
    std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / ("requests" + std::to_string(getpid()));
    FileRequest::FileFormats formats;
};

TEST_F(RequestsTest, ASavedFileGetsTheEndingOfItsFormat) {
    String path = String::FromNative((folder / "new").string());
    driver.Then([&] {
        driver.Screenshot(WindowHandle(), "Save");
        driver.Press("Return");
    });
    EXPECT_TRUE(FileRequest::Save(WindowHandle(), u"Save"_s, formats, path));
    EXPECT_EQ(path.ToNative(), (folder / "new.jpg").string());

    // ".1" belongs to no format and stays part of the name, while ".jpg" belongs to the other
    // format and is replaced. Both names therefore end as "Tour 2.1.png".
    for (const char* name : {"Tour 2.1", "Tour 2.1.jpg"}) {
        path = String::FromNative((folder / name).string());
        driver.Then([&] {
            // The first click opens the list by its current entry, the second picks from it.
            EXPECT_TRUE(driver.Click("JPEG (photographs) (*.jpg;*.jpeg)"));
            EXPECT_TRUE(driver.Click("PNG (*.png)"));
            EXPECT_TRUE(driver.Click("Save"));
        });
        EXPECT_TRUE(FileRequest::Save(WindowHandle(), u"Save"_s, formats, path));
        EXPECT_EQ(path.ToNative(), (folder / "Tour 2.1.png").string());
    }

    // The ending selects PNG although JPEG comes first, and it is matched without regard to case.
    // Otherwise the result would be "new.PNG.jpg" or "new.png".
    path = String::FromNative((folder / "new.PNG").string());
    driver.Then([&] { driver.Press("Return"); });
    EXPECT_TRUE(FileRequest::Save(WindowHandle(), u"Save"_s, formats, path));
    EXPECT_EQ(path.ToNative(), (folder / "new.PNG").string());

    path = String::FromNative((folder / "old").string());
    driver.Then([&] {
        EXPECT_TRUE(driver.Click("JPEG (photographs) (*.jpg;*.jpeg)"));
        EXPECT_TRUE(driver.Click("PNG (*.png)"));
        // Queued before the click on Save, because that click brings up the question. "old" itself
        // doesn't exist, so the question only comes if the check is made with the finished name
        // "old.png".
        driver.Then([&] { EXPECT_TRUE(driver.Click("Yes")); }); // the file exists
        EXPECT_TRUE(driver.Click("Save"));
    });
    EXPECT_TRUE(FileRequest::Save(WindowHandle(), u"Save"_s, formats, path));
    EXPECT_EQ(path.ToNative(), (folder / "old.png").string());

    // Picking JPEG once more applies its first pattern, which turns "both.jpeg" into "both.jpg".
    // That file exists too, so the question must be about the new name.
    for (const char* name : {"both.jpeg", "both.jpg"}) std::ofstream(folder / name) << "x";
    path = String::FromNative((folder / "both.jpeg").string());
    driver.Then([&] {
        EXPECT_TRUE(driver.Click("JPEG (photographs) (*.jpg;*.jpeg)"));
        EXPECT_TRUE(driver.Click("JPEG (photographs) (*.jpg;*.jpeg)"));
        driver.Then([&] { EXPECT_TRUE(driver.Click("Yes")); });
        EXPECT_TRUE(driver.Click("Save"));
    });
    EXPECT_TRUE(FileRequest::Save(WindowHandle(), u"Save"_s, formats, path));
    EXPECT_EQ(path.ToNative(), (folder / "both.jpg").string()) << "though the list had the other one selected";
}

TEST_F(RequestsTest, AFileIsSavedUnderItsWholeNameInAFolderThatIsThere) {
    // Double quotes become single ones and the rest of the name is kept.
    String path = String::FromNative((folder / "Musical \"Evita\"").string());
    driver.Then([&] { driver.Press("Return"); });
    EXPECT_TRUE(FileRequest::Save(WindowHandle(), u"Save"_s, formats, path));
    EXPECT_EQ(path.ToNative(), (folder / "Musical 'Evita'.jpg").string());

    // "gone" is never created, so the request falls back to the folder above it and keeps the file
    // name.
    path = String::FromNative((folder / "gone" / "Tour.png").string());
    driver.Then([&] { driver.Press("Return"); });
    EXPECT_TRUE(FileRequest::Save(WindowHandle(), u"Save"_s, formats, path));
    EXPECT_EQ(path.ToNative(), (folder / "Tour.png").string());
}

TEST_F(RequestsTest, ADismissedRequestChangesNothing) {
    String path = String::FromNative((folder / "old.png").string());
    driver.Then([&] { driver.Press("Escape"); });
    EXPECT_FALSE(FileRequest::Open(WindowHandle(), u"Open"_s, formats, path));
    EXPECT_EQ(path.ToNative(), (folder / "old.png").string());

    Types::Color color(1, 2, 3, 4);
    driver.Then([&] { driver.Press("Escape"); });
    EXPECT_FALSE(ChooseColor::Show(WindowHandle(), color));
    // Accepting without a change must keep all four components, the last one included. The
    // comparison below also covers the dismissed call before it, as both work on the same colour.
    driver.Then([&] { driver.Press("Return"); });
    EXPECT_TRUE(ChooseColor::Show(WindowHandle(), color));
    EXPECT_EQ(color, Types::Color(1, 2, 3, 4));
}

TEST_F(RequestsTest, AMessageReturnsTheButton) {
    // Returns the index of the button in the list: 0 for Save, 1 for Discard, 2 for Cancel. Return
    // answers with the first and Escape with the last. The text has characters that are special in
    // markup.
    auto ask = [&](std::function<void()> answer) {
        driver.Then(answer);
        return Dialogs::MessageBox::Show(WindowHandle(), u"Close"_s, u"Save changes to <Stage & hall>?"_s,
                                         Dialogs::MessageBox::Icon::Question, {u"Save"_s, u"Discard"_s, u"Cancel"_s});
    };
    EXPECT_EQ(ask([&] {
                  driver.Screenshot(WindowHandle(), "Message");
                  driver.Press("Return");
              }),
              0);
    EXPECT_EQ(ask([&] { EXPECT_TRUE(driver.Click("Discard")); }), 1);
    EXPECT_EQ(ask([&] { driver.Press("Escape"); }), 2);
}

TEST_F(RequestsTest, TheNextOneIsAskedByTheSameWindow) {
    Window* pane = Window::Create(std::make_unique<Window>(), WindowHandle(), u"Pane"_s, 0, 100, 100, 400, 300);
    pane->Show();
    pane->SetFocus();
    // Lets the focus really arrive at the pane before the message takes it away. There is no such
    // wait after the message, since the focus must be back as soon as Show() returns.
    driver.Settle();
    driver.Then([&] { driver.Press("Return"); });
    Dialogs::MessageBox::Show(*pane, u"Close"_s, u"Save changes?"_s, Dialogs::MessageBox::Icon::Question, {u"Save"_s});
    EXPECT_TRUE(pane->HasFocus()) << "though the desktop may not have given it back yet";
    pane->Destroy();
}
