import { afterAll, afterEach, expect, test, vi } from "vitest";
import { toFields } from "../../src/core/rules/cloudValues";
import { readWallClock } from "../../src/core/rules/wallClock";
import { Database } from "../database";
import type { PlainRecord } from "../firestore/values";
import { restaurantAccountFunctions } from "../functions/restaurantAccounts";
import { restaurantGuestFlowFunctions } from "../functions/restaurantGuestFlow";
import { restaurantOrderFunctions } from "../functions/restaurantOrders";
import { restaurantTableFunctions } from "../functions/restaurantTables";
import { readRecords, readText } from "../plainData";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { callFrom } from "../testing/callFrom";
import { getSignalId, ORDERS, SIGNALS } from "./restaurantOrders";
import { SERVICE_REQUESTS } from "./serviceRequests";
import { TABLE_COLLECTION } from "./tables";

const database = await Database.open();
afterAll(() => database.close());
afterEach(() => vi.useRealTimers());

const functions = {
  ...restaurantTableFunctions,
  ...restaurantOrderFunctions,
  ...restaurantAccountFunctions,
  ...restaurantGuestFlowFunctions,
};
const place = { ownerUid: "ana", storeId: "s1" };
const catalogId = "el-fogon-ana_s1";
const change = <Result>(decide: (account: PlainDocuments, root: PlainDocuments) => Result) =>
  database.change((draft) => decide(new PlainDocuments(draft, accountDataPath("ana")), new PlainDocuments(draft, "")));

await change((account, root) => {
  const ingredients = [{ groupId: "pantry", componentId: "egg", quantity: 1 }];
  const readClock = (minutes: number) =>
    readWallClock(new Date(Date.now() + minutes * 60_000), undefined)
      .toISOString()
      .slice(11, 16);
  const happyHour = { id: "happy", price: 6_000, start: readClock(-60), end: readClock(15) };
  const profiles = [
    { productId: "cake", recipe: { enabled: true, yieldQuantity: 1, ingredients } },
    { productId: "wine", schedulePrices: [happyHour] },
  ];
  const restaurant = { enabled: true, productGastronomyProfiles: profiles };
  account.set("stores", "s1", { name: "El Fogón", businessType: "restaurant", restaurant });
  const pantry = { name: "Despensa", componentGroup: true, componentItems: [{ id: "egg", name: "Huevo", stock: 1 }] };
  account.set("inventory", "pantry", { storeId: "s1", ...pantry });
  const dishes = { soup: 12_000, beer: 8_000, nachos: 30_000, wine: 9_000, ribs: 40_000 };
  for (const [id, price] of Object.entries(dishes)) {
    account.set("inventory", id, { storeId: "s1", name: id, price, stock: 50, addons: [{ name: "Ají picante" }] });
  }
  account.set("inventory", "cake", { storeId: "s1", name: "Torta", price: 9_000 });
  account.set("inventory", "secret", {
    storeId: "s1",
    name: "Fuera de carta",
    price: 1,
    stock: 9,
    hiddenFromCatalog: true,
  });
  root.set("public_catalogs", catalogId, place);
  for (let code = 1; code <= 35; code++) {
    root.set(TABLE_COLLECTION, `t${code}`, { ...place, tableCode: `${code}`, accessKey: `printed-${code}` });
  }
});

const call = (name: string, request: PlainRecord, network = "203.0.113.7"): Promise<PlainRecord> =>
  callFrom(network, { database, functions }, name, { catalogId, ...request });
const askAsStaff = (name: string, request: PlainRecord): Promise<PlainRecord> =>
  callFrom("", { database, functions, caller: { uid: "ana", provider: "google.com" } }, name, { ...place, ...request });

/** Acts as a guest's phone, from the scan of a table's code on. */
async function scan(tableCode: string, participantId: string, printedKey = `printed-${tableCode}`) {
  const access = { tableCode, participantId };
  const opened = await call("restaurantTableExchangeAccess", { ...access, tableAccessKey: printedKey });
  const key = { ...access, tableAccessKey: opened.sessionAccessKey };
  const ask = (name: string, request: PlainRecord = {}) => call(`restaurantTable${name}`, { ...key, ...request });
  const joined = await ask("JoinSession");
  const round = ({ tableSessionId, roundId }: PlainRecord) => ({ tableSessionId, roundId });
  let choiceKey = 0;
  return {
    key,
    ask,
    joined,
    choose: (productIds: string[], request: PlainRecord = {}) =>
      ask("FinalizeSelection", {
        idempotencyKey: `${participantId}-${++choiceKey}`,
        billingMode: "shared",
        items: productIds.map((productId) => ({ productId, quantity: 1 })),
        ...request,
      }),
    create: (session: PlainRecord) => ask("CreateOrder", round(session)),
    refresh: (session: PlainRecord) => ask("RefreshSession", round(session)),
  };
}

