/*
 * Checks what happens to checks, payments, points and sales when a restaurant account changes
 * after somebody has paid, redeemed or left. The tests send requests to the backend functions
 * through small helpers, then read the balances from the stored order or the points from the
 * loyalty function. They share one database and one store, set up once below, and stay apart
 * mainly by using different tables and guests. Amounts follow from two prices, soup at 20,000 and
 * beer at 8,000, and from the loyalty rates of the setup.
 */
import { afterAll, afterEach, expect, test, vi } from "vitest";
import type { RestaurantAccount } from "../../../src/restaurant/account/restaurantAccount";
import { Database } from "../../database";
import type { PlainRecord } from "../../firestore/values";
import { restaurantAccountFunctions } from "../../functions/restaurantAccounts";
import { restaurantOrderFunctions } from "../../functions/restaurantOrders";
import { restaurantTableFunctions } from "../../functions/restaurantTables";
import { accountDataPath, PlainDocuments } from "../../plainDocuments";
import { toStoreKey } from "../../storePlace";
import { callFrom } from "../../testing/callFrom";
import { findRestaurant } from "../openRestaurant";
import { addRestaurantOrder } from "../restaurantOrders";
import { TABLE_COLLECTION } from "../tables";
import { addGuestChecks } from "./guestChecks";
import { POINTS_TABLE } from "./loyaltyPoints";

const database = await Database.open();
afterAll(() => database.close());
// One test below fakes the clock; without this, later tests would run at its shifted time.
afterEach(() => vi.useRealTimers());

const functions = { ...restaurantAccountFunctions, ...restaurantOrderFunctions, ...restaurantTableFunctions };
const place = { ownerUid: "ana", storeId: "s1" };
const prices = { soup: 20_000, beer: 8_000 };
const tables =
  "own void off seats left cold shared returned lacking back tip named twice next again cooked owing".split(" ");

await database.change((draft) => {
  const [account, root] = [new PlainDocuments(draft, accountDataPath("ana")), new PlainDocuments(draft, "")];
  // A point pays 100 and is earned for each 1,000 spent, so 50 points take 5,000 off a bill, and
  // paying 20,000 earns 20. Points may cover a whole bill.
  const redemption = { pointValue: 100, minimumRedemptionPoints: 10, maximumRedemptionPercent: 100 };
  const loyalty = { enabled: true, earnPoints: 1, earnSpendUnit: 1_000, ...redemption };
  account.set("stores", "s1", { businessType: "restaurant", restaurant: { enabled: true, loyalty } });
  for (const [id, price] of Object.entries(prices)) {
    account.set("inventory", id, { storeId: "s1", name: id, price, stock: 90 });
  }
  for (const tableId of tables) {
    root.set(TABLE_COLLECTION, tableId, { ...place, tableCode: tableId });
    // Each test has a guest of its own.
    account.set("customers", tableId, { storeId: "s1", name: tableId });
    // Points are kept outside the account's documents, under the store's key, so they need a draft
    // write of their own. The expected counts below start from these 100.
    draft.set(POINTS_TABLE, `${toStoreKey(place)}/${tableId}`, { availablePoints: 100, movements: [] });
  }
});

let keyCount = 0;

type Answer = PlainRecord & { orderId: string; account: RestaurantAccount & { availablePoints: number } };

const ask = (name: string, request: PlainRecord) => {
  // Every request gets a new key, so two equal payments in one test count as two and not as a
  // repeat of the first.
  const key = `key-${keyCount++}`;
  const keyed = { ...place, idempotencyKey: key, actionId: key, ...request };
  return callFrom(
    "",
    { database, functions, caller: { uid: "ana", provider: "google.com" } },
    name,
    keyed,
  ) as Promise<Answer>;
};

type Dish = { productId: keyof typeof prices; quantity: number; seatLabel?: string };

const takeOrder = async (tableId: string, items: Dish[]) =>
  (await ask("restaurantStaffCreateOrder", { tableId, guestCount: 2, items })).orderId;

const pay = (orderId: string, checkId: string, amount: number) =>
  ask("restaurantAccountRecordPayment", { orderId, checkId, breakdown: [{ method: "cash", amount }] });

