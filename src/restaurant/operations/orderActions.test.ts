/*
 * Drives the order actions and the refresh together over one queue store, against a faked cloud
 * client and an in-memory IndexedDB, and checks what the queue shows and what the outbox keeps.
 * The IndexedDB import stands first because it puts the global `indexedDB` in place for the
 * modules loaded after it. `openPage` makes a new, empty queue over the same device storage, so a
 * second page in one test stands for a reload. Tests steer the network, the profile and the rights
 * through shared variables, and the cloud through the replies of its mocks; `beforeEach` sets
 * these back and picks a new store id.
 */
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { createStore } from "zustand";
import { formatMoney } from "../../core/rules/money";
import { listOutboxOperations } from "../../local-first/outbox";
import { getOperationTime } from "../../local-first/outboxQueue";
import { markOutboxOperationConflict, markOutboxOperationSynced } from "../../local-first/outboxStatus";
import type { KitchenTicketAction } from "../kitchen/kitchenActions";
import { cacheRestaurantOperations } from "../offline/operationsCopy";
import { isRestaurantOrderPaid } from "../orders/orderContract";
import { readRestaurantOrder } from "../orders/restaurantOrder";
import { emptyOperationsQueue } from "./operationsQueue";
import { createOrderActions } from "./orderActions";
import { createRefreshActions } from "./refreshActions";

/**
 * Vitest moves `vi.mock` above the imports, so its factory can run before an ordinary constant has
 * a value. `vi.hoisted` creates the mocks early enough.
 */
const client = vi.hoisted(() => ({
  restaurantOperationsList: vi.fn(),
  restaurantStaffListTables: vi.fn(),
  restaurantOrderUpdateLine: vi.fn(),
  restaurantOrderUpdateTicket: vi.fn(),
  restaurantOrderUpdateStatus: vi.fn(),
  restaurantStaffCorrectOrder: vi.fn(),
}));
vi.mock("../../core/backend/backendClients", () => ({ restaurantClient: client }));
const notifyRestaurantOperations = vi.hoisted(() => vi.fn());
vi.mock("../devices/deviceHealth", () => ({ notifyRestaurantOperations }));

/**
 * A failure without an answer from the cloud. A change that meets it is kept in the outbox, unlike
 * one that the cloud refuses.
 */
const UNREACHABLE = Object.assign(new Error(), { code: "functions/unavailable" });
const stew = { lineId: "stew", name: "Ajiaco", kitchen: { status: "queued", revision: 0 } };
const juice = { lineId: "juice", name: "Lulada", kitchen: { status: "queued", revision: 0 } };
/**
 * Both lines start at revision 0. Presses pick a line by its position here, while a removal is
 * matched by `lineId`.
 */
const stored = { id: "o1", restaurantStatus: "received", restaurantSource: "table", items: [stew, juice] };

/** A device in the restaurant. What it keeps outlives its pages. */
let storeId = "";
/**
 * Part of what `getVisit` returns, so changing it while a request is under way makes that request
 * belong to an earlier visit.
 */
let profileId = "";
let isOnline = true;
let mayListTables = true;
let notices: string[] = [];
const readInbox = vi.fn<() => Promise<number>>();

/**
 * The services read the shared variables when they are called, not when the page opens. Setting
 * `isOnline` to false therefore also cuts off a page that is already open.
 */
function openPage() {
  const queue = createStore(() => emptyOperationsQueue);
  const services = {
    getPlace: () => ({ ownerUid: "owner", storeId, profileId, profileName: "Rosa" }),
    getVisit: () => `${storeId}:${profileId}`,
    isOnline: () => isOnline,
    showNotification: (text: string) => void notices.push(text),
    refreshCatalogOrders: readInbox,
    mayListTables: () => mayListTables,
  };
  // The refresh has to exist before the actions, which call it after a refusal. They don't wait
  // for that reading, so a test has to poll for its result.
  const { refreshRestaurantOperations: refresh } = createRefreshActions(queue, services);
  const actions = createOrderActions(queue, { ...services, onChangeRefused: () => void refresh() });
  const getOrder = () => queue.getState().orders[0] ?? readRestaurantOrder({});
  return {
    refresh,
    actions,
    getQueue: queue.getState,
    getOrder,
    // Takes the order and its line as they are shown at this moment, so that a second press builds
    // on what the first one left on the screen. Without such a line it gives undefined, and an
    // expected `true` fails.
    press(position: number, action: KitchenTicketAction) {
      const [order, line] = [getOrder(), getOrder().items[position]];
      return line ? actions.updateKitchenLine(order, line, action) : undefined;
    },
    // The order's status first, then one status per line: "preparing ready queued" is an order in
    // preparation whose first line is ready and whose second waits.
    read: () => [getOrder().restaurantStatus, ...getOrder().items.map(({ kitchen }) => kitchen.status)].join(" "),
  };
}

