import { afterAll, expect, test } from "vitest";
import { toText } from "../../src/core/rules/text";
import { readWallClock } from "../../src/core/rules/wallClock";
import { Database } from "../database";
import type { PlainRecord } from "../firestore/values";
import { restaurantGuestFlowFunctions } from "../functions/restaurantGuestFlow";
import { restaurantMenuFunctions } from "../functions/restaurantMenu";
import { restaurantOrderFunctions } from "../functions/restaurantOrders";
import { restaurantTableFunctions } from "../functions/restaurantTables";
import { readRecords } from "../plainData";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { callFrom } from "../testing/callFrom";
import { TABLE_COLLECTION } from "./tables";

const functions = {
  ...restaurantTableFunctions,
  ...restaurantOrderFunctions,
  ...restaurantMenuFunctions,
  ...restaurantGuestFlowFunctions,
};
const database = await Database.open();
afterAll(() => database.close());

const place = { ownerUid: "ana", storeId: "s1" };
const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString();
const clockAgo = (minutes: number) =>
  readWallClock(new Date(minutesAgo(minutes)), undefined)
    .toISOString()
    .slice(11, 16);
const waiter = { storeId: "s1", role: "seller", permissions: ["restaurant_orders_create", "restaurant_tables_view"] };

await database.change((draft) => {
  const [account, root] = [new PlainDocuments(draft, accountDataPath("ana")), new PlainDocuments(draft, "")];
  account.set("stores", "s1", {
    businessType: "restaurant",
    restaurant: {
      enabled: true,
      productGastronomyProfiles: [
        { productId: "soup", channelPrices: { table: 12_000 } },
        { productId: "wine", schedulePrices: [{ id: "happy", price: 6_000, start: clockAgo(90), end: clockAgo(30) }] },
      ],
    },
  });
  const addons = ["salt", "spicy"].map((id) => ({ id, name: id, price: 0 }));
  const soup = { name: "Sopa", price: 10_000, stock: 20, hiddenFromCatalog: true, addons };
  account.set("inventory", "soup", { storeId: "s1", ...soup });
  account.set("inventory", "beer", { storeId: "s1", name: "Cerveza", price: 9_000, stock: 20 });
  account.set("inventory", "wine", { storeId: "s1", name: "Vino", price: 9_000, stock: 20 });
  const permissions = [...waiter.permissions, "restaurant_tables_transfer"];
  for (const name of ["Camila", "Iván"]) account.set("profiles", name, { ...waiter, permissions, name });
  account.set("profiles", "cook", { storeId: "s1", role: "sales", permissions: ["restaurant_orders_prepare"] });
  for (const tableCode of ["1", "2", "10"]) root.set(TABLE_COLLECTION, `t${tableCode}`, { ...place, tableCode });
  root.update(TABLE_COLLECTION, "t10", { active: false });
});

const ask = (profileId: string, name: string, request: object = {}): Promise<PlainRecord> =>
  callFrom("", { database, functions, caller: { uid: "ana", provider: "google.com" } }, name, {
    ...place,
    profileId,
    ...request,
  });
const send = (profileId: string, idempotencyKey: string, request: object = {}) =>
  ask(profileId, "restaurantStaffCreateOrder", {
    tableId: "t1",
    guestCount: 2,
    idempotencyKey,
    items: [{ productId: "soup", quantity: 2, price: 1, addonIds: ["salt", "spicy"] }],
    ...request,
  });
const listTables = async (profileId: string) =>
  readRecords(await ask(profileId, "restaurantStaffListTables"), "tables");
const emptyTables = () =>
  database.change((draft) => {
    const account = new PlainDocuments(draft, accountDataPath("ana"));
    for (const [id] of account.find("orders", { storeId: "s1" })) {
      account.update("orders", id, { visitEndedAt: draft.now });
    }
  });