const link = (orderId: string, customerId: string, checkId = "check-1") =>
  ask("restaurantLoyaltyLinkCheck", {
    orderId,
    checkId,
    customerId,
    expectedCustomerId: "",
    consentAccepted: true,
  });

const redeem = (orderId: string, points: number, checkId = "check-1") =>
  ask("restaurantLoyaltyRedeem", { orderId, checkId, points });

const countPoints = async (customerId: string) =>
  (await ask("restaurantLoyaltyGetAccount", { customerId })).account.availablePoints;

/**
 * An order without an account reads as one without checks, so a comparison of balances fails with
 * a readable difference.
 */
const readAccount = async (orderId: string) => {
  const order = await database.change((draft) =>
    new PlainDocuments(draft, accountDataPath("ana")).get("orders", orderId),
  );
  return (order?.account ?? { checks: [] }) as RestaurantAccount;
};

/**
 * Maps each check's label to what it still owes. Seat labels become object keys, which is why the
 * tests can write them as the numbers 1 and 2.
 */
const readChecks = async (orderId: string) =>
  Object.fromEntries((await readAccount(orderId)).checks.map(({ label, balanceDue }) => [label, balanceDue]));

/** Orders one of a dish on a guest's own phone. All of these guests have asked for a check of their own. */
const orderAsGuests = (
  tableId: string,
  names: string[],
  dish: { productId: Dish["productId"]; sharedItem?: boolean },
) =>
  database.change((draft) => {
    const restaurant = findRestaurant(draft, place);
    if (!restaurant) throw new Error("It is no restaurant.");
    // A shared dish names no guest, so that it isn't put on one person's check; any other dish
    // belongs to the first name.
    const line = { ...dish, price: prices[dish.productId], quantity: 1, guestName: dish.sharedItem ? "" : names[0] };
    const details = { restaurantSource: "table", tableId } as const;
    const order = addRestaurantOrder(restaurant, { lines: [line], details });
    // The order has to come first, since it yields the id of the account that the guest checks are
    // added to.
    addGuestChecks(restaurant, String(order.restaurantAccountId), { names, seatedNames: names });
    return order.id;
  });

test("points and payments stay with the table's check when a guest there orders on their own", async () => {
  const orderId = await takeOrder("own", [{ productId: "soup", quantity: 1 }]);
  await link(orderId, "own");
  await redeem(orderId, 50);
  await pay(orderId, "check-1", 5_000);
  await orderAsGuests("own", ["Ana"], { productId: "beer" });
  // The soup's 20,000 less 5,000 in points and 5,000 in cash leaves 10,000. The beer is owed by
  // Ana alone.
  expect(await readChecks(orderId)).toEqual({ "Cuenta común": 10_000, Ana: 8_000 });
  // The common check now goes by another id than the check-1 that was linked and paid above.
  await pay(orderId, "table-check", 10_000);
  // Half of the 100 points were spent, and the 15,000 paid in money earns 15. The part paid with
  // points earns nothing.
  expect(await countPoints("own")).toBe(50 + 15);
});

test("points go back to their guest when nothing is left for them to pay", async () => {
  const orderId = await takeOrder("void", [{ productId: "beer", quantity: 1 }]);
  await link(orderId, "void");
  const other = await takeOrder("void", [{ productId: "soup", quantity: 1 }]);
  await redeem(orderId, 100);
  await ask("restaurantOrderUpdateStatus", { orderId: other, nextStatus: "canceled", reason: "Error" });
  // The 100 points had paid 10,000 of 28,000. With the soup canceled only 8,000 is owed, which
  // takes 80 points, so 20 come back.
  expect(await countPoints("void")).toBe(20);
  // Taking off the beer too leaves a bill of zero, so the other 80 points return.
  await ask("restaurantStaffCorrectOrder", { orderId, lineId: "line-1", quantity: 0, reason: "Se agotó" });
  expect(await countPoints("void")).toBe(100);
});

