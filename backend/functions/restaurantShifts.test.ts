import { afterAll, expect, test } from "vitest";
import { listOpenPayouts } from "../../src/finance/drawer/payouts";
import { listCountedMovements, sumAvailable } from "../../src/finance/panel/figures";
import { buildOwnDeliveryWalletLedger } from "../../src/finance/wallets/ownDeliveryLedger";
import { cardWallet, cashWallet } from "../../src/finance/wallets/paymentWallets";
import { buildPaymentWalletLedgers } from "../../src/finance/wallets/walletLedgers";
import type { RestaurantShift } from "../../src/restaurant/account/cashShift";
import type { RestaurantAccount } from "../../src/restaurant/account/restaurantAccount";
import { asInCloud } from "../asInCloud";
import { Database } from "../database";
import type { PlainRecord } from "../firestore/values";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { findRestaurant } from "../restaurant/openRestaurant";
import { addRestaurantOrder, type OrderDetails } from "../restaurant/restaurantOrders";
import { findOpenShift, keepShift } from "../restaurant/shifts/storedShift";
import { callFrom } from "../testing/callFrom";
import { restaurantAccountFunctions } from "./restaurantAccounts";
import { restaurantShiftFunctions } from "./restaurantShifts";

const database = await Database.open();
afterAll(() => database.close());

const functions = { ...restaurantAccountFunctions, ...restaurantShiftFunctions };

const openStore = (storeId: string, settings: PlainRecord = {}) =>
  database.change((draft) => {
    const store = { businessType: "restaurant", restaurant: { enabled: true, ...settings } };
    const account = new PlainDocuments(draft, accountDataPath("ana"));
    account.set("stores", storeId, store);
    account.set("inventory", `${storeId}-soup`, { storeId, name: "Soup", stock: 9_999, price: 18_000, cost: 6_000 });
  });

type Answer = PlainRecord & { account: RestaurantAccount; shift: RestaurantShift };

let keyCount = 0;
const newKey = () => `key-${keyCount++}`;

function workIn(storeId: string) {
  const ask = (name: string, request: PlainRecord = {}) =>
    callFrom("10.0.0.1", { database, functions, caller: { uid: "ana", provider: "google.com" } }, name, {
      ownerUid: "ana",
      storeId,
      profileId: "till",
      actionId: newKey(),
      idempotencyKey: newKey(),
      ...request,
    }) as Promise<Answer>;
  const takeOrder = (quantity: number, details: OrderDetails = { restaurantSource: "pickup" }) =>
    database.change(
      asInCloud((draft) => {
        const restaurant = findRestaurant(draft, { ownerUid: "ana", storeId });
        if (!restaurant) throw new Error("It is no restaurant.");
        const soup = { productId: `${storeId}-soup`, name: "Soup", price: 18_000, quantity };
        return addRestaurantOrder(restaurant, { lines: [soup], details }).id;
      }),
    );
  /** Pays twice with the same key, as if the first answer were always lost. */
  const pay = async (orderId: string, parts: Record<string, number>, tipAmount = 0) => {
    const breakdown = Object.entries(parts).map(([method, amount]) => ({ method, amount }));
    const tip = { tipAccepted: tipAmount > 0, tipAmount };
    const payment = { orderId, checkId: "check-1", breakdown, ...tip, idempotencyKey: newKey() };
    await ask("restaurantAccountRecordPayment", payment);
    return ask("restaurantAccountRecordPayment", payment);
  };
  const reverse = async (
    orderId: string,
    { account }: Answer,
    amount: number,
    reversalType: "refund" | "void",
    inCash = false,
  ) =>
    ask("restaurantAccountReversePayment", {
      inCash,
      orderId,
      paymentId: account.payments.at(-1)?.id,
      amount,
      reversalType,
      reason: "Cobro errado",
    });
  const readShift = async () => (await ask("restaurantShiftGetCurrent")).shift;
  /** Returns the balance that the finances show as "Efectivo", or for another account. */
  const readCash = (walletId = cashWallet.id) =>
    database.change((draft) => {
      const list = (collection: string) =>
        new PlainDocuments(draft, accountDataPath("ana"))
          .find(collection, { storeId })
          .map(([id, row]) => ({ ...row, id }));
      const records = { sales: list("sales"), finances: list("finances"), shippingRecords: [], countryCode: "CO" };
      return buildPaymentWalletLedgers(records).find(({ id }) => id === walletId)?.balance;
    });
  const listFinances = () =>
    database.change((draft) =>
      new PlainDocuments(draft, accountDataPath("ana"))
        .find("finances", { storeId })
        .map(([id, finance]) => ({ ...finance, id })),
    );
  const close = async (countedCash: number, more: PlainRecord = {}) => {
    const { revision } = await readShift();
    return ask("restaurantShiftClose", { expectedRevision: revision, countedCash, ...more });
  };
  return { ask, takeOrder, pay, reverse, readShift, readCash, listFinances, close };
}