const listOrders = (tableId: string) => change((account) => account.find(ORDERS, { storeId: "s1", tableId }));
const waitMinutes = (minutes: number) => {
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + minutes * 60_000 });
};
const readChecks = async (orderId: unknown) =>
  readRecords((await change((account) => account.get(ORDERS, `${orderId}`)))?.account as PlainRecord, "checks");
const readSubtotals = async (orderId: unknown) =>
  Object.fromEntries((await readChecks(orderId)).map(({ label, subtotal }) => [label, subtotal]));
const OVER = "Tu visita a esta mesa terminó.";

test("what all at a table have chosen is one order, whoever sends it; the next round is another one", async () => {
  const [eva, leo] = [await scan("1", "guest-eva"), await scan("1", "guest-leo")];
  const first = await eva.choose(["soup"], { items: [{ productId: "soup", quantity: 2, addonIds: ["Ajpicante"] }] });
  expect(first).toMatchObject({ joinedCount: 2, readyCount: 1, isReady: true });
  await expect(eva.create(first)).rejects.toThrow("Falta 1 comensal por finalizar.");
  const ready = await leo.choose(["beer"]);
  expect(ready).toMatchObject({ joinedCount: 2, readyCount: 2 });
  const listTables = async () => readRecords(await askAsStaff("restaurantStaffListTables", {}), "tables");
  expect((await listTables())[0]).toMatchObject({ operationalStatus: "ready", joinedCount: 2, readyCount: 2 });

  const [one, other] = await Promise.all([eva.create(first), leo.create(ready)]);
  expect(one?.orderId).toBe(other?.orderId);
  const orders = await listOrders("t1");
  expect(orders).toHaveLength(1);
  expect(orders[0]?.[1]).toMatchObject({ total: 32_000, restaurantSource: "table", tableLabel: "Mesa 1" });
  expect(readRecords(orders[0]?.[1] ?? {}, "items")[0]).toMatchObject({ quantity: 2, addonNames: ["Ají picante"] });
  expect(await leo.refresh(ready)).toMatchObject({ orderNumber: one?.orderNumber, readyCount: 2 });

  // The next round doesn't wait for guests who are eating.
  const second = await leo.choose(["beer"]);
  expect(second).toMatchObject({ joinedCount: 1, readyCount: 1 });
  expect((await leo.create(second)).orderId).not.toBe(one?.orderId);
  const accounts = (await listOrders("t1")).map(([, order]) => order.restaurantAccountId);
  expect(accounts).toEqual([one?.orderId, one?.orderId]);
});

test("a choice whose answer was lost is ordered once, and with something else in it the guest reads so", async () => {
  const [eva, leo] = [await scan("2", "guest-eva"), await scan("2", "guest-leo")];
  const lost = { idempotencyKey: "lost" };
  await eva.choose(["soup"], lost);
  await eva.choose(["soup"], lost);
  const ready = await leo.choose(["beer"]);
  const order = await leo.create(ready);
  expect(await eva.choose(["soup"], lost)).toMatchObject({ orderId: order.orderId });
  await expect(eva.choose(["soup", "beer"], lost)).rejects.toThrow("ya se envió a preparación");
  await expect(eva.ask("WithdrawSelection")).rejects.toThrow("ya se envió a preparación");
  expect(await listOrders("t2")).toHaveLength(1);
});

test("a guest pays the price of the hour in which they chose, whenever the table's order is sent", async () => {
  const [eva, leo] = [await scan("23", "guest-eva"), await scan("23", "guest-leo")];
  await eva.choose(["wine"]);
  await leo.choose(["wine"]);
  waitMinutes(18);
  const more = { items: [{ productId: "wine", quantity: 2 }] };
  await leo.create(await leo.choose(["wine"], more));
  expect((await listOrders("t23")).map(([, { total }]) => total)).toEqual([6_000 + 2 * 9_000]);
});

