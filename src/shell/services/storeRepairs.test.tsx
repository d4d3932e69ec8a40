// @vitest-environment jsdom
import "fake-indexeddb/auto";
import { act } from "react";
import { expect, test } from "vitest";
import { saveCollectionSyncState } from "../../local-first/collectionSyncState";
import { openTestShop } from "../../local-first/testing/openTestShop";
import { prepareTestPage } from "../../ui/controls/testing/testPage";

const { session, cloud } = await openTestShop();
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { cacheStoreScopedRecord } = await import("../../local-first/recordCache");
const { readInTurn } = await import("../loading/refreshCollections");
const { emptyCollections, useCollections } = await import("../state/collections");
const { useSession } = await import("../state/session");
const { useStoreRepairs } = await import("./storeRepairs");
const show = prepareTestPage();

function Repairs() {
  useStoreRepairs();
  return null;
}

interface Shop {
  id: string;
  store?: object;
  products?: number;
  customer: object;
}

/** The cloud has the store as this device knows it, and what was chosen elsewhere since. */
async function open({ id, store = {}, products = 1, customer }: Shop, chosenSince: object = {}) {
  const rosa = { id: `${id}-customer`, storeId: id, ...customer };
  await cacheStoreScopedRecord("customers", id, rosa);
  await saveCollectionSyncState(id, "customers", { baselineComplete: true });
  await cloud((account) => account.set("stores", id, { name: "La Esquina", ...store, ...chosenSince }));
  const inventory = [{ id: "coffee", storeId: id, name: "Café" }].slice(0, products);
  act(() => useCollections.setState({ ...emptyCollections, stores: [{ id, ...store }], inventory }));
  act(() => useSession.setState({ activeStoreId: id }));
  act(() => useCollections.setState({ customers: [rosa] }));
}

const readStore = (id: string) => cloud((account) => account.get("stores", id));
const listGeneral = async () => {
  const customers = await cloud((account) => account.list("customers"));
  return customers.map(([, { storeId, name }]) => [storeId, name]);
};

test("an old store gets an inventory and a customer without a name, and any other keeps what it has", async () => {
  setAccountDataOwner(session.ownerUid);
  const authUser = { uid: session.ownerUid, email: "ana@quorvi.test", displayName: "Ana", isAnonymous: false };
  useSession.setState({ authUser, isOnline: true });
  show(<Repairs />);
  await open({ id: "chosen", store: { inventoryEnabled: false }, customer: { isGeneralCustomer: true } });
  await open({ id: "empty", products: 0, customer: { name: "GENERAL" } });
  await open({ id: "old", customer: { name: "Rosa" } });
  await expect.poll(listGeneral).toEqual([["old", "General"]]);
  const repaired = { name: "La Esquina", inventoryEnabled: true, requireProfileSelection: false };
  await expect.poll(() => readStore("old")).toMatchObject(repaired);
  expect(await readStore("chosen")).toEqual({ name: "La Esquina", inventoryEnabled: false });
  expect(await readStore("empty")).toEqual({ name: "La Esquina" });
});

test("a device that was away for long undoes nothing that was chosen elsewhere since", async () => {
  show(<Repairs />);
  const chosen = { inventoryEnabled: false, requireProfileSelection: true };
  const general = { storeId: "away", name: "Mostrador", phone: "300" };
  await cloud((account) => account.set("customers", "general-away", general));
  await open({ id: "away", customer: { name: "Rosa" } }, chosen);
  // Written after whatever would have been written for the first.
  await open({ id: "next", customer: { name: "Luis" } });
  await expect.poll(listGeneral).toContainEqual(["next", "General"]);
  await expect.poll(() => readStore("next")).toHaveProperty("inventoryEnabled");
  expect(await readStore("away")).toEqual({ name: "La Esquina", ...chosen });
  expect(await cloud((account) => account.get("customers", "general-away"))).toEqual(general);
});

test("on a new device the customer without a name comes once all customers have been read, and not at its next start", async () => {
  await cloud((account) => {
    account.set("stores", "new", { name: "La Esquina" });
    account.set("customers", "first", { storeId: "new", name: "Rosa" });
  });
  act(() => useCollections.setState({ ...emptyCollections, stores: [{ id: "new" }] }));
  act(() => useSession.setState({ activeStoreId: "new" }));
  show(<Repairs />);
  await act(() => readInTurn("customers", "new"));
  await expect.poll(listGeneral).toContainEqual(["new", "General"]);
});
