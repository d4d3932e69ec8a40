import { afterAll, expect, test } from "vitest";
import { mergeFinanceSalesAndPaidOrders } from "../../src/core/rules/financeRecords";
import { roundTo, sum } from "../../src/core/rules/rounding";
import { getSaleItemsCost, getSaleNetProfit, getSaleNetRevenue } from "../../src/core/rules/saleFinance";
import { getTurnCash } from "../../src/finance/drawer/turnCash";
import type { FinanceSale } from "../../src/finance/records/financeRecord";
import { listSaleShares } from "../../src/finance/wallets/saleWallets";
import { buildWalletAccountRecord } from "../../src/finance/wallets/walletAccountRecord";
import {
  type AccountCheck,
  RESTAURANT_SPLIT_STRATEGIES,
  type RestaurantAccount,
} from "../../src/restaurant/account/restaurantAccount";
import { asInCloud } from "../asInCloud";
import { Database } from "../database";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { findRestaurant, type Restaurant } from "../restaurant/openRestaurant";
import {
  addRestaurantOrder,
  changeRestaurantOrder,
  describeStatus,
  findRestaurantOrder,
  type NewOrder,
} from "../restaurant/restaurantOrders";
import { SERVICE_REQUESTS } from "../restaurant/serviceRequests";
import { TABLE_COLLECTION } from "../restaurant/tables";
import { callFrom } from "../testing/callFrom";
import { letDeviceIn } from "../testing/letDeviceIn";
import { inventoryFunctions } from "./inventory";
import { restaurantAccountFunctions as functions } from "./restaurantAccounts";

const database = await Database.open();
afterAll(() => database.close());

const place = { ownerUid: "ana", storeId: "s1" };
const prices = { soup: 18_000, fish: 33_333, wine: 50_000 };
const costs = { soup: 6_000, fish: 14_000, wine: 21_000 };
type Dish = keyof typeof prices;

await database.change((draft) => {
  const account = new PlainDocuments(draft, accountDataPath("ana"));
  const loyalty = { enabled: true, earnPoints: 1, earnSpendUnit: 1_000, pointValue: 100, minimumRedemptionPoints: 10 };
  const restaurant = { enabled: true, loyalty };
  account.set("stores", "s1", { businessType: "restaurant", cashierMode: true, restaurant });
  account.set("customers", "eva", { storeId: "s1", name: "Eva" });
  const savings = { storeId: "s1", walletId: "savings", name: "Ahorros", openingBalance: 0, profile: null };
  account.set("finances", "savings", buildWalletAccountRecord({ ...savings, color: "", iconLabel: "" }));
  for (const id of Object.keys(prices) as Dish[]) {
    account.set("inventory", id, { storeId: "s1", name: id, stock: 9_999, price: prices[id], cost: costs[id] });
  }
});

const inRestaurant = <Result>(work: (restaurant: Restaurant) => Result): Promise<Result> =>
  database.change(
    asInCloud((draft) => {
      const restaurant = findRestaurant(draft, place);
      if (!restaurant) throw new Error("It is no restaurant.");
      return work(restaurant);
    }),
  );

const takeOrder = (tableId: string, dishes: Partial<Record<Dish, number>>, details: PlainRecord = {}) =>
  inRestaurant((restaurant) => {
    const lines = (Object.entries(dishes) as [Dish, number][]).map(([productId, quantity]) => ({
      productId,
      name: productId,
      price: prices[productId],
      cost: costs[productId],
      quantity,
    }));
    const order = { restaurantSource: "table", tableId, tableLabel: `Mesa ${tableId}`, ...details };
    return addRestaurantOrder(restaurant, { lines, details: order as NewOrder["details"] });
  });

const move = (orderId: string, status: Parameters<typeof describeStatus>[0]) =>
  inRestaurant((restaurant) => changeRestaurantOrder(restaurant, orderId, describeStatus(status), { reason: "test" }));

const readOrder = (orderId: string) => inRestaurant((restaurant) => findRestaurantOrder(restaurant, orderId).order);

type Answer = PlainRecord & { account: RestaurantAccount; loyaltyAccount: { availablePoints: number } };

const ask = (name: string, request: PlainRecord) =>
  callFrom("10.0.0.1", { database, functions, caller: { uid: "ana", provider: "google.com" } }, name, {
    ...place,
    profileId: "till",
    ...request,
  }) as Promise<Answer>;

