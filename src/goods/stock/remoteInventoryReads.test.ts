import type { DocumentReference } from "firebase/firestore";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { type Backend, startBackend } from "../../../backend/startBackend";
import { type Client, connectClient } from "../../../backend/testing/connectClient";
import { shopCollection } from "../../../backend/testing/shopCollection";
import { withStore } from "../../../backend/testing/storeData";
import type { InventoryProduct } from "../model/productRecord";
import { fetchRemoteInventoryProducts } from "./remoteInventoryReads";

let owner: Client;
const reading = new Set<string>();
const steps: string[] = [];
/** What another till does right after a record was read. */
const meanwhile = vi.fn(async (_id: string) => {});
vi.mock("firebase/firestore", async (load) => {
  const sdk = await load<typeof import("firebase/firestore")>();
  const getDocFromServer = async (reference: DocumentReference) => {
    reading.add(reference.id);
    steps.push([...reading].join(" "));
    const answer = await sdk.getDocFromServer(reference);
    reading.delete(reference.id);
    await meanwhile(reference.id);
    return answer;
  };
  return { ...sdk, getDocFromServer };
});
vi.mock("../../core/backend/accountPaths", async () => {
  const { doc } = await import("firebase/firestore");
  return { ownerDoc: (_owner: string, name: string, id: string) => doc(shopCollection(owner, name), id) };
});

let backend: Backend;
beforeAll(async () => {
  backend = await startBackend({ port: 0 });
  owner = await connectClient(backend, { email: "owner@quorvi.test" });
});
afterAll(async () => {
  await owner.close();
  await backend.close();
});

const readCloud = (id: string) => withStore(backend, owner.uid, (store) => store.get("inventory", id));
const saveInCloud = (...records: Partial<InventoryProduct>[]) =>
  withStore(backend, owner.uid, (store) => {
    for (const { id = "", ...record } of records) store.set("inventory", id, record);
  });

const fetchFor = (productIds: string[], activeInventory: InventoryProduct[] = []) =>
  fetchRemoteInventoryProducts({
    lines: productIds.map((productId) => ({ productId, quantity: 1 })),
    activeInventory,
    activeStoreId: "s1",
  });

test("products are read once each, six at a time, and then their groups", async () => {
  const ids = ["p1", "p2", "p3", "p4", "p5", "p6", "p7", "p8"];
  const groupOf = { componentGroupId: "g1", componentGroupIds: ["g1"] };
  await saveInCloud(...ids.map((id) => ({ id, storeId: "s1", name: id, ...groupOf })));
  await saveInCloud({ id: "g1", storeId: "s1", name: "Partes", componentGroup: true });
  const { remoteProducts, missingProducts } = await fetchFor([...ids, "p1", "artifacts/inventory/p2"]);
  expect(remoteProducts.map(({ id }) => id)).toEqual([...ids, "g1"]);
  expect(missingProducts).toEqual([]);
  expect(steps.slice(5)).toEqual(["p1 p2 p3 p4 p5 p6", "p7", "p7 p8", "g1"]);
});

test("what is missing in the cloud, or can't be meant, is told apart", async () => {
  const deleted = { id: "deleted", name: "Panela" };
  const { missingProducts } = await fetchFor(["deleted", "//"], [deleted]);
  expect(missingProducts).toEqual([
    { productId: "deleted", name: "Panela", reason: "missing-remote-inventory" },
    {
      productId: "//",
      name: "Producto o grupo de componentes",
      reason: "invalid-inventory-doc-id",
      message:
        'Producto o grupo de componentes tiene una referencia de inventario corrupta en productId: "//". Debe repararse al ID real del producto o grupo de componentes.',
    },
  ]);
});

/** By their time the other devices find such records. */
const CHANGED = expect.stringMatching(/^20/);

test("an old record without a store goes to the one that knows it, and another store's stays there", async () => {
  const known = [{ id: "old", name: "Lana" }];
  await saveInCloud({ id: "old", name: "Lana", stock: 3 }, { id: "foreign", name: "Seda", storeId: "s2" });
  expect((await fetchFor(["old"], known)).remoteProducts).toMatchObject([{ id: "old", storeId: "s1" }]);
  expect(await readCloud("old")).toEqual({ name: "Lana", stock: 3, storeId: "s1", updatedAt: CHANGED });
  const message =
    "Seda no pertenece a esta tienda o no tiene storeId valido. No se puede procesar hasta reparar inventario.";
  await expect(fetchFor(["foreign"])).rejects.toMatchObject({
    message,
    quorviInventorySyncMessage: message,
    quorviInventoryProductId: "foreign",
  });
});

test("a recipe that names its group gets the group's id, and keeps what another till sells meanwhile", async () => {
  const group = { id: "g2", name: "Frutas", storeId: "s1", componentItems: [{ id: "mango", stock: 5 }] };
  const recipe = { componentId: "mango", quantity: 1 };
  const juice = {
    id: "juice",
    name: "Jugo",
    storeId: "s1",
    componentGroupIds: ["frutas"],
    componentGroupNameSnapshot: "Pulpas",
    componentRequirements: [recipe, { ...recipe, groupId: "new-group" }],
    variants: [{ id: "big", name: "Grande", stock: 4, componentRequirements: [recipe] }],
  };
  await saveInCloud(group, juice);
  await saveInCloud({ id: "new-group", name: "Hielo", storeId: "s1", componentItems: [] });
  meanwhile.mockImplementationOnce(() =>
    withStore(backend, owner.uid, (store) =>
      store.update("inventory", "juice", { variants: [{ ...juice.variants[0], stock: 1 }] }),
    ),
  );
  const { remoteProducts } = await fetchFor(["juice"], [group]);
  expect(remoteProducts.map(({ id }) => id)).toEqual(["juice", "g2", "new-group"]);
  const linked = { ...recipe, groupId: "g2", componentGroupId: "g2" };
  await expect
    .poll(() => readCloud("juice"))
    .toMatchObject({
      updatedAt: CHANGED,
      componentGroupId: "g2",
      componentGroupIds: ["g2"],
      componentRequirements: [linked, { groupId: "new-group", componentGroupId: "new-group" }],
      variants: [{ stock: 1, componentRequirements: [linked] }],
    });
});
