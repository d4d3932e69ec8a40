import "fake-indexeddb/auto";
import { beforeAll, expect, onTestFailed, onTestFinished, test } from "vitest";
import { buildApplication, type StartApplication } from "./testing/buildApplication";
import { SeededChoice } from "./testing/seededChoice";
import { countStock, products } from "./testing/shelf";
import { Shop } from "./testing/shop";
import type { StoreLists } from "./testing/storeLists";

const LIMIT_MS = 120_000;

/** `SEED=7 STEPS=400 npx vitest run orderDay` plays another day. */
const { SEED = "1", STEPS = "80" } = process.env;

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

const COUNT = 6;
const TOTAL = 20_000;
const items = [{ id: "coffee", productId: "coffee", name: "Café", price: 12_000, quantity: 1 }];

/** Half of them are paid already, with their own sale; the others are paid at the door. */
function describeOrder(number: number) {
  const id = `order-${number}`;
  const isPaid = number % 2 === 0;
  const shared = {
    storeId: "store",
    orderNumber: `QV-${number}`,
    items,
    total: TOTAL,
    date: "2026-01-05T09:00:00.000Z",
  };
  const order = {
    ...{ ...shared, id, status: "pending_shipping", shipping: { enabled: true, amount: 8_000 } },
    ...(isPaid
      ? { paymentMethod: "Transferencia", paymentStatus: "paid", saleId: `sale-of-${number}` }
      : { paymentMethod: "Contra entrega", paymentStatus: "pending_delivery", saleId: "" }),
    ...(!isPaid && { inventoryDispatch: { policyVersion: 1, status: "pending_dispatch", stockApplied: false } }),
  };
  const sale = { ...shared, id: `sale-of-${number}`, paymentMethod: "Transferencia", shiftId: "general" };
  return { orders: order, ...(isPaid && { sales: sale }) };
}

test.each(SEED.split(",").map(Number))(
  "orders that three devices send, hand over, change and cancel keep stock and money right: seed %i",
  async (seed) => {
    const shop = await Shop.open(startApplication);
    onTestFinished(() => shop.close());
    onTestFailed(() => console.info(`SEED=${seed} STEPS=${STEPS}\n${shop.diary.join("\n")}`));
    const [till] = shop.devices;
    for (let number = 1; number <= COUNT; number++) await till.application.placeOrder(describeOrder(number));
    for (const { application } of shop.devices) {
      // The first pass tells a device how late it is.
      await application.synchronise();
      await application.readCloud();
    }

    const choose = new SeededChoice(seed);
    for (let step = 1; step <= Number(STEPS); step++) {
      await shop.clock.jump(choose.number(20) * 60_000);
      shop.diary.push(`${step}. ${await happen(shop, choose)}`);
    }
    await shop.settle();

    expect(await shop.countWaiting()).toBe(0);
    const cloud = await shop.readCloud();
    expectOrdersToAddUp(cloud);
    for (const device of shop.devices) expect(device.describeLists(), device.name).toEqual(cloud);
  },
  LIMIT_MS,
);

async function happen(shop: Shop, choose: SeededChoice): Promise<string> {
  const device = choose.of(shop.devices);
  const { name, application } = device;
  const what = choose.number(20);
  const number = 1 + choose.number(COUNT);
  if (what < 9) {
    const step = choose.of(["send", "send", "hand over", "hand over", "change", "cancel"] as const);
    return `${name} wants to ${step} order ${number}: ${await application.takeStep(`order-${number}`, step)}`;
  }
  if (what === 9) {
    const sale = choose.of([...application.getLists().sales, { id: "none" }]);
    return `${name} voids ${sale.id}: ${await application.voidSale(sale.id)}`;
  }
  if (what < 13) return `${name} sends: ${JSON.stringify(await application.synchronise())}`;
  if (what < 16) {
    const isRead = await application.readCloud().then(
      () => true,
      () => false,
    );
    return `${name} ${isRead ? "reads the cloud" : "can't read"}`;
  }
  if (what === 16) {
    device.loseNextConfirmation();
    return `${name} won't hear that the next thing it sends has arrived`;
  }
  if (what === 17) {
    await shop.restartDevice(device);
    return `${name} restarts`;
  }
  device.setOnline(!device.isOnline);
  return `${name} is ${device.isOnline ? "online" : "offline"}`;
}

const countItems = ({ items }: Record<string, unknown>) =>
  (items as { quantity: number }[]).reduce((sum, { quantity }) => sum + quantity, 0);

function expectOrdersToAddUp({ inventory, orders, sales }: StoreLists): void {
  let held = 0;
  for (const order of Object.values(orders)) {
    const { id, status, saleId, inventoryDispatch } = order;
    const own = Object.values(sales).filter((sale) => sale.id === saleId || sale.deliveredFromOrderId === id);
    const counting = own.filter((sale) => sale.status !== "canceled");
    const isTaken = inventoryDispatch ? (inventoryDispatch as { stockApplied: boolean }).stockApplied : true;
    const isOver = status === "canceled";
    if (!isOver && isTaken) held += countItems(order);
    const isSold = !isOver && (saleId !== "" || status === "delivered");
    expect(
      counting.map(({ total }) => total),
      `${id}, ${status}`,
    ).toEqual(isSold ? [order.total] : []);
  }
  // What was paid had left the shelf before.
  const { coffee: before = 0 } = countStock(products);
  expect(countStock(Object.values(inventory)).coffee).toBe(before + COUNT / 2 - held);
}
