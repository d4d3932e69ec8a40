/*
 * Runs prepareSaleInventoryPlan against a started backend and a fake IndexedDB, so cloud reads,
 * the outbox and the local cache take part together. The cloud is seeded once with 1 soap and 7
 * salt, and the device remembers other numbers, which shows whose count decided each result. Plans
 * are compared but never applied, so those two stocks hold from test to test. Cached rows, outbox
 * operations and added products do carry over.
 */
import "fake-indexeddb/auto";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { type Backend, startBackend } from "../../../../backend/startBackend";
import { type Client, connectClient } from "../../../../backend/testing/connectClient";
import { shopCollection } from "../../../../backend/testing/shopCollection";
import { withStore } from "../../../../backend/testing/storeData";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import { getLocalDbRecord } from "../../../local-first/localDatabase";
import { enqueueOutboxOperation } from "../../../local-first/outbox";
import { markOutboxOperationSynced } from "../../../local-first/outboxStatus";
import { cacheStoreScopedRecords } from "../../../local-first/recordCache";
import { markRestored } from "../../../local-first/recordStamps";
import { prepareSaleInventoryPlan } from "./saleInventoryPlan";
import { shopRefusals } from "./stockRefusals";

let owner: Client;
// Points document paths at the test owner's shop. The owner is read when ownerDoc is called, not
// when the mock is set up, because beforeAll assigns it later.
vi.mock("../../../core/backend/accountPaths", async () => {
  const { doc } = await import("firebase/firestore");
  return { ownerDoc: (_owner: string, name: string, id: string) => doc(shopCollection(owner, name), id) };
});

let backend: Backend;
// The order matters: the client needs the running backend, and the seed is stored under the uid
// that the client gets.
beforeAll(async () => {
  backend = await startBackend({ port: 0 });
  owner = await connectClient(backend, { email: "owner@quorvi.test" });
  await withStore(backend, owner.uid, (store) => {
    store.set("inventory", "soap", { name: "Jabón", storeId: "s1", stock: 1 });
    store.set("inventory", "salt", { name: "Sal", storeId: "s1", stock: 7 });
  });
});
afterAll(async () => {
  await owner.close();
  await backend.close();
});

/** The products as the device remembers them. Another till has sold soap since. */
const activeInventory: InventoryProduct[] = [
  { id: "soap", name: "Jabón", storeId: "s1", stock: 9 },
  { id: "deleted", name: "Panela", storeId: "s1", stock: 9 },
  { id: "new", name: "Velas", storeId: "s1", stock: 9, localFirst: { pendingSync: true } },
  { id: "lost", name: "Suelto", stock: 9 },
];
/**
 * Shared by the tests, so one that counts calls has to clear it first.
 */
const onRemoteInventoryProductsMissing = vi.fn();
/** Sends a product that came back from a backup, as the device has it. */
const onProductNeededInCloud = ({ id, ...product }: InventoryProduct) =>
  withStore(backend, owner.uid, (store) => store.set("inventory", id, { ...product }));
/**
 * An online shop by default. Tests spread it and replace the inventory or the connection.
 */
const shop = {
  activeInventory,
  activeStoreId: "s1",
  isOnline: true,
  refusals: shopRefusals,
  onRemoteInventoryProductsMissing,
  onProductNeededInCloud,
};
const linesOf = (id: string, quantity: number) => [{ id, quantity }];

