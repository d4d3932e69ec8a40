import { afterAll, beforeEach, expect, test, vi } from "vitest";
import { normalizeGuestFlowEntry } from "../../src/restaurant/guest/guestFlow";
import { compareSignals, readOperationSignal } from "../../src/restaurant/operations/operationNews";
import { Database } from "../database";
import type { PlainRecord } from "../firestore/values";
import { readRecords, readText } from "../plainData";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { keepForm, keepGuests } from "../restaurant/guests/storedGuests";
import { findRestaurant } from "../restaurant/openRestaurant";
import { getSignalId, SIGNALS } from "../restaurant/restaurantOrders";
import { TABLE_COLLECTION } from "../restaurant/tables";
import { callFrom } from "../testing/callFrom";
import { restaurantAccountFunctions } from "./restaurantAccounts";
import { restaurantGuestFlowFunctions } from "./restaurantGuestFlow";
import { restaurantOrderFunctions } from "./restaurantOrders";
import { restaurantTableFunctions } from "./restaurantTables";

const functions = {
  ...restaurantGuestFlowFunctions,
  ...restaurantTableFunctions,
  ...restaurantOrderFunctions,
  ...restaurantAccountFunctions,
};
const catalogId = "el-fogon-ana_s1";
let database: Database;

/** Each test has a restaurant of its own. There it is Thursday, 5 March, 18:00. */
beforeEach(async () => {
  vi.useFakeTimers({ toFake: ["Date"], now: Date.parse("2026-03-05T18:00:00-05:00") });
  database = await Database.open();
  await changeFlow({});
  await database.change((draft) => {
    const [account, root] = [new PlainDocuments(draft, accountDataPath("ana")), new PlainDocuments(draft, "")];
    account.set("inventory", "soup", { storeId: "s1", name: "Sopa", price: 10_000, stock: 20 });
    root.set("public_catalogs", catalogId, place);
    for (const tableCode of ["1", "2"]) root.set(TABLE_COLLECTION, `t${tableCode}`, { ...place, tableCode });
  });
  return () => database.close();
});
afterAll(() => vi.useRealTimers());

const place = { ownerUid: "ana", storeId: "s1" };
const changeFlow = (flow: object, settings: object = {}) =>
  database.change((draft) => {
    const guestFlow = {
      enabled: true,
      publicReservationsEnabled: true,
      capacityPerSlot: 10,
      maxAdvanceDays: 30,
      ...flow,
    };
    const store = {
      name: "El Fogón",
      businessType: "restaurant",
      restaurant: { enabled: true, guestFlow, ...settings },
    };
    new PlainDocuments(draft, accountDataPath("ana")).set("stores", "s1", store);
  });

const ask = (name: string, request: object = {}): Promise<PlainRecord> =>
  callFrom("", { database, functions, caller: { uid: "ana", provider: "google.com" } }, name, { ...place, ...request });
const list = async () => readRecords(await ask("restaurantGuestFlowList"), "entries");

const wanted = {
  guestDisplayName: "Eva Ríos",
  guestPhone: "300 555 1234",
  partySize: "4",
  serviceDate: "2026-03-07",
  serviceTime: "20:00",
  privacyConsent: true,
  consentVersion: "restaurant-reservation-v1",
};
const reserve = (actionId: string, request: object = {}, network = "203.0.113.7") =>
  callFrom(network, { database, functions }, "restaurantPublicReservationCreate", {
    catalogId,
    actionId,
    ...wanted,
    ...request,
  });

test("a diner's request is one reservation, however often it is sent, and what they corrected counts", async () => {
  const { referenceCode } = await reserve("one");
  expect(await reserve("one")).toEqual({ referenceCode });
  expect(await reserve("one", { serviceDate: "2026-03-08" })).toEqual({ referenceCode });
  expect(await list()).toEqual([
    expect.objectContaining({ referenceCode, serviceDate: "2026-03-08", partySize: 4, status: "booked" }),
  ]);
  expect(await ask("restaurantOperationsList")).toMatchObject({ unansweredReservations: 1 });
});