/** As they were pressed, also within one moment. */
async function listKept() {
  // Tests take the kept changes apart by position, so they are sorted by operation time rather
  // than left in the order in which the outbox lists them.
  const kept = await listOutboxOperations({ storeId });
  return kept.sort((one, other) => getOperationTime(one) - getOperationTime(other));
}

beforeEach(() => {
  // The database isn't emptied between tests. A new store id keeps the copies and outbox entries
  // of one test out of the next.
  storeId = `store-${Math.random()}`.replace(".", "");
  [profileId, isOnline, mayListTables, notices] = ["cook", true, true, []];
  // Has to come before the default replies below, since it removes implementations and any
  // one-time replies that a test left unused.
  vi.resetAllMocks();
  client.restaurantOperationsList.mockImplementation(async () => ({
    orders: [stored],
    capabilities: { update: true },
  }));
  client.restaurantStaffListTables.mockResolvedValue({ tables: [] });
  readInbox.mockResolvedValue(0);
});

test("what was done without a network stays done when somebody reads again, reloads, or the network is back", async () => {
  const page = openPage();
  await page.refresh();
  isOnline = false;
  expect(await page.press(0, "start")).toBe(true);
  // "ready" is pressed on a line that the cloud still has as queued. It is accepted because the
  // kept "start" is already laid over the shown order.
  expect(await page.press(0, "ready")).toBe(true);
  expect(page.read()).toBe("preparing ready queued");
  expect(page.getOrder().restaurantOfflinePending).toBe(true);
  await page.refresh();
  expect(page.read()).toBe("preparing ready queued");

  // The new page's queue knows nothing, so the result has to come from the device's copy and the
  // outbox together.
  const reloaded = openPage();
  await reloaded.refresh();
  expect(reloaded.read()).toBe("preparing ready queued");
  // The mocked cloud still answers with both lines queued. The kept changes have to be laid over
  // this fresh list too, or the reading would undo them on the screen.
  isOnline = true;
  await reloaded.refresh();
  expect(reloaded.read()).toBe("preparing ready queued");

  const [start, ready] = await listKept();
  // The second change names the first as its dependency, which keeps "ready" from overtaking
  // "start" when the two are sent.
  expect(ready?.dependencies).toEqual([start?.clientMutationId]);
  // The cloud has both by now, and the copy of before that is all that is left.
  for (const { clientMutationId } of [start, ready].filter((kept) => kept !== undefined)) {
    await markOutboxOperationSynced(clientMutationId);
  }
  // Synced changes still count here: the copy was taken while the cloud had both lines queued, so
  // dropping them as finished would show the order as "received" again.
  isOnline = false;
  const offline = openPage();
  await offline.refresh();
  expect(offline.read()).toBe("preparing ready queued");
});

test("news are orders that came or are ready, and none that was voided", async () => {
  const page = openPage();
  const readWith = (...others: object[]) => {
    client.restaurantOperationsList.mockResolvedValueOnce({ orders: [stored, ...others] });
    return page.refresh();
  };
  // The first reading gives the later ones something to compare with, and announces nothing
  // itself.
  await readWith();
  await readWith({ ...stored, id: "voided", restaurantStatus: "canceled" });
  expect(notifyRestaurantOperations).not.toHaveBeenCalled();
  // o2 and o3 are both new, and o3 is also ready, so it counts twice: 2 new and 1 ready. One
  // notice covers the whole reading.
  await readWith({ ...stored, id: "o2" }, { ...stored, id: "o3", restaurantStatus: "ready" });
  const news = { title: "Pedidos listos para entregar", body: "2 nuevo(s) · 1 listo(s)" };
  expect(notifyRestaurantOperations).toHaveBeenCalledExactlyOnceWith(news);
});

