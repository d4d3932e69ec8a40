/*
 * Starts a real backend, fills one collection with five products and compares what the Firestore
 * client gets back with ids written out by hand. The tests share that backend and its products and
 * only read them, and the one test that needs other documents puts them in a collection of its
 * own. Results are mostly compared as one text of ids, so a wrong order fails just as a wrong
 * document does.
 */
import {
  and,
  average,
  Bytes,
  type CollectionReference,
  collection,
  connectFirestoreEmulator,
  count,
  doc,
  documentId,
  endAt,
  endBefore,
  FieldPath,
  type Firestore,
  GeoPoint,
  getAggregate,
  getDocs,
  getFirestore,
  limit,
  limitToLast,
  or,
  orderBy,
  type Query,
  type QueryConstraint,
  query,
  startAfter,
  startAt,
  sum,
  Timestamp,
  where,
  writeBatch,
} from "firebase/firestore/lite";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Backend, startBackend } from "../startBackend";
import { connectClient } from "../testing/connectClient";

/**
 * Comes from the SDK's lite edition, which shows a result as the server sent it. The full edition filters and sorts it
 * again.
 */
let db: Firestore;
let backend: Backend;
let products: CollectionReference;
beforeAll(async () => {
  // Port 0 lets the system pick a free port, which is why host and port are read back from the
  // backend's URL below.
  backend = await startBackend({ port: 0 });
  const { auth, uid } = await connectClient(backend, { email: "query@quorvi.test" });
  const { hostname, port } = new URL(backend.url);
  db = getFirestore(auth.app);
  // Has to come before the first request of this client, because the SDK refuses to change the
  // host of an instance in use.
  connectFirestoreEmulator(db, hostname, Number(port));
  products = collection(db, `artifacts/QUORVI/accounts/${uid}/public/data/products`);
  // The odd values are there for the filters: coffee has a null stock, dulce a NaN stock and a
  // text as tags, and egg has a text as price and no tags. So "array-contains-any" with "new"
  // finds bread but not dulce.
  await fill(products, {
    arepa: { price: 3, stock: 5, tags: ["corn", "hot"], shelf: { "row 1": 2 } },
    bread: { price: 2, stock: 0, tags: ["wheat", "new"], shelf: { "row 1": 1 } },
    coffee: { price: 9, stock: null, tags: ["hot"] },
    dulce: { price: 3.5, stock: Number.NaN, tags: "new" },
    egg: { price: "ask", stock: 12 },
  });
});
afterAll(() => backend.close());

// Without an order the result follows the names, unless a filter compares by range, which orders
// it by that field. For a price other than 3 that gives bread 2, dulce 3.5, coffee 9 and then egg,
// since texts come after numbers. Null and NaN in a list find nothing, so "in" with null, NaN and
// 5 gives only arepa. A cursor with one value covers all documents with that value, so starting
// after price 3 skips arepa.
test.each<[result: string, ...asked: QueryConstraint[]]>([
  ["arepa bread coffee dulce egg"],
  ["arepa bread coffee", orderBy(documentId()), limit(3)],
  ["arepa", where("price", "==", 3)],
  ["bread dulce coffee egg", where("price", "!=", 3)],
  ["bread arepa dulce", where("price", "<", 9), orderBy("price")],
  ["coffee dulce", where("price", ">", 3), orderBy("price", "desc")],
  ["arepa egg", where("price", "in", [3, "ask", 4])],
  ["bread dulce egg", where("price", "not-in", [3, 9])],
  ["coffee", where("stock", "==", null)],
  ["dulce", where("stock", "==", Number.NaN)],
  ["dulce bread arepa egg", where("stock", "!=", null)],
  ["bread arepa egg", where("stock", "!=", Number.NaN)],
  ["bread arepa", where("stock", "<", 12)],
  ["arepa", where("stock", "in", [null, Number.NaN, 5])],
  ["arepa coffee", where("tags", "array-contains", "hot")],
  ["arepa bread", where("tags", "array-contains-any", ["corn", "new"])],
  ["bread", where(new FieldPath("shelf", "row 1"), "==", 1)],
  ["bread coffee", where(documentId(), "in", ["coffee", "bread", "none"])],
  ["coffee dulce", where(documentId(), ">", "bread"), where(documentId(), "<=", "dulce")],
  ["arepa dulce", orderBy("price"), startAt(3), endBefore(9)],
  ["dulce coffee", orderBy("price"), startAfter(3), endAt(9)],
  ["dulce coffee", orderBy("price"), endAt(9), limitToLast(2)],
])("a query answers '%s'", async (result, ...asked) => {
  expect(await idsOf(query(products, ...asked))).toBe(result);
});

