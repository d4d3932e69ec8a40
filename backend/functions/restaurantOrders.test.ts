import { afterAll, expect, test } from "vitest";
import { toFields } from "../../src/core/rules/cloudValues";
import type { TicketPrintType } from "../../src/restaurant/operations/operationsState";
import type { RestaurantOrderStatus } from "../../src/restaurant/orders/orderContract";
import { asInCloud } from "../asInCloud";
import { addTime } from "../chance";
import { Database } from "../database";
import type { PlainRecord } from "../firestore/values";
import { readRecords } from "../plainData";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { findRestaurant, type Restaurant, readBusinessDay } from "../restaurant/openRestaurant";
import {
  addRestaurantOrder,
  describeStatus,
  listOpenOrders,
  nameOrder,
  type OrderDetails,
  type OrderedLine,
  SIGNALS,
} from "../restaurant/restaurantOrders";
import { SERVICE_REQUESTS } from "../restaurant/serviceRequests";
import { callFrom } from "../testing/callFrom";
import { restaurantOrderFunctions as functions } from "./restaurantOrders";

const database = await Database.open();
afterAll(() => database.close());

const owner = { uid: "ana", provider: "google.com" } as const;
const place = { ownerUid: "ana", storeId: "s1" };
const restaurant = {
  enabled: true,
  advancedOperationsReady: true,
  advancedOperationsEnabled: true,
  productKitchenRoutes: [
    { productId: "juice", stationId: "bar" },
    { productId: "cake", stationId: "desserts", courseId: "dessert", holdByDefault: true },
    { productId: "nuts", allergens: ["maní"] },
  ],
};
const profiles = {
  cook: ["restaurant_orders_view", "restaurant_orders_prepare"],
  otherCook: ["restaurant_orders_view", "restaurant_orders_prepare"],
  waiter: ["restaurant_orders_serve", "restaurant_tables_view", "restaurant_orders_correct"],
  cashier: ["restaurant_accounts_manage", "restaurant_orders_dispatch"],
  chief: ["restaurant_orders_cancel", "restaurant_orders_reopen", "restaurant_orders_reprint"],
};
type Profile = keyof typeof profiles | "";

const inRestaurant = <Result>(work: (restaurant: Restaurant) => Result, storeId = "s1"): Promise<Result> =>
  database.change(
    asInCloud((draft) => {
      const found = findRestaurant(draft, { ...place, storeId });
      if (!found) throw new Error("It is no restaurant.");
      return work(found);
    }),
  );

await database.change((draft) => {
  const account = new PlainDocuments(draft, accountDataPath("ana"));
  account.set("stores", "s1", { businessType: "restaurant", restaurant });
  // This restaurant has no kitchen display.
  account.set("stores", "grill", { businessType: "restaurant", restaurant: { enabled: true } });
  for (const [id, permissions] of Object.entries(profiles)) {
    account.set("profiles", id, { storeId: "s1", role: "sales", name: id, permissions });
  }
  for (const id of ["soup", "juice", "cake", "nuts"]) {
    account.set("inventory", id, { storeId: "s1", name: id, stock: 900 });
  }
});

const ask = (profileId: Profile, name: string, request: object = {}): Promise<PlainRecord> =>
  callFrom("", { database, functions, caller: owner }, name, { ...place, profileId, ...request });

const take = (productId: string, quantity = 1): OrderedLine => ({
  productId,
  name: productId,
  price: 10_000,
  quantity,
});

async function order(lines: OrderedLine[] = [take("soup"), take("juice")], details: Partial<OrderDetails> = {}) {
  const { id: orderId } = await inRestaurant((open) =>
    addRestaurantOrder(open, { lines, details: { restaurantSource: "table", ...details } }),
  );
  const read = () => inRestaurant(({ account }) => account.get("orders", orderId) ?? {});
  return {
    orderId,
    read,
    move: (profileId: Profile, nextStatus: RestaurantOrderStatus, request: object = {}) =>
      ask(profileId, "restaurantOrderUpdateStatus", { orderId, nextStatus, ...request }),
    cook: (action: string, lineIndex: number, request: object = {}) =>
      ask("cook", "restaurantOrderUpdateLine", { orderId, lineIndex, action, ...request }),
    ticket: (action: string, request: object = {}) =>
      ask("cook", "restaurantOrderUpdateTicket", { orderId, action, stationId: "all", ...request }),
    print: (profileId: Profile, stationId: string, printType: TicketPrintType, request: object = {}) =>
      ask(profileId, "restaurantOrderRegisterPrint", { orderId, stationId, printType, ...request }),
    correct: (lineId: string, quantity: number) =>
      ask("waiter", "restaurantStaffCorrectOrder", { orderId, lineId, quantity, reason: "Se arrepintió" }),
    readLines: async () =>
      readRecords(await read(), "items").map(
        ({ quantity, kitchen }) => `${quantity} ${(kitchen as PlainRecord).status}`,
      ),
  };
}

