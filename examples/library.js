// A small library: two linked tables, a cursor, record sets and a key-value store, in a file that is then reopened
// and deleted.

function create(db) {
    db.create();
    db.sqlExecute('CREATE TABLE authors(id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT UNIQUE) STRICT');
    db.sqlExecute('CREATE TABLE books(id INTEGER PRIMARY KEY AUTOINCREMENT, title TEXT, year INTEGER, ' +
        'author INTEGER CONSTRAINT wrote REFERENCES authors) STRICT');
    db.createKeyValue('settings').insert('owner', 'Ada');
}

function fill(db) {
    // By parameters...
    ['Jane Austen', 'George Eliot'].forEach(function (author) {
        db.sqlExecute('INSERT INTO authors(name) VALUES (?)', [author]);
    });

    // ...and by fields.
    var books = db.table('books');
    [['Emma', 1815, 1], ['Middlemarch', 1871, 2], ['Persuasion', 1817, 1]].forEach(function (book) {
        books.setBlank();
        books.field('title').setValue(book[0]);
        books.field('year').setValue(book[1]);
        books.field('author').setValue(book[2]);
        books.addRecord();
    });

    try {
        db.sqlExecute('INSERT INTO authors(name) VALUES (?)', ['Jane Austen']);
    } catch (error) {
        quor.print('A second Jane Austen was refused.');
    }
}

function listOf(records) {
    var numbers = [];
    records.forEach(function (number) { numbers.push(number); });
    return '[' + numbers.join(', ') + ']';
}

function report(db) {
    quor.print('The library of ' + db.keyValue('settings').get('owner').asString() + ':');
    var query = 'SELECT title, year, name FROM books JOIN authors ON author = authors.id WHERE year > ? ORDER BY year';
    db.sqlSelect.callWithNamed({query: query, bindings: [1800]}).forEach(function (book) {
        quor.print('  ' + book.year + '  ' + book.title + ', by ' + book.name);
    });

    var authors = db.table('authors');
    var books = db.table('books');
    var byAusten = db.link('wrote').findLinked(1, authors, books);
    var byOthers = books.selectAllRecords().difference(byAusten);
    quor.print('Records by Austen: ' + listOf(byAusten) + '; by others: ' + listOf(byOthers));
}

var db = kestrimor.Database(kestrimor.STORAGE_TYPE.Disk);
db.location = scriptArgs[0] || 'library.db';
create(db);
db.sqlExecute('BEGIN IMMEDIATE');
try {
    fill(db);
    db.sqlExecute('COMMIT');
} catch (error) {
    db.sqlExecute('ROLLBACK');
    throw error;
}
db.close();

db.open();
report(db);
db.throwOut();
