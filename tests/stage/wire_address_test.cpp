/*
 * Checks parsing, resolving and query encoding against tables of written-out results. Each parsed
 * address is also written back as text, so a row shows both its parts and its normalised form.
 * Failure shows as a false result from ParseAddress and as an empty text from ResolveAddress.
 */
#include "stage/wire/address.h"

#include <gtest/gtest.h>

namespace {

using namespace stage::wire;

TEST(Address, IsParsedIntoItsParts) {
    const struct {
        const char *text, *scheme, *host;
        int port;
        // The fragment belongs to `again` but not to `target`: the second row keeps #end only in
        // the former. A scheme's usual port is dropped from `again`, as 443 is for wss.
        const char *target, *again;
    } cases[] = {
        {"https://game.test", "https", "game.test", 443, "/", "https://game.test/"},
        {"HTTP://game.test:8080/a b/c?x=1#end", "http", "game.test", 8080, "/a%20b/c?x=1",
            "http://game.test:8080/a%20b/c?x=1#end"},
        {"wss://[::1]:443/socket.io/", "wss", "[::1]", 443, "/socket.io/", "wss://[::1]/socket.io/"},
        {"bingo://invite/17?from=9", "bingo", "invite", 0, "/17?from=9", "bingo://invite/17?from=9"},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.text);
        const auto address = ParseAddress(expected.text);
        // Stop here on failure, since the lines below dereference the result.
        ASSERT_TRUE(address);
        EXPECT_EQ(address->scheme, expected.scheme);
        EXPECT_EQ(address->host, expected.host);
        EXPECT_EQ(address->port, expected.port);
        EXPECT_EQ(address->Target(), expected.target);
        EXPECT_EQ(address->ToText(), expected.again);
    }
    for (const char* wrong : {"", "game.test/path", "/path", "https://", "https://game.test:99999", "https://a b/"})
        EXPECT_FALSE(ParseAddress(wrong)) << wrong;
}

TEST(Address, ResolvesLikeABrowser) {
    const struct {
        const char *base, *reference, *result;
    } cases[] = {
        {"https://n.test/root/", "a/b", "https://n.test/root/a/b"},
        {"https://n.test/root/", "/a/b?x=1#f", "https://n.test/a/b?x=1#f"},
        {"https://n.test/root/page", "../other?x=1", "https://n.test/other?x=1"},
        {"https://n.test/root/", "http://o.test/c", "http://o.test/c"},
        {"not absolute", "a", ""},
    };
    for (const auto& [base, reference, result] : cases) EXPECT_EQ(ResolveAddress(base, reference), result);
}

TEST(Address, EncodesAndParsesQueries) {
    const Query query = {{"jwt", "a+b/c=&?"}, {"name", "Zoë 7"}, {"plain", "abc-1.2_3~"}, {"empty", ""}};
    const std::string text = ToText(query);
    EXPECT_EQ(text, "jwt=a%2Bb%2Fc%3D%26%3F&name=Zo%C3%AB%207&plain=abc-1.2_3~&empty=");
    EXPECT_EQ(ParseQuery('?' + text), query);
    // An empty piece between two & is skipped, + becomes a space, and a % without two hex digits
    // stays as it is.
    EXPECT_EQ(ParseQuery("a=1+2&&b&%zz=%4&=x"), (Query{{"a", "1 2"}, {"b", ""}, {"%zz", "%4"}, {"", "x"}}));
}

}  // namespace