test("a guest reads a dearer price before they order, and pays no more than that, whatever is changed afterwards", async () => {
  const eva = await scan("24", "guest-eva");
  const setPrice = (price: number) => change((account) => account.update("inventory", "ribs", { price }));
  await setPrice(45_000);
  await expect(eva.choose(["ribs"], { shownTotal: 40_000 })).rejects.toThrow("Cambiaron los precios del menú.");
  const ready = await eva.choose(["ribs"], { shownTotal: 45_000 });
  await setPrice(50_000);
  await eva.create(ready);
  expect((await listOrders("t24")).map(([, { total }]) => total)).toEqual([45_000]);
});

test("a telephone that was silent for ten minutes, or has left, holds up nobody; what it had chosen is sent", async () => {
  const [eva, leo, ida] = [await scan("3", "guest-eva"), await scan("3", "guest-leo"), await scan("3", "guest-ida")];
  const chosen = await eva.choose(["soup"]);
  expect(chosen).toMatchObject({ joinedCount: 3, readyCount: 1 });
  await ida.ask("LeaveSession");
  await expect(ida.choose(["beer"])).rejects.toThrow(OVER);
  waitMinutes(9);
  expect(await leo.refresh(chosen)).toMatchObject({ joinedCount: 2, readyCount: 1, isReady: false });
  waitMinutes(11);
  const back = await scan("3", "guest-ida");
  const ready = await back.choose(["beer"]);
  expect(ready).toMatchObject({ joinedCount: 2, readyCount: 2 });
  await back.create(ready);
  expect((await listOrders("t3")).map(([, { total }]) => total)).toEqual([20_000]);
});

test("nobody holds up a table from home; who chooses, or chooses again, has ten minutes for it", async () => {
  const [atHome, eva, leo] = [await scan("15", "guest-home"), await scan("15", "guest-eva"), await scan("15", "leo")];
  await leo.choose(["beer"]);
  waitMinutes(9);
  expect(await eva.choose(["soup"])).toMatchObject({ joinedCount: 3, readyCount: 2 });
  await leo.ask("WithdrawSelection");
  await atHome.ask("WithdrawSelection");
  await atHome.ask("CreateServiceRequest", { requestType: "waiter" });
  await atHome.ask("LeaveSession");
  const back = await scan("15", "guest-home");
  waitMinutes(2);
  expect(await back.refresh(back.joined)).toMatchObject({ joinedCount: 2, readyCount: 1 });
  const ready = await leo.choose(["nachos"]);
  await leo.create(ready);
  expect((await listOrders("t15")).map(([, { total }]) => total)).toEqual([42_000]);
  // In the next round they wait for whoever joins that.
  await back.refresh(back.joined);
  expect(await eva.choose(["beer"])).toMatchObject({ joinedCount: 2, readyCount: 1 });
});

test.each([
  { tableCode: "16", how: "comes as another guest", holdUp: (turn: number) => scan("16", `guest-${turn}`) },
  {
    tableCode: "17",
    how: "chooses and takes it back",
    async holdUp() {
      const atHome = await scan("17", "guest-home");
      await atHome.choose(["beer"]);
      await atHome.ask("WithdrawSelection");
    },
  },
])("who $how again and again holds up a table for twenty minutes at most", async ({ tableCode, holdUp }) => {
  const eva = await scan(tableCode, "guest-eva");
  const ready = await eva.choose(["soup"]);
  for (const turn of [1, 2]) {
    await holdUp(turn);
    await expect(eva.create(ready)).rejects.toThrow("por finalizar");
    waitMinutes(9);
  }
  waitMinutes(2);
  await holdUp(3);
  await eva.create(ready);
  expect((await listOrders(`t${tableCode}`)).map(([, { total }]) => total)).toEqual([12_000]);
});