let keyCount = 0;
const newKey = () => `key-${keyCount++}`;

function pay(orderId: string, check: Pick<AccountCheck, "id">, amount: number, more: PlainRecord = {}) {
  const breakdown = [{ method: "cash", amount, reference: "" }];
  return ask("restaurantAccountRecordPayment", {
    orderId,
    checkId: check.id,
    breakdown,
    idempotencyKey: newKey(),
    ...more,
  });
}

const listSales = (accountId: string) =>
  inRestaurant(({ account }) =>
    account.find("sales", { storeId: "s1", restaurantAccountId: accountId }).map(([id, sale]) => ({ ...sale, id })),
  );

const countFinances = async (accountId: string) => {
  const sales = await listSales(accountId);
  const orders = await inRestaurant(({ account }) =>
    account.find("orders", { storeId: "s1", restaurantAccountId: accountId }).map(([id, order]) => ({ ...order, id })),
  );
  return mergeFinanceSalesAndPaidOrders(sales, orders) as PlainRecord[];
};
const add = (rows: readonly PlainRecord[], read: (row: PlainRecord) => number) => roundTo(sum(rows.map(read)), 2);

test("a cashier takes off what the store lets them, and keeps what an administrator took off", async () => {
  const { id: orderId } = await takeOrder("limit", { wine: 2 });
  await inRestaurant(({ account }) => {
    account.update("stores", "s1", { cashierMaxDiscount: 10 });
    const permissions = ["restaurant_accounts_manage"];
    account.set("profiles", "cashier", { storeId: "s1", name: "Luis", role: "cashier", permissions });
  });
  const takeOff = (profileId: string, discountAmount: number) =>
    ask("restaurantAccountConfigure", { profileId, orderId, strategy: "shared", discountAmount, reason: "Cortesía" });
  await takeOff("cashier", 10_000);
  await expect(takeOff("cashier", 10_001)).rejects.toThrow("supera el máximo autorizado para Caja");
  await takeOff("till", 40_000);
  expect((await takeOff("cashier", 40_000)).account).toMatchObject({ balanceDue: 60_000 });
});

test("a till reads in what proportion an account is divided", async () => {
  const { id: orderId } = await takeOrder("parts", { soup: 1, wine: 1 });
  const targets = [2, 1].map((proportion, place) => ({ id: `check-${place + 1}`, guestName: "", proportion }));
  const { account } = await ask("restaurantAccountConfigure", { orderId, strategy: "proportion", targets });
  expect(account.checks.map(({ proportion, balanceDue }) => [proportion, balanceDue])).toEqual([
    [2, 45_333],
    [1, 22_667],
  ]);
});

test.each(["constructor", "__proto__", "toString"])("no check has the id %j, which every object knows", async (id) => {
  const { id: orderId } = await takeOrder(`named-${id}`, { soup: 1, wine: 1 });
  const targets = [id, "check-2"].map((checkId) => ({ id: checkId, guestName: "", proportion: 1 }));
  const divide = ask("restaurantAccountConfigure", { orderId, strategy: "equal", targets });
  await expect(divide).rejects.toThrow("un código que no se puede usar");
  expect(await readOrder(orderId)).toMatchObject({ balanceDue: 68_000 });
});

test("a table's rounds are one account, and what was paid at one till can't be paid at another", async () => {
  const first = await takeOrder("1", { soup: 1 });
  const round = await takeOrder("1", { wine: 1 });
  expect(round).toMatchObject({ balanceDue: 68_000, total: 50_000 });
  expect(await readOrder(first.id)).toMatchObject({ balanceDue: 68_000, paid: false });
  await move(first.id, "served");

  const check = { id: "check-1" };
  const payment = { tipAccepted: true, tipAmount: 6_800, settleViaPos: true, idempotencyKey: "till-1" };
  const answers = await Promise.all([1, 2].map(() => pay(first.id, check, 74_800, payment)));
  expect(answers[0]).toEqual(answers[1]);
  expect(answers[0]).toMatchObject({ paid: true, balanceDue: 0, saleCreated: true, restaurantStatus: "closed" });
  await expect(pay(first.id, check, 74_800)).rejects.toThrow("ya está pagada");

  // The wine hasn't been served yet. Its order closes when it is on the table.
  expect(await readOrder(round.id)).toMatchObject({ restaurantStatus: "received", paid: true, balanceDue: 0 });
  const counted = await countFinances(first.id);
  expect(counted).toHaveLength(1);
  expect(counted[0]).toMatchObject({ total: 74_800, tipAmount: 6_800, paymentMethod: "Efectivo" });
  // The finances show what was sold, what it had cost and the profit, without the staff's tip.
  expect([getSaleNetRevenue, getSaleItemsCost, getSaleNetProfit].map((read) => add(counted, read))).toEqual([
    68_000, 27_000, 41_000,
  ]);
});

