// Today's JavaScript and a well-known library, on the rows of a query and on a list that the runtime holds. The
// interpreter speaks ECMAScript 5, so compile it and put the library before it:
//
//     apt-get install --no-install-recommends node-typescript libjs-lodash
//     tsc --allowJs --target es5 --downlevelIteration --outFile compiled.js examples/modern.js
//     cat /usr/share/javascript/lodash/lodash.js compiled.js > bundle.js
//     scripts/demo bundle.js
//
// Take `/usr/bin/tsc`: TypeScript 6 also needs `--ignoreDeprecations 6.0`, and 7 cannot do it.

function fill(db) {
    db.create();
    db.sqlExecute('CREATE TABLE books(id INTEGER PRIMARY KEY AUTOINCREMENT, title TEXT, author TEXT, year INTEGER, ' +
        'pages INTEGER) STRICT');
    const books = [
        ['Emma', 'Jane Austen', 1815, 474],
        ['Middlemarch', 'George Eliot', 1871, 880],
        ['Persuasion', 'Jane Austen', 1817, 249],
        ['Silas Marner', 'George Eliot', 1861, 221],
    ];
    for (const book of books)
        db.sqlExecute('INSERT INTO books(title, author, year, pages) VALUES (?, ?, ?, ?)', book);
}

/** What to read next. Python and native code that hold the list see each change. */
class ReadingList {
    constructor() {
        this.books = quor.List(quor.Any)();
    }

    add(...books) {
        this.books.push(...books);
        return this;
    }

    take({atMost = Infinity} = {}) {
        const [book] = this.books.splice(_.findIndex(this.books, ({pages}) => pages <= atMost), 1);
        return book;
    }

    get pages() {
        return _.sumBy(this.books, 'pages');
    }
}

const db = kestrimor.Database(kestrimor.STORAGE_TYPE.RAM);
fill(db);

// A row has each value under its column's name and position.
const rows = db.sqlSelect('SELECT title, author, year, pages FROM books ORDER BY year');
const books = [...rows].map(row => _.omitBy(row, (value, key) => key >= 0));
for (const [author, written] of _.toPairs(_.groupBy(books, 'author')))
    console.log(`${author}: ${_.map(written, 'title').join(', ')}`);

const list = new ReadingList().add(...books);
const {title, pages, ...rest} = list.take({atMost: 300});
console.log(`First ${title}, ${pages} pages, ${JSON.stringify(rest)}`);
console.log(`Then ${list.pages} pages: ${[...list.books.sort((a, b) => b.pages - a.pages)].map(book => book.title).join(', ')}`);