const listFrom = (first: number, end: number) => Array.from({ length: end - first }, (_, place) => first + place);
const readStock = (id: string) => inRestaurant(({ account }) => account.get("inventory", id)?.stock);

test("an order goes its way from the kitchen to the table, and is closed once it is paid", async () => {
  const { orderId, move, ticket, read } = await order();
  await expect(move("waiter", "preparing")).rejects.toMatchObject({ status: "PERMISSION_DENIED" });
  expect(await ticket("start")).toMatchObject({ restaurantStatus: "preparing", items: [{ lineIndex: 0 }, {}] });
  await expect(move("cook", "ready")).rejects.toThrow("Todos los artículos deben estar listos");
  await ticket("ready");
  expect(await move("cook", "ready", { expectedStatus: "preparing" })).toMatchObject({ restaurantStatus: "ready" });
  await move("waiter", "served");
  await expect(move("cashier", "closed")).rejects.toThrow("Todavía hay un saldo por cobrar");
  await inRestaurant(({ account }) => account.update("orders", orderId, { balanceDue: null }));
  await expect(move("cashier", "closed")).rejects.toThrow("No se sabe cuánto falta por cobrar");
  await inRestaurant(({ account }) => account.update("orders", orderId, { balanceDue: 0 }));
  expect(await move("cashier", "closed")).toMatchObject({ closed: true, restaurantStatus: "closed" });
  expect(await read()).toMatchObject({ restaurantOpen: false, status: "delivered" });
});

test("whoever keeps the accounts finds a closed order by its number, of today or of last night", async () => {
  const { orderId, read } = await order();
  const find = (orderNumber: string, profileId: Profile = "cashier") =>
    ask(profileId, "restaurantOrderFindClosed", { orderNumber });
  const orderNumber = String((await read()).orderNumber);
  const called = orderNumber.split("-").at(-1) ?? "";
  await expect(find(called)).rejects.toThrow("búscalo en el tablero");
  await inRestaurant(({ account }) => account.update("orders", orderId, describeStatus("closed")));
  expect(await find(called)).toMatchObject({ order: { id: orderId } });
  expect(await find(orderNumber.toLowerCase())).toMatchObject({ order: { id: orderId } });
  await expect(find("R-200101-1")).rejects.toThrow("No hay un pedido cerrado");
  await expect(find(called, "cook")).rejects.toMatchObject({ status: "PERMISSION_DENIED" });

  await inRestaurant((found) => {
    const lastNight = nameOrder(readBusinessDay(found, addTime(found.draft.now, -86_400_000)), 999);
    found.account.update("orders", orderId, { orderNumber: lastNight });
  });
  expect(await find("999")).toMatchObject({ order: { id: orderId } });

  const ofMenu = "CAT-260305-4K2M";
  const canceled = { orderNumber: ofMenu, ...describeStatus("canceled") };
  await inRestaurant(({ account }) => account.update("orders", orderId, canceled));
  expect(await find(ofMenu.toLowerCase())).toMatchObject({ order: { id: orderId } });
});

test("what was done before is answered as done, and what somebody hasn't seen is refused", async () => {
  const { move, cook, read } = await order();
  const start = { actionId: "kds-1", expectedRevision: 0 };
  const first = await cook("start", 0, start);
  const { updatedAt } = await read();
  expect(await cook("start", 0, start)).toEqual({ ...first, idempotent: true });
  expect(await cook("start", 0, { actionId: "kds-2", expectedRevision: 0 })).toMatchObject({ idempotent: true });
  expect(await read()).toMatchObject({ updatedAt, duplicatePreventedCount: 1 });
  await expect(cook("ready", 0, { expectedRevision: 0 })).rejects.toMatchObject({ status: "ABORTED" });

  expect(await move("cook", "preparing", { expectedStatus: "received" })).toMatchObject({ idempotent: true });
  const cancel = { reason: "Se fue", expectedStatus: "received" };
  await expect(move("chief", "canceled", cancel)).rejects.toMatchObject({ status: "ABORTED" });
});