// The cloud has 1 soap and the edit gives back 2, so 3 can be sold: 1 + 2 - 3 = 0. A fourth is
// refused, although the device still remembers 9.
test("an edited sale may take what it gives back and what the cloud has left, and no more", async () => {
  await cacheStoreScopedRecords("inventory", "s1", [{ id: "soap", name: "Jabón", stock: 9 }]);
  const prepare = (quantity: number) =>
    prepareSaleInventoryPlan({ itemsToSell: linesOf("soap", quantity), itemsToRestore: linesOf("soap", 2) }, shop);
  expect(await prepare(3)).toEqual([{ productId: "soap", before: { stock: 1 }, after: { stock: 0 } }]);
  // The cloud's copy is stored in the background after the plan is returned, so the cached 9 turns
  // into 1 only after a while.
  await expect.poll(() => getLocalDbRecord("inventory", "soap")).toMatchObject({ stock: 1 });
  await expect(prepare(4)).rejects.toMatchObject({
    quorviInventorySyncMessage: "Jabón no tiene stock suficiente en el inventario sincronizado.",
    quorviInventoryConflicts: [{ productId: "soap", requested: 4, available: 3 }],
  });
});

test("a sale that reaches the cloud while it answers keeps its effect on the device", async () => {
  await cacheStoreScopedRecords("inventory", "s1", [{ id: "soap", stock: 0 }, { id: "salt" }]);
  const { operation } = await enqueueOutboxOperation({
    storeId: "s1",
    payload: { inventoryPlan: [{ productId: "soap" }] },
  });
  // Not awaited yet: the plan has to list soap as waiting before the next line marks its operation
  // as synced.
  const preparing = prepareSaleInventoryPlan({ itemsToRestore: [...linesOf("soap", 1), ...linesOf("salt", 1)] }, shop);
  await markOutboxOperationSynced(operation.clientMutationId);
  await preparing;
  // Salt at 7 shows that the background merge has run. Checking soap earlier would prove nothing,
  // as it starts at 0 anyway.
  await expect.poll(() => getLocalDbRecord("inventory", "salt")).toMatchObject({ stock: 7 });
  expect(await getLocalDbRecord("inventory", "soap")).toMatchObject({ stock: 0 });
});

// What decides is whether the device holds unsent changes. Velas is pending, so it is kept and the
// seller is told to wait. An id that the device doesn't know counts as deleted, and its name comes
// from the cart line.
test.each([
  {
    what: "was deleted is forgotten",
    id: "deleted",
    forgotten: [["deleted"]],
    message:
      "Panela ya no existe en el inventario sincronizado. Quorvi actualizó este dispositivo; revisa el carrito antes de vender.",
  },
  {
    what: "the device forgot before has the name that the cart gives it",
    id: "forgotten",
    name: "Café",
    forgotten: [["forgotten"]],
    message:
      "Café ya no existe en el inventario sincronizado. Quorvi actualizó este dispositivo; revisa el carrito antes de vender.",
  },
  {
    what: "wasn't sent yet stays",
    id: "new",
    forgotten: [],
    message: "Velas todavía no se ha sincronizado. Espera un momento y vuelve a intentarlo.",
  },
])("a product that the cloud lacks stops the sale, and what $what", async ({ id, name, forgotten, message }) => {
  onRemoteInventoryProductsMissing.mockClear();
  const prepared = prepareSaleInventoryPlan({ itemsToSell: [{ id, name, quantity: 1 }] }, shop);
  await expect(prepared).rejects.toMatchObject({
    quorviInventorySyncMessage: message,
    quorviInventoryMissingIds: [id],
  });
  // Each call passes one array of ids, so flattening the calls once leaves one array per call, and
  // an empty list if there was none.
  expect(onRemoteInventoryProductsMissing.mock.calls.flat()).toEqual(forgotten);
});

// The cloud's shirt has only size S. While the shirt is pending here, the missing M means "wait";
// without that mark, the same gap is reported as a shortage.
test("a size that was added here a moment ago isn't sold out: it is on its way to the cloud", async () => {
  const small = { id: "s", name: "S", stock: 4 };
  const stored = { name: "Camisa", storeId: "s1", stock: 4, variants: [small] };
  await withStore(backend, owner.uid, (store) => store.set("inventory", "shirt", stored));
  const variants = [small, { id: "m", name: "M", stock: 2 }];
  const shirt = { ...stored, id: "shirt", variants, localFirst: { pendingSync: true } };
  const itemsToSell = [{ id: "shirt", variantId: "m", variantName: "M", quantity: 1 }];
  const sell = (inventory: InventoryProduct[]) =>
    prepareSaleInventoryPlan({ itemsToSell }, { ...shop, activeInventory: inventory });
  await expect(sell([shirt])).rejects.toThrow("Camisa (M) todavía no se ha sincronizado.");
  await expect(sell([{ ...shirt, localFirst: undefined }])).rejects.toThrow("Camisa (M) no tiene stock suficiente");
});

