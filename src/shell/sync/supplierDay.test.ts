import "fake-indexeddb/auto";
import { beforeAll, expect, onTestFinished, test } from "vitest";
import { asArray } from "../../core/rules/text";
import type { StockLot } from "../../goods/model/productRecord";
import type { SupplierPurchaseInput } from "../../suppliers/purchases";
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
  onTestFinished(() => shop.close());
  const [till, otherTill] = shop.devices;
  await till.application.saveSupplier({ id: "sup", name: "Café del Sur" });
  await shop.exchange();
  return { shop, till, otherTill };
}

const buy = ({ application }: Device, purchase: SupplierPurchaseInput) =>
  application.createSupplierPurchase({ supplierId: "sup", ...purchase });

test("what came in without a network joins what the other till has sold since, once", async () => {
  const { shop, till, otherTill } = await openShop();
  const opening = await till.application.countOpeningStock();
  const items = [
    { productId: "coffee", quantity: 10, unitCost: 9_000 },
    { productId: "shirt", variantId: "m", quantity: 5, unitCost: 20_000 },
    { productId: "milk", quantity: 12, unitCost: 3_900 },
    { productId: "kitchen", componentId: "orange", quantity: 30, unitCost: 500 },
  ];
  till.setOnline(false);
  const { finance, payable } = await buy(till, { id: "delivery", items });
  // Whoever presses twice has received it once.
  await buy(till, { id: "delivery", items });
  expect([payable, finance]).toMatchObject([null, { amount: 251_800, description: "Compra proveedor: Café del Sur" }]);
  const bought = { coffee: 19, "shirt/m": 8, milk: 18, "kitchen/orange": 50 };
  expect(countStock(till.application.getLists().inventory)).toMatchObject(bought);

  const sold = goods.filter(({ place }) => ["coffee", "shirt/m", "milk"].includes(place));
  await shop.sell(otherTill, sold, "paid");
  await otherTill.application.editProduct({ productId: "coffee" }, 0, 13_000);
  await otherTill.application.synchronise();

  till.setOnline(true);
  till.loseNextConfirmation();
  await till.application.synchronise();
  await shop.restartDevice(till);
  await shop.exchange();
  await shop.exchange();

  const { inventory, finances } = await shop.readCloud();
  for (const device of shop.devices) expect(device.describeLists().inventory, device.name).toEqual(inventory);
  expect(countStock(Object.values(inventory))).toMatchObject({
    coffee: 18,
    "shirt/m": 7,
    milk: 17,
    "kitchen/orange": 50,
  });
  expect(inventory.coffee).toMatchObject({ price: 13_000, cost: 8_000, primarySupplierId: "sup" });
  expect(inventory.milk?.stockLots).toMatchObject([{ remaining: 1 }, { remaining: 4 }, { remaining: 12, cost: 3_900 }]);
  expect(Object.values(finances)).toHaveLength(1);
  await expectMovementsToldOnce(shop, opening);
});

test("each edit of a supplier arrives, also the second one without a network", async () => {
  const { shop, till, otherTill } = await openShop();
  till.setOnline(false);
  await till.application.saveSupplier({ id: "sup", phone: "300 1234567" });
  await till.application.saveSupplier({ id: "sup", name: "Café del Norte" });
  till.setOnline(true);
  await shop.exchange();
  const edited = { name: "Café del Norte", phone: "300 1234567" };
  expect(otherTill.describeLists().suppliers).toMatchObject({ sup: edited });
});

test.each([
  { productId: "milk", known: [3_400, 3_600] },
  { productId: "coffee", known: [] },
])("two deliveries of $productId that arrive at the same moment each leave their lot", async ({ productId, known }) => {
  const { shop, till, otherTill } = await openShop();
  await buy(till, { items: [{ productId, quantity: 12, unitCost: 3_900 }] });
  await buy(otherTill, { items: [{ productId, quantity: 6, unitCost: 4_000 }] });
  await Promise.all([till, otherTill].map(({ application }) => application.synchronise()));
  const stockLots = asArray((await shop.readCloud()).inventory[productId]?.stockLots) as StockLot[];
  expect(stockLots.map(({ cost }) => cost).sort()).toEqual([...known, 3_900, 4_000]);
});