test("of two cooks who start the same dish, the second hears that it is being made", async () => {
  const { orderId, cook } = await order();
  await cook("start", 0);
  const startToo = (name: string) =>
    ask("otherCook", name, { orderId, lineIndex: 0, action: "start", stationId: "kitchen" });
  await expect(startToo("restaurantOrderUpdateLine")).rejects.toThrow("cook ya está preparando soup.");
  await expect(startToo("restaurantOrderUpdateTicket")).rejects.toThrow("cook ya está preparando soup.");
});

test("a ticket starts what waits: nothing that is ready, held or not yet confirmed", async () => {
  const { cook, ticket, readLines } = await order([take("soup"), take("nuts"), take("cake"), take("juice")]);
  await cook("start", 0);
  await cook("ready", 0);
  await expect(ticket("start")).rejects.toThrow("Confirma todas las alertas de alergia");
  await cook("acknowledge_allergy", 1);
  await ticket("start", { stationId: "kitchen" });
  expect(await readLines()).toEqual(["1 ready", "1 preparing", "1 held", "1 queued"]);
  await ticket("fire", { courseId: "dessert" });
  await ticket("start", { expectedRevisions: [{ lineIndex: 2, revision: 1 }] });
  expect(await readLines()).toEqual(["1 ready", "1 preparing", "1 preparing", "1 queued"]);
});

test("each station prints its first ticket once, and any other says what it is and why", async () => {
  const { print, read } = await order();
  const again = { actionId: "print-1" };
  expect(await print("cook", "kitchen", "initial", again)).toMatchObject({ printCount: 1, idempotent: false });
  expect(await print("cook", "kitchen", "initial", again)).toMatchObject({ printCount: 1, idempotent: true });
  await expect(print("cook", "kitchen", "initial")).rejects.toThrow("pulsa “Reimprimir”");
  expect(await print("cook", "bar", "initial")).toMatchObject({ printCount: 2 });
  await expect(print("cook", "all", "initial")).rejects.toThrow("ya se imprimió");
  for (const type of ["reprint", "change", "cancellation"] as const) {
    await expect(print("cook", "kitchen", type, { reason: "Se mojó" })).rejects.toMatchObject({
      status: "PERMISSION_DENIED",
    });
    await expect(print("chief", "kitchen", type, { reason: " " })).rejects.toThrow("Escribe el motivo");
  }
  await print("chief", "kitchen", "reprint", { reason: "Se mojó" });
  expect(await read()).toMatchObject({ printCount: 3, printedStations: ["kitchen", "bar"] });
});

test("what changes of a dish after its ticket was printed can be printed, too", async () => {
  const { cook, print, read } = await order();
  const configure = (note: string) => cook("configure", 0, { note });
  await configure("Sin cebolla");
  expect(await read()).not.toHaveProperty("lastCorrection");
  await print("cook", "kitchen", "initial");
  await configure("Sin sal");
  expect(await read()).toMatchObject({ lastCorrection: { reason: "soup: Nota: Sin sal", nextQuantity: 1 } });
  await cook("configure", 1, { stationId: "kitchen" });
  expect(await read()).toMatchObject({
    lastCorrection: { reason: "juice: Pasa a Cocina" },
    corrections: [{ reason: "soup: Nota: Sin sal" }, { reason: "juice: Pasa a Cocina", stationId: "bar" }],
  });
});

