"""A small library: two linked tables, a cursor, record sets and a key-value store, in a file that is then reopened."""

import os
import tempfile

import kestrimor


def create(db):
    db.create()
    db.sqlExecute("CREATE TABLE authors(id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT UNIQUE) STRICT")
    db.sqlExecute("""CREATE TABLE books(id INTEGER PRIMARY KEY AUTOINCREMENT, title TEXT, year INTEGER,
        author INTEGER CONSTRAINT wrote REFERENCES authors) STRICT""")
    db.createKeyValue("settings").insert("owner", "Ada")


def fill(db):
    # By parameters...
    for author in ["Jane Austen", "George Eliot"]:
        db.sqlExecute("INSERT INTO authors(name) VALUES (?)", [author])

    # ...and by fields.
    books = db.table("books")
    for title, year, author in [("Emma", 1815, 1), ("Middlemarch", 1871, 2), ("Persuasion", 1817, 1)]:
        books.setBlank()
        books.field("title").setValue(title)
        books.field("year").setValue(year)
        books.field("author").setValue(author)
        books.addRecord()

    try:
        db.sqlExecute("INSERT INTO authors(name) VALUES (?)", ["Jane Austen"])
    except QuorError:
        print("A second Jane Austen was refused.")


def report(db):
    print(f"The library of {db.keyValue('settings').get('owner').asString()}:")
    query = "SELECT title, year, name FROM books JOIN authors ON author = authors.id WHERE year > ? ORDER BY year"
    for book in db.sqlSelect(query, bindings=[1800]):
        print(f"  {book['year']}  {book['title']}, by {book['name']}")

    authors, books = db.table("authors"), db.table("books")
    by_austen = db.link("wrote").findLinked(1, authors, books)
    by_others = books.selectAllRecords().difference(by_austen)
    print(f"Records by Austen: {list(by_austen)}; by others: {list(by_others)}")


with tempfile.TemporaryDirectory() as folder:
    db = kestrimor.Database(kestrimor.STORAGE_TYPE.Disk)
    db.location = os.path.join(folder, "library.db")
    create(db)
    try:
        db.sqlExecute("BEGIN IMMEDIATE")
        fill(db)
        db.sqlExecute("COMMIT")
    except BaseException:
        db.sqlExecute("ROLLBACK")
        raise
    db.close()

    db.open()
    report(db)
    db.close()
