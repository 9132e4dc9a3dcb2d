#include "quor/builtins/objects/freezing.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/inspection/display.h"
#include "quor/documents/xml/XmlDocument.h"
#include "quor/documents/xml/xml_text.h"
#include "tests/support/runtime.h"

namespace quor::test {
namespace {

/// The XML text of a node, or the message of the Error that the value is or that printing gives.
std::string xml_of(Any const& value) {
    Any const text = Error::cast(value) ? value : call(value, "toString");
    return text.is(internal::object_kind::string) ? String::cast(text).toStdString() : error_of(text);
}

XmlNode root_of(String const& text) { return XmlDocument::fromString(text).unwrap().root().unwrap(); }

std::string nested_elements(int depth) {
    std::string opening, closing;
    for (int level = 1; level < depth; ++level) opening += "<a>", closing += "</a>";
    return opening + "<a/>" + closing;
}

TEST(XmlText, KeepsElementsAttributesAndTheFirstText) {
    struct Row {
        char const* text;
        char const* expected;
    };
    for (auto [text, expected] : {
             Row{"<a/> <b/>", "<a/><b/>"},
             Row{"<a><b/>one<c/>two</a>", "<a>one<b/><c/></a>"},
             Row{"<a y='1' x=''>é<!--c--><?p?></a>", R"(<a y="1" x="">é</a>)"},
             Row{"<?xml version='1.0' encoding='latin1'?><!DOCTYPE a><a>é</a>", "<a>é</a>"},
             Row{"<a><![CDATA[1<2]]></a>", "<a>1&lt;2</a>"},
             Row{"<a>1<!--c-->2<![CDATA[]]]]><![CDATA[>]]><b/>3</a>", "<a>12]]&gt;<b/></a>"},
             Row{"<a>\n<b/>\n<![CDATA[1]]> <!--c-->\n<![CDATA[2]]>\n</a>", "<a>1 \n2<b/></a>"},
             Row{"<a>&#32;</a>", "<a> </a>"},
             Row{"<a>  </a>", "<a/>"},
             Row{"<a x='&quot;&#9;>&amp;'>&#1;></a>", R"(<a x="&quot;&#09;>&amp;">&#01;&gt;</a>)"},
             Row{"", "No document element found"},
             Row{"<!--c-->", "No document element found"},
             Row{"<a><b></a>", "Start-end tags mismatch"},
         }) {
        EXPECT_EQ(xml_of(XmlDocument::fromString(text)), expected) << text;
        EXPECT_EQ(xml_of(call_quor("XmlDocument", text)), expected) << text;
    }
}

TEST(XmlText, ExpandsReferencesAndLineEnds) {
    // As Python's ElementTree reads it.
    XmlNode const node = root_of("<a x='1\r\n2&#10;'>&lt;&#65;&#x1F600;\r\nb\rc</a>");
    EXPECT_EQ(node.text(), "<A😀\nb\nc");
    EXPECT_EQ(node.attribute("x").unwrap().value(), "1 2\n");
}

TEST(XmlText, ReplacesAReferenceThatNamesNoCharacter) {
    XmlNode const node = root_of("<a x='&#x110000;'>é&#xD800;z</a>");
    EXPECT_EQ(node.text().view(), u"é\uFFFDz");
    EXPECT_EQ(node.attribute("x").unwrap().value().view(), u"\uFFFD");
}

TEST(XmlText, LeavesOutADocumentsOwnParts) {
    XmlNode const node("", "", "a");
    node.appendAttribute("");
    EXPECT_EQ(xml_of(node), R"(<:anonymous :anonymous="">a</:anonymous>)");

    XmlDocument const document;
    EXPECT_FALSE(document.root());
    ASSERT_FALSE(document.setName("name").isError());
    document.appendAttribute("x");
    EXPECT_EQ(xml_of(document), "");
}

TEST(XmlText, EndsAfterAsManyElementsAsAreWanted) {
    XmlNode const node = root_of("<a><b><c/></b><d/></a>");
    EXPECT_EQ(internal::xml_print(node, internal::xml_content::checked, 2), "<a><b/></a>");
}

TEST(XmlText, RefusesANameThatNobodyCouldRead) {
    for (std::string const name : {"a/><admin", "a b", "a\n", "a=", "a'", "a\"", "a&", "a>", "a\x7F", "!--", "![CDATA[",
                                   "?a", "2024", "-a", "a(b)"}) {
        std::string const refusal = "Invalid XML name: '" + name + "'.";
        XmlNode const parent("parent"), owner("owner");
        parent.appendChild(name);
        owner.appendAttribute(name);
        EXPECT_EQ(xml_of(parent), refusal);
        EXPECT_EQ(xml_of(owner), refusal);
        EXPECT_EQ(display(parent), "<XmlNode <parent><" + name + "/></parent>>");
        EXPECT_EQ(compare_objects_value(XmlNode(name), XmlNode(name)), 0) << name;
    }
    for (std::string const text : {"<ns:é-1.x/>", "<a\u0085b c\u00A0=\"\"/>", "<a\u2028/>"})
        EXPECT_EQ(xml_of(XmlDocument::fromString(text)), text);
}

TEST(XmlText, RefusesAZeroCharacter) {
    String const text(u"a\0b", 3);
    XmlNode const owner("owner");
    owner.appendAttribute("x").setValue(text).unwrap();
    for (XmlNode const& node : {XmlNode("a", "", text), owner})
        EXPECT_EQ(xml_of(node), "XML cannot hold a zero character.");
    EXPECT_TRUE(xml_of(XmlNode(text)).starts_with("Invalid XML name"));
}

TEST(XmlText, BoundsNestingAndCycles) {
    EXPECT_EQ(xml_of(XmlDocument::fromString(nested_elements(200))), nested_elements(200));
    EXPECT_EQ(xml_of(XmlDocument::fromString(nested_elements(100'000))), "Recursion detected!");

    XmlNode const deep("a"), cyclic("a");
    XmlNode leaf = deep;
    for (int level = 0; level < 10'000; ++level) leaf = leaf.appendChild("a");
    ASSERT_FALSE(cyclic.append(cyclic).isError());
    EXPECT_EQ(xml_of(deep), "Recursion detected!");
    EXPECT_EQ(xml_of(cyclic), "Recursion detected!");
    EXPECT_EQ(compare_objects_value(deep, cyclic), compare_identities(deep, cyclic));
    EXPECT_TRUE(call(cyclic, "removeOne", cyclic).isTrue());
}

TEST(XmlDocument, IsConvertedFromADocumentOrAText) {
    XmlDocument const document;
    EXPECT_EQ(XmlDocument::tryFrom(document).get(), document.get());
    EXPECT_EQ(xml_of(XmlDocument::getClass().coerce("<a/><b/>").propertyValue("root")), "<a/>");
    EXPECT_EQ(xml_of(XmlDocument::tryFrom("<a>")), "Start-end tags mismatch");
    EXPECT_TRUE(is_none(XmlDocument::tryFrom(1)));
}

TEST(XmlNode, FindsAndRemovesTheFirstItemOfAName) {
    XmlNode const node = root_of("<r x='1' y='2'><a>1</a><b/><a>2</a></r>");
    EXPECT_EQ(xml_of(call(node, "child", "a")), "<a>1</a>");
    EXPECT_EQ(xml_of(call(node, "attribute", "y")), R"(y="2")");
    EXPECT_TRUE(is_none(call(node, "child", "A")));

    EXPECT_FALSE(call(node, "removeChild", "a"));
    EXPECT_FALSE(call(node, "removeAttribute", "x"));
    EXPECT_EQ(error_of(call(node, "removeAttribute", "x")), "XML item not found.");
    call(call(node, "appendChild", "c"), "appendAttribute", "z").setPropertyValue("value", "3");
    EXPECT_EQ(xml_of(node), R"(<r y="2"><b/><a>2</a><c z="3"/></r>)");
}

TEST(XmlNode, RefusesWhatNobodyWouldRead) {
    XmlNode const node = root_of("<r x='1'/>");
    for (Any const& outcome : {node.setPropertyValue("value", "12"), call_quor("XmlNode", "r", "12")})
        EXPECT_EQ(error_of(outcome), "An XML element has no value to write: set its 'text'.");
    EXPECT_FALSE(node.setPropertyValue("value", ""));
    node.appendAttribute("x").setValue("2").unwrap();
    EXPECT_EQ(xml_of(node), R"(<r x="2"/>)");
}

TEST(XmlNode, RemovesTheGivenItemBeforeOneOfEqualText) {
    XmlNode const node = root_of("<r><a/><a/></r>");
    XmlNode const first = node.at(0).unwrap();
    EXPECT_FALSE(call(node, "removeChild", node.at(1)));
    first.setText("kept").unwrap();
    EXPECT_EQ(xml_of(node), "<r><a>kept</a></r>");
}

TEST(XmlNode, RemovesAnItemOfEqualText) {
    XmlNode const node = root_of("<r x='1' y='2'><a>1</a><a>2</a></r>");
    EXPECT_FALSE(call(node, "removeChild", XmlNode("a", "", "2")));
    EXPECT_FALSE(call(node, "removeChild", XmlNode("a")));
    EXPECT_FALSE(call(node, "removeAttribute", XmlAttribute("y", "2")));
    EXPECT_FALSE(call(node, "removeAttribute", XmlAttribute("x", "2")));
    EXPECT_EQ(xml_of(node), R"(<r x="1"><a>1</a></r>)");
}

TEST(XmlNode, IsOrderedAsItsPrintedText) {
    std::vector<XmlNode> nodes;
    for (char const* text : {"<a/>", "<ab/>", "<b/>", "<é/>", "<a x=''/>", "<a x='1'/>", "<a x='1' y='1'/>",
                             "<a x='10'/>", "<a x='&lt;'/>", "<a x='%'/>", "<a x='&#9;'/>", "<a xy='1'/>", "<a>1</a>",
                             "<a>&amp;</a>", "<a>é</a>", "<a><b/></a>", "<a>1<b/></a>", "<a>1<c/></a>"})
        nodes.push_back(root_of(text));
    for (XmlNode const& a : nodes)
        for (XmlNode const& b : nodes)
            EXPECT_EQ(compare_objects_value(a, b), compare_objects_value(a.toString(), b.toString())) << a << " " << b;
}

TEST(XmlNode, ALoopOverItsChildrenCanRemoveThem) {
    XmlNode const node = root_of("<r><a/><b/><c/></r>");
    for (XmlNode const& child : node.children()) EXPECT_FALSE(node.removeChild(child).isError());
    EXPECT_EQ(xml_of(node), "<r/>");
}

TEST(XmlNode, IsTheSequenceOfItsChildren) {
    Any const node = call_quor("XmlNode", "r");
    EXPECT_EQ(error_of(call(node, "pop")), "Index out of range: -1.");
    EXPECT_TRUE(BadArgument::cast(call(node, "append", 1)));
    EXPECT_FALSE(call(node, "extend", list({"a", "b", "c"})));
    EXPECT_FALSE(call(node, "appendAt", -1, XmlNode("d")));
    EXPECT_FALSE(call(node, "set", 0, "e"));
    EXPECT_EQ(xml_of(node), "<r><e/><b/><d/><c/></r>");

    std::string names;
    for (XmlNode const& child : XmlNode::cast(node)) names += child.name().toStdString();
    EXPECT_EQ(names, "ebdc");
    EXPECT_EQ(call(node, "atOr", 5, "default"), "default");
    EXPECT_EQ(xml_of(call(node, "pop")), "<c/>");
    EXPECT_FALSE(call(node, "removeAt", 1, 10));
    EXPECT_EQ(node.propertyValue("__len__"), 1);
    EXPECT_FALSE(call(node.propertyValue("children"), "clear"));
    EXPECT_TRUE(node.propertyValue("__isEmpty__").isTrue());
}

TEST(XmlNode, ReportsWhatAFrozenNodeOrListRefuses) {
    XmlNode const node = root_of("<r x='1'><a/></r>");
    freeze(node), freeze(node.children()), freeze(node.attributes());
    for (Any const& outcome :
         {call(node, "appendChild", "b"), call(node, "appendAttribute", "y"), call(node, "removeChild", "a"),
          call(node, "removeChild", XmlNode("a")), node.setPropertyValue("text", "t")})
        EXPECT_EQ(error_of(outcome), "Cannot modify frozen value");
    EXPECT_EQ(xml_of(node), R"(<r x="1"><a/></r>)");
}

TEST(XmlNode, ReadsAsEmptyWhenItWasNeverInitialised) {
    XmlNode const blank = XmlNode::cast(XmlNode::getClass().allocateInstance());
    EXPECT_FALSE(blank.isValid());
    EXPECT_EQ(xml_of(blank), "<:anonymous/>");
}

TEST(XmlClasses, ConvertAndCompareByTheirText) {
    XmlAttribute const attribute("x", "a\"<");
    EXPECT_EQ(String::getClass().coerce(attribute), R"(x="a"<")");
    EXPECT_EQ(String::getClass().coerce(XmlNode("a")), "<a/>");
    EXPECT_EQ(error_of(call(attribute, "__tryConvertTo__", Integer::getClass())), "Unsupported conversion");
    EXPECT_EQ(compare_objects_value(XmlNode("a"), XmlDocument::fromString("<a/>")), 0);
    EXPECT_EQ(compare_objects_value(XmlNode("a"), XmlNode("b")), -1);
    EXPECT_NE(compare_objects_value(XmlNode("a"), "<a/>"), 0);
}

}  // namespace
}  // namespace quor::test
