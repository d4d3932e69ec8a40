/*
 * Holds the fast list search to the verdict of `matchesSearchQuery`, which judges one text at a
 * time. The first three tests share one search, so what it remembers of records and lists carries
 * over from query to query. The last builds its own with a name getter, since only then are
 * results ranked.
 */
import { expect, test } from "vitest";
import { createRecordSearch } from "./recordSearch";
import { matchesSearchQuery } from "./search";

const search = createRecordSearch((item: { texts: string[][] }) => item.texts);
const shirt = {
  texts: [
    ["Camisa Algodón", "AB-12 34"],
    ["Talla M", "7701"],
  ],
};

// Words may come in any order, but within one text: "camisa" and "7701" stand in two, so together
// they find nothing. Blanks and points are left out of the comparison, so "ab 1 2" and "a.b" both
// meet "AB-12 34".
test.each([
  { query: "algodon camisa", isFound: true },
  { query: "AB1234", isFound: true },
  { query: "ab 1 2", isFound: true },
  { query: "7701", isFound: true },
  { query: "", isFound: true },
  { query: "camisa 7701", isFound: false },
  { query: "z", isFound: false },
  { query: "g", isFound: true },
  { query: "9", isFound: false },
  { query: "a.b", isFound: true },
  { query: "pantalón", isFound: false },
])("«$query» finds a record in one of its texts: $isFound", ({ query, isFound }) => {
  expect(search([shirt], query)).toEqual(isFound ? [shirt] : []);
  expect(shirt.texts.some((text) => matchesSearchQuery(text, query))).toBe(isFound);
});

test("a record in place of a text hides nothing else", () => {
  // `String()` would throw on this object, as its `toString` isn't a function.
  const strange = { texts: [[{ toString: "" } as never, "Ruana"]] };
  expect(search([strange, shirt], "camisa")).toEqual([shirt]);
  expect(search([strange, shirt], "ruana")).toEqual([strange]);
});

test("whoever goes on typing, or searches a list that changed, finds what a new search would", () => {
  const names = ["Ana Ruiz", "Anabel", "Juan A. Ñ", "Banano", "A.B. Norte", "Nube"];
  const items = names.map((name) => ({ texts: [[name]] }));
  // 180 rows, each an object of its own: only lists of more than 100 are kept for comparison with
  // the next.
  const list = Array.from({ length: 30 }, () => items.map((item) => ({ ...item }))).flat();
  // Shares the first 7 and the last 158 rows with `list`, whose texts can be used again; a wrong
  // offset would pair rows with their neighbours' texts.
  const changed = list.toSpliced(7, 1, { texts: [["Anaís"]] }).toSpliced(20, 2);
  for (const rows of [list, changed, [...changed, { texts: [["Anacleto"]] }]]) {
    for (const query of ["a", "an", "ana", "ana r", "a.", "a.b", "ab", "n", "nu", "na r"]) {
      const isFound = ({ texts }: (typeof rows)[number]) => texts.some((text) => matchesSearchQuery(text, query));
      expect(search(rows, query)).toEqual(rows.filter(isFound));
      expect(search(rows, query, 3)).toEqual(rows.filter(isFound).slice(0, 3));
    }
  }
});

test("names that begin with what is searched come before those that have it, and both before other texts", () => {
  const goods = [
    { name: "Arequipe", category: "Lácteos y huevos" },
    { name: "Caldo de huevo", category: "Sal" },
    { name: "Huevos x 30", category: "" },
    { name: "Salsa", category: "Huevo" },
    { name: "Huevo", category: "" },
    { name: "Sal gruesa", category: "" },
  ];
  const searchGoods = createRecordSearch<(typeof goods)[number]>(
    ({ name, category }) => [[name, category]],
    ({ name }) => name,
  );
  const find = (query: string, limit?: number) => searchGoods(goods, query, limit).map(({ name }) => name);
  // «Huevos x 30» doesn't begin with the whole word, so it ranks with «Caldo de huevo», in list
  // order. The last two have it only in the category.
  expect(find("huevo")).toEqual(["Huevo", "Caldo de huevo", "Huevos x 30", "Arequipe", "Salsa"]);
  expect(find("huevo", 2)).toEqual(["Huevo", "Caldo de huevo"]);
  expect(find("sal")).toEqual(["Sal gruesa", "Salsa", "Caldo de huevo"]);
  expect(find("30 huevos")).toEqual(["Huevos x 30"]);
});