test.each([
  { why: "without consent", request: { privacyConsent: false }, says: "Autoriza" },
  { why: "without a name", request: { guestDisplayName: " " }, says: "nombre" },
  { why: "with half a phone", request: { guestPhone: "(300) 55" }, says: "teléfono" },
  { why: "for nobody", request: { partySize: "" }, says: "de 1 a 50" },
  { why: "for a wedding", request: { partySize: "80" }, says: "de 1 a 50" },
  { why: "on a day that doesn't exist", request: { serviceDate: "2026-02-30" }, says: "fecha y la hora" },
  { why: "yesterday", request: { serviceDate: "2026-03-04" }, says: "ya pasó" },
  { why: "an hour ago", request: { serviceDate: "2026-03-05", serviceTime: "17:00" }, says: "ya pasó" },
  { why: "too far ahead", request: { serviceDate: "2026-04-05" }, says: "30 días" },
  { why: "for more than there is room for", request: { partySize: 11 }, says: "No quedan cupos" },
])("nobody reserves $why", async ({ request, says }) => {
  await expect(reserve("one", request)).rejects.toThrow(says);
  expect(await list()).toEqual([]);
});

test.each([{ enabled: false }, { reservationsEnabled: false }, { publicReservationsEnabled: false }])(
  "a restaurant with %o takes no requests",
  async (flow) => {
    await changeFlow(flow);
    await expect(reserve("one")).rejects.toThrow("no recibe reservas");
  },
);

test("nobody reserves while the restaurant is closed, once it has said when that is", async () => {
  await changeFlow({}, { weeklyHours: { saturday: { open: "12:00", close: "16:00" } } });
  await expect(reserve("one")).rejects.toThrow("A esa hora el restaurante está cerrado. Abre el domingo a las");
  await reserve("one", { serviceTime: "15:30" });
});

test("turns that overlap share the places, and those before and after them don't", async () => {
  await reserve("early", { serviceTime: "18:30", partySize: 6 }, "198.51.100.1");
  await reserve("late", { serviceTime: "20:30", partySize: 6 }, "198.51.100.2");
  // From 19:15 to 20:45 it overlaps with both groups, but never with both at once.
  await reserve("between", { serviceTime: "19:15", partySize: 4 }, "198.51.100.3");
  await expect(reserve("too many", { serviceTime: "19:30", partySize: 1 })).rejects.toThrow("No quedan cupos");
  const [early] = await list();
  await ask("restaurantGuestFlowUpdateStatus", change(early, "canceled"));
  await reserve("too many", { serviceTime: "18:00", partySize: 6 });
  // This visit begins before midnight and ends after it.
  await reserve("night", { serviceTime: "23:30", partySize: 10 }, "198.51.100.4");
  await expect(reserve("after", { serviceDate: "2026-03-08", serviceTime: "00:30" })).rejects.toThrow("cupos");
});

test("one request for forty people closes no hour, and what the restaurant confirms holds all its places", async () => {
  await changeFlow({ capacityPerSlot: 40 });
  const reserveAs = (guestDisplayName: string, partySize: number, network?: string) =>
    reserve(guestDisplayName, { guestDisplayName, partySize }, network);
  const answer = async (name: string, nextStatus: string) => {
    const entry = (await list()).find(({ guestDisplayName }) => guestDisplayName === name);
    return ask("restaurantGuestFlowUpdateStatus", change(entry, nextStatus, `${name} ${nextStatus}`));
  };
  await reserveAs("Forty", 40);
  await reserveAs("Neighbours", 4);
  await reserveAs("Wedding", 29, "198.51.100.4");
  expect(await answer("Wedding", "confirmed")).toMatchObject({ entry: { partySize: 29 }, isOverbooked: false });
  await reserveAs("Eva", 1, "198.51.100.5");
  await expect(reserveAs("Leo", 1, "198.51.100.6")).rejects.toThrow("No quedan cupos");
  expect(await answer("Neighbours", "confirmed")).toMatchObject({ entry: { partySize: 4 }, isOverbooked: true });
  await answer("Forty", "canceled");
  await reserveAs("Leo", 6, "198.51.100.6");
  await expect(reserveAs("Ida", 1, "198.51.100.7")).rejects.toThrow("No quedan cupos");
});

