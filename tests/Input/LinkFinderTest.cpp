#include "Input/LinkFinder.h"

#include <gtest/gtest.h>

TEST(LinkFinder, FindsTheFirstWebAddress) {
    const struct {
        const char *text, *link;
    } cases[] = {
        {"https://example.com/a?b=c#d", "https://example.com/a?b=c#d"},
        {"see (http://example.com/a), and b.com", "http://example.com/a"},
        {"example.com", "http://example.com"},
        {"Go to www.example.museum.", "http://www.example.museum"},
        {"mail.example.co.uk:8080/x y", "http://mail.example.co.uk:8080/x"},
        {"HTTPS://EXAMPLE.COM", "https://example.com"},
        {"httpbin.org", "http://httpbin.org"},
        {"hello", ""},
        {"someone@example.com", ""},
        {"notes.txt and v1.2.3, e.g. this.And that", ""},
        {"file:///etc/passwd", ""},
        {"javascript:alert(1)", ""},
        {"", ""},
    };
    for (const auto &[text, link] : cases)
        EXPECT_EQ(firstLinkIn(text).value_or(QUrl()).toString(), link) << text;
}
