import { afterAll, beforeEach, expect, test } from "vitest";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { readCateringEvent } from "../../src/restaurant/catering/cateringEvent";
import { estimateQuote } from "../../src/restaurant/catering/quotePrice";
import { Database } from "../database";
import type { PlainRecord } from "../firestore/values";
import { readRecords } from "../plainData";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { CATERING_COLLECTION } from "../restaurant/cateringEvents";
import { callFrom } from "../testing/callFrom";
import { restaurantCateringFunctions } from "./restaurantCatering";
import { restaurantOrderFunctions } from "./restaurantOrders";

const functions = { ...restaurantCateringFunctions, ...restaurantOrderFunctions };

let database: Database;
const databases: Database[] = [];
afterAll(() => Promise.all(databases.map((opened) => opened.close())));

const owner = { uid: "ana", provider: "google.com" } as const;
const ask = async (name: string, request: object = {}): Promise<PlainRecord> =>
  callFrom("", { database, functions, caller: owner }, name, { ownerUid: "ana", storeId: "s1", ...request });
const openAccount = (change: (account: PlainDocuments) => unknown) =>
  database.change((draft) => void change(new PlainDocuments(draft, accountDataPath("ana"))));
const readAccount = <Read>(read: (account: PlainDocuments) => Read) =>
  database.change((draft) => read(new PlainDocuments(draft, accountDataPath("ana"))));

/** The day three weeks from now, and noon on that day in Bogotá. */
const day = new Date(Date.now() + 21 * 86_400_000).toISOString().slice(0, 10);
const noon = `${day}T17:00:00.000Z`;

const ajiaco = {
  name: "Ajiaco",
  price: 32_000,
  stock: 0,
  componentStockEnabled: true,
  componentRequirements: [{ componentGroupId: "pantry", componentId: "chicken", quantity: 1 }],
  addons: [
    { id: "avocado", name: "Aguacate", type: "fixed", price: 4_000 },
    { id: "cream", name: "Crema", type: "fixed", price: 1_500 },
  ],
};
const juice = {
  name: "Jugo",
  price: 8_500,
  stock: 0,
  variants: [
    { id: "small", name: "Pequeño", stock: 0 },
    { id: "large", name: "Grande", stock: 0, price: 11_000, hasDifferentCost: true },
  ],
};

beforeEach(async () => {
  database = await Database.open();
  databases.push(database);
  const lunchPrice = { price: 29_900, start: "11:00", end: "15:00", startsOn: day, endsOn: day };
  const productGastronomyProfiles = [
    { productId: "ajiaco", channelPrices: { delivery: 34_000 }, schedulePrices: [lunchPrice] },
    { productId: "flan", manualSoldOut: true },
  ];
  await openAccount((account) => {
    account.set("stores", "s1", {
      businessType: "restaurant",
      restaurant: {
        enabled: true,
        productGastronomyProfiles,
        kitchenStations: [{ id: "kitchen", label: "Cocina", prepMinutes: 15, maxConcurrentLines: 10 }],
      },
    });
    account.set("inventory", "ajiaco", { storeId: "s1", ...ajiaco });
    account.set("inventory", "juice", { storeId: "s1", ...juice, madeToOrder: true, allowSaleWithoutStock: true });
    account.set("inventory", "flan", { storeId: "s1", name: "Flan", price: 11_000, stock: 0 });
    account.set("inventory", "pantry", {
      storeId: "s1",
      name: "Despensa",
      inventoryItemType: "component_group",
      componentItems: [{ id: "chicken", name: "Gallina", stock: 25 }],
    });
  });
});

const lunch = {
  actionId: "quote_1",
  eventName: "Almuerzo de fin de año",
  customerName: "Eva",
  serviceAt: noon,
  serviceMode: "pickup",
  guestCount: 40,
  items: [
    { productId: "ajiaco", addonIds: ["avocado", "cream"], quantity: 25 },
    { productId: "ajiaco", quantity: 15 },
    { productId: "juice", variantId: "large", quantity: 40 },
    { productId: "flan", quantity: 40 },
  ],
};
const save = async (changes: object = {}) =>
  (await ask("restaurantCateringSave", { ...lunch, ...changes })).event as PlainRecord;
