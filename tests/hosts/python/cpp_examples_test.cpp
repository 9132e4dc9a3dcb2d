// Runs the C++ examples that the runtime stores in its annotations.

#include <gtest/gtest.h>

#include <cstdio>

#include "kestrimor_bindings/database/Database.h"
#include "kestrimor_bindings/values/ValueArray.h"
#include "kestrimor_bindings/values/ValueCompound.h"
#include "quor/builtins/collections/HashSet.h"
#include "quor/builtins/collections/Range.h"
#include "quor/builtins/collections/Tuple.h"
#include "quor/builtins/collections/globals.h"
#include "quor/builtins/iteration/I_Iterator.h"
#include "quor/builtins/lazy/Computed.h"
#include "quor/builtins/logging/Logger.h"
#include "quor/builtins/multimethods/Multimethod.h"
#include "quor/builtins/objects/freezing.h"
#include "quor/builtins/objects/watching.h"
#include "quor/builtins/scalars/Decimal.h"
#include "quor/builtins/scalars/Undefined.h"
#include "quor/builtins/scalars/WeakRef.h"
#include "quor/builtins/signals/Signal.h"
#include "quor/builtins/time/DateTime.h"
#include "quor/builtins/time/Duration.h"
#include "quor/core/callable/ConstantCallable.h"
#include "quor/core/class/Field.h"
#include "quor/core/class/Property.h"
#include "quor/core/inspection/print.h"
#include "quor/core/inspection/reflection.h"
#include "quor/core/module/Module.h"
#include "quor/core/module/modules.h"
#include "quor/core/signature/Signature.h"
#include "quor/core/type/coerce.h"
#include "quor/core/type/kinds/CallableWith.h"
#include "quor/core/type/kinds/RangedInteger.h"
#include "quor/core/type/kinds/TypeValue.h"
#include "quor/core/type/kinds/TypeVariable.h"
#include "quor/core/type/kinds/Untyped.h"
#include "quor/documents/json/JsonDocument.h"
#include "quor/documents/xml/XmlDocument.h"
#include "quor/languages/CppLanguage.h"
#include "quor/languages/javascript/JavaScriptLanguage.h"
#include "quor/languages/python/PythonLanguage.h"

namespace {

using namespace quor;

struct Example {
    char const* name;
    void (*run)();
};

#include "cpp_examples.inc"

TEST(StoredExamples, CompileAndRun) {
    for (auto const& [name, run] : kExamples) EXPECT_NO_THROW(run()) << name;
}

}  // namespace