test("who has paid gets their points, too, when the rest is taken off the account", async () => {
  const orderId = await takeOrder("off", [
    { productId: "soup", quantity: 1 },
    { productId: "beer", quantity: 1 },
  ]);
  await link(orderId, "off");
  await pay(orderId, "check-1", 20_000);
  await ask("restaurantStaffCorrectOrder", { orderId, lineId: "line-2", quantity: 0, reason: "Se agotó" });
  // The 20,000 already paid covers all that remains, so the correction itself settles the account
  // and must grant the 20 points.
  expect(await countPoints("off")).toBe(120);
});

test("money that was given back keeps its time when the rest is taken off the account", async () => {
  const orderId = await takeOrder("twice", [
    { productId: "soup", quantity: 1 },
    { productId: "beer", quantity: 1 },
  ]);
  const { account } = await pay(orderId, "check-1", 20_000);
  const refund = { orderId, paymentId: account.payments[0]?.id, amount: 20_000, reason: "Cobro errado" };
  await ask("restaurantAccountReversePayment", refund);
  const readReturned = () =>
    database.change((draft) => {
      const sales = new PlainDocuments(draft, accountDataPath("ana"));
      return sales.get("sales", `restaurant-${account.payments[0]?.id}`)?.canceledAt;
    });
  const returnedAt = await readReturned();
  // Makes sure there is a time at all; otherwise the last comparison would also pass with two
  // missing values.
  expect(returnedAt).toEqual(expect.any(String));
  // The second payment lets the correction below settle the account, which must leave the first,
  // refunded sale as it was.
  await pay(orderId, "check-1", 20_000);
  await ask("restaurantStaffCorrectOrder", { orderId, lineId: "line-2", quantity: 0, reason: "Se agotó" });
  expect(await readReturned()).toBe(returnedAt);
});

test("who has paid their check owes nothing again when others order, although all share a discount", async () => {
  const soup = (seatLabel: string): Dish => ({ productId: "soup", quantity: 1, seatLabel });
  const orderId = await takeOrder("seats", [soup("1"), soup("2")]);
  await ask("restaurantAccountConfigure", { orderId, strategy: "seat", discountAmount: 4_000, reason: "Cortesía" });
  const { account } = await pay(orderId, "seat-1", 18_000);
  await takeOrder("seats", [soup("2")]);
  // The discount first gave each seat 2,000, so seat 1 paid 18,000 in full. Seat 2 now has two
  // soups less its 2,000. Splitting the 4,000 anew over three soups would leave seat 1 owing about
  // 667.
  expect(await readChecks(orderId)).toEqual({ 1: 0, 2: 38_000 });
  const refund = { orderId, paymentId: account.payments[0]?.id, amount: 5_000, reason: "La sopa llegó fría" };
  await ask("restaurantAccountReversePayment", refund);
  // Only the refunded 5,000 is owed again, and only by the seat that got it back.
  expect(await readChecks(orderId)).toEqual({ 1: 5_000, 2: 38_000 });
});

test("who gets their points back owes what these had paid, and others at the table don't", async () => {
  const orderId = await takeOrder("returned", [
    { productId: "beer", quantity: 1, seatLabel: "1" },
    { productId: "soup", quantity: 1, seatLabel: "2" },
  ]);
  await ask("restaurantAccountConfigure", { orderId, strategy: "seat" });
  await link(orderId, "returned", "seat-1");
  // 80 points pay for the whole beer, so seat 1 owes nothing until the redemption is canceled.
  await redeem(orderId, 80, "seat-1");
  await pay(orderId, "seat-2", 20_000);
  await takeOrder("returned", [{ productId: "beer", quantity: 1, seatLabel: "2" }]);
  await ask("restaurantLoyaltyCancelRedemption", { orderId, checkId: "seat-1" });
  // Seat 1 owes the 8,000 its points had paid. Seat 2 owes the same amount for another reason: the
  // beer it ordered after paying for its soup.
  expect(await readChecks(orderId)).toEqual({ 1: 8_000, 2: 8_000 });
});