test("a key opens its own table for its own visit: no other table, no guess, and nothing once the guests have paid", async () => {
  const eva = await scan("4", "guest-eva");
  const neighbour = await scan("5", "guest-leo");
  const ready = await eva.choose(["soup"]);
  const { orderId } = await eva.create(ready);
  const everything = "JoinSession FinalizeSelection RefreshSession WithdrawSelection LeaveSession CreateOrder";
  const tryAll = async (request: PlainRecord) => {
    for (const name of `${everything} CreateServiceRequest`.split(" ")) {
      const asked = { ...ready, items: [{ productId: "beer" }], requestType: "check", ...request };
      await expect(call(`restaurantTable${name}`, asked), name).rejects.toThrow(OVER);
    }
  };
  await tryAll({ ...neighbour.key, tableCode: "4" });
  await tryAll({ ...neighbour.key });
  await tryAll({ ...eva.key, participantId: "guest-leo" });
  await tryAll({ ...eva.key, tableAccessKey: "printed-4" });
  await tryAll({ ...eva.key, tableAccessKey: `${ready.tableSessionId}.guessed` });
  await tryAll({ ...eva.key, tableAccessKey: "../s2/visit" });
  const guessed = { tableCode: "4", participantId: "guest-x", tableAccessKey: "printed-5" };
  await expect(call("restaurantTableExchangeAccess", guessed)).rejects.toThrow("El código de esta mesa ya no sirve.");
  // Guests who join later learn nothing of what was ordered before.
  const late = await scan("4", "guest-late");
  expect(await late.refresh(ready)).not.toHaveProperty("orderId");
  await expect(late.create(ready)).rejects.toThrow("Finaliza tu elección");

  await change((account) => account.update(ORDERS, readText({ orderId }, "orderId"), { restaurantOpen: false }));
  await tryAll(eva.key);
  // The next guests sit down, and a waiter serves them first.
  await askAsStaff("restaurantStaffCreateOrder", {
    tableId: "t4",
    idempotencyKey: "k",
    items: [{ productId: "beer" }],
  });
  await tryAll(eva.key);
  const next = await scan("4", "guest-next");
  expect(next.joined).toMatchObject({ joinedCount: 1, readyCount: 0 });
  await tryAll(eva.key);
  waitMinutes(24 * 60);
  await expect(next.choose(["beer"])).rejects.toThrow(OVER);
});

test("who looked at the menu and left counts for nobody who comes later", async () => {
  const early = await scan("6", "guest-early");
  await early.choose(["soup"]);
  waitMinutes(31);
  const next = await scan("6", "guest-next");
  const ready = await next.choose(["beer"]);
  expect(ready).toMatchObject({ joinedCount: 1, readyCount: 1 });
  await next.create(ready);
  expect((await listOrders("t6")).map(([, { total }]) => total)).toEqual([8_000]);
});

test("whoever asked for a check of their own has it, two of one name have two, and the nachos are for all", async () => {
  const ids = ["guest-a", "guest-b", "guest-c", "guest-d"];
  const [eva, leo, ida, ana] = await Promise.all(ids.map((id) => scan("7", id)));
  const own = { billingMode: "separate", guestName: " Ana " };
  await ana?.choose(["soup"], own);
  await ida?.choose(["beer"], { ...own, guestName: "ana" });
  await leo?.choose(["beer"]);
  const nachos = { items: [{ productId: "nachos", sharedItem: true }, { productId: "soup" }] };
  const ready = await eva?.choose([], nachos);
  const { orderId } = (await eva?.create(ready ?? {})) ?? {};
  const checks = { "Cuenta común": 20_000 + 15_000, Ana: 12_000 + 7_500, "ana 2": 8_000 + 7_500 };
  expect(await readSubtotals(orderId)).toEqual(checks);

  // The name is taken also while the first one chooses again, or has gone.
  await ana?.choose(["soup"], own);
  await ana?.ask("LeaveSession");
  await ida?.create(await ida.choose(["beer"], { ...own, guestName: "ana" }));
  expect(await readSubtotals(orderId)).toEqual({ ...checks, "ana 2": 16_000 + 7_500 });
});

test("where everybody has a check of their own nobody else has a part of the nachos, and a corrected name keeps its dishes", async () => {
  const [ana, leo] = [await scan("19", "guest-ana"), await scan("19", "guest-leo")];
  const [ofAna, ofLeo] = ["Aan", "Leo"].map((guestName) => ({ billingMode: "separate", guestName }));
  const nachos = { items: [{ productId: "nachos", sharedItem: true }, { productId: "soup" }] };
  await ana.choose([], { ...ofAna, ...nachos });
  const { orderId } = await leo.create(await leo.choose(["beer"], ofLeo));
  expect(await readSubtotals(orderId)).toEqual({ "Cuenta común": 0, Aan: 12_000 + 15_000, Leo: 8_000 + 15_000 });

  const targets = (await readChecks(orderId)).map(({ id, guestName, proportion, subtotal: amount }) => ({
    id,
    guestName: guestName === "Aan" ? "Ana" : guestName,
    proportion,
    amount,
  }));
  await askAsStaff("restaurantAccountConfigure", { orderId, strategy: "person", targets });
  await ana.create(await ana.choose(["beer"], ofAna));
  expect(await readSubtotals(orderId)).toEqual({ "Cuenta común": 0, Ana: 20_000 + 15_000, Leo: 8_000 + 15_000 });
});

