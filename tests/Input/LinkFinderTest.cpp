#include "Input/LinkFinder.h"

#include <gtest/gtest.h>

TEST(LinkFinder, KnowsATextThatIsAWebAddress) {
    const struct {
        const char *text, *link;
    } cases[] = {
        {"https://example.com/a?b=c#d", "https://example.com/a?b=c#d"},
        {"example.com", "http://example.com"},
        {"www.example.museum", "http://www.example.museum"},
        {"mail.example.co.uk:8080/x", "http://mail.example.co.uk:8080/x"},
        {"HTTPS://EXAMPLE.COM", "https://example.com"},
        {"httpbin.org", "http://httpbin.org"},
        {"hello", ""},
        {"someone@example.com", ""},
        {"notes.txt", ""},
        {"v1.2.3", ""},
        {"We use ASP.NET here", ""},
        {"It is finished.In an hour", ""},
        {"Kind regards\nAlice\nwww.example.com", ""},
        {"www.example.com\nAlice", ""},
        {"https://example.com and more", ""},
        {"file:///etc/passwd", ""},
        {"javascript:alert(1)", ""},
        {"", ""},
    };
    // A missing result becomes an empty QUrl, which prints as an empty string, so "" in the table
    // stands for no link.
    for (const auto &[text, link] : cases)
        EXPECT_EQ(linkIn(text).value_or(QUrl()).toString(), link) << text;
}