test("what a kitchen has sent since the last reading stays done when somebody loads more orders", async () => {
  const page = openPage();
  await page.refresh();
  isOnline = false;
  await page.press(0, "start");
  const [start] = await listKept();
  // The change has reached the cloud, but the page last read o1 before that.
  await markOutboxOperationSynced(start?.clientMutationId ?? "");
  isOnline = true;
  // The next page of the list brings o2 alone. As o1 isn't read again, its synced change has to
  // stay laid over the older reading; letting it go with any successful request would show
  // "received queued queued".
  client.restaurantOperationsList.mockResolvedValueOnce({ orders: [{ ...stored, id: "o2" }] });
  await page.refresh({ append: true });
  expect(page.getQueue().orders).toHaveLength(2);
  expect(page.read()).toBe("preparing preparing queued");
});

test("a refused change is gone with the next reading", async () => {
  const page = openPage();
  await page.refresh();
  isOnline = false;
  await page.press(0, "start");
  const [start] = await listKept();
  // Stands for a refusal that came while the outbox was being sent. Such a change is no longer
  // laid over the orders, so the cloud's "queued" shows again.
  await markOutboxOperationConflict(start?.clientMutationId ?? "", "functions/aborted");
  isOnline = true;
  await page.refresh();
  expect(page.read()).toBe("received queued queued");
});

test("dishes finished in one breath are all finished, one request after the other", async () => {
  const page = openPage();
  await page.refresh();
  let underWay = 0;
  client.restaurantOrderUpdateLine.mockImplementation(async ({ lineIndex, expectedRevision }) => {
    // Counts the requests in flight. A second one that began during the wait below would make this
    // 2 and fail the test.
    expect(++underWay).toBe(1);
    await new Promise((resolve) => setTimeout(resolve, 5));
    underWay--;
    return {
      restaurantStatus: "preparing",
      line: { lineIndex, kitchen: { status: "preparing", revision: expectedRevision + 1 } },
    };
  });
  // Neither press waits for the other, as when two buttons are tapped quickly.
  const presses = [page.press(0, "start"), page.press(1, "start")];
  // Read before any reply can have arrived: both presses show at once, although the second request
  // has yet to be sent.
  expect(page.read()).toBe("preparing preparing preparing");
  expect(await Promise.all(presses)).toEqual([true, true]);
  expect(page.read()).toBe("preparing preparing preparing");
  expect(page.getOrder().restaurantOfflinePending).toBe(false);
});

test("the network goes in the middle of it: what was pressed is kept in its order, and what follows waits behind it", async () => {
  const page = openPage();
  await page.refresh();
  client.restaurantOrderUpdateLine.mockRejectedValue(UNREACHABLE);
  await Promise.all([page.press(0, "start"), page.press(1, "start")]);
  // The second press isn't tried after the first found no network. Sent on its own, it could reach
  // the cloud ahead of the one before it.
  expect(client.restaurantOrderUpdateLine).toHaveBeenCalledTimes(1);
  // The cloud would answer again from here on, yet the next press is kept as well, because earlier
  // changes to the same order still wait.
  client.restaurantOrderUpdateLine.mockResolvedValue({});
  await page.press(0, "ready");
  expect(client.restaurantOrderUpdateLine).toHaveBeenCalledTimes(1);
  const kept = await listKept();
  // The three kept changes depend on 0, 1 and 2 others: the last, "ready", waits for both starts,
  // though one of them belongs to the other dish.
  expect(kept.map(({ dependencies }) => dependencies.length)).toEqual([0, 1, 2]);
  expect(page.read()).toBe("preparing ready preparing");
});

test("the cloud's refusal is told, and the order shows what the cloud says", async () => {
  const page = openPage();
  await page.refresh();
  client.restaurantOrderUpdateLine.mockRejectedValue(
    Object.assign(new Error("Pedro ya está preparando Ajiaco."), { code: "functions/aborted" }),
  );
  const begun = { ...stew, kitchen: { status: "preparing", revision: 1 } };
  // Set before the press, because the refusal itself sets off the reading that fetches this state.
  client.restaurantOperationsList.mockResolvedValue({
    orders: [{ ...stored, restaurantStatus: "preparing", items: [begun, juice] }],
  });
  expect(await page.press(0, "start")).toBe(false);
  // The cloud's own sentence is shown rather than the general text of the action.
  expect(notices).toEqual(["Pedro ya está preparando Ajiaco."]);
  await vi.waitFor(() => expect(page.read()).toBe("preparing preparing queued"));
});