test("who asks for a check of their own later pays no more than their part of what the table has shared", async () => {
  const [ana, leo] = [await scan("21", "guest-ana"), await scan("21", "guest-leo")];
  const ofLeo = { billingMode: "separate", guestName: "Leo" };
  const nachos = { items: [{ productId: "nachos", sharedItem: true }] };
  await ana.choose([], nachos);
  const { orderId } = await leo.create(await leo.choose([], nachos));
  await leo.create(await leo.choose(["beer"], ofLeo));
  expect(await readSubtotals(orderId)).toEqual({ "Cuenta común": 30_000, Leo: 8_000 + 30_000 });

  // The till puts all on one check again, and it stays so although the guests' phones still ask for their own.
  await ana.create(await ana.choose(["soup"], { ...ofLeo, guestName: "Ana" }));
  await askAsStaff("restaurantAccountConfigure", { orderId, strategy: "shared" });
  await leo.create(await leo.choose(["beer"], ofLeo));
  expect(await readSubtotals(orderId)).toEqual({ "Cuenta común": 88_000 });

  // Somebody who hasn't asked before gets one, and two others share the table's.
  const eva = await scan("21", "guest-eva");
  await eva.create(await eva.choose(["beer"], { ...ofLeo, guestName: "Eva" }));
  await leo.create(await leo.choose(["beer"], ofLeo));
  expect(await readSubtotals(orderId)).toEqual({ "Cuenta común": 36_000 + 40_000, Eva: 8_000 + 20_000 });
});

test("at two joined tables all divide what they share, and two of one name have two checks", async () => {
  const [ana, leo] = [await scan("25", "guest-ana"), await scan("25", "guest-leo")];
  await ana.choose(["beer"], { billingMode: "separate", guestName: "Ana" });
  const { orderId } = await leo.create(await leo.choose(["beer"]));
  await askAsStaff("restaurantStaffRelocateTable", { sourceTableId: "t25", targetTableId: "t26", action: "merge" });
  const [eva, max] = [await scan("26", "guest-eva"), await scan("26", "guest-max")];
  await eva.choose([], { items: [{ productId: "nachos", sharedItem: true }] });
  await max.create(await max.choose(["soup"]));
  const checks = { "Cuenta común": 8_000 + 12_000 + 22_500, Ana: 8_000 + 7_500 };
  expect(await readSubtotals(orderId)).toEqual(checks);
  const other = await scan("26", "guest-other-ana");
  await other.choose(["soup"], { billingMode: "separate", guestName: "Ana" });
  await max.ask("LeaveSession");
  await eva.create(await eva.choose(["beer"]));
  expect(Object.keys(await readSubtotals(orderId))).toEqual([...Object.keys(checks), "Ana 2"]);
});

test("who shares the table's check pays their own dishes also when the till divides it by seats, and then by persons", async () => {
  const [ana, leo] = [await scan("22", "guest-ana"), await scan("22", "guest-leo")];
  const nachos = { items: [{ productId: "nachos", sharedItem: true }] };
  await ana.choose([], { billingMode: "separate", guestName: "Ana", ...nachos });
  const { orderId } = await leo.create(await leo.choose(["soup"]));
  await askAsStaff("restaurantAccountConfigure", { orderId, strategy: "seat" });
  expect(await readSubtotals(orderId)).toEqual({ "Sin asiento": 42_000 });
  await ana.create(await ana.choose(["beer"], { billingMode: "separate", guestName: "Ana" }));
  expect(await readSubtotals(orderId)).toEqual({ Ana: 8_000, "Sin asiento": 42_000 });
  await askAsStaff("restaurantAccountConfigure", {
    orderId,
    strategy: "person",
    targets: (await readChecks(orderId)).map(({ id, label, proportion }) => ({ id, guestName: label, proportion })),
  });
  expect(await readSubtotals(orderId)).toEqual({ Ana: 8_000 + 15_000, "Sin asiento": 12_000 + 15_000 });
});

