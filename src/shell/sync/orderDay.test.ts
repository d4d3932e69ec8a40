/*
 * Plays a shop's day from a seed. The till places six coffee orders and four cakes, devices picked
 * by the seed then act on them, and at the end every device has to hold the same lists as the
 * cloud. The expected money and stock are counted again from the cloud's orders, sales and finance
 * records. The starting records have to be placed and exchanged, and the opening stock counted,
 * before the first random step, because the final checks measure from there.
 */
import "fake-indexeddb/auto";
import { beforeAll, expect, onTestFailed, onTestFinished, test } from "vitest";
import { SeededChoice } from "../../core/runtime/testing/seededChoice";
import { type Application, buildApplication, type StartApplication } from "./testing/buildApplication";
import { expectMovementsToldOnce } from "./testing/expectMovementsToldOnce";
import { countStock, products } from "./testing/shelf";
import { Shop } from "./testing/shop";
import type { StoreLists } from "./testing/storeLists";

/**
 * Four minutes for each seed, passed to vitest as the test's own limit because its default is far
 * too short for a day of many steps.
 */
const LIMIT_MS = 240_000;

/** `SEED=7 STEPS=400 npx vitest run orderDay` plays another day. */
const { SEED = "1", STEPS = "80" } = process.env;

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

/**
 * Keep it even. The stock check takes COUNT / 2 as the number of orders paid beforehand, here
 * orders 2, 4 and 6.
 */
const COUNT = 6;
/**
 * The coffee at 12,000 plus 8,000 for shipping. The sale of a paid order carries the same total,
 * and the final check compares the two.
 */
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
  // An unpaid order starts with stockApplied false, so its coffee still lies on the shelf. A paid
  // one has no inventoryDispatch at all, which expectOrdersToAddUp reads as already taken.
  const order = {
    ...shared,
    id,
    status: "pending_shipping",
    shipping: { enabled: true, amount: 8_000 },
    ...(isPaid
      ? { paymentMethod: "Transferencia", paymentStatus: "paid", saleId: `sale-of-${number}` }
      : { paymentMethod: "Contra entrega", paymentStatus: "pending_delivery", saleId: "" }),
    ...(!isPaid && { inventoryDispatch: { policyVersion: 1, status: "pending_dispatch", stockApplied: false } }),
  };
  const sale = { ...shared, id: `sale-of-${number}`, paymentMethod: "Transferencia", shiftId: "general" };
  return { orders: order, ...(isPaid && { sales: sale }) };
}

const CAKE_COUNT = 4;
const CAKE_TOTAL = 60_000;
const ADVANCE = 20_000;
const tasks = ["bake", "fill", "decorate"].map((id, order) => ({
  id,
  text: id,
  done: false,
  completedAt: null,
  order,
}));

/** Made to order, with a part paid in advance at Alma's till. The rest is paid whenever it suits, also at the door. */
function describeCake(number: number, advanceShiftId: string) {
  const id = `cake-${number}`;
  // 60,000 less 20,000 leaves 40,000, noted both on the order and inside madeToOrderDownPayment.
  const remainingAmount = CAKE_TOTAL - ADVANCE;
  const shared = { storeId: "store", orderNumber: `QE-${number}`, date: "2026-01-05T09:00:00.000Z" };
  const advance = { type: "capital", financeDirection: "income", category: "made_to_order_down_payment" };
  // The advance also goes into the books under the cake's id with the same amount as paidAmount,
  // so that both sides agree before anybody pays more.
  const finance = { ...shared, ...advance, id: `advance-of-${number}`, orderId: id, amount: ADVANCE };
  const order = {
    ...shared,
    id,
    status: number === 1 ? "pending" : "pending_delivery",
    items: [],
    total: CAKE_TOTAL,
    paymentMethod: number === 1 ? "Efectivo" : "Contra entrega",
    paymentStatus: "partial",
    saleId: "",
    advanceShiftId,
    downPayment: ADVANCE,
    paidAmount: ADVANCE,
    pendingAccountingAmount: remainingAmount,
    customOrder: { enabled: true, statusId: "created", statusHistory: [], checklist: tasks, products: [] },
    madeToOrderDownPayment: { enabled: true, amount: ADVANCE, remainingAmount, status: "pending_balance" },
  };
  return { orders: order, finances: finance };
}

