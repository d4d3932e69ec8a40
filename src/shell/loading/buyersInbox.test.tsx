// @vitest-environment jsdom
import "fake-indexeddb/auto";
import { act } from "react";
import { beforeEach, expect, test } from "vitest";
import { PlainDocuments } from "../../../backend/plainDocuments";
import { openTestShop } from "../../local-first/testing/openTestShop";
import { prepareTestPage } from "../../ui/controls/testing/testPage";

const { backend, session } = await openTestShop();
const { ownerUid } = session;
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const buyersInbox = await import("../state/buyersInbox");
const { useCollections } = await import("../state/collections");
const { useNavigation } = await import("../state/navigation");
const { resetAccount } = await import("../state/resetAccount");
const { useSession } = await import("../state/session");
const { refreshCatalogOrders, useBuyersInbox } = await import("./buyersInbox");

const show = prepareTestPage();
const place = { ownerUid, storeId: "s1" };
const ORDERS = "public_catalog_orders";

function Inbox() {
  useBuyersInbox("orders");
  return null;
}

const cloud = (use: (documents: PlainDocuments) => void) =>
  backend.database.change((draft) => use(new PlainDocuments(draft, "")));
const toTime = (minute: number) => new Date(Date.UTC(2026, 0, 15, 10, minute)).toISOString();
const order = (minute: number, fields = {}) => ({
  ...place,
  status: "pending",
  createdAt: toTime(minute),
  updatedAt: toTime(minute),
  ...fields,
});
const listOpen = () =>
  buyersInbox
    .listOpenOrders(buyersInbox.useBuyersRecords.getState(), place)
    .map(({ id }) => id)
    .sort();

setAccountDataOwner(ownerUid);

beforeEach(async () => {
  resetAccount();
  await cloud((documents) => {
    for (const [id] of documents.list(ORDERS)) documents.delete(ORDERS, id);
    documents.set(ORDERS, "old", order(0));
    documents.set(ORDERS, "elsewhere", order(1, { storeId: "s2" }));
    for (let sold = 0; sold < 85; sold++) documents.set(ORDERS, `sold-${sold}`, order(2, { status: "processed" }));
    documents.set(ORDERS, "new", order(3));
  });
  useCollections.setState({ stores: [{ id: "s1", name: "La Esquina" }] });
  useNavigation.setState({ activeTab: "pos" });
  useSession.setState({
    authUser: { uid: ownerUid, email: null, displayName: null, isAnonymous: false },
    isOnline: true,
    authLoading: false,
    activeStoreId: "s1",
  });
});

test("an open order stays until somebody takes care of it, however many came after it", async () => {
  show(<Inbox />);
  await expect.poll(listOpen).toEqual(["new", "old"]);
  await cloud((documents) => documents.set(ORDERS, "newest", order(4)));
  await expect.poll(listOpen).toEqual(["new", "newest", "old"]);

  act(() => useNavigation.setState({ activeTab: "inventory" }));
  expect(listOpen()).toEqual(["new", "newest", "old"]);
  // Another till sells one meanwhile, and deletes one.
  await cloud((documents) => {
    documents.merge(ORDERS, "old", { status: "processed" });
    documents.delete(ORDERS, "new");
  });
  act(() => useNavigation.setState({ activeTab: "orders" }));
  await expect.poll(listOpen).toEqual(["newest"]);
  await cloud((documents) => documents.merge(ORDERS, "newest", { status: "processed", updatedAt: toTime(5) }));
  await expect.poll(listOpen).toEqual([]);
});

test("what this device has closed stays away, and comes back when the buyer sends it anew", async () => {
  show(<Inbox />);
  await expect.poll(listOpen).toEqual(["new", "old"]);
  act(() => buyersInbox.closeInboxOrder("new"));
  expect(await refreshCatalogOrders()).toBe(1);
  expect(listOpen()).toEqual(["old"]);
  await cloud((documents) => documents.set(ORDERS, "new", order(6)));
  await expect.poll(listOpen).toEqual(["new", "old"]);
});