test("nobody on the staff lowers what guests have paid behind their account's back", async () => {
  const { id } = await takeOrder("hatch", { wine: 1 });
  const { saleId } = await pay(id, { id: "check-1" }, prices.wine);
  const profile = { id: "cook", role: "sales", permissions: ["restaurant_orders_view", "restaurant_orders_prepare"] };
  await letDeviceIn({ database }, { ...place, deviceUid: "kitchen-phone", profile });
  for (const data of [{ total: 1_000 }, { status: "canceled", canceledAt: new Date().toISOString() }]) {
    const writes = [{ collectionName: "sales", id: saleId, mode: "update", data }];
    const request = { ...place, idempotencyKey: newKey(), writes, inventoryDeltas: [] };
    const caller = { uid: "kitchen-phone", provider: "anonymous" as const };
    const change = callFrom(
      "10.0.0.1",
      { database, functions: inventoryFunctions, caller },
      "inventoryCommitMutation",
      request,
    );
    await expect(change).rejects.toMatchObject({ status: "PERMISSION_DENIED" });
  }
  expect(await listSales(id)).toMatchObject([{ total: prices.wine }]);
});

test("an owner who has chosen no profile takes money by their own name, and in their own turn if there are any", async () => {
  await inRestaurant(({ account }) => {
    account.set("profiles", "ana-owner", { storeId: "s1", name: "Ana", isOwner: true });
    account.set("shifts", "ana-turn", { storeId: "s1", profileId: "ana-owner", status: "open" });
  });
  for (const [cashierMode, shiftId] of [
    // The turn is still open when the store no longer works with them.
    [false, "general"],
    [true, "ana-turn"],
  ] as const) {
    await inRestaurant(({ account }) => account.update("stores", "s1", { cashierMode }));
    const { id: orderId } = await takeOrder(`owner-${shiftId}`, { soup: 1 });
    await pay(orderId, { id: "check-1" }, 18_000, { profileId: "" });
    expect(await listSales(orderId)).toMatchObject([{ profileNameSnapshot: "Ana", shiftId }]);
  }
});

test("money that a guest gets back is missing from the turn that gives it, whenever and to whom they had paid", async () => {
  const openTurns = (...profileIds: string[]) =>
    inRestaurant(({ account, draft: { now: startTime } }) => {
      for (const profileId of profileIds) {
        account.set("shifts", `of-${profileId}`, { storeId: "s1", profileId, status: "open", startTime });
      }
    });
  const countDrawers = () =>
    inRestaurant(({ account }) => {
      const [sales, shifts] = (["sales", "shifts"] as const).map((name) =>
        account.find(name, { storeId: "s1" }).map(([id, row]) => ({ ...row, id })),
      ) as [{ id: string }[], { id: string }[]];
      const records = { storeSales: sales, allSales: sales, orders: [], layaways: [], storeFinances: [], shifts };
      return ["of-luis", "of-rosa"].map((id) =>
        getTurnCash({ ...shifts.find((shift) => shift.id === id), id }, records),
      );
    });
  const payTo = async (profileId: string) => {
    const { id: orderId } = await takeOrder(newKey(), { soup: 1 });
    const { account } = await pay(orderId, { id: "check-1" }, 18_000, { profileId });
    return { orderId, paymentId: account.payments[0]?.id };
  };
  const giveBack = (paid: PlainRecord, amount: number, more: PlainRecord = {}) =>
    ask("restaurantAccountReversePayment", {
      ...paid,
      ...more,
      profileId: "rosa",
      amount,
      reason: "Frío",
      idempotencyKey: newKey(),
    });

  const early = await payTo("luis");
  await openTurns("luis", "rosa");
  const [one, other, own] = [await payTo("luis"), await payTo("luis"), await payTo("rosa")];
  for (const [paid, amount] of [
    [early, 8_000],
    [one, 5_000],
    [other, 18_000],
    [own, 3_000],
  ] as const) {
    await giveBack(paid, amount);
  }
  expect(await countDrawers()).toMatchObject([
    { cashSales: 36_000, cashRefunds: 0, otherSales: 0 },
    { cashSales: 15_000, cashRefunds: 31_000, otherSales: 0 },
  ]);
  // Luis had never got the rest.
  await giveBack(one, 13_000, { reversalType: "void" });
  expect(await countDrawers()).toMatchObject([{ expectedCash: 23_000 }, { expectedCash: -16_000 }]);
});