// SEED may hold several seeds: "1,2,3" plays three separate days.
test.each(SEED.split(",").map(Number))(
  "orders that three devices send, hand over, change, cancel and take money for keep it and the stock right: seed %i",
  async (seed) => {
    const shop = await Shop.open(startApplication);
    onTestFinished(() => shop.close());
    onTestFailed(() => console.info(`SEED=${seed} STEPS=${STEPS}\n${shop.diary.join("\n")}`));
    const [till] = shop.devices;
    for (let number = 1; number <= COUNT; number++) await till.application.placeOrder(describeOrder(number));
    // The turn has to be open before the cakes are described, since each of them notes the id of
    // the turn that took its advance.
    await till.application.changeTurn("alma", "50000");
    const { id: turnId = "" } = till.application.getLists().shifts.find(({ profileId }) => profileId === "alma") ?? {};
    for (let number = 1; number <= CAKE_COUNT; number++) {
      await till.application.placeOrder(describeCake(number, turnId));
    }
    // One device after the other, the till first: what it placed is sent before the others read
    // the cloud.
    for (const { application } of shop.devices) {
      // The first pass tells a device how late it is.
      await application.synchronise();
      await application.readCloud();
    }

    const opening = await till.application.countOpeningStock();
    const choose = new SeededChoice(seed);
    for (let step = 1; step <= Number(STEPS); step++) {
      await shop.clock.jump(choose.number(20) * 60_000);
      shop.diary.push(`${step}. ${await happen(shop, choose)}`);
    }
    // Devices may still be offline or have changes waiting at this point, so nothing can be
    // compared before the shop has settled.
    await shop.settle();

    expect(await shop.countWaiting()).toBe(0);
    const cloud = await shop.readCloud();
    expectOrdersToAddUp(cloud);
    expectCakesToAddUp(cloud);
    for (const device of shop.devices) {
      expect(device.describeLists(), device.name).toEqual(cloud);
      expect(device.application.countDrawers(), device.name).toMatchObject({ [turnId]: countDrawer(cloud, turnId) });
      const { kept, anew } = await device.application.compareSummaries("store");
      expect(kept, device.name).toEqual(anew);
    }
    await expectMovementsToldOnce(shop, opening);
  },
  LIMIT_MS,
);

/**
 * Out of 28 numbers, 0 to 8 act on an order, 9 voids a sale, 10 to 12 send, 13 to 15 read, 16
 * loses a confirmation, 17 restarts, 18 and 19 switch the network, and the rest go to a cake.
 * Adding, removing or reordering a draw gives every seed another day.
 */