test("nor does one from the restaurant's own network", async () => {
  await changeFlow({ capacityPerSlot: 40 });
  expect(await list()).toEqual([]);
  const [ownNetwork, otherNetwork] = ["", "198.51.100.4"];
  await reserve("forty", { partySize: 40 }, ownNetwork);
  await reserve("family", { partySize: 30 }, otherNetwork);
});

test("devices at the door hear of a group that another one has written down, and the board has no news", async () => {
  const readSignal = () =>
    database.change((draft) => readOperationSignal(new PlainDocuments(draft, "").get(SIGNALS, getSignalId(place))));
  const before = await readSignal();
  await ask("restaurantGuestFlowSave", { kind: "waitlist", guestDisplayName: "Ana", partySize: 2, actionId: "door-1" });
  const news = compareSignals(before, await readSignal(), { capabilities: {}, isOwn: (id) => id === "other" });
  expect(news).toMatchObject({ hasNews: false, haveGuestsChanged: true, aloud: [], tableId: "" });
});

test("one network can't fill the room, nor ring the staff with one request that it keeps changing", async () => {
  await changeFlow({ capacityPerSlot: 1_000 });
  for (let count = 0; count < 5; count++) await reserve(`request ${count}`);
  for (let partySize = 5; partySize < 10; partySize++) await reserve("request 0", { partySize });
  await expect(reserve("one more")).rejects.toThrow("muchas reservas");
  await expect(reserve("request 0", { partySize: 2 })).rejects.toThrow("muchas reservas");
  await reserve("somebody else", {}, "198.51.100.4");
});

test("the restaurant's own network has five times the limit, since all its guests share it", async () => {
  await changeFlow({ capacityPerSlot: 1_000 });
  expect(await list()).toEqual([]);
  for (let count = 0; count < 50; count++) await reserve(`request ${count}`, {}, "");
  await expect(reserve("one more", {}, "")).rejects.toThrow("muchas reservas");
});

const change = (entry: PlainRecord | undefined, nextStatus: string, actionId = nextStatus) => ({
  entryId: entry?.id,
  expectedRevision: entry?.revision,
  nextStatus,
  actionId,
});
const save = async (request: object): Promise<PlainRecord> => {
  const { entry } = await ask("restaurantGuestFlowSave", { guestDisplayName: "Luis", partySize: 3, ...request });
  return entry as PlainRecord;
};
const listTables = async () =>
  readRecords(await ask("restaurantStaffListTables"), "tables").map(
    ({ tableCode, operationalStatus, declaredGuestCount }) => `${tableCode} ${operationalStatus} ${declaredGuestCount}`,
  );

test("a group sits down and its table is open, until it has paid", async () => {
  const group = await save({ kind: "waitlist", quotedWaitMinutes: 20, actionId: "form" });
  expect(group).toMatchObject({ status: "waiting", serviceDate: "", quotedWaitMinutes: 20 });
  const seat = { ...change(group, "seated"), tableId: "t1" };
  const { entry } = await ask("restaurantGuestFlowSeat", seat);
  expect(entry).toMatchObject({ status: "seated", assignedTableLabel: "Mesa 1", revision: 2 });
  // The same request again, as after a lost answer.
  expect(await ask("restaurantGuestFlowSeat", seat)).toEqual({ entry });
  expect(await listTables()).toEqual(["1 occupied 3", "2 free 0"]);
  const other = await save({ kind: "waitlist", actionId: "other" });
  const taken = { ...change(other, "seated"), tableId: "t1" };
  await expect(ask("restaurantGuestFlowSeat", taken)).rejects.toThrow("Mesa 1 ya está ocupada.");

  await ask("restaurantStaffRelocateTable", { sourceTableId: "t1", targetTableId: "t2", action: "move" });
  expect(await listTables()).toEqual(["1 free 0", "2 occupied 3"]);
  const { freeTables } = await ask("restaurantGuestFlowList");
  expect(freeTables).toEqual([{ id: "t1", label: "Mesa 1", capacity: 4 }]);
  const order = { tableId: "t2", guestCount: 3, idempotencyKey: "soup", items: [{ productId: "soup" }] };
  const orderId = readText(await ask("restaurantStaffCreateOrder", order), "orderId");
  for (const nextStatus of ["preparing", "ready", "served"]) {
    await ask("restaurantOrderUpdateStatus", { orderId, nextStatus, actionId: nextStatus });
  }
  const opened = await ask("restaurantAccountConfigure", { orderId, strategy: "shared" });
  const [check] = readRecords(opened.account as PlainRecord, "checks");
  const breakdown = [{ method: "cash", amount: 10_000 }];
  const payment = { orderId, checkId: check?.id, breakdown, idempotencyKey: "paid" };
  await ask("restaurantAccountRecordPayment", payment);
  expect(await listTables()).toEqual(["1 free 0", "2 free 0"]);
  const { status, assignedTableLabel } = (await list()).find(({ id }) => id === group.id) ?? {};
  expect([status, assignedTableLabel]).toEqual(["completed", "Mesa 2"]);
});

