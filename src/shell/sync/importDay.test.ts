/*
 * Plays the receipt of an import on two tills that share one cloud, and checks the stock that
 * results. Each test opens a shop of its own, saves the import, enters or takes back receipts with
 * or without a network, and exchanges until the devices can be compared with the cloud. The
 * expected numbers start from the stock in before, so a change to the shelf or to lines shifts
 * them in several tests.
 */
import "fake-indexeddb/auto";
import { beforeAll, expect, onTestFinished, test } from "vitest";
import { normalizeImportRecord } from "../../suppliers/imports/normalizeImport";
import { buildApplication, type StartApplication } from "./testing/buildApplication";
import type { Device } from "./testing/device";
import { expectMovementsToldOnce } from "./testing/expectMovementsToldOnce";
import { countStock, goods } from "./testing/shelf";
import { Shop } from "./testing/shop";

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

async function openShop() {
  const shop = await Shop.open(startApplication);
  // Registered right after opening, so the shop is closed also when the test fails halfway.
  onTestFinished(() => shop.close());
  const [till, otherTill] = shop.devices;
  return { shop, till, otherTill };
}

// Each lands at 8.000 pesos.
const buildItem = (id: string) => ({ id, name: id, quantity: 10, unitPriceUsd: 2, salePriceCop: 20_000 });
/**
 * A unit price of 2 dollars at a rate of 4,000 gives the cost of 8,000 that the first test
 * expects.
 */
const may = normalizeImportRecord({
  id: "may",
  storeId: "store",
  name: "Mayo",
  exchangeRate: { effectiveRate: 4_000, manualOverride: true },
  items: ["roast", "decaf", "tee", "uht", "citrus", "lamp"].map(buildItem),
});

/**
 * place narrows a product down to the variant or the component that takes the units; without it
 * the line names the product alone.
 */
const link = (itemId: string, receivedQuantity: number, linkedInventoryProductId: string, place = {}) => ({
  itemId,
  action: "link_existing" as const,
  receivedQuantity,
  linkedInventoryProductId,
  ...place,
});
/**
 * Roast and decaf go to the same coffee, which so gains 10 + 5 = 15 in two lots. Lamp has no
 * product yet, so one is created.
 */
const lines = [
  link("roast", 10, "coffee"),
  link("decaf", 5, "coffee"),
  link("tee", 5, "shirt", { linkedVariantId: "m" }),
  link("uht", 12, "milk"),
  link("citrus", 30, "kitchen", { linkedComponentId: "orange" }),
  { itemId: "lamp", action: "create_product" as const, receivedQuantity: 10 },
];

const enter = ({ application }: Device, id: string, items: readonly object[] = lines) =>
  application.enterReceipt(may, { id, items }, { transfer: { mode: "receipt" } });

/**
 * Compares each device with the cloud, so two devices that agree on something the cloud doesn't
 * hold still fail.
 */
async function expectSameEverywhere(shop: Shop) {
  const { inventory } = await shop.readCloud();
  for (const device of shop.devices) expect(device.describeLists().inventory, device.name).toEqual(inventory);
  return inventory;
}
const before = { coffee: 9, "shirt/m": 3, milk: 6, "kitchen/orange": 20 };
const lampId = "import-product-may-lamp";

test("an import that comes in without a network joins what the other till sells, and leaves only its own units", async () => {
  const { shop, till, otherTill } = await openShop();
  await till.application.saveImport(may);
  await shop.exchange();
  const opening = await till.application.countOpeningStock();
  till.setOnline(false);
  await enter(till, "r1");
  // The same receipt again is refused by the device itself, which has no network to ask.
  await expect(enter(till, "r1")).rejects.toThrow("esta recepción ya fue ingresada a inventario");
  // This is before plus lines: coffee 9 + 15, shirt 3 + 5, milk 6 + 12, oranges 20 + 30, and a
  // lamp that starts from nothing.
  const entered = { coffee: 24, "shirt/m": 8, milk: 18, "kitchen/orange": 50, [lampId]: 10 };
  expect(countStock(till.application.getLists().inventory)).toMatchObject(entered);

  const sold = goods.filter(({ place }) => ["coffee", "shirt/m", "milk"].includes(place));
  await shop.sell(otherTill, sold, "paid");
  await otherTill.application.editProduct({ productId: "coffee" }, 0, 13_000);
  await otherTill.application.synchronise();

  till.setOnline(true);
  // The confirmation is lost and the device restarts, yet the receipt mustn't count twice in what
  // follows.
  till.loseNextConfirmation();
  await till.application.synchronise();
  await shop.restartDevice(till);
  await shop.exchange();
  await shop.exchange();
  const inventory = await expectSameEverywhere(shop);
  // The other till has sold one of each meanwhile: 24 - 1, 8 - 1 and 18 - 1.
  expect(countStock(Object.values(inventory))).toMatchObject({ ...entered, coffee: 23, "shirt/m": 7, milk: 17 });
  // The price is the one that the other till set, the cost comes from the import. The lots keep
  // their 10 and 5 though a coffee was sold: 23 in stock less 15 in lots leaves 8 of the 9 from
  // before.
  expect(inventory.coffee).toMatchObject({
    price: 13_000,
    cost: 8_000,
    stockLots: [{ quantity: 10 }, { quantity: 5 }],
  });

  await shop.sell(otherTill, sold, "paid");
  await otherTill.application.synchronise();
  till.setOnline(false);
  const { importRecord } = await till.application.reverseReceipt(may, "r1");
  expect(importRecord.inventoryTransfer).toMatchObject({ mode: "receipt_reversed", importedItemIds: [] });
  till.setOnline(true);
  till.loseNextConfirmation();
  await till.application.synchronise();
  await shop.exchange();
  await shop.exchange();
  const left = await expectSameEverywhere(shop);
  // Both sales stay counted while the receipt's units go: coffee 24 - 2 - 15 = 7, shirt 8 - 2 - 5
  // = 1, milk 18 - 2 - 12 = 4. The lamp's product stays, with a stock of 0.
  expect(countStock(Object.values(left))).toMatchObject({ ...before, coffee: 7, "shirt/m": 1, milk: 4, [lampId]: 0 });
  expect(left.coffee).toMatchObject({ price: 13_000, stockLots: [], importSources: [] });
  await expectMovementsToldOnce(shop, opening);
});

