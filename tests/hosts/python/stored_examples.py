"""The examples that the runtime stores in its annotations."""

import quor


def with_overloads(name, function):
    yield name, function
    for overload in getattr(function, "overloads", ()):
        yield name, overload


def declarations_of_class(cls):
    name = quor.qualname(cls)
    yield name, cls
    for members, defining_class in (
        (cls.definedFields, cls.definingClassOfField),
        (cls.definedProperties, cls.definingClassOfProperty),
        (cls.definedAbstractProperties, cls.definingClassOfProperty),
        (cls.definedMethods, cls.definingClassOfMethod),
        (cls.definedAbstractMethods, cls.definingClassOfMethod),
    ):
        for member_name, member in members:
            if defining_class(member_name) in (cls, None):
                yield from with_overloads(f"{name}.{member_name}", member)


def declarations():
    """Each module, class, function and member, with its qualified name."""
    for module in quor.modules:
        yield module.name, module
        for name, member in (*module.callables, *quor.own_properties_of(module)):
            yield from with_overloads(f"{module.name}.{name}", member)
        for _, cls in module.classes:
            yield from declarations_of_class(cls)


def examples_in(language):
    """The sorted pairs of a declaration's qualified name and its example."""
    found = {(name, examples[language]) for name, declared in declarations()
             if (examples := declared.annotations["@examples"]) and examples[language]}
    assert len(found) > 250, "the walk has lost its way"
    return sorted(found)