test("a list that was under way when somebody pressed doesn't take it back", async () => {
  const page = openPage();
  await page.refresh();
  // Gets the promise's `resolve` below, so that the test decides when the list arrives.
  let answer = (_reply: object) => {};
  client.restaurantOperationsList.mockReturnValueOnce(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  const reading = page.refresh();
  client.restaurantOrderUpdateStatus.mockResolvedValue({ restaurantStatus: "preparing" });
  await page.actions.updateRestaurantOrderStatus(page.getOrder(), "preparing");
  // The list was asked for before the press, so it still says "received". The change is newer than
  // the start of that reading and therefore stays on top of it.
  answer({ orders: [stored] });
  await reading;
  expect(page.getOrder().restaurantStatus).toBe("preparing");
});

test("an order that comes back isn't moved on once more by what was done before", async () => {
  const page = openPage();
  const ready = [stew, juice].map((line) => ({ ...line, kitchen: { status: "ready", revision: 2 } }));
  client.restaurantOperationsList.mockResolvedValue({
    orders: [{ ...stored, restaurantStatus: "preparing", items: ready }],
  });
  await page.refresh();
  client.restaurantOrderUpdateStatus.mockResolvedValue({ restaurantStatus: "ready" });
  await page.actions.updateRestaurantOrderStatus(page.getOrder(), "ready");
  // The cloud's answer moves the line from revision 2 to 3 and the order back to "preparing". If
  // the earlier change to "ready" were laid over this again, the order would read as ready with a
  // dish in the queue.
  const line = { lineIndex: 0, kitchen: { status: "queued", revision: 3 } };
  client.restaurantOrderUpdateLine.mockResolvedValue({ restaurantStatus: "preparing", line });
  await page.press(0, "requeue");
  expect(page.read()).toBe("preparing queued ready");
});

test("an answer for an earlier store or profile is nobody's", async () => {
  const page = openPage();
  const reading = page.refresh();
  // Changed after the request went out and before its answer is handled. The orders must not
  // appear for the new profile, so the queue stays empty.
  profileId = "cashier";
  await reading;
  expect(page.getQueue().orders).toEqual([]);
});

test("a voided order isn't in the device's copy", async () => {
  client.restaurantOperationsList.mockResolvedValue({
    orders: [stored, { ...stored, id: "o2", restaurantStatus: "canceled" }],
  });
  // This online reading writes the copy that the offline page below lives on.
  await openPage().refresh();
  isOnline = false;
  const page = openPage();
  await page.refresh();
  expect(page.getQueue().orders.map(({ id }) => id)).toEqual(["o1"]);
  expect(page.getQueue().cacheNotice).toBe("Copia local · cambios compatibles quedan en cola");
});

test("tables stay in sight while nobody answers for them, and go with the right to see them", async () => {
  const { refresh, getQueue } = openPage();
  const tables = client.restaurantStaffListTables;
  const readAgain = async () => {
    await refresh();
    return getQueue().operations.tables.map(({ id }) => id);
  };
  // The first reading gets a table and the second no answer at all; the failure leaves the known
  // table in place.
  tables.mockResolvedValueOnce({ tables: [{ id: "t5" }] }).mockRejectedValueOnce(UNREACHABLE);
  expect([await readAgain(), await readAgain()]).toEqual([["t5"], ["t5"]]);
  // A denial is an answer, unlike a lost connection, so the tables go.
  tables.mockRejectedValueOnce(Object.assign(new Error(), { code: "functions/permission-denied" }));
  expect(await readAgain()).toEqual([]);

  // Forgets the calls so far, so that the last expectation counts just the reading below.
  tables.mockClear().mockResolvedValue({ tables: [{ id: "t5" }] });
  mayListTables = false;
  expect(await readAgain()).toEqual([]);
  expect(tables).not.toHaveBeenCalled();
});

test("an old copy says so, and without one nothing can begin", async () => {
  isOnline = false;
  const page = openPage();
  await page.refresh();
  expect(notices).toEqual(["Conéctate una vez para preparar caja y cocina en este dispositivo."]);
  const orders = [readRestaurantOrder(stored)];
  // 25 hours are 90,000,000 ms, which is enough for the copy to be called old.
  const yesterday = new Date(Date.now() - 25 * 3_600_000).toISOString();
  const copy = { orders, stations: [], advancedOperationsEnabled: true };
  await cacheRestaurantOperations({ storeId, profileId }, copy, yesterday);
  await page.refresh();
  expect(page.getQueue().cacheNotice).toBe("Copia local antigua · reconcilia antes de continuar");
});

// A voided order was open before, so it leaves the queue and o2 remains. A reopened one was over
// already and is over no longer, so both stay. What remains owes 60,000 in either case.
test.each([
  { pressed: "a void", before: "received", next: "canceled", orders: ["o2 60000"] },
  { pressed: "a reopening", before: "canceled", next: "received", orders: ["o1 60000", "o2 60000"] },
] as const)("after $pressed the whole table owes what the cloud says", async ({ before, next, orders }) => {
  const paid = { paid: true, paymentStatus: "paid", account: { balanceDue: 0, checks: [{ id: "shared" }] } };
  const first = { ...stored, ...paid, restaurantStatus: before };
  client.restaurantOperationsList.mockResolvedValue({ orders: [first, { ...stored, ...paid, id: "o2" }] });
  const { refresh, actions, getOrder, getQueue } = openPage();
  await refresh();
  client.restaurantOrderUpdateStatus.mockResolvedValue({
    restaurantStatus: next,
    account: { balanceDue: 60_000, checks: [{ id: "shared", balanceDue: 60_000 }] },
    paid: false,
    orders: [
      { orderId: "o1", restaurantStatus: next, paymentStatus: "pending" },
      { orderId: "o2", paymentStatus: "pending" },
    ],
  });
  await actions.updateRestaurantOrderStatus(getOrder(), next, { reason: "Se equivocaron" });
  const shown = getQueue().orders;
  expect(shown.map(({ id, account }) => `${id} ${account?.balanceDue}`)).toEqual(orders);
  // Both orders began as paid. The one that nobody pressed has to lose that state too, because
  // they share an account.
  expect(shown.some(isRestaurantOrderPaid)).toBe(false);
});

test.each([
  { inbox: "fails", read: () => Promise.reject(UNREACHABLE) },
  { inbox: "never answers", read: () => new Promise<number>(() => {}) },
])("the orders come also where the buyers' inbox $inbox", async ({ read }) => {
  // Leaves a copy on the device that says "received". The "preparing" expected below can then have
  // come from the cloud alone.
  await openPage().refresh();
  client.restaurantOperationsList.mockResolvedValue({ orders: [{ ...stored, restaurantStatus: "preparing" }] });
  readInbox.mockImplementation(read);
  const page = openPage();
  await page.refresh();
  expect(page.read()).toBe("preparing queued queued");
  // An empty cache notice and no other notice: trouble with the inbox neither sends the page back
  // to its copy nor bothers anybody.
  expect([page.getQueue().cacheNotice, ...notices]).toEqual([""]);
});

test("what ran out and leaves an order is owed by nobody at its table any more", async () => {
  const account = { balanceDue: 90_000, checks: [{ id: "shared", balanceDue: 90_000 }] };
  client.restaurantOperationsList.mockResolvedValue({
    orders: [stored, { ...stored, id: "o2" }].map((order) => ({ ...order, account })),
  });
  const { refresh, actions, getOrder, getQueue } = openPage();
  await refresh();
  // The new total of 8,000 belongs to o1 alone, while the balance falls from 90,000 to 60,000 on
  // both orders of the table.
  client.restaurantStaffCorrectOrder.mockResolvedValue({
    total: 8_000,
    account: { ...account, balanceDue: 60_000 },
    orders: [{ orderId: "o1" }, { orderId: "o2" }],
  });
  const [missing] = getOrder().items;
  if (missing) await actions.removeMissingLine(getOrder(), missing);
  expect(getOrder()).toMatchObject({ total: 8_000, items: [{ lineId: "juice" }] });
  expect(getQueue().orders.map((order) => order.account?.balanceDue)).toEqual([60_000, 60_000]);
});

// `place` is the ending expected in the notice; the other fields become part of the cloud's
// answer. Only the canceled order needs the hint where to find it, as it leaves the board.
test.each([
  { left: "others", restaurantStatus: "received", place: "" },
  { left: "nothing", restaurantStatus: "canceled", place: " El pedido está en «Pedidos cerrados»." },
])(
  "whoever takes off a dish that is paid reads what goes back, also if it leaves $left",
  async ({ place, ...answer }) => {
    const { refresh, actions, getOrder } = openPage();
    await refresh();
    const account = { overpaidAmount: 48_000, checks: [{ id: "shared" }] };
    client.restaurantStaffCorrectOrder.mockResolvedValue({ ...answer, account });
    const [missing] = getOrder().items;
    if (missing) await actions.removeMissingLine(getOrder(), missing);
    const overpaid = `Se pagaron ${formatMoney(48_000)} de más: reversa esa parte de un pago para devolverla.`;
    expect(notices.at(-1)).toBe(`Producto retirado y existencias restauradas. ${overpaid}${place}`);
  },
);