test("filters are joined by and, and by or", async () => {
  // Arepa passes the first branch with price 3 and stock 5, bread the second with its tag.
  const isWanted = or(and(where("price", "==", 3), where("stock", "==", 5)), where("tags", "array-contains", "wheat"));
  expect(await idsOf(query(products, isWanted))).toBe("arepa bread");
});

test("values of all types have one order, and pages follow it without a gap", async () => {
  const values = collection(products, "arepa", "values");
  const inOrder = [
    ...[null, false, true, Number.NaN, Number.NEGATIVE_INFINITY, -1, 0.5, 1, 10],
    ...[Timestamp.fromMillis(0), Timestamp.fromMillis(1), "", "a", "ab", "b", "\uffee", "😀"],
    ...[Bytes.fromUint8Array(new Uint8Array([1])), Bytes.fromUint8Array(new Uint8Array([200]))],
    ...[doc(products, "arepa"), doc(products, "bread"), new GeoPoint(1, 5), new GeoPoint(2, 0)],
    ...[[], [1], [1, 0], [2], {}, { a: 1 }, { a: 1, b: 0 }, { a: 2 }, { b: 0 }],
  ];
  // The ids fall from 99 to 68 while the values rise, so an order by name would give exactly the
  // reverse. All have two digits, so they sort as text just as they do as numbers.
  const ids = inOrder.map((_value, index) => String(99 - index));
  await fill(values, Object.fromEntries(inOrder.map((value, index) => [ids[index], { value }])));
  expect(await idsOf(query(values, orderBy("value")))).toBe(ids.join(" "));

  const pages: string[] = [];
  let page = await getDocs(query(values, orderBy("value"), limit(4)));
  // The 32 values fill eight pages of four, and the ninth, empty page ends the loop.
  while (!page.empty) {
    pages.push(...page.docs.map(({ id }) => id));
    page = await getDocs(query(values, orderBy("value"), startAfter(page.docs.at(-1)), limit(4)));
  }
  expect(pages).toEqual(ids);
});

test("documents are counted and added up", async () => {
  const result = await getAggregate(query(products, where(documentId(), "!=", "coffee")), {
    products: count(),
    price: sum("price"),
    average: average("price"),
  });
  // Egg counts as a document, but its price is a text, so the sum 3 + 2 + 3.5 is divided by three
  // and not by four.
  expect(result.data()).toEqual({ products: 4, price: 8.5, average: 8.5 / 3 });
  // Documents without the field of an average are left out of the count beside it.
  const shelves = await getAggregate(products, { products: count(), average: average("shelf") });
  // Arepa and bread have a shelf, but it is a map, so there is no number to average and the result
  // is null instead of 0.
  expect(shelves.data()).toEqual({ products: 2, average: null });
  // The limit applies before counting, so two of the five products are counted.
  expect((await getAggregate(query(products, limit(2)), { products: count() })).data()).toEqual({ products: 2 });
});

/**
 * Writes all documents in one commit, with the keys as their ids. It uses the shared client, which
 * must be connected by then.
 */
async function fill(target: CollectionReference, documents: Record<string, object>): Promise<void> {
  const batch = writeBatch(db);
  for (const [id, document] of Object.entries(documents)) batch.set(doc(target, id), document);
  await batch.commit();
}

async function idsOf(asked: Query): Promise<string> {
  return (await getDocs(asked)).docs.map(({ id }) => id).join(" ");
}