const move = async (event: PlainRecord, status: string) => {
  const request = { eventId: event.id, expectedRevision: event.revision, status };
  return (await ask("restaurantCateringUpdateStatus", request)).event as PlainRecord;
};
const activate = (event: PlainRecord) =>
  ask("restaurantCateringActivate", { eventId: event.id, expectedRevision: event.revision });
const listEvents = async () => readRecords(await ask("restaurantCateringList"), "events");
const countChicken = () =>
  readAccount((account) => readRecords(account.get("inventory", "pantry") ?? {}, "componentItems")[0]?.stock);

test("a lunch for forty costs what it costs at its hour, to the peso, also with what is sold out today, and takes nothing", async () => {
  const event = await save();
  // 25 × (29.900 + 4.000 + 1.500) + 15 × 29.900 + 40 × 11.000 + 40 × 11.000
  expect(event).toMatchObject({ status: "quoted", revision: 1, total: 885_000 + 448_500 + 440_000 + 440_000 });
  expect(event.lines).toMatchObject([
    { name: "Ajiaco · Aguacate · Crema", quantity: 25, unitPrice: 35_400 },
    { name: "Ajiaco", quantity: 15, unitPrice: 29_900 },
    { name: "Jugo · Grande", quantity: 40, unitPrice: 11_000 },
    { name: "Flan", quantity: 40, unitPrice: 11_000 },
  ]);
  expect(await countChicken()).toBe(25);
  // The same day's evening, with delivery.
  const brought = { actionId: "quote_2", serviceAt: `${day}T23:00:00.000Z`, serviceMode: "delivery", venue: "Calle 1" };
  const dinner = await save({ ...brought, items: [{ productId: "ajiaco", quantity: 2 }] });
  expect(dinner).toMatchObject({ total: 68_000 });
  // The form estimates the same price.
  const kitchen = await readAccount((account) => ({
    restaurant: account.get("stores", "s1")?.restaurant,
    inventory: account
      .find("inventory", {})
      .map(([id, product]) => ({ ...product, id }) as unknown as InventoryProduct),
  }));
  for (const saved of [event, dinner]) {
    expect(estimateQuote(readCateringEvent(saved), kitchen)).toBe(saved.total);
  }
  expect((await listEvents()).map(({ serviceMode }) => serviceMode)).toEqual(["pickup", "delivery"]);
});

test("a form whose answer was lost is one event, corrected; what was confirmed and then edited is to be confirmed again", async () => {
  await save();
  const corrected = await save({ guestCount: 45 });
  expect(await listEvents()).toEqual([corrected]);
  expect(corrected).toMatchObject({ guestCount: 45, revision: 2 });

  const confirmed = await move(corrected, "confirmed");
  expect(await move(corrected, "confirmed")).toEqual(confirmed);
  await expect(save()).rejects.toThrow("Alguien más cambió este evento.");
  const edit = { actionId: "quote_2", eventId: confirmed.id };
  await expect(save({ ...edit, expectedRevision: 2 })).rejects.toThrow("Alguien más cambió este evento.");
  const edited = await save({ ...edit, expectedRevision: 3 });
  expect(edited).toMatchObject({ id: confirmed.id, status: "quoted", revision: 4 });
  await expect(activate(edited)).rejects.toThrow("Confirma Almuerzo de fin de año con el cliente");
  const canceled = await move(edited, "canceled");
  await expect(move(canceled, "confirmed")).rejects.toThrow("ya está en «Cancelado»");
  expect(await listEvents()).toEqual([canceled]);
});

test("an event becomes one order, due at its hour, which takes its ingredients once; what is missing is named", async () => {
  const items = [{ productId: "ajiaco", quantity: 40 }];
  const tooMany = await move(await save({ items }), "confirmed");
  await expect(activate(tooMany)).rejects.toThrow(/Ajiaco|Gallina/);
  expect(await countChicken()).toBe(25);
  expect(await listEvents()).toEqual([tooMany]);

  const small = {
    actionId: "quote_2",
    guestCount: 20,
    items: [{ productId: "ajiaco", quantity: 20 }],
    notes: "Sin sal",
  };
  const event = await move(await save(small), "confirmed");
  const [first, second] = await Promise.all([activate(event), activate(event)]);
  expect(first).toMatchObject({ event: { status: "activated", orderNumber: first.orderNumber } });
  expect(second).toEqual(first);
  expect(await countChicken()).toBe(5);
  const orders = await readAccount((account) => account.find("orders", { storeId: "s1" }).map(([, order]) => order));
  expect(orders).toMatchObject([
    {
      orderNumber: first.orderNumber,
      customerName: "Eva",
      orderNote: "Almuerzo de fin de año · 20 personas\nSin sal",
      total: 20 * 29_900,
      scheduledFor: noon,
      // Ten portions are cooked at a time, which takes a quarter of an hour.
      restaurantPromisedPrepMinutes: 30,
    },
  ]);
  expect(await move(first.event as PlainRecord, "completed")).toMatchObject({ status: "completed" });
});

