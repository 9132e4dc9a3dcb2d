#include "quor/builtins/enums/Ordering.h"
#include "quor/core/class/builders/class_builder.h"
#include "quor/core/error/out_of_memory.h"
#include "quor/core/inspection/compare_objects.h"
#include "quor/core/module/module_builder.h"
#include "quor/core/type/kinds/Untyped.h"
#include "quor/documents/conversion_hooks.h"
#include "quor/documents/xml/XmlNode.h"
#include "quor/documents/xml/xml_text.h"

namespace quor {
namespace {

using namespace internal;
using Self = XmlNode;

/// Selects one of the overloads of `removeAttribute` and `removeChild`.
template <class Argument>
using remover = Result<None> (Self::*)(Argument const&) const;

struct XmlNode_Impl {
    static constexpr auto init = reset_xml_node;

    /// Trees too deep to have a text are ordered by identity, unless their openings differ.
    static Ordering compare(Self const& self, Any const& given) {
        if (Self const other = Self::cast(given)) {
            auto const openings = compare_xml_openings(self, other);
            if (openings < 0) return Ordering(Ordering::LESS);
            if (openings > 0) return Ordering(Ordering::GREATER);
            Result<String> const ours = unless_out_of_memory(comparable_text(self));
            Result<String> const theirs = unless_out_of_memory(comparable_text(other));
            if (!ours.isError() && !theirs.isError()) return compare_objects(ours, theirs);
        }
        return Ordering(compare_identities(self, given));
    }

    static Result<String> comparable_text(Self const& node) noexcept {
        return catching([&]() -> Result<String> { return xml_print(node, xml_content::unchecked); });
    }

    static Result<None> append(Self const& self, Self const& node) { return self.children().append(node); }
    static Result<None> appendAt(Self const& self, int64_t index, Self const& node) {
        return self.children().appendAt(index, node);
    }
    static Result<None> clear(Self const& self) { return self.children().clear(); }
    static Result<Self> pop(Self const& self, int64_t index) { return self.children().pop(index); }
    static Result<None> removeAt(Self const& self, int64_t index, int64_t count) {
        return self.children().removeAt(index, count);
    }
    static Result<Boolean> removeOne(Self const& self, Self const& node) { return self.children().removeOne(node); }
    static Result<None> set(Self const& self, int64_t index, Self const& node) {
        return self.children().set(index, node);
    }
    static Result<Self> at(Self const& self, int64_t index) { return self.children().at(index); }
    static Any atOr(Self const& self, int64_t index, Any const& fallback) {
        return self.children().atOr(index, fallback);
    }
    static bool isEmpty(Self const& self) { return self.children().isEmpty(); }
    static int64_t length(Self const& self) { return self.children().length(); }
};

void define_editing(class_builder& c) {
    c.method<&Self::appendAttribute>("appendAttribute", "self, name").doc("Appends an attribute and returns it.");
    c.method<&Self::appendChild>("appendChild", "self, name").doc("Appends an element child and returns it.");
    c.method<&Self::attribute>("attribute", "self, name").doc("Returns an attribute by name.");
    c.method<&Self::child>("child", "self, name").doc("Returns a child node by name.");
    c.method<remover<XmlAttribute>{&Self::removeAttribute}>("removeAttribute", "self, attribute")
        .doc("Removes an attribute.");
    c.method<remover<String>{&Self::removeAttribute}>("removeAttribute", "self, name")
        .doc("Removes an attribute by name.");
    c.method<remover<Self>{&Self::removeChild}>("removeChild", "self, child").doc("Removes a child node.");
    c.method<remover<String>{&Self::removeChild}>("removeChild", "self, name")
        .doc("Removes the first child node with the given name.");
}

void define_properties(class_builder& c) {
    c.property<&Self::name, &Self::setName>(I_HasName::$$name).overrides<I_HasName>().doc("Node name.");
    c.property<&Self::attributes>("attributes").doc("Node attributes.");
    c.property<&Self::children>("children").doc("Node child nodes.");
    c.property<&Self::isValid>("isValid").doc("Returns true if the node has a name.");
    c.property<&Self::text, &Self::setText>("text").doc("Node text.");
    c.property<&Self::value, &Self::setValue>("value").doc("Raw node value.");
}

void define_sequence_members(class_builder& c) {
    using Parent = I_MutableSequence_Generic;
    c.method<&XmlNode_Impl::append>(Parent::$append, "self, node").overrides<Parent>();
    c.method<&XmlNode_Impl::appendAt>(Parent::$appendAt, "self, index, node").overrides<Parent>();
    c.method<&XmlNode_Impl::clear>(Parent::$clear).overrides<Parent>();
    c.method<&XmlNode_Impl::pop>(Parent::$pop, "self, index").overrides<Parent>().defaults(-1);
    c.method<&XmlNode_Impl::removeAt>(Parent::$removeAt, "self, index, count").overrides<Parent>().defaults(1);
    c.method<&XmlNode_Impl::removeOne>(Parent::$removeOne, "self, node").overrides<Parent>();
    c.method<&XmlNode_Impl::set>(Parent::$set, "self, index, node").overrides<Parent>();
    c.method<&XmlNode_Impl::at>(Parent::$at, "self, index").overrides<Parent>();
    c.method<&XmlNode_Impl::atOr>(Parent::$atOr, "self, index, default").overrides<Parent>();
    c.property<&XmlNode_Impl::isEmpty>(Parent::$$__isEmpty__).overrides<Parent>();
    c.property<&XmlNode_Impl::length>(Parent::$$__len__).overrides<Parent>();
}

void define_xml_node(class_builder& c) {
    c.doc("Class that wraps an XML node.").parent_module("quor");
    c.extends<I_RuntimeOnly, I_HasName, I_MutableSequence<Untyped>>();
    c.fields(Self::$_children, Self::$_attributes, Self::$_name, Self::$_value, Self::$_text);

    c.method<XmlNode_Impl::init>(Any::$__init__, "self, name, value, text").defaults(String(), String(), String());
    define_editing(c);
    c.method<&Self::toString>("toString").doc("Dumps this node to an XML string.");
    c.method<&Self::toString>(Any::$__display__);
    c.method<&XmlNode_Impl::compare>(Any::$__compare__, "self, other");
    c.method<&convert_to_text<Self>>(Any::$__tryConvertTo__);
    define_properties(c);
    define_sequence_members(c);
}

class_registration const registration(Self::definition);

}  // namespace

constinit native_class XmlNode::definition{
    kCast, {.name = "XmlNode", .define = define_xml_node, .print_beginning = &print_xml_beginning}};

}  // namespace quor