test("a voided order gives its goods back once, and is opened again only while they are there", async () => {
  const stock = await readStock("soup");
  const { move, ticket, print, read, readLines } = await order([take("soup", 3)]);
  await print("cook", "kitchen", "initial");
  await ticket("start");
  await expect(move("chief", "canceled")).rejects.toThrow("Escribe el motivo");
  const cancel = { reason: "Se fue", cancellationType: "void" };
  await Promise.all([move("chief", "canceled", cancel), move("chief", "canceled", cancel)]);
  expect(await readStock("soup")).toBe(stock);
  expect(await read()).toMatchObject({ status: "canceled", cancelReason: "Se fue", cancellationType: "void" });
  await expect(ticket("ready")).rejects.toThrow("Este pedido está anulado");

  await inRestaurant(({ account }) => account.update("inventory", "soup", { stock: 2 }));
  const reopen = { reason: "Volvió" };
  await expect(move("chief", "received", reopen)).rejects.toThrow("Ya no hay unidades suficientes de soup.");
  await inRestaurant(({ account }) => account.update("inventory", "soup", { stock: 900 }));
  await move("chief", "received", reopen);
  expect([await readStock("soup"), await readLines()]).toEqual([897, ["3 queued"]]);
  expect(await print("cook", "kitchen", "initial")).toMatchObject({ printCount: 2 });
});

test("an order for tonight that was voided by mistake isn't late before the kitchen has to begin with it", async () => {
  const scheduledFor = new Date(Date.now() + 5 * 3_600_000).toISOString();
  const { move, read } = await order([take("soup")], { restaurantSource: "pickup", scheduledFor });
  const signal = await inRestaurant(({ draft }) => new PlainDocuments(draft, "").get(SIGNALS, "ana_s1"));
  expect(signal).toMatchObject({ news: { order: { detail: scheduledFor } } });
  await move("chief", "canceled", { reason: "Equivocado" });
  await move("chief", "received", { reason: "Era otro" });
  const queuedAt = new Date(Date.parse(scheduledFor) - 25 * 60_000).toISOString();
  expect(await read()).toMatchObject({ items: [{ kitchen: { status: "queued", queuedAt } }] });

  const countNews = () =>
    inRestaurant(({ draft }) => {
      const { news } = new PlainDocuments(draft, "").get(SIGNALS, "ana_s1") ?? {};
      return Number(toFields(toFields(news).order).count);
    });
  const told = await countNews();
  await move("cook", "preparing");
  expect(await countNews()).toBe(told + 1);
  // The kitchen's minutes count from then on, and not from the evening.
  expect(await read()).not.toMatchObject({ items: [{ kitchen: { queuedAt } }] });
});

test("a dish is corrected until somebody begins it, and taken out whenever it ran out", async () => {
  const [soup, juice] = [await readStock("soup"), await readStock("juice")].map(Number);
  const { cook, correct, print, read } = await order([take("soup", 2), take("juice"), take("cake")]);
  expect(await correct("line-1", 3)).toMatchObject({ lastCorrection: { previousQuantity: 2, nextQuantity: 3 } });
  expect(await correct("line-1", 3)).toMatchObject({ idempotent: true });
  expect(await readStock("soup")).toBe((soup ?? 0) - 3);
  await expect(cook("start", 0, { expectedRevision: 0 })).rejects.toMatchObject({ status: "ABORTED" });

  await cook("start", 1);
  await expect(correct("line-2", 0)).rejects.toThrow("Cocina ya empezó a preparar juice");
  await cook("missing", 1, { missingReason: "Sin naranjas" });
  // The answer already says what is left to be paid, so that the till can show it at once.
  expect(await correct("line-2", 0)).toMatchObject({
    total: 40_000,
    balanceDue: 40_000,
    account: { balanceDue: 40_000 },
  });
  expect(await readStock("juice")).toBe(juice);
  expect(await read()).toMatchObject({ total: 40_000, balanceDue: 40_000, items: [{ quantity: 3 }, { name: "cake" }] });
  // Another ticket doesn't take them away: a second station may not have read them yet.
  await print("chief", "kitchen", "change", { reason: "Se arrepintió" });
  expect(await read()).toMatchObject({ corrections: [{ nextQuantity: 3 }, { productName: "juice", nextQuantity: 0 }] });
  await correct("line-3", 0);
  await correct("line-1", 0);
  expect(await read()).toMatchObject({ status: "canceled", restaurantOpen: false });
  expect(await readStock("soup")).toBe(soup);
});