test("who has paid the whole account waits for no bill any more, but still for the waiter", async () => {
  const { id: orderId } = await takeOrder("bill", { soup: 1 });
  // More tables than a payment may read.
  await database.change((draft) => {
    const root = new PlainDocuments(draft, "");
    for (let count = 0; count < 500; count++) root.set(TABLE_COLLECTION, `hall-${count}`, { ...place });
    root.set(TABLE_COLLECTION, "joined", { ...place, joinedAccountId: orderId });
  });
  await inRestaurant(({ account }) => {
    for (const [requestType, tableId] of [
      ["check", "bill"],
      ["check", "joined"],
      ["waiter", "bill"],
      ["check", "neighbours"],
    ]) {
      account.set(SERVICE_REQUESTS, `${tableId}-${requestType}`, {
        storeId: "s1",
        status: "open",
        tableId,
        requestType,
      });
    }
  });
  const listWaiting = () =>
    inRestaurant(({ account }) =>
      account
        .find(SERVICE_REQUESTS, { status: "open" })
        .map(([id]) => id)
        .sort(),
    );
  await pay(orderId, { id: "check-1" }, 8_000);
  expect(await listWaiting()).toEqual(["bill-check", "bill-waiter", "joined-check", "neighbours-check"]);
  await pay(orderId, { id: "check-1" }, 10_000);
  expect(await listWaiting()).toEqual(["bill-waiter", "neighbours-check"]);
});

test("what is given back is owed again, and the table's next guests have nothing to do with it", async () => {
  const order = await takeOrder("2", { wine: 1 });
  await move(order.id, "served");
  const { account } = await pay(order.id, { id: "check-1" }, 50_000);
  const reversal = { orderId: order.id, paymentId: account.payments[0]?.id, reason: "Cobro errado" };
  const reverse = (amount: number) =>
    ask("restaurantAccountReversePayment", { ...reversal, amount, idempotencyKey: `back-${amount}` });
  const reversed = await reverse(20_000);
  expect(await reverse(20_000)).toEqual(reversed);
  expect(reversed).toMatchObject({ balanceDue: 20_000, restaurantStatus: "awaiting_payment" });
  expect(add(await countFinances(order.id), ({ total }) => Number(total))).toBe(30_000);
  // Where the till's turn was counted meanwhile, the money comes out of a later one.
  expect(await countFinances(order.id)).toMatchObject([{ cashChanges: [{ amount: -20_000 }] }]);
  await expect(reverse(30_001)).rejects.toThrow("supera");

  const next = await takeOrder("2", { soup: 1 });
  expect(next).toMatchObject({ restaurantAccountId: next.id, balanceDue: 18_000 });
  await reverse(30_000);
  expect(await countFinances(order.id)).toEqual([]);
});

test("a payment for parts of dishes gives no discount of a hundredth", async () => {
  const order = await takeOrder("6", { wine: 1, fish: 1 });
  const check = { id: "check-1" };
  for (const amount of [20_000, 11_111]) await pay(order.id, check, amount);
  const { balanceDue } = await pay(order.id, check, 10_000);
  await pay(order.id, check, Number(balanceDue));
  const sales: PlainRecord[] = await listSales(order.id);
  expect(sales.map(({ discountAmount, serviceChargeAmount }) => [discountAmount, serviceChargeAmount])).toEqual(
    sales.map(() => [0, 0]),
  );
  expect(add(sales, ({ subtotal }) => Number(subtotal))).toBe(83_333);
});

