import {
  deleteDoc,
  doc,
  increment,
  limit,
  onSnapshot,
  orderBy,
  query,
  setDoc,
  updateDoc,
  where,
  writeBatch,
} from "firebase/firestore";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Backend, startBackend } from "../startBackend";
import { type Client, connectClient } from "../testing/connectClient";
import { openFragileLine } from "../testing/fragileLine";
import { letDeviceIn } from "../testing/letDeviceIn";
import { shopCollection } from "../testing/shopCollection";
import { watch } from "../testing/watch";

let backend: Backend;
beforeAll(async () => {
  backend = await startBackend({ port: 0 });
});
afterAll(() => backend.close());

/** Connects two devices of one account. */
const connectTwo = (email: string): Promise<[Client, Client]> =>
  Promise.all([connectClient(backend, { email }), connectClient(backend, { email })]);

test.each([
  { how: "in one long answer", firestore: {} },
  { how: "in closed chunks", firestore: { experimentalForceLongPolling: true } },
])("two devices see each other's commits $how, each of them whole", async ({ how, firestore }) => {
  const email = `${how.replaceAll(" ", "-")}@quorvi.test`;
  const [first, second] = await Promise.all([1, 2].map(() => connectClient(backend, { email, firestore })));
  if (!first || !second) throw new Error("Nobody signed in.");
  const watchers = [first, second].map((client) => watch(shopCollection(client, "shelves")));
  for (let round = 1; round <= 10; round++) {
    const { db } = round % 2 ? first : second;
    const shelves = shopCollection(round % 2 ? first : second, "shelves");
    const batch = writeBatch(db);
    for (const id of ["left", "right"]) batch.set(doc(shelves, id), { round });
    await batch.commit();
  }
  for (const { until, states } of watchers) {
    await until(({ left }) => left?.round === 10);
    expect(states.filter(({ left, right }) => left?.round !== right?.round)).toEqual([]);
  }
});

test("a limited listener keeps showing the first documents, whatever comes, moves and goes", async () => {
  const [client, other] = await connectTwo("limited@quorvi.test");
  const products = shopCollection(other, "products");
  const prices = { a: 1, b: 2, c: 3, d: 4, e: 5 };
  const batch = writeBatch(other.db);
  for (const [id, price] of Object.entries(prices)) batch.set(doc(products, id), { price });
  await batch.commit();

  const cheapest = query(shopCollection(client, "products"), where("price", ">", 0), orderBy("price"), limit(3));
  const { until } = watch(cheapest);
  const shows = (ids: string) => until((documents) => Object.keys(documents).join("") === ids);
  await shows("abc");
  await setDoc(doc(products, "f"), { price: 1.5 });
  await shows("afb");
  await updateDoc(doc(products, "a"), { price: 9 });
  await shows("fbc");
  await deleteDoc(doc(products, "b"));
  await shows("fcd");
  await updateDoc(doc(products, "f"), { price: 0 });
  await shows("cde");
  await updateDoc(doc(products, "c"), { price: 4.5 });
  await shows("dce");
});

test("a device that the owner shuts out is refused the next change", async () => {
  const owner = await connectClient(backend, { email: "revoking@quorvi.test" });
  const device = await connectClient(backend, { email: "device@quorvi.test" });
  const putOut = await letDeviceIn(backend, { ownerUid: owner.uid, deviceUid: device.uid });
  const sales = shopCollection(owner, "sales");
  await setDoc(doc(sales, "s1"), { total: 1 });
  const whole = watch(shopCollection(device, "sales", owner.uid));
  const limited = watch(query(shopCollection(device, "sales", owner.uid), limit(1)));
  const own = watch(shopCollection(device, "sales"));
  await Promise.all([whole.until(({ s1 }) => s1?.total === 1), limited.until(({ s1 }) => s1?.total === 1)]);

  await putOut();
  await setDoc(doc(sales, "s1"), { total: 2 });
  expect(await whole.end).toMatchObject({ code: "permission-denied" });
  expect(await limited.end).toMatchObject({ code: "permission-denied" });
  expect(await whole.until(() => true)).toEqual({ s1: { total: 1 } });
  await setDoc(doc(shopCollection(device, "sales"), "own"), { total: 2 });
  await own.until((documents) => documents.own?.total === 2);
});

test("a device stops seeing a record that moves to another store, and goes on with the others", async () => {
  const owner = await connectClient(backend, { email: "moving@quorvi.test" });
  const device = await connectClient(backend, { email: "watching@quorvi.test" });
  await letDeviceIn(backend, { ownerUid: owner.uid, deviceUid: device.uid, storeId: "s1" });
  const sales = shopCollection(owner, "sales");
  for (const id of ["moves", "stays"]) await setDoc(doc(sales, id), { storeId: "s1" });
  const seen = shopCollection(device, "sales", owner.uid);
  const list = watch(query(seen, where("storeId", "==", "s1")));
  const single = new Promise((resolve) => onSnapshot(doc(seen, "moves"), () => {}, resolve));
  await list.until(({ moves, stays }) => moves !== undefined && stays !== undefined);

  await updateDoc(doc(sales, "moves"), { storeId: "s2" });
  expect(await single).toMatchObject({ code: "permission-denied" });
  expect(await list.until(({ moves }) => moves === undefined)).toEqual({ stays: { storeId: "s1" } });
});

test.each([
  { what: "the news of a change", text: /"documentChange"/ },
  { what: "the confirmation of a write", text: /"writeResults"/ },
  // Its first figure is 0 while nothing listens for messages, as between two closed chunks.
  { what: "the answer to a request", text: /\d\n\[[01],\d+,\d+\]/ },
])("when the connection breaks before $what, nothing is lost and nothing counts twice", async ({ text }) => {
  const line = await openFragileLine(backend);
  const email = `${text.source.replace(/\W/g, "")}@quorvi.test`;
  const client = await connectClient(line, { email });
  const other = await connectClient(backend, { email });
  const sales = shopCollection(client, "sales");
  const { until } = watch(sales);
  const countUp = () => setDoc(doc(sales, "own"), { count: increment(1) }, { merge: true });
  await countUp();

  const broken = line.breakBefore(text);
  await Promise.all([countUp(), countUp(), broken]);
  await setDoc(doc(shopCollection(other, "sales"), "other"), { count: 1 });
  await countUp();
  expect(await until(({ own, other }) => own?.count >= 4 && other !== undefined)).toEqual({
    own: { count: 4 },
    other: { count: 1 },
  });
  line.close();
});
