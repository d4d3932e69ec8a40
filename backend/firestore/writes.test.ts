/*
 * Drives one shared backend through the Firestore SDK and checks what writes leave behind, how
 * refusals affect their neighbours and who is turned away. Tests sign in with emails of their own,
 * which keeps their shops apart on that backend. Results are mostly read with the FromServer
 * functions, because the SDK's cache could answer with a client's own local writes. One test goes
 * to the database directly, as code on the server does.
 */
import {
  arrayRemove,
  arrayUnion,
  deleteDoc,
  deleteField,
  doc,
  getCountFromServer,
  getDoc,
  getDocFromServer,
  getDocs,
  getDocsFromServer,
  increment,
  runTransaction,
  serverTimestamp,
  setDoc,
  type Timestamp,
  updateDoc,
  writeBatch,
} from "firebase/firestore";
import { afterAll, beforeAll, expect, test } from "vitest";
import { PlainDocuments } from "../plainDocuments";
import { type Backend, startBackend } from "../startBackend";
import { connectClient } from "../testing/connectClient";
import { shopCollection } from "../testing/shopCollection";

let backend: Backend;
beforeAll(async () => {
  backend = await startBackend({ port: 0 });
});
afterAll(() => backend.close());

test("a document is written, merged, changed field by field and deleted", async () => {
  const client = await connectClient(backend, { email: "write@quorvi.test" });
  const customer = doc(shopCollection(client, "customers"), "rosa");
  await setDoc(customer, { name: "Rosa", address: { city: "Cali", "postal code": "760001" }, debt: null });
  // Merging reaches into nested maps: the city is replaced, while the postal code beside it stays.
  await setDoc(customer, { phone: "300", address: { city: "Bogotá" } }, { merge: true });
  // The dotted key names one member of the address, so the rest of the map survives. The debt was
  // stored as null, and is now removed altogether.
  await updateDoc(customer, { "address.note": "portón azul", debt: deleteField() });
  expect((await getDocFromServer(customer)).data()).toEqual({
    name: "Rosa",
    phone: "300",
    address: { city: "Bogotá", "postal code": "760001", note: "portón azul" },
  });
  await deleteDoc(customer);
  expect((await getDocFromServer(customer)).exists()).toBe(false);
});

test("one batch counts up, adds to lists and takes the server's time", async () => {
  const client = await connectClient(backend, { email: "batch@quorvi.test" });
  const [coffee, milk] = [
    doc(shopCollection(client, "products"), "coffee"),
    doc(shopCollection(client, "products"), "milk"),
  ];
  // The text in "sold" is there on purpose: an increment of something that is no number starts
  // from the given number.
  await setDoc(coffee, { stock: 5, price: 0.5, tags: ["hot", "new", 3], sold: "never" });
  // Taken before the commit on the same machine, so the server's time can't be earlier.
  const start = Date.now();
  const batch = writeBatch(client.db);
  batch.update(coffee, {
    stock: increment(-2),
    price: increment(1),
    tags: arrayUnion("new", "strong", 3),
    sold: increment(1),
  });
  // Works on what the update before it left in the same batch: ["hot", "new", 3, "strong"] loses
  // "hot". The dotted key creates the map "counted", which didn't exist.
  batch.update(coffee, { tags: arrayRemove("hot"), "counted.at": serverTimestamp() });
  // Milk isn't stored yet, so the increment gives 4 and the union gives a list of one.
  batch.set(milk, { stock: increment(4), tags: arrayUnion("cold") });
  await batch.commit();

  const { counted, ...others } = (await getDocFromServer(coffee)).data() ?? {};
  expect(others).toEqual({ stock: 3, price: 1.5, tags: ["new", 3, "strong"], sold: 1 });
  expect((counted.at as Timestamp).toMillis()).toBeGreaterThanOrEqual(start);
  expect((await getDocFromServer(milk)).data()).toEqual({ stock: 4, tags: ["cold"] });
});

test("a transaction that another client overtakes runs again on what is there then", async () => {
  const client = await connectClient(backend, { email: "transaction@quorvi.test" });
  const other = await connectClient(backend, { email: "transaction@quorvi.test" });
  const till = (of: typeof client) => doc(shopCollection(of, "tills"), "one");
  await setDoc(till(client), { cash: 100 });
  const seen: number[] = [];
  await runTransaction(client.db, async (transaction) => {
    const { cash } = (await transaction.get(till(client))).data() ?? {};
    seen.push(cash);
    // Interferes in the first run only, or each new run would be overtaken again. The write goes
    // through the other client and is awaited, so it is stored before the transaction commits.
    if (seen.length === 1) await updateDoc(till(other), { cash: 70 });
    transaction.update(till(client), { cash: cash + 5 });
  });
  // The second run read 70 and wrote 75. Keeping the first reading would have given 105.
  expect(seen).toEqual([100, 70]);
  expect((await getDocFromServer(till(other))).data()).toEqual({ cash: 75 });
});