test("whoever charges takes off what never came and nothing else, and the order goes on without it", async () => {
  const { orderId, cook, read } = await order();
  const takeOff = (lineId: string) =>
    ask("cashier", "restaurantStaffCorrectOrder", { orderId, lineId, quantity: 0, reason: "Faltante en cocina" });
  await cook("start", 0);
  await cook("ready", 0);
  await expect(takeOff("line-2")).rejects.toMatchObject({ status: "PERMISSION_DENIED" });
  await cook("missing", 1, { missingReason: "Sin naranjas" });
  await expect(takeOff("line-1")).rejects.toMatchObject({ status: "PERMISSION_DENIED" });
  expect(await takeOff("line-2")).toMatchObject({ restaurantStatus: "ready", account: { balanceDue: 10_000 } });
  expect(await takeOff("line-2")).toMatchObject({ idempotent: true });
  expect(await read()).toMatchObject({ restaurantStatus: "ready", items: [{ name: "soup" }] });
});

test("where the kitchen works without a display, its lines follow the order", async () => {
  const lines = [{ ...take("steak"), madeToOrder: true }];
  const details = { restaurantSource: "pickup" } as const;
  const { id: orderId } = await inRestaurant((grill) => addRestaurantOrder(grill, { lines, details }), "grill");
  const move = (nextStatus: string) =>
    ask("", "restaurantOrderUpdateStatus", { storeId: "grill", orderId, nextStatus }).then(({ items }) => items);
  expect(await move("preparing")).toMatchObject([{ kitchen: { status: "preparing" } }]);
  expect(await move("ready")).toMatchObject([{ kitchen: { status: "ready" } }]);
});

test("the signal keeps what somebody has to hear, and who did it, whatever else happens right after", async () => {
  const { cook, correct, move, print } = await order([take("soup"), take("juice")], { tableLabel: "Mesa 4" });
  const listNews = async () => {
    const { news, actionId } = await inRestaurant(({ draft }) => ({
      ...new PlainDocuments(draft, "").get(SIGNALS, "ana_s1"),
    }));
    const texts = Object.entries({ ...(news as Record<string, PlainRecord>) }).map(
      ([kind, { place, detail, actionId: by }]) => `${kind}: ${place} ${detail} ${by}`.trim(),
    );
    return [actionId, ...texts.sort()];
  };
  await correct("line-2", 3);
  await cook("start", 0, { actionId: "kds-1" });
  await cook("ready", 0, { actionId: "kds-2" });
  await print("cook", "kitchen", "initial", { actionId: "print-1" });
  const heard = ["change: Mesa 4 juice: 3, eran 1", "order: Mesa 4", "ready: Mesa 4 soup kds-2"];
  expect(await listNews()).toEqual(expect.arrayContaining(["print-1", ...heard]));
  await cook("missing", 1, { actionId: "kds-3", missingReason: " Sin naranjas " });
  expect(await listNews()).toContain("missing: Mesa 4 juice · Sin naranjas kds-3");
  await move("chief", "canceled", { reason: "Se fue", actionId: "status-1" });
  expect(await listNews()).toContain("void: Mesa 4  status-1");

  // A kitchen without a network hears only of the last order, and how many came before it.
  const countOrders = () =>
    inRestaurant(({ draft }) => {
      const { news } = new PlainDocuments(draft, "").get(SIGNALS, "ana_s1") ?? {};
      return Number(toFields(toFields(news).order).count);
    });
  const count = await countOrders();
  for (const dish of ["soup", "juice"]) await order([take(dish)]);
  expect(await countOrders()).toBe(count + 2);
});