test("the last to pay has nothing on their sale of a dish that three others have shared", async () => {
  const names = ["Ana", "Leo", "Eva"];
  const orderId = await orderAsGuests("shared", names, { productId: "soup", sharedItem: true });
  await takeOrder("shared", [{ productId: "beer", quantity: 1 }]);
  // 20,000 can't be split evenly among three, so the amounts are read from the checks. The common
  // check is left for last, as its sale is the one under test.
  for (const [name, amount] of Object.entries(await readChecks(orderId))) {
    if (name !== "Cuenta común") await pay(orderId, `guest-${name}`, Number(amount));
  }
  const { saleId } = await pay(orderId, "table-check", 8_000);
  const sale = await database.change((draft) =>
    new PlainDocuments(draft, accountDataPath("ana")).get("sales", String(saleId)),
  );
  // No fraction of the soup may end up here through rounding, since the three guests' sales
  // already hold all of it.
  expect(sale?.items).toMatchObject([{ productId: "beer", quantity: 1 }]);
});

/**
 * The amount is what the caller believes is owed; if the balance has changed since, the request is
 * refused. The last argument can add a profile to act as.
 */
const waive = (orderId: string, checkId: string, amount: number, more: PlainRecord = {}) =>
  ask("restaurantAccountWaiveRest", { orderId, checkId, amount, reason: "Se fueron sin pagar", ...more });

/**
 * Takes an order through every step to served. The tests that expect an account to leave the open
 * orders do this before the last payment, since a paid order that isn't served stays open.
 */
const serve = async (orderId: string) => {
  for (const nextStatus of ["preparing", "ready", "served"]) {
    await ask("restaurantOrderUpdateStatus", { orderId, nextStatus });
  }
};

const listOpenOrders = async () =>
  database.change((draft) => {
    const open = new PlainDocuments(draft, accountDataPath("ana")).find("orders", {
      storeId: "s1",
      restaurantOpen: true,
    });
    return open.map(([id]) => id);
  });

test("who leaves without paying leaves no debt to others at the table, nor to its next guests", async () => {
  const order = { productId: "soup", quantity: 1 } as const;
  const orderId = await takeOrder("left", [
    { ...order, seatLabel: "1" },
    { ...order, seatLabel: "2" },
  ]);
  await ask("restaurantAccountConfigure", { orderId, strategy: "seat", discountAmount: 4_000, reason: "Cortesía" });
  await pay(orderId, "seat-1", 5_000);
  // Meanwhile somebody has paid a part, or the table has ordered something else.
  await expect(waive(orderId, "seat-1", 18_000)).rejects.toThrow("cambió");
  // The seat's share is 20,000 less half the discount, so 18,000, and 5,000 of it has been paid.
  const { account: waived } = await waive(orderId, "seat-1", 13_000);
  expect(waived.checks[0]?.waiverNote).toBe("Se fueron sin pagar");
  expect(await readChecks(orderId)).toEqual({ 1: 0, 2: 18_000 });
  // With money taken and a rest waived, the bill can't be divided in another way until the
  // payments are reversed.
  await expect(ask("restaurantAccountConfigure", { orderId, strategy: "shared" })).rejects.toThrow("reversa los pagos");
  // The beer raises seat 2 from 18,000 to 26,000, while seat 1 stays at zero. Both orders have to
  // be served for the account to close with the payment below.
  await takeOrder("left", [{ productId: "beer", quantity: 1, seatLabel: "2" }]).then(serve);
  expect(await readChecks(orderId)).toEqual({ 1: 0, 2: 26_000 });
  await serve(orderId);
  const { account } = await pay(orderId, "seat-2", 26_000);
  // The waived 13,000 is recorded apart: it counts neither as a debt nor as money paid too much.
  expect(account).toMatchObject({ balanceDue: 0, waivedAmount: 13_000, overpaidAmount: 0 });
  expect(await listOpenOrders()).not.toContain(orderId);
});

