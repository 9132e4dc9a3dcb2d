#include "quor/core/module/core_classes.h"

#include "quor/builtins/collections/HashMap.h"
#include "quor/builtins/collections/HashSet.h"
#include "quor/builtins/collections/List.h"
#include "quor/builtins/collections/Tuple.h"
#include "quor/builtins/collections/mutable/I_MutableMap.h"
#include "quor/builtins/collections/mutable/I_MutableSequence.h"
#include "quor/builtins/collections/mutable/I_MutableSet.h"
#include "quor/builtins/enums/Importance.h"
#include "quor/builtins/enums/JsonFormat.h"
#include "quor/builtins/enums/Ordering.h"
#include "quor/builtins/iteration/Generator.h"
#include "quor/builtins/iteration/I_Iterator.h"
#include "quor/builtins/iteration/SequenceIterator.h"
#include "quor/builtins/lazy/Computed.h"
#include "quor/builtins/lazy/EvaluationScope.h"
#include "quor/builtins/logging/Logger.h"
#include "quor/builtins/multimethods/Multimethod.h"
#include "quor/builtins/protocols/I_Cloneable.h"
#include "quor/builtins/protocols/I_HasAnnotations.h"
#include "quor/builtins/protocols/I_HasCode.h"
#include "quor/builtins/protocols/I_HasDoc.h"
#include "quor/builtins/protocols/I_HasName.h"
#include "quor/builtins/protocols/I_Immutable.h"
#include "quor/builtins/protocols/I_RuntimeOnly.h"
#include "quor/builtins/protocols/collections/I_Iterable.h"
#include "quor/builtins/protocols/collections/I_Map.h"
#include "quor/builtins/protocols/collections/I_Sequence.h"
#include "quor/builtins/protocols/collections/I_Set.h"
#include "quor/builtins/protocols/collections/I_Tuple.h"
#include "quor/builtins/scalars/Boolean.h"
#include "quor/builtins/scalars/Decimal.h"
#include "quor/builtins/scalars/Float.h"
#include "quor/builtins/scalars/Integer.h"
#include "quor/builtins/scalars/None.h"
#include "quor/builtins/scalars/RawPointer.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/builtins/scalars/WeakRef.h"
#include "quor/builtins/scalars/ranged_integers.h"
#include "quor/builtins/signals/Signal.h"
#include "quor/builtins/time/DateTime.h"
#include "quor/core/boxed/Boxed.h"
#include "quor/core/bytes/ByteArray.h"
#include "quor/core/callable/ConstantCallable.h"
#include "quor/core/callable/CppCallable.h"
#include "quor/core/callable/I_Callable.h"
#include "quor/core/class/Class.h"
#include "quor/core/class/Field.h"
#include "quor/core/class/Generic.h"
#include "quor/core/class/Property.h"
#include "quor/core/class/object_value_class.h"
#include "quor/core/error/Error.h"
#include "quor/core/module/Module.h"
#include "quor/core/signature/Parameter.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/text/String.h"
#include "quor/core/type/Type.h"
#include "quor/core/type/kinds/TypeValue.h"
#include "quor/core/type/kinds/TypeVariable.h"
#include "quor/documents/json/JsonDocument.h"
#include "quor/languages/CppLanguage.h"
#include "quor/languages/I_Language.h"

namespace quor::internal {
namespace {

constexpr core_class kCoreClasses[] = {
    {I_Cloneable::definition},
    {I_Enum::definition},
    {I_HasAnnotations::definition},
    {I_HasCode::definition},
    {I_HasDoc::definition},
    {I_HasName::definition},
    {I_Immutable::definition},
    {I_Callable_Generic::definition},
    {I_Iterable_Generic::definition},
    {I_Iterator_Generic::definition},
    {I_Language::definition},
    {I_Map_Generic::definition},
    {I_MutableMap_Generic::definition},
    {I_MutableSequence_Generic::definition},
    {I_MutableSet_Generic::definition},
    {I_RuntimeOnly::definition},
    {I_Sequence_Generic::definition},
    {I_Set_Generic::definition},
    {I_Signal::definition},
    {I_Tuple_Generic::definition},
    {Importance::definition},
    {JsonFormat::definition},
    {Ordering::definition},
    {BadAlloc::definition},
    {BadArgument::definition},
    {Boolean::definition},
    {Boxed_Generic::definition},
    {ByteArray::definition},
    {Class_Generic::definition},
    {ConstantCallable_Generic::definition},
    {CppCallable_Generic::definition, true},
    {Date::definition},
    {DateTime::definition},
    {Decimal::definition},
    {Error::definition},
    {EvaluationScope::definition},
    {Field::definition},
    {Generator_Generic::definition},
    {Generic_Generic::definition},
    {HashMap_Generic::definition},
    {HashSet_Generic::definition},
    {Integer::definition},
    {Int8::definition},
    {Int16::definition},
    {Int32::definition},
    {Int64::definition},
    {SequenceIterator_Generic::definition},
    {JsonArray::definition},
    {JsonDocument::definition},
    {JsonObject::definition},
    {CppLanguage::definition},
    {Computed_Generic::definition},
    {List_Generic::definition},
    {Logger::definition},
    {LogRecord::definition},
    {Module::definition},
    {Multimethod_Generic::definition},
    {None::definition},
    {Parameter::definition},
    {Property::definition},
    {Float::definition},
    {RawPointer::definition},
    {Signal::definition},
    {Signature::definition},
    {StopIteration::definition},
    {UnsupportedConversion::definition},
    {String::definition},
    {Time::definition},
    {Tuple_Generic::definition},
    {Type::definition},
    {TypeValue::definition},
    {TypeVariable::definition},
    {UInt8::definition},
    {UInt16::definition},
    {UInt32::definition},
    {UInt64::definition},
    {Undefined::definition},
    {WeakRef_Generic::definition, true},
};

}  // namespace

std::span<core_class const> core_classes() noexcept { return kCoreClasses; }

void add_core_classes(Module const& module) {
    for (auto const& [definition, finalized] : kCoreClasses) module.addClass(definition.get()).unwrap();

    // Last, because core classes derive from these too.
    for (auto const& [definition, finalized] : kCoreClasses)
        if (finalized) definition.object().set_finalized();
}

}  // namespace quor::internal