test("a shift expects what it began with, what came in cash and what was put in, less what was taken out", async () => {
  await openStore("bar");
  const { ask, takeOrder, pay, readShift, close } = workIn("bar");
  expect(await readShift()).toBeNull();
  await pay(await takeOrder(1), { cash: 18_000 });
  await ask("restaurantShiftOpen", { openingCash: 100_000 });
  await expect(ask("restaurantShiftOpen", { openingCash: 0 })).rejects.toThrow("Ya hay una jornada");

  await pay(await takeOrder(2), { card: 20_000, cash: 19_000 }, 3_000);
  const owing = await takeOrder(1);
  const purchase = { movementType: "pay_out", amount: 12_000, reason: "Gas", actionId: "ice" };
  const [first, again] = [
    await ask("restaurantShiftRecordCashMovement", purchase),
    await ask("restaurantShiftRecordCashMovement", purchase),
  ];
  expect(again).toEqual(first);
  expect(await readShift()).toMatchObject({
    status: "open",
    expectedCash: 107_000,
    cashPayOut: 12_000,
    totals: { cashCollected: 19_000, paidRevenue: 36_000, pendingRevenue: 18_000 },
  });

  await expect(close(107_000)).rejects.toThrow("pedidos operativos abiertos");
  const exception = { overrideOpenOrders: true, overrideReason: "Sigue la noche" };
  await expect(close(107_000, { ...exception, overrideReason: "Sigue" })).rejects.toThrow("motivo");
  const { revision } = await readShift();
  await pay(owing, { cash: 5_000 });
  const late = { expectedRevision: revision, countedCash: 107_000, ...exception };
  await expect(ask("restaurantShiftClose", late)).rejects.toThrow("cambió mientras contabas");
  const { shift } = await close(111_500, exception);
  expect(shift).toMatchObject({ status: "closed", expectedCash: 112_000, cashDifference: -500 });

  // What is paid between two shifts is part of the cash with which the next one begins.
  await pay(owing, { cash: 13_000 });
  expect(await readShift()).toEqual(shift);
  const next = await ask("restaurantShiftOpen", { openingCash: 124_500 });
  expect(next.shift).toMatchObject({ expectedCash: 124_500, totals: { cashCollected: 0, paidRevenue: 0 } });
});

test.each([
  { restaurantSource: "table" },
  { restaurantSource: "pickup" },
  { restaurantSource: "delivery" },
  { restaurantSource: "delivery", paymentStatus: "awaiting_manual_transfer" },
  { restaurantSource: "delivery", paymentStatus: "pending_delivery" },
] as const)("only what is still owed keeps a shift from closing, whether or not it is marked: %j", async (details) => {
  const storeId = `diner-${Object.values(details).join("-")}`;
  await openStore(storeId);
  const { ask, takeOrder, pay, readShift, close } = workIn(storeId);
  await ask("restaurantShiftOpen", { openingCash: 0 });
  const [paid, owing] = [await takeOrder(1, details), await takeOrder(1, details)];
  await pay(paid, { cash: 18_000 });
  expect((await readShift()).openOrderCount).toBe(1);
  await expect(close(18_000)).rejects.toThrow("pedidos operativos abiertos");
  await pay(owing, { cash: 18_000 });
  expect((await close(36_000)).shift).toMatchObject({ status: "closed", openOrderCount: 0 });
});