test("guests who come back to pay do so on their own account, whoever sits at their table by now", async () => {
  const orderId = await takeOrder("back", [{ productId: "soup", quantity: 1 }]);
  await link(orderId, "back");
  await serve(orderId);
  await pay(orderId, "check-1", 5_000);
  await waive(orderId, "check-1", 15_000);
  // Waiving the rest settles the account, so points are granted for the 5,000 actually paid, and
  // none for the waived 15,000.
  expect(await countPoints("back")).toBe(105);
  const next = await takeOrder("back", [{ productId: "beer", quantity: 1 }]);
  await ask("restaurantAccountCancelWaiver", { orderId, checkId: "check-1" });
  // Canceling the waiver brings the debt back to the old account, and the beer of the table's next
  // guests stays on its own.
  expect([await readChecks(orderId), await readChecks(next)]).toEqual([
    { "Cuenta común": 15_000 },
    { "Cuenta común": 8_000 },
  ]);
  // The account is unsettled again, so the 5 points are withdrawn. Paying the rest then grants 20
  // for the full 20,000.
  expect(await countPoints("back")).toBe(100);
  await pay(orderId, "check-1", 15_000);
  expect(await listOpenOrders()).not.toContain(orderId);
  expect(await countPoints("back")).toBe(120);
  await expect(ask("restaurantAccountCancelWaiver", { orderId, checkId: "check-1" })).rejects.toThrow("completa");
});

// The first row meets every condition for a new bill. Each of the others breaks one: too little
// time has passed, the kitchen is at work on the dish, or 15,000 is still owed.
test.each([
  { tableId: "next", what: "20 minutes after the others have paid", minutes: 20, isOwn: true },
  { tableId: "again", what: "10 minutes after paying", minutes: 10, isOwn: false },
  { tableId: "cooked", what: "while their paid dish is cooked", minutes: 20, isCooked: true, isOwn: false },
  { tableId: "owing", what: "before all is paid", minutes: 20, paid: 5_000, isOwn: false },
])("where nobody marks dishes as served, who orders $what has a bill of their own: $isOwn", async (guests) => {
  const { tableId, minutes, paid = 20_000, isCooked, isOwn } = guests;
  const orderId = await takeOrder(tableId, [{ productId: "soup", quantity: 1 }]);
  await link(orderId, tableId);
  await pay(orderId, "check-1", paid);
  // Set after the payment, so the minutes count from it. From here on the clock stands still, and
  // both later orders are placed at the same moment.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + minutes * 60_000 });
  if (isCooked) await ask("restaurantOrderUpdateStatus", { orderId, nextStatus: "preparing" });
  const next = await takeOrder(tableId, [{ productId: "beer", quantity: 1 }]);
  // Whatever they order then is on the same bill, and the kitchen still has all of it.
  const last = await takeOrder(tableId, [{ productId: "beer", quantity: 1 }]);
  const { originalTotal, checks } = await readAccount(last);
  // A bill of their own holds just the two beers and no linked guest. Otherwise the soup is added
  // to them, making 36,000, and the guest stays linked.
  expect([originalTotal, checks[0]?.customerId]).toEqual(isOwn ? [16_000, ""] : [36_000, tableId]);
  expect(await listOpenOrders()).toEqual(expect.arrayContaining([orderId, next, last]));
});

test("what a guest owes in place of one who has paid needn't be charged either", async () => {
  const orderId = await takeOrder("lacking", [
    { productId: "soup", quantity: 1, seatLabel: "1" },
    { productId: "beer", quantity: 1, seatLabel: "1" },
    { productId: "soup", quantity: 1, seatLabel: "2" },
  ]);
  await ask("restaurantAccountConfigure", { orderId, strategy: "seat" });
  await pay(orderId, "seat-1", 28_000);
  await ask("restaurantStaffCorrectOrder", { orderId, lineId: "line-2", quantity: 0, reason: "Se agotó" });
  // Without the beer, seat 1 has paid 8,000 too much. That covers part of seat 2's soup, so 12,000
  // settles the table.
  await pay(orderId, "seat-2", 12_000);
  await takeOrder("lacking", [{ productId: "beer", quantity: 1, seatLabel: "1" }]);
  // The surplus of seat 1 has been used up by seat 2, so the new beer is owed in full. Waiving it
  // must clear the whole table and not move the debt to seat 2.
  await waive(orderId, "seat-1", 8_000);
  expect(await readChecks(orderId)).toEqual({ 1: 0, 2: 0 });
});