test("a purchase that was typed wrong is taken back with its goods, and its expense or debt", async () => {
  const { shop, till, otherTill } = await openShop();
  const opening = await till.application.countOpeningStock();
  const before = (await shop.readCloud()).inventory;
  const items = [
    { productId: "coffee", quantity: 100, unitCost: 9_000 },
    { productId: "shirt", variantId: "m", quantity: 5, unitCost: 200_000 },
    { productId: "milk", quantity: 12, unitCost: 3_900 },
    { productId: "kitchen", componentId: "orange", quantity: 30, unitCost: 500 },
  ];
  const { purchase: paid } = await buy(till, { items });
  await expect(till.application.cancelSupplierPurchase(paid)).rejects.toThrow("supplier-purchase-waiting");
  const { purchase: owed } = await buy(till, { items, paymentStatus: "credit" });
  await shop.exchange();
  for (const purchase of [owed, paid]) await otherTill.application.cancelSupplierPurchase(purchase);
  // The answer was lost, and somebody presses again.
  await till.application.cancelSupplierPurchase(paid);
  await shop.exchange();

  const cloud = await shop.readCloud();
  for (const device of shop.devices) expect(device.describeLists(), device.name).toEqual(cloud);
  expect(cloud.finances).toEqual({});
  expect(Object.values(cloud.supplier_payables)).toMatchObject([{ status: "cancelled" }]);
  const describeGoods = (inventory: typeof before) =>
    Object.entries(inventory).map(([id, { stock, stockLots }]) => {
      return { id, stock, lots: asArray(stockLots).map((lot) => Reflect.get(Object(lot), "id")) };
    });
  expect(describeGoods(cloud.inventory)).toEqual(describeGoods(before));
  expect(cloud.inventory).toMatchObject({ coffee: { cost: 8_000 }, shirt: { cost: 18_000 } });
  await expectMovementsToldOnce(shop, opening);
});

test.each([
  { what: "was begun to be paid", change: "pay", said: "ya bajó con un pago o una nota crédito" },
  { what: "was sold in part", change: "sell", said: "Ya no están todas las unidades que llegaron de Leche" },
])("a purchase stays that $what", async ({ change, said }) => {
  const { shop, till, otherTill } = await openShop();
  const items = [{ productId: "milk", quantity: 12, unitCost: 3_900 }];
  const { purchase, payable } = await buy(till, { items, paymentStatus: "credit" });
  await shop.exchange();
  if (change === "pay") await otherTill.application.paySupplierPayable(payable?.id ?? "", { amount: 1_000 });
  else await otherTill.application.sellAs(Array(7).fill({ productId: "milk" }), {});
  await otherTill.application.synchronise();
  const { inventory, supplier_payables } = await shop.readCloud();
  await expect(till.application.cancelSupplierPurchase(purchase)).rejects.toThrow(said);
  expect(await shop.readCloud()).toMatchObject({ inventory, supplier_payables });
});

test("a debt that two devices pay in full is paid once, and whoever comes second hears of it", async () => {
  const { shop, till, otherTill } = await openShop();
  const items = [{ productId: "coffee", quantity: 10, unitCost: 15_000 }];
  const { payable } = await buy(till, { items, paymentStatus: "credit", dueDate: "2026-06-01" });
  const id = payable?.id ?? "";
  await shop.exchange();

  for (const device of [till, otherTill]) {
    device.setOnline(false);
    const paid = await device.application.paySupplierPayable(id, { amount: 200_000 });
    expect(paid).toMatchObject({ payment: { amount: 150_000 }, payable: { balance: 0, status: "paid" } });
    await expect(device.application.paySupplierPayable(id, { amount: 1 })).rejects.toThrow("supplier-payment-invalid");
    device.setOnline(true);
  }
  await shop.exchange();
  const { finances, supplier_payables, supplier_payments } = await shop.readCloud();
  expect(supplier_payables[id]).toMatchObject({ balance: 0, status: "paid" });
  expect(Object.values(finances)).toMatchObject([{ amount: 150_000, supplierPayableId: id }]);
  expect(Object.values(supplier_payments)).toHaveLength(1);
  expect(await otherTill.application.listWaiting()).toMatchObject([
    { status: "conflict", lastError: "supplier-payable-paid-meanwhile" },
  ]);
});