test("who leaves without an order frees the table; what another device changed is read first", async () => {
  const group = await save({ serviceDate: "2026-03-05", serviceTime: "19:00", actionId: "form" });
  const { entry } = await ask("restaurantGuestFlowSeat", { ...change(group, "seated"), tableId: "t1" });
  await expect(ask("restaurantGuestFlowUpdateStatus", change(group, "canceled"))).rejects.toMatchObject({
    status: "ABORTED",
  });
  await ask("restaurantGuestFlowUpdateStatus", change(entry as PlainRecord, "completed"));
  expect(await listTables()).toEqual(["1 free 0", "2 free 0"]);
});

test.each([
  { mode: undefined, notification: { adapter: "mobile_push", status: "no_device" } },
  { mode: "local_bridge", notification: { adapter: "local_bridge", status: "pending_provider" } },
  { mode: "manual", notification: null },
])("a notice by $mode says whether it has reached anybody", async ({ mode, notification }) => {
  await changeFlow({ readyNotifier: { mode } });
  const group = await save({ kind: "waitlist", actionId: "form" });
  const { entry } = await ask("restaurantGuestFlowUpdateStatus", change(group, "notified"));
  expect(entry).toMatchObject({ status: "notified", notification });
});

test("the list begins with the last evenings, and names and phones are gone after a month", async () => {
  await save({ serviceDate: "2026-03-05", serviceTime: "21:00", actionId: "first" });
  await save({ serviceDate: "2026-03-05", serviceTime: "09:00", actionId: "second" });
  const times = async () => (await list()).map(({ serviceTime }) => serviceTime);
  expect(await times()).toEqual(["09:00", "21:00"]);
  vi.setSystemTime(Date.parse("2026-03-07T23:00:00-05:00"));
  expect(await times()).toHaveLength(2);
  vi.setSystemTime(Date.parse("2026-03-08T10:00:00-05:00"));
  expect(await times()).toEqual([]);
});

test.each([
  { permission: "restaurant_tables_view", isLetIn: true },
  { permission: "restaurant_orders_prepare", isLetIn: false },
])("whoever has $permission receives guests: $isLetIn", async ({ permission, isLetIn }) => {
  await database.change((draft) => {
    const profile = { storeId: "s1", role: "seller", permissions: [permission] };
    new PlainDocuments(draft, accountDataPath("ana")).set("profiles", "camila", profile);
  });
  const asked = ask("restaurantGuestFlowList", { profileId: "camila" });
  await (isLetIn ? expect(asked).resolves.toBeDefined() : expect(asked).rejects.toThrow("permiso"));
});

test("a full diary shows who comes first, and of the others those who wait for an answer", async () => {
  await database.change((draft) => {
    const restaurant = findRestaurant(draft, place);
    if (!restaurant) throw new Error("It is no restaurant.");
    for (let count = 0; count < 205; count++) {
      const form = normalizeGuestFlowEntry({ guestDisplayName: `Mesa ${count}`, serviceTime: "20:00" });
      const { guests } = keepForm(restaurant, `${count}`, {
        ...form,
        serviceDate: count < 201 ? "2026-03-06" : "2026-03-20",
      });
      if (count < 203) keepGuests(restaurant, { ...guests, status: "confirmed" });
    }
  });
  const { entries, hasMore } = await ask("restaurantGuestFlowList");
  expect(entries).toHaveLength(202);
  expect(hasMore).toBe(true);
});