test("what a guest got back for a cold dish needn't be owed for ever, and pays for no other dish", async () => {
  const orderId = await takeOrder("cold", [
    { productId: "soup", quantity: 1 },
    { productId: "beer", quantity: 1 },
  ]);
  const { account } = await pay(orderId, "check-1", 28_000);
  const refund = { orderId, paymentId: account.payments[0]?.id, amount: 8_000, reason: "La sopa llegó fría" };
  await ask("restaurantAccountReversePayment", refund);
  // The refund reopened 8,000 of the bill, and the waiver closes it again.
  await waive(orderId, "check-1", 8_000);
  await ask("restaurantStaffCorrectOrder", { orderId, lineId: "line-2", quantity: 0, reason: "Se agotó" });
  await takeOrder("cold", [{ productId: "beer", quantity: 1 }]);
  // Once the beer is off, the 20,000 kept from the payment covers the soup, and the waiver has
  // nothing left to cover. It must not be used up by the new beer, which is owed in full.
  expect(await readChecks(orderId)).toEqual({ "Cuenta común": 8_000 });
});

test("a visit is in its guest's history, also if they said after paying who they are", async () => {
  const orderId = await takeOrder("named", [{ productId: "beer", quantity: 1 }]);
  const { saleId } = await pay(orderId, "check-1", 8_000);
  // The sale was stored without a guest, so linking has to go back and write the guest into it.
  await link(orderId, "named");
  const sale = await database.change((draft) =>
    new PlainDocuments(draft, accountDataPath("ana")).get("sales", String(saleId)),
  );
  expect(sale).toMatchObject({ customerId: "named", customerName: "named", customerSnapshot: { id: "named" } });
});

test("a tip that a guest takes back leaves their bill paid, and the staff less", async () => {
  const orderId = await takeOrder("tip", [{ productId: "soup", quantity: 1 }]);
  // One cash amount pays both the 20,000 bill and the 2,000 tip.
  const breakdown = [{ method: "cash", amount: 22_000 }];
  const tipped = { orderId, checkId: "check-1", breakdown, tipAccepted: true, tipAmount: 2_000 };
  const { account: paid } = await ask("restaurantAccountRecordPayment", tipped);
  const refund = { orderId, paymentId: paid.payments[0]?.id, isTip: true, reason: "No quería dejar propina" };
  // Although the payment was 22,000, a tip refund is limited to the tip, and a single unit more is
  // refused.
  await expect(ask("restaurantAccountReversePayment", { ...refund, amount: 2_001 })).rejects.toThrow("supera");
  const { account } = await ask("restaurantAccountReversePayment", { ...refund, amount: 2_000 });
  expect(account).toMatchObject({ balanceDue: 0, tipAmount: 0, refundedAmount: 2_000, payments: [{ tipAmount: 0 }] });
  const [sale] = await database.change((draft) =>
    new PlainDocuments(draft, accountDataPath("ana")).find("sales", { storeId: "s1", orderId }),
  );
  // The sale keeps its total and its dish: returning a tip takes neither food nor revenue back.
  expect(sale?.[1]).toMatchObject({ total: 20_000, tipAmount: 0, items: [{ quantity: 1 }] });
});

test("who may take nothing off an account charges all of it, and so does everybody but administrators without discounts", async () => {
  const orderId = await takeOrder("off", [{ productId: "soup", quantity: 1 }]);
  const change = (store: PlainRecord) =>
    database.change((draft) => new PlainDocuments(draft, accountDataPath("ana")).merge("stores", "s1", store));
  await database.change((draft) => {
    const permissions = ["restaurant_accounts_manage"];
    const cashier = { storeId: "s1", name: "Luis", role: "cashier", permissions };
    new PlainDocuments(draft, accountDataPath("ana")).set("profiles", "cashier", cashier);
  });
  const byCashier = { profileId: "cashier" };
  await expect(waive(orderId, "check-1", 20_000, byCashier)).rejects.toThrow("Pide a un administrador");
  // With the limit raised to the full 100, the next refusal can only come from discounts being
  // switched off.
  await change({ cashierMaxDiscount: 100 });
  // The store is shared and keeps this setting, so a test added after this one would run without
  // discounts.
  await change({ restaurant: { enabled: true, paymentSettings: { discountsEnabled: false } } });
  await expect(waive(orderId, "check-1", 20_000, byCashier)).rejects.toThrow("Pide a un administrador");
  // The same waiver without a profile is made by the account's owner, whom neither limit holds
  // back.
  expect((await waive(orderId, "check-1", 20_000)).account.balanceDue).toBe(0);
});