test("whoever pays a third of a bill has no discount nor charge of a peso", async () => {
  const { id: orderId } = await takeOrder("thirds", { wine: 1 });
  const targets = [1, 2, 3].map((place) => ({ id: `check-${place}`, guestName: "" }));
  const { account } = await ask("restaurantAccountConfigure", { orderId, strategy: "equal", targets });
  for (const check of account.checks) await pay(orderId, check, Number(check.balanceDue));
  const sales: PlainRecord[] = await listSales(orderId);
  const amounts = sales.map(({ subtotal, discountAmount, serviceChargeAmount }) =>
    [subtotal, discountAmount, serviceChargeAmount].join(),
  );
  expect(amounts.sort()).toEqual(["16666,0,0", "16667,0,0", "16667,0,0"]);
});

test("a payment in several ways lies where each part of it arrived", async () => {
  const order = await takeOrder("5", { soup: 1 });
  const parts = { card: 5_000, transfer: 7_000, cash: 6_000 };
  const breakdown = Object.entries(parts).map(([method, amount]) => ({ method, amount }));
  const { saleId } = await pay(order.id, { id: "check-1" }, 0, { breakdown, financeWalletId: "savings" });
  const [sale] = await listSales(order.id);
  expect(sale).toMatchObject({ id: saleId, paymentMethod: "Mixto", financeWalletName: "Ahorros" });
  const shares = listSaleShares(sale as FinanceSale).map(({ walletId, amount }) => `${walletId} ${amount}`);
  expect(shares).toEqual(["card 5000", "savings 7000", "cash 6000"]);
});

test("a guest's order that is paid online arrives paid, and its money counts once", async () => {
  const details = { restaurantSource: "delivery", paid: true, paymentMethod: "Wompi", total: 23_000 };
  const shipping = { enabled: true, amount: 5_000 };
  const order = await takeOrder("", { soup: 1 }, { ...details, shipping });
  expect(order).toMatchObject({ paid: true, balanceDue: 0, paymentStatus: "paid", restaurantAccountId: order.id });
  const counted = await countFinances(order.id);
  expect(counted).toMatchObject([{ total: 23_000, subtotal: 18_000, paymentMethod: "Tarjeta", discountAmount: 0 }]);
  expect(add(counted, getSaleNetProfit)).toBe(12_000);
});

test("points are given for what is paid in full, pay a part of the next check, and go with a payment that is given back", async () => {
  const link = { customerId: "eva", expectedCustomerId: "", consentAccepted: true };
  const first = await takeOrder("3", { wine: 2 });
  const ofCheck = (orderId: string) => ({ orderId, checkId: "check-1", actionId: newKey() });
  await expect(
    ask("restaurantLoyaltyLinkCheck", { ...ofCheck(first.id), ...link, consentAccepted: false }),
  ).rejects.toThrow("aceptar");
  await ask("restaurantLoyaltyLinkCheck", { ...ofCheck(first.id), ...link });
  const { account, loyaltyAward } = await pay(first.id, { id: "check-1" }, 100_000);
  expect(loyaltyAward).toEqual({ grossPoints: 100 });

  const next = await takeOrder("4", { soup: 1 });
  await ask("restaurantLoyaltyLinkCheck", { ...ofCheck(next.id), ...link });
  await expect(ask("restaurantLoyaltyRedeem", { ...ofCheck(next.id), points: 91 })).rejects.toThrow(
    "no se puede redimir",
  );
  const redeemed = await ask("restaurantLoyaltyRedeem", { ...ofCheck(next.id), points: 60 });
  expect(redeemed).toMatchObject({ balanceDue: 12_000, loyaltyAccount: { availablePoints: 40 } });
  await expect(ask("restaurantAccountConfigure", { orderId: next.id, strategy: "shared" })).rejects.toThrow("puntos");

  // Sixty of the points are already spent, so they can't be taken back.
  const reversal = { orderId: first.id, paymentId: account.payments[0]?.id, amount: 100_000, reason: "Error" };
  const reversed = await ask("restaurantAccountReversePayment", { ...reversal, idempotencyKey: newKey() });
  expect(reversed.loyaltyReversal).toEqual({ points: 40 });
  const returned = await ask("restaurantLoyaltyCancelRedemption", ofCheck(next.id));
  expect(returned).toMatchObject({ balanceDue: 18_000, loyaltyAccount: { availablePoints: 60 } });
});