test("a refused batch leaves nothing, and the writes sent behind it count once", async () => {
  const client = await connectClient(backend, { email: "refused@quorvi.test" });
  const sales = shopCollection(client, "sales");
  const counter = doc(sales, "counter");
  const batch = writeBatch(client.db);
  // This write would succeed alone, so its absence later shows that the batch is carried out whole
  // or not at all.
  batch.set(doc(sales, "half"), { total: 1 });
  // An update needs an existing document, which makes this the write that fails.
  batch.update(doc(sales, "missing"), { total: 1 });
  const countUp = () => setDoc(counter, { count: increment(1) }, { merge: true });
  // Nothing is awaited between the five calls, so later writes can already be on their way when
  // the batch is refused. The SDK then sends them again.
  const outcomes = await Promise.allSettled([countUp(), batch.commit(), countUp(), countUp(), countUp()]);
  expect(outcomes.map(({ status }) => status)).toEqual([
    "fulfilled",
    "rejected",
    "fulfilled",
    "fulfilled",
    "fulfilled",
  ]);
  expect(outcomes[1]).toMatchObject({ reason: { code: "not-found" } });
  expect((await getDocFromServer(doc(sales, "half"))).exists()).toBe(false);
  // Four calls count up. A higher number would mean that a resent write was carried out twice, a
  // lower one that a write was lost.
  expect((await getDocFromServer(counter)).data()).toEqual({ count: 4 });
});

test("a batch of more than ten megabytes is refused, and what was sent behind it isn't", async () => {
  const client = await connectClient(backend, { email: "heavy@quorvi.test" });
  const sales = shopCollection(client, "sales");
  const batch = writeBatch(client.db);
  // Eleven notes of 1,000,000 bytes exceed ten megabytes together, while each document stays below
  // its own limit of 1,048,576 bytes. So the size of the request is what gets refused.
  for (let place = 0; place < 11; place++) batch.set(doc(sales, `heavy${place}`), { note: "n".repeat(1e6) });
  const outcomes = await Promise.allSettled([batch.commit(), setDoc(doc(sales, "light"), { total: 1 })]);
  expect(outcomes).toMatchObject([{ reason: { code: "invalid-argument" } }, { status: "fulfilled" }]);
  expect((await getDocsFromServer(sales)).docs.map(({ id }) => id)).toEqual(["light"]);
});

test("a function's list in a list is refused too, and what changes nothing is no change", async () => {
  // Copies the record on each call, so the stored object can't stay the same merely because a
  // caller passed it twice.
  const write = (record: object) =>
    backend.database.change((draft) => new PlainDocuments(draft, "").set("sales", "one", { ...record }));
  await expect(write({ rows: [[1]] })).rejects.toMatchObject({ status: "INVALID_ARGUMENT" });
  // A map between the two lists makes the nesting acceptable.
  await write({ rows: [{ cells: [1] }], total: 5 });
  const read = () => backend.database.get("documents/sales", "one");
  const first = read();
  // Has the same content with its members in another order, which must not count as a change.
  await write({ total: 5, rows: [{ cells: [1] }] });
  // Compares identity, not content: an equal write must leave the stored object in place.
  expect(read()).toBe(first);
});

test("a stranger neither reads nor writes a shop's documents", async () => {
  const owner = await connectClient(backend, { email: "owner@quorvi.test" });
  await setDoc(doc(shopCollection(owner, "sales"), "s1"), { total: 1 });
  const denied = { code: "permission-denied" };
  // Covers a client with another account and one that connects without an email.
  for (const email of ["stranger@quorvi.test", undefined]) {
    const stranger = await connectClient(backend, { email });
    const sales = shopCollection(stranger, "sales", owner.uid);
    await expect(getDoc(doc(sales, "s1"))).rejects.toMatchObject(denied);
    await expect(getDocs(sales)).rejects.toMatchObject(denied);
    // Nothing was written to this collection, so the refusal can't depend on finding a document.
    await expect(getDocs(shopCollection(stranger, "nothing", owner.uid))).rejects.toMatchObject(denied);
    await expect(getCountFromServer(sales)).rejects.toMatchObject(denied);
    await expect(setDoc(doc(sales, "s1"), { total: 0 })).rejects.toMatchObject(denied);
    await expect(runTransaction(stranger.db, (transaction) => transaction.get(doc(sales, "s1")))).rejects.toMatchObject(
      denied,
    );
  }
});