test("money that is given back leaves the drawer of that moment; a payment that never was one, the shift that noted it", async () => {
  await openStore("grill");
  const { ask, takeOrder, pay, reverse, readShift, close } = workIn("grill");
  const exception = { overrideOpenOrders: true, overrideReason: "Sigue la noche" };
  await ask("restaurantShiftOpen", { openingCash: 0 });
  const [one, other] = [await takeOrder(1), await takeOrder(1)];
  const [paidOne, paidOther] = [await pay(one, { cash: 18_000 }), await pay(other, { cash: 18_000 })];
  await close(36_000, exception);

  await reverse(one, paidOne, 8_000, "void");
  const corrected = { reconciliationStatus: "required", latestExpectedCash: 28_000 };
  expect(await readShift()).toMatchObject({ expectedCash: 36_000, cashDifference: 0, ...corrected });

  await ask("restaurantShiftOpen", { openingCash: 36_000 });
  await reverse(other, paidOther, 18_000, "refund");
  expect(await readShift()).toMatchObject({ expectedCash: 18_000, reconciliationStatus: "" });
  await reverse(one, paidOne, 10_000, "void");
  expect(await readShift()).toMatchObject({ expectedCash: 18_000 });
});

test("what the till sells for cash lies in the same drawer, whenever the cloud hears of it", async () => {
  await openStore("cafe");
  const { ask, takeOrder, pay, readShift, close } = workIn("cafe");
  const write = (id: string, sale: PlainRecord) =>
    database.change((draft) => {
      const sales = new PlainDocuments(draft, accountDataPath("ana"));
      sales.merge("sales", id, { storeId: "cafe", updatedAt: draft.now, ...sale });
    });
  const sell = (id: string, total: number, sale: PlainRecord = {}) =>
    write(id, { createdAt: new Date().toISOString(), total, paymentMethod: "Efectivo", ...sale });
  const morning = new Date(Date.now() - 3_600_000).toISOString();
  await sell("earlier", 9_000, { createdAt: morning });
  await sell("returned", 4_000, { createdAt: morning });
  await sell("reduced", 3_000, { createdAt: morning });
  await ask("restaurantShiftOpen", { openingCash: 50_000 });
  const evening = new Date().toISOString();

  const orderId = await takeOrder(1);
  await pay(orderId, { cash: 18_000 });
  await sell("table", 11_000, { orderId, restaurantAccountId: orderId });
  // A till can name any order in a sale. The guests' account doesn't know of this money.
  await sell("coffee", 6_000, { orderId });
  await sell("card", 7_000, { paymentMethod: "Tarjeta" });
  const parts = [
    { method: "Efectivo", amount: 3_000 },
    { method: "Transferencia", amount: 5_000 },
  ];
  await sell("mixed", 8_000, { paymentMethod: "Mixto", paymentBreakdown: parts });
  await sell("elsewhere", 1_000, { storeId: "bakery" });
  // What the evening brought includes what was paid by card, at the tables and at the counter.
  const totals = { cashCollected: 27_000, paidRevenue: 39_000 };
  expect(await readShift()).toMatchObject({ expectedCash: 77_000, totals });
  await write("returned", { status: "canceled", canceledAt: new Date().toISOString() });
  await write("mixed", { status: "canceled", canceledAt: new Date().toISOString() });
  await Promise.all([readShift(), readShift()]);
  expect(await readShift()).toMatchObject({ expectedCash: 70_000, totals: { paidRevenue: 27_000 } });
  const changedAt = new Date().toISOString();
  await write("reduced", { total: 2_500, cashChanges: [{ amount: -500, changedAt }] });
  expect((await readShift()).expectedCash).toBe(69_500);
  // The clock of one till is an hour slow.
  await sell("slow", 500, { createdAt: morning, soldAt: changedAt });
  expect((await readShift()).expectedCash).toBe(70_000);
  await write("slow", { status: "canceled", canceledAt: changedAt });
  await write("reduced", { total: 3_000, cashChanges: [-500, 500].map((amount) => ({ amount, changedAt })) });
  const { revision, expectedCash } = await readShift();
  expect(expectedCash).toBe(70_000);

  // An administrator deletes a sale, and more than a page of new ones follow while the drawer is being counted.
  await database.change((draft) => new PlainDocuments(draft, accountDataPath("ana")).delete("sales", "coffee"));
  for (let sale = 0; sale < 160; sale++) await sell(`juice-${sale}`, 100);
  const exception = { overrideOpenOrders: true, overrideReason: "Sigue la noche" };
  const early = { expectedRevision: revision, countedCash: 70_000, ...exception };
  await expect(ask("restaurantShiftClose", early)).rejects.toThrow("cambió mientras contabas");
  const closed = { expectedCash: 80_000, cashDifference: 2_000, totals: { paidRevenue: 37_000 } };
  expect((await close(82_000, exception)).shift).toMatchObject(closed);

  // A till without a connection had sold something, and only sends it now.
  await sell("late", 2_000, { createdAt: evening });
  await sell("next", 5_000, { createdAt: new Date(Date.now() + 60_000).toISOString() });
  const late = { expectedCash: 80_000, latestExpectedCash: 82_000, reconciliationStatus: "required" };
  expect(await readShift()).toMatchObject(late);
  await ask("restaurantShiftOpen", { openingCash: 82_000 });
  expect((await readShift()).expectedCash).toBe(87_000);
});