test("guests order what the menu shows, as long as there is some; who wants the last one learns it in time", async () => {
  const [eva, leo] = [await scan("8", "guest-eva"), await scan("8", "guest-leo")];
  await expect(eva.choose(["secret"])).rejects.toThrow("ya no está disponible");
  await expect(eva.choose([])).rejects.toThrow("Agrega al menos un plato");
  await expect(eva.choose(["soup"], { billingMode: "separate" })).rejects.toThrow("Escribe tu nombre");
  await eva.choose(["cake"]);
  await expect(leo.choose(["cake"])).rejects.toThrow("Ya no alcanza para Torta.");
  // A dish that one guest has chosen runs out. The others can still choose, and read who has to choose again.
  await change((account) => account.update("inventory", "cake", { hiddenFromCatalog: true }));
  const ready = await leo.choose(["soup"]);
  await expect(leo.create(ready)).rejects.toThrow(/^Torta ya no está disponible\. Quien eligió ese plato/);
  await eva.choose(["beer"]);
  await leo.create(ready);
  await change((_, root) => root.update(TABLE_COLLECTION, "t8", { active: false }));
  await expect(leo.choose(["soup"])).rejects.toThrow("Mesa 8 está en pausa.");
});

test("a table that asks again for its check is one request, until somebody has been there", async () => {
  const [eva, leo] = [await scan("9", "guest-eva"), await scan("9", "guest-leo")];
  const { requestId } = await eva.ask("CreateServiceRequest", { requestType: "check" });
  expect(await leo.ask("CreateServiceRequest", { requestType: "check" })).toMatchObject({ requestId });
  await expect(leo.ask("CreateServiceRequest", { requestType: "dance" })).rejects.toThrow("solicitud válida");
  const requests = () => change((account) => account.find(SERVICE_REQUESTS, { tableId: "t9" }));
  expect((await requests()).map(([, request]) => request)).toMatchObject([{ tableLabel: "Mesa 9", status: "open" }]);
  await askAsStaff("restaurantServiceRequestResolve", { requestId });
  await leo.ask("CreateServiceRequest", { requestType: "check" });
  expect(await requests()).toHaveLength(2);
});

test("a table whose order is voided asks for no bill, and the next guests' request is theirs", async () => {
  const listOpen = () => change((account) => account.find(SERVICE_REQUESTS, { tableId: "t20", status: "open" }));
  const orderAndAsk = async () => {
    const guest = await scan("20", "guest-eva");
    const { orderId } = await guest.create(await guest.choose(["beer"]));
    await guest.ask("CreateServiceRequest", { requestType: "check" });
    return orderId;
  };
  const orderId = await orderAndAsk();
  await askAsStaff("restaurantOrderUpdateStatus", { orderId, nextStatus: "canceled", reason: "Se fueron" });
  expect(await listOpen()).toHaveLength(0);
  await orderAndAsk();
  await askAsStaff("restaurantAccountConfigure", { orderId, strategy: "shared" });
  expect(await listOpen()).toHaveLength(1);
});

test.each([
  { codes: ["27", "28"], isGathered: false },
  { codes: ["29", "30"], isGathered: true },
] as const)("joined tables ask for no bill once it is paid, gathered: $isGathered", async ({ codes, isGathered }) => {
  const eva = await scan(codes[0], "guest-eva");
  const { orderId } = await eva.create(await eva.choose(["beer"]));
  const tables = { sourceTableId: `t${codes[0]}`, targetTableId: `t${codes[1]}` };
  await askAsStaff("restaurantStaffRelocateTable", { ...tables, action: "merge" });
  for (const guest of [eva, await scan(codes[1], "guest-leo")]) {
    await guest.ask("CreateServiceRequest", { requestType: "check" });
  }
  if (isGathered) await askAsStaff("restaurantStaffRelocateTable", { ...tables, action: "move" });
  const breakdown = [{ method: "cash", amount: 8_000 }];
  await askAsStaff("restaurantAccountRecordPayment", {
    orderId,
    checkId: "check-1",
    breakdown,
    idempotencyKey: codes[0],
  });
  const open = await change((account) => account.find(SERVICE_REQUESTS, { storeId: "s1", status: "open" }));
  expect(open.filter(([, { tableId }]) => Object.values(tables).includes(String(tableId)))).toEqual([]);
});

test("guests with two tables keep both when what they had ordered at the first one is voided", async () => {
  const order = async (tableId: string, idempotencyKey = `waiter-${tableId}`) => {
    const ticket = { tableId, idempotencyKey, items: [{ productId: "beer" }] };
    return (await askAsStaff("restaurantStaffCreateOrder", ticket)).orderId;
  };
  const first = await order("t31");
  await askAsStaff("restaurantStaffRelocateTable", { sourceTableId: "t31", targetTableId: "t32", action: "merge" });
  await order("t32");
  await askAsStaff("restaurantOrderUpdateStatus", { orderId: first, nextStatus: "canceled", reason: "Se equivocaron" });
  await order("t31", "waiter-again");
  const orders = [...(await listOrders("t31")), ...(await listOrders("t32"))];
  expect(new Set(orders.map(([, { restaurantAccountId }]) => restaurantAccountId)).size).toBe(1);
});