test("an event whose order is voided can be planned anew, unless that order is reopened before", async () => {
  const items = [{ productId: "ajiaco", quantity: 5 }];
  const first = await activate(await move(await save({ items }), "confirmed"));
  const [orderId] = await readAccount((account) => account.find("orders", { storeId: "s1" }).map(([id]) => id));
  const turn = (nextStatus: string) =>
    ask("restaurantOrderUpdateStatus", { orderId, nextStatus, reason: "Cambió la fecha" });
  await turn("canceled");
  expect(await listEvents()).toMatchObject([{ status: "quoted" }]);
  await turn("received");
  expect(await listEvents()).toMatchObject([{ status: "activated", orderNumber: first.orderNumber }]);

  await ask("restaurantStaffCorrectOrder", { orderId, lineId: "line-1", quantity: 0, reason: "Cambió la fecha" });
  const [voided = {}] = await listEvents();
  const { orderNumber } = await activate(await move(voided, "confirmed"));
  expect(orderNumber).not.toBe(first.orderNumber);
  await turn("received");
  expect(await listEvents()).toMatchObject([{ status: "activated", orderNumber }]);
  expect(await countChicken()).toBe(25 - 5 - 5);
});

test("the till is told of a confirmed event within a day of its service, until there is an order, however many old ones have none", async () => {
  await openAccount((account) => account.merge("stores", "s1", { restaurant: { capabilities: { catering: true } } }));
  const listDue = async () => (await ask("restaurantOperationsList")).dueEvents;
  await database.change((draft) => {
    const old = { ownerUid: "ana", storeId: "s1", status: "confirmed", serviceAt: "2025-03-05T17:00:00.000Z" };
    for (const id of "abcde") new PlainDocuments(draft, "").set(CATERING_COLLECTION, id, old);
  });
  const items = [{ productId: "ajiaco" }];
  await move(await save({ items }), "confirmed");
  const soon = { actionId: "quote_2", eventName: "Cena", serviceAt: new Date(Date.now() + 3_600_000).toISOString() };
  const quoted = await save({ ...soon, items });
  expect(await listDue()).toEqual([]);
  const event = await move(quoted, "confirmed");
  expect(await listDue()).toEqual([{ id: event.id, revision: 2, eventName: "Cena", serviceAt: soon.serviceAt }]);
  await activate(event);
  expect(await listDue()).toEqual([]);
});

test("nobody pays another price than the one that they confirmed", async () => {
  const event = await move(
    await save({ items: [{ productId: "juice", variantId: "small", quantity: 2 }] }),
    "confirmed",
  );
  await openAccount((account) => account.update("inventory", "juice", { price: 9_000 }));
  await expect(activate(event)).rejects.toThrow("Jugo cambió de precio.");
});

test.each([
  { changes: { guestCount: 5_001 }, refusal: "Las personas van de 1 a 5.000." },
  { changes: { items: [{ productId: "ajiaco", quantity: 100 }] }, refusal: "Cada renglón lleva de 1 a 99 unidades." },
  { changes: { items: [{ productId: "ajiaco", quantity: 1.5 }] }, refusal: "Cada renglón lleva de 1 a 99 unidades." },
  { changes: { items: [] }, refusal: "Elige los platos y bebidas." },
  { changes: { items: [{ productId: "juice" }] }, refusal: "Elige de nuevo la presentación de Jugo." },
  { changes: { serviceMode: "delivery" }, refusal: "Escribe la dirección de la entrega." },
  { changes: { serviceAt: "2020-03-01T12:00:00Z" }, refusal: "La fecha del servicio ya pasó." },
  { changes: { serviceAt: "mañana" }, refusal: "Elige la fecha y la hora del servicio." },
])("a quote is refused with «$refusal»", async ({ changes, refusal }) => {
  await expect(save(changes)).rejects.toThrow(refusal);
});