test("whoever has paid for a purchase that was taken back meanwhile hears of it", async () => {
  const { shop, till, otherTill } = await openShop();
  const items = [{ productId: "coffee", quantity: 10, unitCost: 15_000 }];
  const { purchase, payable } = await buy(till, { items, paymentStatus: "credit" });
  await shop.exchange();
  till.setOnline(false);
  await till.application.paySupplierPayable(payable?.id ?? "", { amount: 20_000 });
  await otherTill.application.cancelSupplierPurchase(purchase);
  till.setOnline(true);
  await shop.exchange();
  expect(await till.application.listWaiting()).toMatchObject([{ lastError: "supplier-payable-missing" }]);
  expect((await shop.readCloud()).finances).toEqual({});
});

test("a purchase, its payment and a credit note without a network arrive one after the other", async () => {
  const { shop, till } = await openShop();
  till.setOnline(false);
  const { payable } = await buy(till, {
    items: [{ productId: "coffee", quantity: 1, unitCost: 8_000 }],
    paymentStatus: "credit",
  });
  const pay = (amount: number, payment: object) =>
    till.application.paySupplierPayable(payable?.id ?? "", { amount, ...payment });
  await pay(3_000, { notes: "Abono", walletId: "nequi" });
  await pay(4_000, { isCreditNote: true });
  till.setOnline(true);
  await shop.exchange();
  const cloud = await shop.readCloud();
  for (const device of shop.devices) expect(device.describeLists(), device.name).toEqual(cloud);
  const { finances, supplier_payables, supplier_purchases } = cloud;
  expect(Object.values(finances)).toMatchObject([{ amount: 3_000, walletId: "nequi" }]);
  expect(Object.values(supplier_payables)).toMatchObject([{ balance: 1_000, status: "partial", amount: 8_000 }]);
  expect(Object.values(supplier_purchases)).toMatchObject([{ total: 8_000, paymentStatus: "credit" }]);
});

test("a debt with cents is paid off with the pesos that people see, and what came for nothing is none", async () => {
  const { till } = await openShop();
  const owe = async (total: number) => {
    const items = [{ productId: "coffee", quantity: 1, unitCost: total }];
    const { payable } = await buy(till, { items, total, paymentStatus: "credit" });
    return payable ?? { id: "", status: "" };
  };
  const { id } = await owe(8_000.4);
  const pay = (amount: number) => till.application.paySupplierPayable(id, { amount });
  expect(await pay(3_000)).toMatchObject({ payable: { status: "partial" } });
  expect(await pay(5_000)).toMatchObject({ payable: { balance: 0, status: "paid" } });
  expect(await owe(0)).toMatchObject({ balance: 0, status: "paid" });
});

test("a purchase that somebody gives up leaves the shelf, the debts and the device again, and so does its payment", async () => {
  const { shop, till } = await openShop();
  const items = [{ productId: "coffee", quantity: 10, unitCost: 9_000 }];
  const { payable } = await buy(till, { items, paymentStatus: "credit" });
  await till.application.paySupplierPayable(payable?.id ?? "", { amount: 20_000 });
  await till.onBadLine(Number.POSITIVE_INFINITY, () => till.application.synchronise());
  const giveUpFirst = async () => {
    await shop.clock.jump(40 * 60_000);
    const [failed] = await till.application.listWaiting();
    expect(failed && (await till.application.giveUp(failed))).toBe(true);
  };
  await giveUpFirst();
  await till.application.synchronise();
  // Nothing is owed any more: whoever gave the supplier money decides what it was.
  expect(await till.application.listWaiting()).toMatchObject([
    { status: "conflict", lastError: "supplier-payable-missing" },
  ]);
  await giveUpFirst();
  await till.application.loadLists();
  const cloud = await shop.readCloud();
  expect([cloud.supplier_payables, cloud.finances]).toEqual([{}, {}]);
  expect(till.describeLists()).toEqual(cloud);
});