// The sale gives back 2 of the deleted product. Selling 0 or 2 takes no more than that and passes,
// while 3 is refused. The deleted product gets no plan entry, so only salt changes, from 7 to 8.
test("whoever sold goods that were deleted since can void or correct the sale, and sell no more of them", async () => {
  const itemsToRestore = [...linesOf("deleted", 2), ...linesOf("salt", 1)];
  const prepare = (itemsToSell: { id: string; quantity: number }[]) =>
    prepareSaleInventoryPlan({ itemsToSell, itemsToRestore }, shop);
  const onlySalt = [{ productId: "salt", before: { stock: 7 }, after: { stock: 8 } }];
  expect(await prepare([])).toEqual(onlySalt);
  expect(await prepare(linesOf("deleted", 2))).toEqual(onlySalt);
  await expect(prepare(linesOf("deleted", 3))).rejects.toThrow("Panela ya no existe");
});

// Offline, the plan starts from the remembered 9 soaps, not the cloud's 1: 9 - 4 = 5. The check of
// the plan still applies, and a product without a storeId fails it.
test("without a connection the device's own copies count", async () => {
  const offline = { ...shop, isOnline: false };
  const [entry] = await prepareSaleInventoryPlan({ itemsToSell: linesOf("soap", 4) }, offline);
  expect(entry?.after).toEqual({ stock: 5 });
  await expect(prepareSaleInventoryPlan({ itemsToSell: linesOf("lost", 1) }, offline)).rejects.toThrow(
    "Suelto no se pudo preparar para guardar: producto o grupo sin permisos, sin storeId de esta tienda o sin cambios válidos.",
  );
});

// The line names no product, so nothing is read from the cloud and the plan stays empty.
test("charges without a product need no stock", async () => {
  const itemsToSell = [{ name: "Arreglo", quantity: 1, manual: true }];
  expect(await prepareSaleInventoryPlan({ itemsToSell }, shop)).toEqual([]);
});

// The waiting operation makes the device's 2 the limit, so 3 are refused even though the cloud
// counts 7. The plan itself still starts from the cloud's number: 7 - 2 = 5.
test("what was sold here and still waits for the cloud is off the shelf, whatever the cloud counts", async () => {
  await enqueueOutboxOperation({ storeId: "s1", payload: { inventoryPlan: [{ productId: "salt" }] } });
  const here = { ...shop, activeInventory: [{ id: "salt", name: "Sal", storeId: "s1", stock: 2 }] };
  expect(await prepareSaleInventoryPlan({ itemsToSell: linesOf("salt", 2) }, here)).toMatchObject([
    { before: { stock: 7 }, after: { stock: 5 } },
  ]);
  await expect(prepareSaleInventoryPlan({ itemsToSell: linesOf("salt", 3) }, here)).rejects.toThrow(
    "Sal no tiene stock suficiente en el inventario sincronizado.",
  );
});

// The first read doesn't find jam. Its restored mark makes the planner send it through
// onProductNeededInCloud and read again, which gives 3 - 2 = 1.
test("a product that came back from a backup is there when a sale needs it in the cloud", async () => {
  const jam = markRestored({ id: "jam", name: "Mermelada", storeId: "s1", stock: 3 });
  const here = { ...shop, activeInventory: [...activeInventory, jam] };
  const plan = [{ productId: "jam", before: { stock: 3 }, after: { stock: 1 } }];
  expect(await prepareSaleInventoryPlan({ itemsToSell: linesOf("jam", 2) }, here)).toEqual(plan);
});
