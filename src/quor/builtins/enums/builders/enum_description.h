#pragma once

#include <utility>
#include <vector>

#include "quor/core/error/Error.h"
#include "quor/core/module/Module.h"
#include "quor/core/text/language_names.h"

namespace quor::internal {

/// What a builder of any kind of enumeration collects besides the constants.
class enum_description {
public:
    String const& name() const noexcept { return name_; }
    String const& documentation() const noexcept { return doc_; }

    /// The first label recorded for the constant, in any letter case; else its name.
    String label_of(String const& constant) const;

    /// Gives a generated class its annotations and examples, and adds it to its module. Throws the module's Error.
    void publish(Class_Generic const& cls) const;

protected:
    /// `builder` names the family of builders in messages.
    enum_description(char const* builder, String name) noexcept : builder_(builder), name_(std::move(name)) {}

    void add_example(String const& language, String const& text);

    char const* builder_;
    String name_;
    String doc_;
    std::vector<std::pair<String, Any>> annotations_;
    std::vector<std::pair<String, String>> labels_;  // By the constant's name in lower case.
    Any examples_;                                   // A map from language name to text, made with the first example.
    Any parent_module_;                              // A dotted name, a Module or nothing.
    Option<Error> error_;                            // The last failure while collecting.
};

/// The chained operations of every enumeration builder. `Base` holds the constants and generates a class that
/// derives from `Interface`.
template <class Self, class Base, class Interface>
class enum_builder_operations : public Base {
public:
    using Base::Base;

    // A later call replaces what an earlier one gave.
    Self& doc(String text) { return this->doc_ = std::move(text), self(); }
    Self& annotation(String const& key, Any const& value) {
        return this->annotations_.emplace_back(key, value), self();
    }
    Self& parent_module(String dotted_name) { return this->parent_module_ = std::move(dotted_name), self(); }
    Self& parent_module(Module module) { return this->parent_module_ = std::move(module), self(); }

    // The first example for a language stays.
    Self& example(String const& language, String const& text) { return this->add_example(language, text), self(); }
    Self& example_cpp(String const& text) { return example(language_name_cpp(), text); }
    Self& example_js(String const& text) { return example(language_name_js(), text); }
    Self& example_py(String const& text) { return example(language_name_python(), text); }
    Self& example_js_py(String const& text) { return example_js(text).example_py(text); }

    /// A new class at every call, which lives for the rest of the process; or the failure recorded while collecting.
    Result<Class<Interface>> build() const {
        if (this->error_) return this->error_.unwrap();
        return this->template generate<Interface>();
    }

    // The same, but the Error is thrown.
    Class<Interface> unwrap() const { return build().unwrap(); }
    template <class T>
    Class<T> unwrapFor() const {
        return as_handle<Class<T>>(unwrap());
    }

private:
    Self& self() noexcept { return static_cast<Self&>(*this); }
};

}  // namespace quor::internal
