// @vitest-environment jsdom
import "fake-indexeddb/auto";
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { PlainDocuments } from "../../../backend/plainDocuments";
import { letDeviceIn } from "../../../backend/testing/letDeviceIn";
import { openTestShop } from "../../local-first/testing/openTestShop";
import type { CatalogInboxEntry } from "../../sales/inbox/catalogInbox";
import { findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import type { InviteSession } from "../state/invite";

/**
 * Mounts the inbox hook or the store picker, changes orders straight in a test backend, and checks
 * which open orders reach the device's list. Answers come through a live listener and through
 * paged readings, so most expectations are polled. The modules are asked for only once the shop is
 * open. They keep their state between tests, which is why the setup resets the account, seeds the
 * orders again and puts the session back. The table at the end needs none of that: it checks the
 * pure joining of a reading with what the device holds.
 */
const { backend, cloud: changeAccount, session } = await openTestShop();
const { ownerUid } = session;
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const buyersInbox = await import("../state/buyersInbox");
const { useCollections } = await import("../state/collections");
const { useInvite } = await import("../state/invite");
const { useNavigation } = await import("../state/navigation");
const { resetAccount } = await import("../state/resetAccount");
const { useSession } = await import("../state/session");
const { QuorviLanguageProvider } = await import("../../core/preferences/QuorviLanguageProvider");
const { StorePicker } = await import("../layout/StorePicker");
const { refreshCatalogOrders, useBuyersInbox } = await import("./buyersInbox");

const show = prepareTestPage();
const place = { ownerUid, storeId: "s1" };
const ORDERS = "public_catalog_orders";

function Inbox() {
  useBuyersInbox("orders");
  return null;
}

/**
 * Writes past the app, as a buyer or another till would: the device learns of it only by listening
 * or reading.
 */
const cloud = (use: (documents: PlainDocuments) => void) =>
  backend.database.change((draft) => use(new PlainDocuments(draft, "")));
/**
 * toTime(3) gives 2026-01-15T10:03:00.000Z. Such texts sort by time, which counts because the
 * inbox compares updatedAt as text.
 */
const toTime = (minute: number) => new Date(Date.UTC(2026, 0, 15, 10, minute)).toISOString();
const order = (minute: number, fields = {}) => ({
  ...place,
  status: "pending",
  createdAt: toTime(minute),
  updatedAt: toTime(minute),
  ...fields,
});
/**
 * Sorted by id and not by time, so expected lists are alphabetical: "new", "newest", "old".
 */
const listOpen = () =>
  buyersInbox
    .listOpenOrders(buyersInbox.useBuyersRecords.getState(), place)
    .map(({ id }) => id)
    .sort();

beforeEach(async () => {
  resetAccount();
  setAccountDataOwner(ownerUid);
  // Without an invited session no profile permission is asked for, so the device reads as the
  // owner's.
  useInvite.setState({ session: null });
  await cloud((documents) => {
    for (const [id] of documents.list(ORDERS)) documents.delete(ORDERS, id);
    documents.set(ORDERS, "old", order(0));
    documents.set(ORDERS, "elsewhere", order(1, { storeId: "s2" }));
    // With "new", these put 86 later rows of the same store ahead of "old". Where the live rows
    // don't reach that far back, only the reading of all that is open finds it.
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

  // This page doesn't deal with orders, so the following stops. The list is checked at once,
  // without polling: known orders must still be there.
  act(() => useNavigation.setState({ activeTab: "inventory" }));
  expect(listOpen()).toEqual(["new", "newest", "old"]);
  // Another till sells one meanwhile, and deletes one.
  await cloud((documents) => {
    // updatedAt stays at minute 0, so this change doesn't move "old" among the newest. A new
    // listener's first snapshot reports no removals either, so both changes show only because
    // coming back reads all open orders again and drops those the answer lacks.
    documents.merge(ORDERS, "old", { status: "processed" });
    documents.delete(ORDERS, "new");
  });
  act(() => useNavigation.setState({ activeTab: "orders" }));
  await expect.poll(listOpen).toEqual(["newest"]);
  // The new time keeps it among the newest rows, so the open listener hears of the change itself.
  await cloud((documents) => documents.merge(ORDERS, "newest", { status: "processed", updatedAt: toTime(5) }));
  await expect.poll(listOpen).toEqual([]);
});

test("the list of the account's stores shows what waits in the others", async () => {
  const stores = ["s1", "s2", "s3"].map((id) => ({ id, name: `Tienda ${id}` }));
  await changeAccount((account) => {
    for (const store of stores) account.set("stores", store.id, store);
  });
  // "Tienda s22" below is the name "Tienda s2" followed by the count 2: "elsewhere" from the setup
  // and o1, still to be delivered. The delivered o2 adds nothing, and s3 shows no number.
  const sent = { id: "o1", storeId: "s2", status: "pending_delivery", paymentMethod: "Contra entrega" };
  useCollections.setState({ stores, orders: [sent, { ...sent, id: "o2", status: "delivered" }] });
  show(
    <QuorviLanguageProvider>
      <StorePicker store={stores[0] ?? null} isRestaurant={false} />
    </QuorviLanguageProvider>,
  );
  act(() => findButton("Tienda s1").click());
  const listStores = () => [...document.querySelectorAll("li")].map(({ textContent }) => textContent);
  await expect.poll(listStores).toEqual(["Tienda s22", "Tienda s3"]);
});

test("what this device has closed stays away, and comes back when the buyer sends it anew", async () => {
  show(<Inbox />);
  await expect.poll(listOpen).toEqual(["new", "old"]);
  // The cloud still has this order as pending. The refresh reads it again, and yet counts only
  // "old".
  act(() => buyersInbox.closeInboxOrder("new"));
  expect(await refreshCatalogOrders()).toBe(1);
  expect(listOpen()).toEqual(["old"]);
  // The same id, now with minute 6 instead of 3, counts as a new order.
  await cloud((documents) => documents.set(ORDERS, "new", order(6)));
  await expect.poll(listOpen).toEqual(["new", "old"]);
});

test("a listener that was refused is tried again, until the store lets the device in", async () => {
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  const theirs = { ownerUid: "luis", storeId: "s1" };
  // The app itself sees no obstacle here, as there is no invited session: the refusal comes from
  // the backend.
  setAccountDataOwner(theirs.ownerUid);
  await cloud((documents) => documents.set(ORDERS, "theirs", order(1, theirs)));
  const listTheirs = () => buyersInbox.listOpenOrders(buyersInbox.useBuyersRecords.getState(), theirs).length;
  show(<Inbox />);
  await expect.poll(() => warn.mock.calls.flat()).toContain("No se pudo mantener el inbox publico en tiempo real:");
  expect(listTheirs()).toBe(0);
  await letDeviceIn(backend, {
    ...theirs,
    deviceUid: ownerUid,
    profile: { id: "ana", role: "sales", permissions: ["orders"] },
  });
  // Nothing is mounted again: the refused listener ended its attempt, and the next one both
  // listens and reads.
  await expect.poll(listTheirs).toBe(1);
  warn.mockRestore();
});

test.each([
  { permissions: ["orders"], shown: ["new", "old"] },
  { permissions: ["finances"], shown: [] },
])("a device of the staff whose profile has $permissions sees $shown", async ({ permissions, shown }) => {
  // An ownerUid in the invited session makes the profile's permissions count. With "finances" the
  // refresh returns 0 before it asks the cloud.
  const invited = { ...place, profileId: "luz", anonymousUid: ownerUid, cloudValidatedUid: ownerUid };
  useInvite.setState({ session: invited as InviteSession });
  useSession.setState({
    authUser: { uid: ownerUid, email: null, displayName: null, isAnonymous: true },
    selectedProfile: { id: "luz", storeId: "s1", name: "Luz", role: "sales", permissions },
  });
  show(<Inbox />);
  expect(await refreshCatalogOrders()).toBe(shown.length);
  expect(listOpen()).toEqual(shown);
});

const row = (id: string, status = "pending") => ({ id, status });
const [a, b] = [row("a"), row("b")];

// "held" is the list when the question was asked, "heard" the list when the answer arrives, the
// same unless something changed in between. In the fourth case the answer still has "a" as
// pending, but it was heard as processed meanwhile, so that stays, and so does the new "b".
test.each([
  { case: "replaces what it was asked about", held: [a, b], read: [row("b", "loaded")], joined: [row("b", "loaded")] },
  {
    case: "says nothing of what is closed",
    held: [a, row("b", "processed")],
    read: [a],
    joined: [row("b", "processed"), a],
  },
  { case: "adds older ones", held: [a], read: [a, b], joined: [a, b] },
  {
    case: "doesn't undo what was heard meanwhile",
    held: [a],
    heard: [row("a", "processed"), b],
    read: [a],
    joined: [row("a", "processed"), b],
  },
  { case: "doesn't bring back what went meanwhile", held: [a, b], heard: [b], read: [a, b], joined: [b] },
])("a reading of all that is open $case", ({ held, heard = held, read, joined }) => {
  // The answer speaks only for open rows: a processed one that it lacks isn't taken for deleted.
  const covers = ({ status }: CatalogInboxEntry) => status !== "processed";
  expect(buyersInbox.joinReading(heard, { asked: held, read, covers })).toEqual(joined);
});