test("each ticket of a table is an order of its own, at the restaurant's prices, and comes once", async () => {
  expect(await listTables("Camila")).toMatchObject([
    { tableCode: "1", operationalStatus: "free", openOrderCount: 0 },
    { tableCode: "2", operationalStatus: "free" },
  ]);
  const first = await send("Camila", "k1");
  expect(await send("Camila", "k1")).toEqual({ ...first, idempotent: true });
  const drinks = { items: [{ productId: "beer" }], guestCount: 3 };
  const both = await Promise.all([send("Camila", "k2", drinks), send("Iván", "k3", drinks)]);
  expect(new Set([first, ...both].map(({ orderNumber }) => orderNumber)).size).toBe(3);

  const [table] = await listTables("Camila");
  expect(table).toMatchObject({
    operationalStatus: "occupied",
    openOrderCount: 3,
    declaredGuestCount: 3,
    ownTable: true,
    assignedProfileName: "Camila",
  });
  expect(readRecords(table ?? {}, "openOrders").map(({ items }) => items)).toContainEqual([
    { lineId: "line-1", productName: "Sopa", quantity: 2, note: "", seatLabel: "" },
  ]);
  const totals = await database.change((draft) =>
    new PlainDocuments(draft, accountDataPath("ana")).find("orders", { storeId: "s1" }).map(([, { total }]) => total),
  );
  expect(totals.sort()).toEqual([24_000, 9_000, 9_000]);

  // The guests have left, and one of their payments was taken back: the table is free for others.
  await emptyTables();
  expect((await listTables("Iván"))[0]).toMatchObject({ operationalStatus: "free", declaredGuestCount: 0 });
});

test.each([
  { what: "paid, and nobody marked its dishes as served", change: {}, isFree: true },
  { what: "paid, and its cook never said that it is ready", change: { restaurantStatus: "preparing" }, isFree: true },
  { what: "still owes something", change: { paid: false }, isFree: false },
])("where yesterday's order $what, others find the table free: $isFree", async ({ what, change, isFree }) => {
  const { orderId } = await send("Camila", what, { tableId: "t2" });
  const yesterday = { paid: true, createdAt: minutesAgo(13 * 60), ...change };
  await database.change((draft) =>
    new PlainDocuments(draft, accountDataPath("ana")).update("orders", String(orderId), yesterday),
  );
  const tables = (await listTables("Iván")).map(({ tableCode }) => tableCode);
  const board = readRecords(await ask("cook", "restaurantOperationsList"), "orders").map(({ id }) => id);
  expect(board.includes(orderId)).toBe(!isFree);
  // The waiter's phone had no network, and still showed yesterday's account.
  const next = await send("Camila", `${what}, next`, { tableId: "t2", accountId: orderId, takenAt: minutesAgo(10) });
  const startsAccount = (await readOrder(next))?.restaurantAccountId === next.orderId;
  expect([tables.includes("2"), startsAccount]).toEqual([isFree, isFree]);
  await emptyTables();
});

test("what a waiter notes in two lines stays two lines, so that the kitchen reads each", async () => {
  const orderNote = "Alergia a la nuez\nEntradas primero";
  const { orderId } = await send("Camila", "k9", { orderNote });
  const order = await database.change((draft) =>
    new PlainDocuments(draft, accountDataPath("ana")).get("orders", String(orderId)),
  );
  expect(order).toMatchObject({ orderNote });
});

test("waiters see their own tables and the free ones; only who takes orders sends one, to a table that takes them", async () => {
  await send("Camila", "k8");
  expect((await listTables("Iván")).map(({ tableCode }) => tableCode)).toEqual(["2"]);
  await expect(ask("cook", "restaurantStaffListTables")).rejects.toThrow("permiso");
  await expect(send("cook", "k4")).rejects.toThrow("permiso");
  await expect(send("Iván", "k5", { tableId: "t10" })).rejects.toThrow("Mesa 10 está pausada.");
  await expect(send("Iván", "k6", { tableId: "t9" })).rejects.toThrow("Esta mesa ya no existe.");
  await expect(send("Iván", "k7", { items: [{}] })).rejects.toThrow("Agrega al menos un plato");
});

