#include "PLATFORM/text/Xml.h"

#include <gtest/gtest.h>

using namespace platform;
using namespace Qt::StringLiterals;

TEST(Xml, FindsElementsByTheirLiteralNames) {
    const auto root = ParseXml(R"(<?xml version="1.0"?>
<gml:all><egb:p id="1"><gml:pos>5 6</gml:pos></egb:p><egb:p id="2"/><gml:pos>7 8</gml:pos></gml:all>)");
    ASSERT_TRUE(root) << root.error().what.toStdString();
    EXPECT_EQ(root->name, u"gml:all"_s);
    EXPECT_EQ(root->Children(u"egb:p").size(), 2u);
    EXPECT_EQ(root->Child(u"egb:p")->Attribute(u"id"), u"1"_s);
    EXPECT_EQ(root->Find(u"gml:pos")->text, u"5 6"_s) << "depth first";
    EXPECT_EQ(root->Child(u"gml:pos")->text, u"7 8"_s);
    EXPECT_EQ(root->Find(u"pos"), nullptr);
}

TEST(Xml, WhatIsWrittenComesBack) {
    XmlNode root{u"a"_s, {}, {}, {}};
    root.SetAttribute(u"z"_s, u"<\"&'\n>"_s).SetAttribute(u"b"_s, u"2"_s).SetAttribute(u"b"_s, u"3"_s);
    root.TakeOrAppend(u"x/y"_s).text = u"Łąka < \"las\" & ]]> pole"_s;
    root.TakeOrAppend(u"x"_s).Append(u"y"_s, u"2"_s);
    const QByteArray bytes = XmlBytes(root);
    EXPECT_TRUE(bytes.startsWith("<a z=")) << "neither declaration nor mark, attributes in order";

    const auto again = ParseXml(bytes);
    ASSERT_TRUE(again) << again.error().what.toStdString();
    EXPECT_EQ(again->attributes, root.attributes);
    EXPECT_EQ(again->Child(u"x")->Children(u"y").size(), 2u);
    EXPECT_EQ(again->Find(u"y")->text, root.Find(u"y")->text);
    EXPECT_EQ(XmlBytes(*again), bytes);
}

TEST(Xml, RefusesDamagedFilesAndOutsideEntities) {
    EXPECT_EQ(ParseXml("<a>\n<b>\n</a>").error().line, 3);
    EXPECT_FALSE(ParseXml(""));
    EXPECT_FALSE(ParseXml("<a/><b/>"));
    EXPECT_FALSE(ParseXml(R"(<!DOCTYPE a [<!ENTITY e SYSTEM "file:///etc/passwd">]><a>&e;</a>)"));
    QByteArray bomb = R"(<!DOCTYPE a [<!ENTITY e0 "xxxxxxxxxx">)";
    for (char i = '1'; i <= '9'; ++i) {
        const QByteArray below = QByteArray("&e") + char(i - 1) + ';';
        bomb += QByteArray("<!ENTITY e") + i + " \"" + below.repeated(10) + "\">";
    }
    EXPECT_FALSE(ParseXml(bomb + "]><a>&e9;</a>"));
    EXPECT_FALSE(LoadXml(u"/no/such/file.xml"_s));
}

TEST(Xml, DeepFilesDoNoHarm) {
    const int depth = 100'000;
    const auto root = ParseXml(QByteArray("<a>").repeated(depth) + QByteArray("</a>").repeated(depth));
    EXPECT_FALSE(root);
}

TEST(Xml, AnElementWithEndlessAttributesIsRefused) {
    QByteArray attributes;
    for (int i = 0; i < 2000; ++i) attributes += " a" + QByteArray::number(i) + "='>'";
    const auto refused = platform::ParseXml("<a>\n<b" + attributes + "/></a>");
    ASSERT_FALSE(refused);
    EXPECT_EQ(refused.error().line, 2);
    EXPECT_TRUE(platform::ParseXml("<a><!--" + attributes + "-->" + attributes + "</a>"));
}