test("points that were given stay as they are when the programme changes, also for the others at the table", async () => {
  const setProgramme = (earnPoints: number) =>
    inRestaurant(({ account }) => account.update("stores", "s1", { "restaurant.loyalty.earnPoints": earnPoints }));
  await inRestaurant(({ account }) => account.set("customers", "noel", { storeId: "s1", name: "Noel" }));
  await setProgramme(2);
  const { id: orderId } = await takeOrder("december", { wine: 2 });
  const halves = ["check-1", "check-2"].map((id) => ({ id, proportion: 1 }));
  await ask("restaurantAccountConfigure", { orderId, strategy: "equal", targets: halves });
  const link = { customerId: "noel", expectedCustomerId: "", consentAccepted: true, actionId: newKey() };
  await ask("restaurantLoyaltyLinkCheck", { orderId, checkId: "check-1", ...link });
  expect((await pay(orderId, { id: "check-1" }, 50_000)).loyaltyAward).toEqual({ grossPoints: 100 });
  await setProgramme(1);
  await pay(orderId, { id: "check-2" }, 50_000);
  const { account } = await ask("restaurantLoyaltyGetAccount", { customerId: "noel" });
  expect(account).toMatchObject({ availablePoints: 100 });
});

test("whoever gives back what a closed year has counted is told to note it in the finances", async () => {
  const { id: orderId } = await takeOrder("new-year", { soup: 1 });
  const { account, saleId } = await pay(orderId, { id: "check-1" }, 18_000);
  const giveBack = () => {
    const reversal = { orderId, paymentId: account.payments[0]?.id, amount: 5_000, reason: "Estaba fría" };
    return ask("restaurantAccountReversePayment", { ...reversal, idempotencyKey: newKey() });
  };
  expect(await giveBack()).toMatchObject({ isOfClosedYear: false });
  await inRestaurant(({ account: documents, draft }) => {
    documents.update("stores", "s1", { financesClosedAt: draft.now });
    documents.delete("sales", String(saleId));
  });
  expect(await giveBack()).toMatchObject({ isOfClosedYear: true });
  await inRestaurant(({ account: documents }) => documents.update("stores", "s1", { financesClosedAt: "" }));
});

/** Draws random numbers that are the same each time for the same seed. */
function createDice(seed: number) {
  let state = seed;
  return (count: number) => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return Math.floor((state / 2 ** 32) * count);
  };
}