/** Draws random numbers that are the same each time for the same seed. */
function createDice(seed: number) {
  let state = seed;
  return (count: number) => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return Math.floor((state / 2 ** 32) * count);
  };
}

test.each([1, 2, 3])("day %i: the drawer holds what the shift and the finances expect, to the peso", async (seed) => {
  const storeId = `day-${seed}`;
  await openStore(storeId);
  const { ask, takeOrder, pay, reverse, readShift, readCash, close } = workIn(storeId);
  const roll = createDice(seed);
  const openingCash = 50_000;
  let drawer = openingCash;
  let onCards = 0;
  await ask("restaurantShiftOpen", { openingCash });
  for (let turn = 0; turn < 25; turn++) {
    const orderId = await takeOrder(1 + roll(3));
    const [cash, card, tip] = [roll(18_000), 1 + roll(100), roll(2) * 100];
    const parts = { card, ...(cash && { cash }) };
    const paid = await pay(orderId, parts, tip);
    drawer += cash;
    onCards += card;
    if (roll(3) === 0) {
      // Money is first returned by the method that was used last. A guest can get cash for the card's part, too.
      const back = 1 + roll(cash + card);
      const [type, inCash] = [roll(2) ? "refund" : "void", roll(2) === 0] as const;
      await reverse(orderId, paid, back, type, inCash);
      const returnedCash = type === "refund" && inCash ? back : Math.min(cash, back);
      drawer -= returnedCash;
      onCards -= back - returnedCash;
    }
    if (roll(4) === 0) {
      const movementType = roll(2) ? "pay_in" : "pay_out";
      const movement = { movementType, amount: 1_000, reason: "Cambio", actionId: newKey() };
      await Promise.all([1, 2, 3].map(() => ask("restaurantShiftRecordCashMovement", movement)));
      drawer += movementType === "pay_in" ? 1_000 : -1_000;
    }
    expect((await readShift()).expectedCash).toBe(drawer);
  }
  const { shift } = await close(drawer, { overrideOpenOrders: true, overrideReason: "Sigue la noche" });
  expect(shift.cashDifference).toBe(0);
  expect([await readCash(), await readCash(cardWallet.id)]).toEqual([drawer - openingCash, onCards]);
});

