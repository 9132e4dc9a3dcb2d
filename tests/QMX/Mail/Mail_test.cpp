#include "QMX/publ/Mail/Mail.h"

#include <gmock/gmock.h>

#include <chrono>
#include <csignal>
#include <filesystem>
#include <future>
#include <regex>

#include "tests/support/qmx/ChildProcess.h"
#include "tests/support/qmx/ScopedEnvironment.h"
#include "tests/support/qmx/TempFolder.h"

namespace qmx::test {
namespace {

using namespace std::string_literals;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

constexpr char const* kUrl = "smtp://127.0.0.1";
constexpr int kTimeout = 30;

struct Server {
    explicit Server(char const* mode) : process({"/usr/bin/python3", SMTP_SERVER_SCRIPT, received.path(), mode}) {}

    Mail NewMail(bool useTLS = false, int timeout = kTimeout) const {
        return {"to@x.test", "me@here.test", kUrl, port, useTLS, timeout};
    }

    TempFolder const received;
    ChildProcess process;
    int const port = std::stoi(process.ReadLine());
};

MailMessage NewMessage() {
    MailMessage message;
    message.from = "me@here.test";
    message.to = "a@x.test, b@x.test";
    message.subject = "Hello";
    return message;
}

std::string ContentOf(MailMessage const& message) {
    std::string const text = message.Compose(0);
    return text.substr(text.find("Content-Type"));
}

TEST(MailMessage, WithoutContentItIsOnlyHeaders) {
    MailMessage message = NewMessage();
    message.cc = "c@x.test";
    message.bcc = "d@x.test";
    EXPECT_THAT(message.Compose(86400),
                testing::MatchesRegex("Subject: Hello\r\n"
                                      "Return-Path: me@here.test\r\n"
                                      "Message-ID: <4672692c[0-9a-f]{54}[0-9]{2,12}@here.test>\r\n"
                                      "Date: Fri, 02 Jan 1970 00:00:00 \\+0000\r\n"
                                      "From: me@here.test\r\n"
                                      "X-Mailer: Kestrimor\r\n"
                                      "MIME-Version: 1.0\r\n"
                                      "To: a@x.test, b@x.test\r\n"
                                      "CC: c@x.test\r\n"));
    message.bcc = ",\td@x.test ,, ";
    EXPECT_THAT(message.Recipients(), ElementsAre("a@x.test", "b@x.test", "c@x.test", "d@x.test"));
}

TEST(MailMessage, TheEnvelopeTakesOnlyAddresses) {
    MailMessage message = NewMessage();
    // What is no name with an address is the server's to refuse.
    for (auto const& [mailbox, address] :
         {std::pair{"a@x.test", "a@x.test"},
          {"postmaster", "postmaster"},
          {"<a@x.test>", "a@x.test"},
          {"J\u00F6rg <a@x.test>", "a@x.test"},
          {R"("Lee, Ann" <a@x.test>)", "a@x.test"},
          {R"("a@x.test > b; c" <a@x.test>)", "a@x.test"},
          {R"("Ann \"Annie\" Lee, \\" <a@x.test>)", "a@x.test"},
          {R"(5" <a@x.test>)", R"(5" <a@x.test>)"},
          {"<>", "<>"},
          {"Ann <>", "Ann <>"},
          {"Ann <a@x.test", "Ann <a@x.test"},
          {"> a <", "> a <"},
          {"<a@x.test> <b@x.test>", "<a@x.test> <b@x.test>"},
          {"a@x.test\tAnn <b@x.test>", "a@x.test\tAnn <b@x.test>"},
          {"Lee; Ann <b@x.test>", "Lee; Ann <b@x.test>"},
          {R"("a@x.test Ann <b@x.test>)", R"("a@x.test Ann <b@x.test>)"},
          {R"("Lee; a@x.test; "Ann <b@x.test>)", R"("Lee; a@x.test; "Ann <b@x.test>)"}}) {
        message.from = mailbox;
        EXPECT_EQ(message.Sender(), address) << mailbox;
        message.to = mailbox + " , ,Bob <b@x.test>"s;
        EXPECT_THAT(message.Recipients(), ElementsAre(address, "b@x.test")) << mailbox;
        EXPECT_THAT(message.Compose(0), HasSubstr("\r\nFrom: "s + mailbox + "\r\n"));
    }
    message.to = R"("a@x.test, b@x.test")";  // No name, so that the server sees both and refuses them.
    EXPECT_THAT(message.Recipients(), ElementsAre(R"("a@x.test)", R"(b@x.test")"));
}

TEST(MailMessage, ContentIsPlainTextUntilThereIsAnAttachment) {
    MailMessage message = NewMessage();
    message.body = "text";
    EXPECT_EQ(ContentOf(message), "Content-Type: text/plain; charset=us-ascii\r\n\r\ntext");
    message.body = "Gr\u00FC\u00DFe";
    EXPECT_EQ(ContentOf(message),
              "Content-Type: text/plain; charset=UTF-8\r\n"
              "Content-Transfer-Encoding: 8bit\r\n\r\nGr\u00FC\u00DFe");

    message.body = "text";
    message.attachments.push_back({"", "YQ=="});
    EXPECT_EQ(ContentOf(message),
              "Content-Type: multipart/mixed;\r\n boundary=\"------------000407030207070300090807\"\r\n\r\n"
              "This is a multi-part message in MIME format.\r\n"
              "--------------000407030207070300090807\r\n"
              "Content-Type: text/plain; charset=UTF-8; format=flowed\r\n"
              "Content-Transfer-Encoding: 8bit\r\n\r\n"
              "text\r\n"
              "\r\n--------------000407030207070300090807\r\n"
              "Content-Type: application/octet-stream;\r\n name=\"file\"\r\n"
              "Content-Transfer-Encoding: base64\r\n"
              "Content-Disposition: attachment;\r\n filename=\"file\"\r\n\r\n"
              "YQ=="
              "\r\n--------------000407030207070300090807--\r\n");
}

TEST(MailMessage, BareLineEndsBecomeCrLf) {
    MailMessage message = NewMessage();
    message.body = "a\n.\nb\r.\r\n\n\r";
    std::string const lines = "\r\n\r\na\r\n.\r\nb\r\n.\r\n\r\n\r\n";
    EXPECT_THAT(ContentOf(message), testing::EndsWith(lines));

    message.attachments.push_back({"", "YWJj\nZA=="});
    EXPECT_THAT(ContentOf(message), testing::AllOf(HasSubstr(lines), HasSubstr("YWJj\r\nZA==")));
}

TEST(MailMessage, OnlyABodyWithALineThatNoServerTakesGoesAsBase64) {
    MailMessage message = NewMessage();
    message.body = std::string(998, 'x') + "\n" + std::string(998, 'x');
    EXPECT_THAT(ContentOf(message), testing::EndsWith("x\r\n" + std::string(998, 'x')));
    message.body += "x";
    EXPECT_THAT(ContentOf(message), testing::StartsWith("Content-Type: text/plain; charset=UTF-8\r\n"
                                                        "Content-Transfer-Encoding: base64\r\n\r\neHh4"));
}

TEST(Mail, LongLinesArriveAsGiven) {
    Server server("plain");
    std::string subject = "Long", body, base64, to = "a@x.test", recipients = to;
    for (int i = 0; i < 300; ++i) {
        subject += " word";
        body += "Gr\u00F6\u00DFe, ";
        base64 += "YWJj";
        to += ",a@x.test";
        recipients += " a@x.test";
    }
    Mail mail(to.c_str(), "me@here.test", kUrl, server.port, false, kTimeout);
    mail.put_Subject(subject.c_str());
    for (bool const isAttached : {false, true}) {
        mail.put_Body((body + "\n.\nend").c_str());
        if (isAttached) mail.put_Attachment(base64, "long");
        ASSERT_TRUE(mail.send()) << mail.get_mail_error();
        EXPECT_EQ(server.received.Read("body"), body + "\r\n.\r\nend");
    }
    EXPECT_THAT(server.received.Read("long"), testing::AllOf(testing::SizeIs(900), testing::EndsWith("abcabc")));
    EXPECT_EQ(server.received.Read("envelope"), "me@here.test > " + recipients);
    std::string const unfolded = std::regex_replace(server.received.Read("raw"), std::regex("\r\n "), " ");
    EXPECT_THAT(unfolded, HasSubstr("Subject: " + subject + "\r\n"));
}

TEST(Mail, LongBodyWithLineFeedsArrivesLineByLine) {
    Server server("plain");
    std::string body, expected;
    for (int i = 0; i < 1000; ++i) {
        body += ".line\n";
        expected += ".line\r\n";
    }
    Mail mail = server.NewMail();
    mail.put_Body(body.c_str());
    ASSERT_TRUE(mail.send()) << mail.get_mail_error();
    EXPECT_TRUE(server.received.Read("body") == expected);
}

TEST(Mail, ArrivesWithItsFilesWhichAreThenDeleted) {
    Server server("plain");
    TempFolder const files;
    std::string binary;
    for (int i = 0; i < 100'000; ++i) binary += static_cast<char>(i * 7);

    // In the locale "C", which has no such letter.
    Mail mail("a@x.test,b@x.test", "c@x.test", "hidden@b\u00FCcher.test", "me@here.test", kUrl, server.port, false,
              kTimeout);
    mail.put_Body(files.Write("body", "first\r\n.\r\nlast\n").c_str(), true);
    mail.put_Attachment("aW5saW5l", "inline.txt");
    mail.put_Attachment(files.Write("data", binary), "data.bin", true);
    ASSERT_TRUE(mail.send()) << mail.get_mail_error();

    EXPECT_EQ(server.received.Read("envelope"), "me@here.test > a@x.test b@x.test c@x.test hidden@xn--bcher-kva.test");
    EXPECT_THAT(server.received.Read("raw"), Not(HasSubstr("hidden")));
    EXPECT_EQ(server.received.Read("body"), "first\r\n.\r\nlast\r\n\r\n");
    EXPECT_EQ(server.received.Read("inline.txt"), "inline");
    EXPECT_TRUE(server.received.Read("data.bin") == binary);
    EXPECT_THAT(files.List(), IsEmpty());

    files.Write("body", "another's");
    files.Write("data", "another's");
    EXPECT_FALSE(mail.send());
}

TEST(Mail, LeavesADeviceThatItHasRead) {
    Server server("plain");
    TempFolder const files;
    std::filesystem::create_symlink("/dev/null", files / "device");
    Mail mail = server.NewMail();
    mail.put_Body((files / "device").c_str(), true);
    ASSERT_TRUE(mail.send()) << mail.get_mail_error();
    EXPECT_THAT(files.List(), ElementsAre("device"));
}

TEST(Mail, LeavesAFileThatHasChangedSinceItWasRead) {
    Server server("plain");
    TempFolder const files;
    std::string const report = files.Write("report", "first"), other = files.Write("other", "");
    std::filesystem::last_write_time(report, {});
    Mail mail = server.NewMail();
    // The server writes what it receives to the place that the name tells.
    mail.put_Attachment(report, report, true);
    mail.put_Attachment(other, "other", true);
    ASSERT_TRUE(mail.send()) << mail.get_mail_error();
    EXPECT_THAT(files.List(), ElementsAre("report"));
    EXPECT_FALSE(mail.send());
    EXPECT_NE(mail.get_mail_error(), "No error");
}

TEST(Mail, ContentCannotForgePartsOrParameters) {
    Server server("plain");
    std::string const body =
        "\r\n--------------000407030207070300090807\r\nContent-Disposition: attachment; filename=forged\r\n\r\nx";
    std::string const name = R"(a"; filename="b\c)";
    Mail mail = server.NewMail();
    mail.put_Body(body.c_str());
    mail.put_Attachment("YQ==", name);
    ASSERT_TRUE(mail.send()) << mail.get_mail_error();
    EXPECT_THAT(server.received.List(), ElementsAre(name, "body", "envelope", "raw"));
    EXPECT_EQ(server.received.Read("body"), body + "\r\n");
    EXPECT_TRUE(mail.send()) << "a mail without files can be sent again";
}

TEST(Mail, NothingIsSentOrDeletedWhenAPartOfItIsBad) {
    Server server("plain");
    TempFolder const files;
    std::vector<Mail> mails(9, server.NewMail());
    mails[0].put_Subject("Hi\r\nBcc: spy@x.test");
    mails[1].put_Attachment("", "a\nb");
    mails[2].put_Attachment("", "a\0b"s);
    mails[3].put_Body((files / "missing").c_str(), true);
    mails[4].put_Attachment(files.path(), "a folder", true);
    mails[5] = Mail("to@x.test", "", "b@x.test>\r\nRCPT TO:<spy@x.test", "me@here.test", kUrl, server.port, false, 9);
    std::string const kept = files.Write("kept", "another's");
    mails[6] = Mail("", ", ", "", "me@here.test", kUrl, server.port, false, kTimeout);
    mails[7] = Mail("to@x.test", "me@here.test", ("file://" + kept).c_str(), server.port, false, kTimeout);
    mails[8] = Mail("to@x.test", "me@here.test", "http://127.0.0.1", server.port, false, kTimeout);
    for (Mail& mail : mails) {
        mail.put_Attachment(kept, "kept", true);
        EXPECT_FALSE(mail.send()) << &mail - mails.data();
        EXPECT_NE(mail.get_mail_error(), "No error");
    }
    EXPECT_THAT(server.received.List(), IsEmpty());
    EXPECT_EQ(files.Read("kept"), "another's");
}

TEST(Mail, EncryptedTransferChecksTheCertificateAndLogsIn) {
    Server server("tls");
    TempFolder const files;
    Mail mail = server.NewMail(true);
    mail.put_Body(files.Write("body", "private").c_str(), true);
    mail.put_AuthInfo("ann", "secret");
    EXPECT_FALSE(mail.send());
    EXPECT_THAT(mail.get_mail_error(), HasSubstr("certificate"));

    mail.put_VerifyTLS(false);
    mail.put_AuthInfo("ann", "wrong");
    EXPECT_FALSE(mail.send());
    EXPECT_EQ(mail.get_mail_error(), "Login denied");

    mail.put_AuthInfo("ann", "secret");
    ASSERT_TRUE(mail.send()) << mail.get_mail_error();
    EXPECT_EQ(server.received.Read("body"), "private\r\n");
}

TEST(Mail, LoginInTheNetrcFileIsUsedAndNoFileIsNeeded) {
    Server plain("plain"), closed("tls");
    TempFolder const home;
    ScopedEnvironment const inEmptyHome("HOME", home.path());
    EXPECT_TRUE(plain.NewMail().send());

    Mail mail = closed.NewMail(true);
    mail.put_VerifyTLS(false);
    EXPECT_FALSE(mail.send());
    home.Write(".netrc", "machine 127.0.0.1 login ann password secret");
    EXPECT_TRUE(mail.send()) << mail.get_mail_error();
}

TEST(Mail, ServerThatNeverAnswersTheFarewellHoldsNobodyPastTheTimeout) {
    Server server("silent");
    auto const start = std::chrono::steady_clock::now();
    EXPECT_TRUE(server.NewMail(false, 1).send());
    EXPECT_FALSE(Mail("nobody@x.test", "me@here.test", kUrl, server.port, false, 1).send());
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
}

TEST(Mail, LeavesTheSignalsOfTheProcessAlone) {
    Server server("silent");
    std::signal(SIGPIPE, SIG_DFL);
    auto const sent = std::async(std::launch::async, [&] { return server.NewMail(false, 1).send(); });
    while (server.received.List().empty() && sent.wait_for(std::chrono::milliseconds(1)) != std::future_status::ready) {
    }
    EXPECT_EQ(std::signal(SIGPIPE, SIG_DFL), SIG_DFL);
}

TEST(Mail, ServerThatCannotEncryptGetsNothingWhenEncryptionIsAskedFor) {
    Server server("plain");
    EXPECT_FALSE(server.NewMail(true).send());
    EXPECT_THAT(server.received.List(), IsEmpty());
}

}  // namespace
}  // namespace qmx::test