test("what was taken back comes in again as a receipt of its own", async () => {
  const { shop, till } = await openShop();
  await till.application.saveImport(may);
  const items = lines.filter(({ itemId }) => ["roast", "lamp"].includes(itemId));
  await enter(till, "r1", items);
  await shop.exchange();
  const { receipt } = await till.application.reverseReceipt(may, "r1");
  // The reversed receipt goes in just as it came back. The entry gives it a new id, so r1 can stay
  // in the list as reversed.
  const again = await till.application.enterReceipt(may, receipt, { transfer: { mode: "receipt" } });
  expect(again.receipt.id).not.toBe("r1");
  await shop.exchange();
  await shop.exchange();
  const inventory = await expectSameEverywhere(shop);
  expect(countStock(Object.values(inventory))).toMatchObject({ coffee: 19, [lampId]: 10 });
  expect(await till.application.listImportReceipts("store", "may")).toMatchObject([
    { status: "inventory_applied" },
    { id: "r1", status: "inventory_reversed" },
  ]);
  expect(await till.application.listWaiting()).toEqual([]);
});

test("an entry, a sale, a reversal and another entry without a network each count once", async () => {
  const { shop, till } = await openShop();
  await till.application.saveImport(may);
  const opening = await till.application.countOpeningStock();
  till.setOnline(false);
  await enter(till, "r1");
  const sold = goods.filter(({ place }) => ["coffee", "shirt/m", "milk"].includes(place));
  await shop.sell(till, sold, "paid");
  const { receipt } = await till.application.reverseReceipt(may, "r1");
  await till.application.enterReceipt(may, receipt, { transfer: { mode: "receipt" } });
  till.setOnline(true);
  await shop.exchange();
  await shop.exchange();
  await shop.exchange();
  expect(await till.application.listWaiting()).toEqual([]);
  const inventory = await expectSameEverywhere(shop);
  // Coffee goes 9 + 15 - 1 - 15 + 15 = 23: the sale in the middle survives the reversal around it.
  expect(countStock(Object.values(inventory))).toMatchObject({
    coffee: 23,
    "shirt/m": 7,
    milk: 17,
    "kitchen/orange": 50,
    [lampId]: 10,
  });
  await expectMovementsToldOnce(shop, opening);
});

test("a till that hasn't heard of it adds nothing that another has entered", async () => {
  const { shop, till, otherTill } = await openShop();
  await till.application.saveImport(may);
  await shop.exchange();
  await otherTill.application.refreshImports();
  await enter(till, "r1");
  await shop.exchange();
  await otherTill.application.refreshImports();
  // The id r2 is new, so it's the goods already entered and not the receipt's id that get this one
  // refused. Coffee stays at 24 instead of 39.
  await expect(enter(otherTill, "r2")).rejects.toThrow("ya entró al inventario desde otro dispositivo");
  await shop.exchange();
  const inventory = await expectSameEverywhere(shop);
  expect(countStock(Object.values(inventory))).toMatchObject({ coffee: 24 });
});

test("two tills without a network that enter the same goods add them once, and halves of them both", async () => {
  const { shop, till, otherTill } = await openShop();
  await till.application.saveImport(may);
  await shop.exchange();
  await otherTill.application.refreshImports();
  for (const device of [till, otherTill]) device.setOnline(false);
  // Of uht each till enters 5 of the 10 ordered, so both halves count: 6 + 5 + 5 = 16. Roast and
  // lamp are entered in full by both and count once: 9 + 10 = 19 coffees.
  const half = link("uht", 5, "milk");
  const items = [half, ...lines.filter(({ itemId }) => ["roast", "lamp"].includes(itemId))];
  await enter(till, "r1", items);
  await enter(otherTill, "r2", items);
  for (const device of [till, otherTill]) device.setOnline(true);
  otherTill.loseNextConfirmation();
  await shop.exchange();
  await shop.exchange();
  const inventory = await expectSameEverywhere(shop);
  const entered = { coffee: 19, milk: 16, [lampId]: 10 };
  expect(countStock(Object.values(inventory))).toMatchObject(entered);

  // What the first till has entered stays in, and isn't offered again.
  const { importRecord } = await otherTill.application.reverseReceipt(may, "r2");
  expect(importRecord.inventoryTransfer?.importedItemIds).toEqual(["uht", "roast", "lamp"]);
  await shop.exchange();
  await shop.exchange();
  const left = await expectSameEverywhere(shop);
  // Taking r2 back removes only its own 5 of milk, 16 - 5 = 11; the coffee and the lamps are still
  // held by r1.
  expect(countStock(Object.values(left))).toMatchObject({ ...entered, milk: 11 });
  for (const { application } of shop.devices) expect(await application.listWaiting()).toEqual([]);
});