test.each([
  { hours: 9, day: "2026-03-07" },
  // Somebody has forgotten to close it.
  { hours: 30, day: undefined },
])("what guests pay $hours hours after a shift was opened counts for the day $day", async ({ hours, day }) => {
  const storeId = `night-${hours}`;
  await openStore(storeId);
  const { ask, takeOrder, pay } = workIn(storeId);
  await ask("restaurantShiftOpen", { openingCash: 0 });
  await database.change(
    asInCloud((draft) => {
      const restaurant = findRestaurant(draft, { ownerUid: "ana", storeId }) ?? expect.unreachable();
      const shift = findOpenShift(restaurant) ?? expect.unreachable();
      const opened = { ...shift.opened, at: new Date(Date.now() - hours * 3_600_000).toISOString() };
      keepShift(restaurant, { ...shift, businessDate: "2026-03-07", opened });
    }),
  );
  const { saleId } = await pay(await takeOrder(1), { cash: 18_000 });
  const sale = await database.change((draft) =>
    new PlainDocuments(draft, accountDataPath("ana")).get("sales", String(saleId)),
  );
  expect(sale?.businessDate).toBe(day);
});

test("flour that is paid out of the drawer leaves it once, and the finances once", async () => {
  await openStore("mill");
  const { ask, readShift, readCash } = workIn("mill");
  await ask("restaurantShiftOpen", { openingCash: 50_000 });
  const payOut = { movementType: "pay_out", amount: 12_000, reason: "Harina" };
  await ask("restaurantShiftRecordCashMovement", payOut);
  expect([(await readShift()).expectedCash, await readCash()]).toEqual([38_000, -12_000]);
  // The purchase is in the finances already.
  await ask("restaurantShiftRecordCashMovement", { ...payOut, isBooked: true });
  expect([(await readShift()).expectedCash, await readCash()]).toEqual([26_000, -12_000]);
});

test.each([
  { enabled: true, availableProfit: 50_000, forCouriers: -4_000 },
  // Guests have paid for their delivery like for a dish.
  { enabled: false, availableProfit: 46_000, forCouriers: 0 },
])("couriers get what guests paid for deliveries, and only that, with prices for them: $enabled", async (delivery) => {
  const { enabled, availableProfit, forCouriers } = delivery;
  const storeId = `road-${enabled}`;
  await openStore(storeId, { deliveryPricing: { enabled } });
  const { ask, readShift, readCash, listFinances } = workIn(storeId);
  await ask("restaurantShiftOpen", { openingCash: 50_000 });
  const payOut = { movementType: "pay_out", purpose: "couriers", amount: 4_000, reason: "Domicilios de Wilmar" };
  await ask("restaurantShiftRecordCashMovement", payOut);
  expect([(await readShift()).expectedCash, await readCash()]).toEqual([46_000, -4_000]);
  const finances = await listFinances();
  expect(buildOwnDeliveryWalletLedger({ records: [], finances }).balance).toBe(forCouriers);
  const earned = { profit: 50_000, cost: 0, tips: 0 };
  expect(sumAvailable(earned, listCountedMovements(finances, []))).toMatchObject({ availableProfit });
});

test("whoever takes money out says what for: expenses lower the profit, tips do not, and purchases are entered later", async () => {
  await openStore("stall");
  const { ask, readCash, listFinances } = workIn("stall");
  await ask("restaurantShiftOpen", { openingCash: 50_000 });
  const payOut = { movementType: "pay_out", amount: 10_000, reason: "Algo" };
  for (const purpose of ["expense", "tips", "purchase", "change", undefined])
    await ask("restaurantShiftRecordCashMovement", { ...payOut, purpose });
  await ask("restaurantShiftRecordCashMovement", { ...payOut, movementType: "pay_in", purpose: "expense" });
  // The purchase was cheaper.
  const change = { movementType: "pay_in", purpose: "purchase", amount: 2_000, reason: "Vuelto" };
  await ask("restaurantShiftRecordCashMovement", change);
  expect(await readCash()).toBe(-38_000);
  const finances = await listFinances();
  const earned = { profit: 30_000, cost: 0, tips: 10_000 };
  const available = sumAvailable(earned, listCountedMovements(finances, []));
  expect(available).toMatchObject({ availableProfit: 20_000, availableCapital: 0 });
  expect(listOpenPayouts(finances)).toMatchObject([{ reason: "Algo", amount: 8_000 }]);
});
