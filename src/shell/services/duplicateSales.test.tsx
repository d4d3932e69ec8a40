// @vitest-environment jsdom
import "fake-indexeddb/auto";
import { act } from "react";
import { expect, test } from "vitest";
import { saveCollectionSyncState } from "../../local-first/collectionSyncState";
import { putLocalDbRecords } from "../../local-first/localDatabase";
import { openTestShop } from "../../local-first/testing/openTestShop";
import { prepareTestPage } from "../../ui/controls/testing/testPage";

const { session, cloud } = await openTestShop();
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { readInTurn } = await import("../loading/refreshCollections");
const { emptyCollections, useCollections } = await import("../state/collections");
const { useSession } = await import("../state/session");
const { useDuplicateSaleRepair } = await import("./duplicateSales");
const { useNotices } = await import("./notices");
const show = prepareTestPage();

function Repair() {
  useDuplicateSaleRepair();
  return null;
}

const own = { storeId: "s1", orderNumber: "Q-7" };
const original = { ...own, id: "v1", updatedAt: "2026-03-05T10:00:00Z" };
const copy = { ...own, id: "sale-v1", orderId: "o1", updatedAt: "2026-03-05T11:00:00Z" };
const order = { ...own, id: "o1", saleId: "v1" };
const unsent = { ...own, orderNumber: "Q-8", localFirst: { pendingSync: true, status: "pending" } };
const sales = [original, copy, { ...unsent, id: "v2" }, { ...unsent, id: "sale-v2" }];

test("of a sale that is there twice the copy goes that is older in the cloud, and what waits to be sent stays", async () => {
  await cloud((store) => {
    for (const sale of sales) store.set("sales", sale.id, sale);
    // Changed on another device since this one read it.
    store.update("sales", "v1", { updatedAt: "2026-03-06T10:00:00Z" });
    store.set("orders", "o1", { ...order, saleId: "sale-v1" });
  });
  await putLocalDbRecords("sales", sales);
  await putLocalDbRecords("orders", [order]);
  for (const name of ["sales", "orders"]) await saveCollectionSyncState("s1", name, { baselineComplete: true });
  setAccountDataOwner(session.ownerUid);
  const authUser = { uid: session.ownerUid, email: "ana@quorvi.test", displayName: "Ana", isAnonymous: false };
  const selectedProfile = { id: "ana", storeId: "s1", name: "Ana", role: "master", isOwner: true } as const;
  useSession.setState({ authUser, selectedProfile, activeStoreId: "s1", isOnline: true });
  useCollections.setState({ ...emptyCollections, sales, orders: [order] });
  show(<Repair />);

  const told = "1 registro duplicado de pedidos fueron consolidados.";
  await expect.poll(() => useNotices.getState().notification?.msg).toBe(told);
  const stored = await cloud((store) => store.list("sales"));
  expect(stored.map(([id]) => id).sort()).toEqual(["sale-v2", "v1", "v2"]);
  expect(await cloud((store) => store.get("orders", "o1"))).toMatchObject({ saleId: "v1" });
  expect(useCollections.getState().sales.map(({ id }) => id)).toEqual(["v1", "v2", "sale-v2"]);
});

test("on a new device twins are looked for once all sales and orders have been read, and not at its next start", async () => {
  const twins = [
    { ...original, id: "n1", storeId: "new", orderNumber: "Q-9" },
    { ...copy, id: "sale-n1", storeId: "new", orderNumber: "Q-9" },
  ];
  await cloud((store) => {
    for (const sale of twins) store.set("sales", sale.id, sale);
  });
  act(() => useSession.setState({ activeStoreId: "new" }));
  show(<Repair />);
  for (const name of ["sales", "orders"] as const) await act(() => readInTurn(name, "new"));
  const listTwins = async () => (await cloud((store) => store.list("sales"))).filter(([id]) => id.endsWith("n1"));
  await expect.poll(listTwins).toHaveLength(1);
});