test.each([
  { left: "ordering from the waiter", code: "33" },
  { left: "ordering nothing", code: "34" },
])(
  "who only looked at the menu and left after $left holds up nobody, and orders nothing from home",
  async ({ left, code }) => {
    const act = (name: string, request: PlainRecord) => {
      const key = `${code}-${name}-${request.nextStatus ?? ""}`;
      return askAsStaff(name, { idempotencyKey: key, actionId: key, ...request });
    };
    const group = { kind: "waitlist", guestDisplayName: "Eva", partySize: 2, quotedWaitMinutes: 5 };
    const { entry } = await act("restaurantGuestFlowSave", group);
    const { id: entryId, revision } = entry as PlainRecord;
    await act("restaurantGuestFlowSeat", { entryId, expectedRevision: revision, tableId: `t${code}` });
    const eva = await scan(code, "guest-eva");
    if (left === "ordering nothing") {
      const gone = { entryId, expectedRevision: Number(revision) + 1, nextStatus: "completed" };
      await act("restaurantGuestFlowUpdateStatus", gone);
    } else {
      const items = [{ productId: "beer" }];
      const { orderId } = await act("restaurantStaffCreateOrder", { tableId: `t${code}`, items });
      for (const nextStatus of ["preparing", "ready", "served"]) {
        await act("restaurantOrderUpdateStatus", { orderId, nextStatus });
      }
      const breakdown = [{ method: "cash", amount: 8_000 }];
      await act("restaurantAccountRecordPayment", { orderId, checkId: "check-1", breakdown });
    }
    await expect(eva.choose(["beer"])).rejects.toThrow(OVER);
    const tables = readRecords(await askAsStaff("restaurantStaffListTables", {}), "tables");
    expect(tables.find(({ tableCode }) => tableCode === code)).toMatchObject({ operationalStatus: "free" });
    const next = await scan(code, "guest-next");
    expect(await next.create(await next.choose(["soup"]))).toMatchObject({ idempotent: false });
  },
);

test("guests who still need somebody after some minutes are heard again, with the request that waits", async () => {
  const eva = await scan("21", "guest-eva");
  const ask = async () => (await eva.ask("CreateServiceRequest", { requestType: "help" })).requestId;
  const countCalls = () =>
    change((_, root) => {
      const { news } = root.get(SIGNALS, getSignalId(place)) ?? {};
      return toFields(toFields(news).request).count;
    });
  const first = await ask();
  const count = Number(await countCalls());
  expect([await ask(), await countCalls()]).toEqual([first, count]);
  waitMinutes(6);
  expect([await ask(), await countCalls()]).toEqual([first, count + 1]);
  expect([await ask(), await countCalls()]).toEqual([first, count + 1]);
});

test("a waiter whom yesterday's guests have called isn't called to their empty table, and comes to today's guests, too", async () => {
  const callWaiter = async () => {
    const guest = await scan("20", "guest-eva");
    return (await guest.ask("CreateServiceRequest", { requestType: "waiter" })).requestId;
  };
  const yesterday = await callWaiter();
  expect(await callWaiter()).toBe(yesterday);
  const listShown = async () =>
    readRecords(await askAsStaff("restaurantOperationsList", {}), "serviceRequests").map(({ id }) => id);
  expect(await listShown()).toContain(yesterday);
  waitMinutes(24 * 60);
  expect(await listShown()).toEqual([]);
  expect(await callWaiter()).not.toBe(yesterday);
  const open = await change((account) => account.find(SERVICE_REQUESTS, { tableId: "t20", status: "open" }));
  expect(open.map(([id]) => id)).not.toContain(yesterday);
});

test("what nobody has sent for half an hour is forgotten: the table may have told its waiter", async () => {
  await askAsStaff("restaurantStaffCreateOrder", {
    tableId: "t12",
    idempotencyKey: "12",
    items: [{ productId: "beer" }],
  });
  const [eva, leo] = [await scan("12", "guest-eva"), await scan("12", "guest-leo")];
  const forgotten = await eva.choose(["nachos"]);
  waitMinutes(31);
  await leo.create(await leo.choose(["soup"]));
  const totals = (await listOrders("t12")).map(([, { total }]) => total);
  expect(totals.sort()).toEqual([12_000, 8_000]);
  expect(await eva.refresh(forgotten)).toMatchObject({ isReady: false });
});