test("a full board begins with the oldest orders and the newest, and the rest follow", async () => {
  const minute = (count: number) => new Date(Date.UTC(2026, 2, 5, 12, count)).toISOString();
  await inRestaurant((grill) => {
    for (const { id } of listOpenOrders(grill)) grill.account.delete("orders", id);
    for (let count = 0; count < 95; count++) {
      const owed = { restaurantSource: "pickup", total: 9_000 } as const;
      const details = { ...owed, createdAt: minute(count), orderNumber: `${count}` };
      addRestaurantOrder(grill, { lines: [], details });
    }
    grill.account.set(SERVICE_REQUESTS, "help", {
      storeId: "grill",
      status: "open",
      createdAt: new Date().toISOString(),
    });
  }, "grill");
  const read = async (cursor: unknown) => {
    const answer = await ask("cook", "restaurantOperationsList", { storeId: "grill", pageSize: 40, cursor });
    const numbers = readRecords(answer, "orders").map(({ orderNumber }) => Number(orderNumber));
    return { ...answer, numbers };
  };
  const first: PlainRecord & { numbers: number[] } = await read("");
  expect(first.numbers).toEqual([...listFrom(0, 40), ...listFrom(55, 95)]);
  expect(first).toMatchObject({
    activeQueueCoverage: { partial: true },
    capabilities: { update: true, cancel: false },
    advancedOperationsEnabled: false,
    operationSignalId: "ana_grill",
  });
  const second: PlainRecord & { numbers: number[] } = await read(first.nextCursor);
  const last = await read(second.nextCursor);
  expect([second.numbers, last.numbers]).toEqual([listFrom(40, 80), listFrom(80, 95)]);
  expect(last).toMatchObject({ hasMore: false, activeQueueCoverage: { partial: false } });
  // Each page also lists the guests who call for service.
  for (const page of [first, second, last]) expect(page).toMatchObject({ serviceRequests: [{ id: "help" }] });

  await inRestaurant((grill) => {
    const served = listOpenOrders(grill).filter(({ orderNumber }) => Number(orderNumber) < 35);
    for (const { id } of served) grill.account.delete("orders", id);
  }, "grill");
  expect(await read("")).toMatchObject({ numbers: listFrom(35, 95), hasMore: false });
});

test("a delivery leaves with a courier, and says who brought it", async () => {
  const { orderId, move, read } = await order([], { restaurantSource: "delivery", restaurantStatus: "ready" });
  await expect(move("cashier", "dispatched")).rejects.toThrow("Asigna un domiciliario antes de despachar.");
  const assign = (courierName: string) =>
    ask("cashier", "restaurantDeliveryAssignCourier", { orderId, courierName, courierPhone: "300 1" });
  await expect(assign(" ")).rejects.toThrow("Escribe el nombre");
  expect(await assign("Luis")).toMatchObject({
    restaurantDelivery: { status: "assigned", assignee: { name: "Luis", phone: "300 1" } },
  });
  await move("cashier", "dispatched");
  expect(await assign("Rosa")).toMatchObject({ restaurantDelivery: { status: "dispatched" } });
  await assign("Rosa");
  await move("cashier", "delivered");
  const { restaurantDelivery } = await read();
  const steps = readRecords(restaurantDelivery as PlainRecord, "history");
  expect(steps.map(({ type, courierName }) => `${type} ${courierName}`)).toEqual([
    "assigned Luis",
    "dispatched Luis",
    "assigned Rosa",
    "delivered Rosa",
  ]);
  await expect(assign("Luis")).rejects.toThrow("Este domicilio ya terminó.");
});

test("a delivery that finds nobody at home is canceled for a reason, and what was cooked stays used", async () => {
  const stock = Number(await readStock("soup"));
  const details = { restaurantSource: "delivery", restaurantStatus: "ready" } as const;
  const { orderId, move, read } = await order([take("soup", 2)], details);
  await ask("cashier", "restaurantDeliveryAssignCourier", { orderId, courierName: "Luis" });
  await move("cashier", "dispatched");
  const reason = "No había nadie en casa";
  await expect(move("cashier", "canceled", { reason })).rejects.toMatchObject({ status: "PERMISSION_DENIED" });
  await expect(move("chief", "canceled")).rejects.toThrow("Escribe el motivo");
  expect(await move("chief", "canceled", { reason })).toMatchObject({ account: { balanceDue: 0 } });
  expect(await readStock("soup")).toBe(stock - 2);
  expect(await read()).toMatchObject({
    status: "canceled",
    restaurantOpen: false,
    cancelReason: reason,
    inventoryRollbackPlan: [],
    restaurantDelivery: { status: "undelivered", history: [{}, {}, { type: "undelivered", courierName: "Luis" }] },
  });
});

test("a takeaway that nobody comes for is canceled, and cooked once more for whoever comes after all", async () => {
  const stock = Number(await readStock("soup"));
  const { move } = await order([take("soup", 2)], { restaurantSource: "pickup", restaurantStatus: "ready" });
  for (const [status, isUsed] of [
    ["canceled", 2],
    ["received", 4],
    ["canceled", 2],
  ] as const) {
    await move("chief", status, { reason: "No contesta" });
    expect(await readStock("soup")).toBe(stock - isUsed);
  }
});