test("nobody gets another one of what the cook called sold out; what was ordered before stays", async () => {
  const items = [{ productId: "beer", quantity: 2 }];
  const { orderId } = await send("Camila", "k20", { items });
  const mark = (soldOut: boolean) => ask("cook", "restaurantGastronomySetSoldOut", { productId: "beer", soldOut });
  await expect(ask("Camila", "restaurantGastronomySetSoldOut", { productId: "beer", soldOut: true })).rejects.toThrow();
  await mark(true);
  await expect(send("Camila", "k21", { items })).rejects.toThrow("Cerveza está agotado.");
  const correct = (quantity: number) =>
    ask("", "restaurantStaffCorrectOrder", { orderId, lineId: "line-1", quantity, reason: "Pidieron" });
  await expect(correct(3)).rejects.toThrow("Cerveza está agotado.");
  await correct(1);
  await mark(false);
  await correct(3);
});

const readOrder = ({ orderId }: PlainRecord) =>
  database.change((draft) => new PlainDocuments(draft, accountDataPath("ana")).get("orders", String(orderId)));

test("what was taken without a network goes to the guests it was taken for, and to nobody else", async () => {
  await database.change((draft) => {
    for (const tableCode of ["3", "4"]) {
      new PlainDocuments(draft, "").set(TABLE_COLLECTION, `t${tableCode}`, { ...place, tableCode });
    }
  });
  const sendLate = (idempotencyKey: string, minutes: number, seen: object) =>
    send("Camila", idempotencyKey, { tableId: "t3", takenAt: minutesAgo(minutes), ...seen });
  const { accountId } = await sendLate("k30", 59, { accountId: "" });
  expect((await listTables("Camila")).find(({ id }) => id === "t3")).toMatchObject({ accountId });

  const move = { sourceTableId: "t3", targetTableId: "t4", action: "move" };
  await ask("Camila", "restaurantStaffRelocateTable", move);
  expect(await readOrder(await sendLate("k31", 180, { accountId }))).toMatchObject({
    restaurantAccountId: accountId,
    tableLabel: "Mesa 4",
  });

  // They pay and leave.
  await database.change((draft) => {
    const account = new PlainDocuments(draft, accountDataPath("ana"));
    for (const [id] of account.find("orders", { restaurantAccountId: String(accountId) })) {
      account.update("orders", id, { restaurantOpen: false, closedAt: minutesAgo(10) });
    }
  });
  await expect(sendLate("k32", 20, { accountId })).rejects.toThrow("Esa cuenta ya se cerró.");
  // The next guests' waiter still saw the former account.
  const next = await sendLate("k34", 5, { accountId });
  expect(await readOrder(next)).toMatchObject({ restaurantAccountId: next.orderId, tableLabel: "Mesa 3" });
  // An older version doesn't say when it was.
  expect(await send("Camila", "k35", { tableId: "t3" })).toMatchObject({ accountId: next.orderId });
});

test("dishes cost what they did when the waiter took them, however late they arrive", async () => {
  const price = async (minutes: number) => {
    const items = [{ productId: "wine" }];
    const { accountId } = (await listTables("Camila")).find(({ id }) => id === "t2") ?? {};
    const taken = { tableId: "t2", items, accountId, takenAt: minutesAgo(minutes) };
    return (await readOrder(await send("Camila", `wine-${minutes}`, taken)))?.total;
  };
  expect([await price(40), await price(0), await price(-60), await price(180)]).toEqual([6_000, 9_000, 9_000, 9_000]);
});

test.each([
  { minutes: 25, told: /^Se tomó a las \d+:\d\d.[ap]\.\sm\. y llegó tarde\. Pregunta si ya se preparó\.\nSin sal$/ },
  { minutes: 5, told: /^Sin sal$/ },
])("what was taken $minutes minutes before it arrives tells the kitchen: $told", async ({ minutes, told }) => {
  const taken = { tableId: "t1", takenAt: minutesAgo(minutes), orderNote: "Sin sal" };
  const order = await readOrder(await send("Camila", `taken-${minutes}`, taken));
  expect(order?.orderNote).toMatch(told);
});