test.each([1, 2, 3, 4, 5, 6])(
  "evening %i: what was ordered is what checks ask for, and what was paid is what sales hold",
  async (seed) => {
    const roll = createDice(seed);
    const pick = <Choice>(choices: readonly Choice[]) => choices[roll(choices.length)] as Choice;
    const tableId = `evening-${seed}`;
    const first = await takeOrder(tableId, { soup: 2, fish: 1, wine: 1 });
    const orders = [first];
    let view = (await readOrder(first.id)).account as RestaurantAccount;
    const accountId = first.id;

    /**
     * Asks once or several times with the same key, as after lost answers. The request may be impossible, since another
     * till's list can be old.
     */
    const tryAt = async (name: string, request: PlainRecord) => {
      const asked = { orderId: pick(orders).id, idempotencyKey: newKey(), actionId: newKey(), ...request };
      const answers = await Promise.allSettled(Array.from({ length: 1 + roll(3) }, () => ask(name, asked)));
      for (const answer of answers)
        if (answer.status === "rejected") expect(answer.reason).toBeInstanceOf(ServiceError);
    };

    const compare = async () => {
      view = (await readOrder(first.id)).account as RestaurantAccount;
      const stored = await inRestaurant((restaurant) =>
        orders.map(({ id }) => findRestaurantOrder(restaurant, id).stored),
      );
      const served = stored.filter(({ restaurantStatus }) => restaurantStatus !== "canceled");
      expect(view.originalTotal).toBe(add(served, ({ total }) => Number(total)));
      expect(add(view.checks as unknown as PlainRecord[], ({ subtotal }) => Number(subtotal))).toBe(view.originalTotal);
      const due = view.originalTotal - view.discountAmount + view.chargeAmount;
      const paid = view.paidAmount - view.refundedAmount;
      expect((view.balanceDue ?? 0) - view.overpaidAmount).toBe(due - (paid - view.tipAmount));
      expect(view.checks.every(({ balanceDue }) => Number.isInteger(balanceDue) && Number(balanceDue) >= 0)).toBe(true);
      const counted = await countFinances(accountId);
      expect(add(counted, ({ total }) => Number(total))).toBe(paid);
      expect(add(counted, ({ tipAmount }) => Number(tipAmount))).toBe(view.tipAmount);
      // The store's accounts hold the whole amount.
      const shares = counted.flatMap((sale) => listSaleShares(sale as FinanceSale));
      expect(roundTo(sum(shares.map(({ amount }) => amount)), 2)).toBe(paid);
      return counted;
    };

    const payCheck = (check: AccountCheck, isWhole: boolean) => {
      const balance = check.balanceDue ?? 0;
      const tipAmount = pick([0, 0, 1_000, 3_333]);
      const amount = isWhole ? balance + tipAmount : Math.max(1, Math.floor((balance * roll(100)) / 100));
      const cash = roll(amount + 1);
      const breakdown = [
        { method: "cash", amount: cash },
        { method: pick(["card", "transfer"]), amount: amount - cash },
      ].filter((part) => part.amount > 0);
      const payment = { checkId: check.id, breakdown, tipAccepted: tipAmount > 0, tipAmount, settleViaPos: isWhole };
      return tryAt("restaurantAccountRecordPayment", payment);
    };

    const happenings = [
      async () => {
        orders.push(await takeOrder(tableId, { [pick(["soup", "fish", "wine"])]: 1 + roll(3) }));
      },
      async () => {
        const open = orders.slice(1);
        if (open.length) await move(pick(open).id, pick(["canceled", "served"]));
      },
      () => {
        const targets = Array.from({ length: 1 + roll(4) }, (_, place) => ({
          id: `check-${place + 1}`,
          guestName: `Guest ${place}`,
          proportion: 1 + roll(5),
          amount: place ? 0 : view.originalTotal,
        }));
        const lineAssignments = view.lines.map(({ id }) => ({ lineId: id, checkId: pick(targets).id }));
        const adjusted = { discountAmount: pick([0, 5_001]), chargeAmount: pick([0, 777]), reason: "Cortesía" };
        const { id: strategy } = pick(RESTAURANT_SPLIT_STRATEGIES);
        return tryAt("restaurantAccountConfigure", { strategy, targets, lineAssignments, ...adjusted });
      },
      () => payCheck(pick(view.checks), false),
      () => payCheck(pick(view.checks), true),
      async () => {
        const payment = view.payments.length ? pick(view.payments) : undefined;
        if (!payment) return;
        const amount = pick([payment.amount, Math.ceil(payment.amount / 3)]);
        const reversal = { paymentId: payment.id, amount, reversalType: pick(["refund", "void"]), reason: "Error" };
        await tryAt("restaurantAccountReversePayment", reversal);
      },
    ];
    for (let step = 0; step < 40; step++) {
      const staleView = view;
      await pick(happenings)();
      await compare();
      if (roll(4) === 0) view = staleView;
    }

    await compare();
    for (const order of orders) {
      const { restaurantStatus, paid } = await readOrder(order.id);
      if (restaurantStatus !== "canceled") await move(order.id, paid ? "closed" : "served");
    }
    for (const check of view.checks) {
      if (check.balanceDue) await pay(first.id, check, check.balanceDue, { settleViaPos: true });
    }
    const counted = await compare();
    expect(view.balanceDue).toBe(0);
    for (const order of orders) {
      expect(["closed", "canceled"]).toContain((await readOrder(order.id)).restaurantStatus);
    }
    const dishCost = await inRestaurant((restaurant) =>
      sum(
        orders
          .map(({ id }) => findRestaurantOrder(restaurant, id).stored)
          .filter(({ restaurantStatus }) => restaurantStatus !== "canceled")
          .map(({ items }) => getSaleItemsCost({ items })),
      ),
    );
    expect(Math.abs(add(counted, getSaleItemsCost) - dishCost)).toBeLessThan(1);
  },
);