async function happen(shop: Shop, choose: SeededChoice): Promise<string> {
  const device = choose.of(shop.devices);
  const { name, application } = device;
  const what = choose.number(28);
  if (what >= 20) return `${name} ${await workOnCake(application, choose)}`;
  const number = 1 + choose.number(COUNT);
  if (what < 9) {
    // Sending and handing over are listed twice, so each comes up in two of six draws and more
    // orders reach their end.
    const step = choose.of(["send", "send", "hand over", "hand over", "change", "cancel"] as const);
    return `${name} wants to ${step} order ${number}: ${await application.takeStep(`order-${number}`, step)}`;
  }
  if (what === 9) {
    // The extra entry gives the draw something to pick when there are no sales, and also tries to
    // void a sale that doesn't exist.
    const sale = choose.of([...application.getLists().sales, { id: "none" }]);
    return `${name} voids ${sale.id}: ${await application.voidSale(sale.id)}`;
  }
  if (what < 13) return `${name} sends: ${JSON.stringify(await application.synchronise())}`;
  if (what < 16) {
    // A failed read is an ordinary event of the day, so it becomes a line in the diary instead of
    // ending the test.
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

async function workOnCake(application: Application, choose: SeededChoice): Promise<string> {
  const id = `cake-${1 + choose.number(CAKE_COUNT)}`;
  const what = choose.of(["pay", "pay", "tick", "tick", "move", "hand over"] as const);
  if (what === "pay")
    return `takes money for ${id}: ${await application.payForWork(id, choose.of([0.1, 0.25, 0.25, 0.5, 1]))}`;
  if (what === "hand over") return `hands over ${id}: ${await application.takeStep(id, what)}`;
  // Drawn for a move as well, which doesn't use it.
  const taskId = choose.of(tasks).id;
  if (what === "tick") return `ticks ${taskId} of ${id}: ${await application.changeWork(id, { taskId })}`;
  const statusId = choose.of(["created", "production", "done"]);
  return `moves ${id} to ${statusId}: ${await application.changeWork(id, { statusId })}`;
}

/** What was ordered is what was paid and what is due, and each payment is in the books once. */
function expectCakesToAddUp({ orders, finances, sales }: StoreLists): void {
  for (let number = 1; number <= CAKE_COUNT; number++) {
    const id = `cake-${number}`;
    // A missing cake becomes an empty record. Its paidAmount is then undefined, which differs from
    // any sum, so the check below fails with the cake's id.
    const { status, paidAmount, madeToOrderDownPayment }: Record<string, unknown> = orders[id] ?? {};
    // With the advance of 20,000 and a later payment of 10,000, the books and paidAmount both have
    // to say 30,000, and 30,000 remains.
    const booked = Object.values(finances).filter(({ orderId }) => orderId === id);
    expect(
      booked.reduce((sum, { amount }) => sum + Number(amount), 0),
      id,
    ).toBe(paidAmount);
    // The rest of a cake that was handed over is with who brought it.
    const remainingAmount = status === "delivered" ? 0 : CAKE_TOTAL - Number(paidAmount);
    expect(madeToOrderDownPayment, id).toMatchObject({ remainingAmount });
    // A cake's money is booked as finance records, so a sale that points to it in either way would
    // count the same money twice.
    const sold = Object.values(sales).filter((sale) => [sale.orderId, sale.deliveredFromOrderId].includes(id));
    expect(sold, id).toEqual([]);
  }
}

/** What lies in the drawer: its base, the advances, and what ended an order's debt there. The sales of this day are elsewhere. */
function countDrawer({ shifts, finances }: StoreLists, turnId: string): number {
  // With a base of 50,000 and the four advances of 20,000, this gives 130,000 before any balance
  // is paid. A turn that isn't in the lists gives NaN.
  const taken = Object.values(finances).filter(({ category }) =>
    ["made_to_order_down_payment", "made_to_order_balance"].includes(String(category)),
  );
  return taken.reduce((sum, { amount }) => sum + Number(amount), Number(shifts[turnId]?.baseAmount));
}

const countItems = ({ items }: Record<string, unknown>) =>
  (items as { quantity: number }[]).reduce((sum, { quantity }) => sum + quantity, 0);

function expectOrdersToAddUp({ inventory, orders, sales }: StoreLists): void {
  let held = 0;
  for (const order of Object.values(orders).filter(({ id }) => id.startsWith("order-"))) {
    const { id, status, saleId, inventoryDispatch } = order;
    // A sale belongs to an order if the order names it, or if it says itself which order it was
    // delivered from.
    const own = Object.values(sales).filter((sale) => sale.id === saleId || sale.deliveredFromOrderId === id);
    const counting = own.filter((sale) => sale.status !== "canceled");
    const isTaken = inventoryDispatch ? (inventoryDispatch as { stockApplied: boolean }).stockApplied : true;
    const isOver = status === "canceled";
    if (!isOver && isTaken) held += countItems(order);
    const isSold = !isOver && (saleId !== "" || status === "delivered");
    // Comparing the whole list finds a missing sale and a second one alike: two would give the
    // total twice.
    expect(
      counting.map(({ total }) => total),
      `${id}, ${status}`,
    ).toEqual(isSold ? [order.total] : []);
  }
  // What was paid had left the shelf before.
  const { coffee: before = 0 } = countStock(products);
  // The opening shelf already lacked the three paid coffees, so with nothing held it would have
  // before + 3. If those three are still held, that gives before again; if one of them is
  // canceled, before + 1.
  expect(countStock(Object.values(inventory)).coffee).toBe(before + COUNT / 2 - held);
}