test("a table gets what was ordered more than an hour ago without a network, unless others have sat there since", async () => {
  const [closed, givenBack] = [{ restaurantOpen: false, restaurantStatus: "closed" }, { visitEndedAt: minutesAgo(5) }];
  const cases: { tableId: string; minutes?: number; since?: () => Promise<unknown>; isLost: boolean }[] = [
    { tableId: "t20", isLost: false },
    { tableId: "t21", isLost: true, since: () => sendLater("t21", closed) },
    { tableId: "t22", isLost: true, since: () => sendLater("t22", givenBack) },
    { tableId: "t23", isLost: true, since: () => seatGroup("t23") },
    { tableId: "t24", isLost: true, minutes: 9 * 60 },
    // They have paid their drinks, and still wait for the rest.
    { tableId: "t25", isLost: false, since: () => sendLater("t25", {}, closed) },
  ];
  const sendLater = async (tableId: string, ...changes: PlainRecord[]) => {
    for (const [round, change] of changes.entries()) {
      const { orderId } = await send("Camila", `later-${tableId}-${round}`, { tableId });
      await database.change((draft) =>
        new PlainDocuments(draft, accountDataPath("ana")).update("orders", String(orderId), change),
      );
    }
  };
  const seatGroup = async (tableId: string) => {
    const form = { kind: "waitlist", guestDisplayName: "Eva", partySize: 2, actionId: "eva" };
    const { id: entryId, revision } = (await ask("", "restaurantGuestFlowSave", form)).entry as PlainRecord;
    const seat = { entryId, expectedRevision: revision, tableId, actionId: "seat" };
    await ask("", "restaurantGuestFlowSeat", seat);
  };
  await database.change((draft) => {
    for (const { tableId } of cases) {
      new PlainDocuments(draft, "").set(TABLE_COLLECTION, tableId, { ...place, tableCode: tableId.slice(1) });
    }
  });
  for (const { tableId, minutes = 90, since, isLost } of cases) {
    await since?.();
    const taken = { tableId, accountId: "", takenAt: minutesAgo(minutes) };
    const sending = send("Camila", `late-${tableId}`, taken);
    if (isLost) await expect(sending, tableId).rejects.toThrow("Se tomó hace más de una hora.");
    else expect(await readOrder(await sending), tableId).toMatchObject({ tableId });
  }
});

test("the board opens, too, where nobody has marked a dish as served for months", async () => {
  const paid = { storeId: "s1", restaurantMode: true, restaurantOpen: true, restaurantSource: "table", paid: true };
  await database.change((draft) => {
    const account = new PlainDocuments(draft, accountDataPath("ana"));
    for (let day = 1; day <= 600; day++) {
      account.set("orders", `old-${day}`, { ...paid, createdAt: minutesAgo(day * 24 * 60) });
    }
  });
  const countOld = async () => {
    const orders = readRecords(await ask("cook", "restaurantOperationsList"), "orders");
    return orders.filter(({ id }) => toText(id).startsWith("old-")).length;
  };
  const looks = [await countOld(), await countOld(), await countOld(), await countOld()];
  expect(looks.at(-1)).toBe(0);
});

test.each([
  { restaurantSource: "table", hours: 1.5, isShown: true },
  { restaurantSource: "table", hours: 2.5, isShown: false },
  { restaurantSource: "table", hours: 30, paid: false, isShown: true },
  { restaurantSource: "delivery", hours: 8, isShown: true },
  { restaurantSource: "delivery", hours: 13, isShown: false },
  { restaurantSource: "delivery", hours: 30, paymentStatus: "awaiting_manual_transfer", paid: false, isShown: true },
  { restaurantSource: "pickup", hours: 30, isShown: true },
  { restaurantSource: "pickup", hours: 37, isShown: false },
  { restaurantSource: "pickup", hours: 13, restaurantStatus: "ready", updatedAt: minutesAgo(750), isShown: false },
  { restaurantSource: "pickup", hours: 40, restaurantStatus: "ready", updatedAt: minutesAgo(30), isShown: true },
  { restaurantSource: "pickup", hours: 60, scheduledFor: minutesAgo(-60), isShown: true },
])("the board shows an order that nobody has marked for some hours: %j", async ({ hours, isShown, ...order }) => {
  const open = { storeId: "s1", restaurantMode: true, restaurantOpen: true, paid: true, ...order };
  await database.change((draft) => {
    const account = new PlainDocuments(draft, accountDataPath("ana"));
    account.set("orders", "unmarked", { ...open, createdAt: minutesAgo(hours * 60) });
  });
  const board = readRecords(await ask("cook", "restaurantOperationsList"), "orders").map(({ id }) => id);
  expect(board.includes("unmarked")).toBe(isShown);
});
