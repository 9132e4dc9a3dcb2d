// Runs every JavaScript example that the runtime stores in its annotations. Run it with kestrimor_javascript.

// The examples whose own text is at fault: a piece of each one's failure, and the declarations that carry them.
var FAULTY = {
    // It calls a magic member of an instance by a name without its underscores, which only a class knows.
    "property 'tryConvertTo'": ['kestrimor.Value.__tryConvertTo__'],
    // It takes `copy` for `clone`.
    "property 'copy'": ['quor.Tuple.clone'],
    // These take `length` for a string's `__len__`.
    'of null': ['quor.Property.getter', 'quor.Property.importance'],
    // These never create their database.
    'the database is not open': [
        'kestrimor.Database.compact',
        'kestrimor.Database.defragment',
        'kestrimor.Database.reindex',
    ],
    'This engine does not support repairing': ['kestrimor.Database.repair'],
};

// Sound, but this program does not embed Python.
var OUT_OF_REACH = {
    'No default PythonLanguage implementation set.': ['quor.python.PythonLanguage'],
};

function visitOverloads(name, callable, visit) {
    visit(name, callable);
    if (callable.overloads) callable.overloads.forEach(function (overload) { visit(name, overload); });
}

function visitClass(cls, visit) {
    var name = quor.qualname(cls);
    visit(name, cls);
    [
        [cls.definedFields, cls.definingClassOfField],
        [cls.definedProperties, cls.definingClassOfProperty],
        [cls.definedAbstractProperties, cls.definingClassOfProperty],
        [cls.definedMethods, cls.definingClassOfMethod],
        [cls.definedAbstractMethods, cls.definingClassOfMethod],
    ].forEach(function (kind) {
        kind[0].forEach(function (member) {
            var definingClass = kind[1](member[0]);
            if (definingClass === cls || definingClass === null)
                visitOverloads(name + '.' + member[0], member[1], visit);
        });
    });
}

/** Calls `visit` with the qualified name of each module, class, function and member, and with that itself. */
function visitDeclarations(visit) {
    quor.modules.forEach(function (module) {
        visit(module.name, module);
        [module.callables, quor.own_properties_of(module)].forEach(function (members) {
            members.forEach(function (member) { visitOverloads(module.name + '.' + member[0], member[1], visit); });
        });
        module.classes.forEach(function (entry) { visitClass(entry[1], visit); });
    });
}

/** What a build step makes of today's JavaScript: no arrow functions, and no spreading. */
function compiled(example) {
    var arrow = /(?:\(([^()]*)\)|(\w+)) => ((?:[^(),\n]|\((?:[^()]|\([^()]*\))*\))+)/g;
    return example.replace(arrow, 'function ($1$2) { return $3; }').replace(/\[\.\.\.(.*)\]/, 'spread($1)');
}

function spread(iterable) {
    var items = [];
    var iterator = iterable[Symbol.iterator]();
    for (var step = iterator.next(); !step.done; step = iterator.next()) items.push(step.value);
    return items;
}

/** The text of the exception that the example ends in, or an empty one. */
function failureOf(example) {
    try {
        quor.javascript.JavaScriptLanguage.evaluate(compiled(example), quor.EvaluationScope({spread: spread}));
        return '';
    } catch (exception) {
        return String(exception);
    }
}

var expected = {};
[FAULTY, OUT_OF_REACH].forEach(function (failures) {
    Object.keys(failures).forEach(function (failure) {
        failures[failure].forEach(function (name) { expected[name] = failure; });
    });
});

var count = 0;
var seen = {};
var complaints = [];
visitDeclarations(function (name, declaration) {
    var examples = declaration.annotations['@examples'];
    if (!examples || !examples.JavaScript) return;
    ++count;
    seen[name] = true;
    var failure = failureOf(examples.JavaScript);
    if (name in expected ? failure.indexOf(expected[name]) < 0 : failure)
        complaints.push(name + ': ' + (failure || 'no failure') + '\n' + examples.JavaScript);
});

Object.keys(expected).forEach(function (name) {
    if (!seen[name]) complaints.push(name + ' has no example');
});
if (count < 250) complaints.push('The walk has lost its way after ' + count + ' examples');
if (complaints.length) throw new Error(complaints.join('\n\n'));