test("a delivery that is paid closes once it is there, or once it has left where the restaurant wants that", async () => {
  const leave = async (paid: boolean) => {
    const details = { restaurantSource: "delivery", restaurantStatus: "ready", paid } as const;
    const { orderId, move } = await order([take("soup")], details);
    await ask("cashier", "restaurantDeliveryAssignCourier", { orderId, courierName: "Luis" });
    return { move, answer: await move("cashier", "dispatched") };
  };
  const usual = await leave(true);
  expect(usual.answer).toMatchObject({ closed: false });
  expect(await usual.move("cashier", "delivered")).toMatchObject({ closed: true, restaurantStatus: "closed" });

  const setStage = (paidAutoCloseStage: string) =>
    inRestaurant(({ account }) =>
      account.update("stores", "s1", { restaurant: { ...restaurant, deliveryPricing: { paidAutoCloseStage } } }),
    );
  await setStage("dispatch");
  expect((await leave(true)).answer).toMatchObject({ closed: true, restaurantDelivery: { status: "dispatched" } });
  expect((await leave(false)).answer).toMatchObject({ closed: false, restaurantStatus: "dispatched" });
  await setStage("delivery");
});

test.each(["table", "pickup"] as const)(
  "an order for a %s that was paid before closes once it is served",
  async (restaurantSource) => {
    const details = { restaurantSource, restaurantStatus: "ready", paid: true } as const;
    const { move, read } = await order([take("soup")], details);
    expect(await move("waiter", "served")).toMatchObject({ closed: true, restaurantStatus: "closed" });
    expect(await move("waiter", "served")).toMatchObject({ closed: true, idempotent: true });
    expect(await read()).toMatchObject({ restaurantOpen: false, status: "delivered", closedByProfileId: "waiter" });
  },
);

test("who voids or reopens one of a table's orders reads what the table owes then", async () => {
  const atTable = { tableId: "t4", restaurantStatus: "preparing" } as const;
  const first = await order([take("soup")], { ...atTable, paid: true });
  const second = await order([take("soup", 2)], atTable);
  const third = await order([take("juice")], atTable);
  const reason = { reason: "Se equivocaron" };
  expect(await third.move("chief", "canceled", reason)).toMatchObject({ balanceDue: 20_000, paid: false });
  const reopened = await third.move("chief", "received", reason);
  expect(reopened).toMatchObject({ balanceDue: 30_000, account: { originalTotal: 40_000, balanceDue: 30_000 } });
  expect(reopened.orders).toHaveLength(3);

  await first.ticket("start");
  await first.ticket("ready");
  await first.move("cook", "ready");
  expect(await first.move("waiter", "served")).toMatchObject({ restaurantStatus: "served", balanceDue: 30_000 });
  await third.move("chief", "canceled", reason);
  // Nothing else is to be paid, and the guests have what they paid for.
  await second.move("chief", "canceled", reason);
  expect(await first.read()).toMatchObject({ restaurantStatus: "closed", paid: true });
});

test("the board shows what is voided, and what guests ask for until somebody has been there", async () => {
  const { orderId, move } = await order();
  await move("chief", "canceled", { reason: "Se fue" });
  const signal = () => inRestaurant(({ draft }) => new PlainDocuments(draft, "").get(SIGNALS, "ana_s1")?.signalNonce);
  await inRestaurant(({ account, draft }) => {
    const asked = { storeId: "s1", tableLabel: "Mesa 4", requestType: "check", createdAt: draft.now };
    account.set(SERVICE_REQUESTS, "r1", { ...asked, status: "open" });
  });
  const { orders, serviceRequests } = await ask("waiter", "restaurantOperationsList");
  expect(orders).toContainEqual(expect.objectContaining({ id: orderId, restaurantStatus: "canceled" }));
  expect(serviceRequests).toMatchObject([{ id: "r1", tableLabel: "Mesa 4" }]);
  const before = await signal();
  await ask("waiter", "restaurantServiceRequestResolve", { requestId: "r1" });
  expect(await ask("waiter", "restaurantServiceRequestResolve", { requestId: "r1" })).toMatchObject({
    idempotent: true,
  });
  expect(await ask("waiter", "restaurantOperationsList")).toMatchObject({ serviceRequests: [] });
  expect(await signal()).not.toBe(before);
});