test("who floods a restaurant from one table is refused there, and nowhere else", async () => {
  const flood = await scan("13", "guest-eva");
  const callWaiter = async () => {
    const { requestId } = await flood.ask("CreateServiceRequest", { requestType: "waiter" });
    await askAsStaff("restaurantServiceRequestResolve", { requestId });
  };
  for (let count = 0; count < 30; count++) await callWaiter();
  await expect(callWaiter()).rejects.toThrow("Ya avisamos muchas veces al restaurante.");
  const neighbour = await scan("12", "guest-leo");
  expect(await neighbour.ask("CreateServiceRequest", { requestType: "waiter" })).toHaveProperty("requestId");
});

test("nobody fills a table with invented guests: who sits there comes in, and who is in stays", async () => {
  const join = (participantId: string, network?: string) => {
    const access = { tableCode: "18", participantId, tableAccessKey: "printed-18" };
    return call("restaurantTableExchangeAccess", access, network);
  };
  for (let count = 1; count <= 30; count++) await join(`guest-${count}`);
  await expect(join("guest-31")).rejects.toThrow("Hay demasiados teléfonos en esta mesa.");
  for (const guest of [join("guest-1"), join("guest-eva", "198.51.100.4")]) {
    expect(await guest).toHaveProperty("sessionAccessKey");
  }
});

test("guests who are given another table order there, by the code that they scanned", async () => {
  const eva = await scan("10", "guest-eva");
  await eva.create(await eva.choose(["soup"]));
  await askAsStaff("restaurantStaffRelocateTable", { sourceTableId: "t10", targetTableId: "t11", action: "move" });
  const looked = await eva.ask("RefreshSession", { roundId: "earlier", isLook: true });
  expect([eva.joined.tableLabel, looked.tableLabel]).toEqual(["Mesa 10", "Mesa 11"]);
  // Who only takes out the phone holds up nobody.
  expect(looked).toMatchObject({ joinedCount: 0 });
  await eva.create(await eva.choose(["beer"]));
  expect(await listOrders("t11")).toHaveLength(2);
  expect((await scan("10", "guest-next")).joined).toMatchObject({ joinedCount: 1 });
});

test("who has paid early and orders again later scans the code once more, and gets a new bill", async () => {
  const eva = await scan("35", "guest-eva");
  const { orderId } = await eva.create(await eva.choose(["soup"]));
  const breakdown = [{ method: "cash", amount: 12_000 }];
  await askAsStaff("restaurantAccountRecordPayment", { orderId, checkId: "check-1", breakdown, idempotencyKey: "eva" });
  await eva.create(await eva.choose(["beer"]));
  expect(await readSubtotals(orderId)).toEqual({ "Cuenta común": 20_000 });
  const rest = { orderId, checkId: "check-1", breakdown: [{ method: "cash", amount: 8_000 }] };
  await askAsStaff("restaurantAccountRecordPayment", { ...rest, idempotencyKey: "eva's beer" });
  waitMinutes(21);
  await expect(eva.choose(["beer"])).rejects.toThrow(OVER);
  const back = await scan("35", "guest-eva");
  const sent = await back.create(await back.choose(["beer"]));
  expect(await readSubtotals(sent.orderId)).toEqual({ "Cuenta común": 8_000 });
});

test("whoever copied a table's code is out once it is replaced, and nothing of theirs is cooked", async () => {
  const [copier, guest] = [await scan("14", "guest-at-home"), await scan("14", "guest-eva")];
  await copier.choose(["nachos"]);
  const { accessKey } = await askAsStaff("restaurantAdminRotateTableAccess", { tableId: "t14" });
  await expect(copier.refresh(copier.joined)).rejects.toThrow(OVER);
  await expect(scan("14", "guest-at-home")).rejects.toThrow("El código de esta mesa ya no sirve.");
  await expect(guest.choose(["soup"])).rejects.toThrow(OVER);

  const back = await scan("14", "guest-eva", `${accessKey}`);
  const ready = await back.choose(["soup"]);
  expect(ready).toMatchObject({ joinedCount: 1, readyCount: 1 });
  await back.create(ready);
  expect((await listOrders("t14")).map(([, { total }]) => total)).toEqual([12_000]);
});
