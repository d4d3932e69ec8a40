/*
 * Tries the account actions against a mocked cloud client and a queue in memory, where two orders
 * share one account that owes 50,000. The helper that opens a till collects the notices and
 * settlements, so a test can check both what was sent and what the person read. Several tests
 * compare the idempotency keys of successive calls: equal keys mean the same payment sent again,
 * different keys mean another payment.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createStore } from "zustand";
import type { RestaurantCheckSettlement } from "../../pos/settlement/checkSettlement";
import { emptyOperationsQueue, type OperationsQueue } from "../operations/operationsQueue";
import { readRestaurantOrder } from "../orders/restaurantOrder";
import { createAccountActions } from "./accountActions";
import { readRestaurantAccount } from "./restaurantAccount";

/**
 * Hoisted because vi.mock is moved above the imports, and its factory needs this object by then.
 */
const client = vi.hoisted(() => ({
  restaurantAccountRecordPayment: vi.fn(),
  restaurantAccountReversePayment: vi.fn(),
}));
vi.mock("../../core/backend/backendClients", () => ({ restaurantClient: client }));

/**
 * The raw form of an answer: a single check that owes as much as the account.
 */
const describeAccount = (balanceDue: number) => ({ id: "a", balanceDue, checks: [{ id: "check-1", balanceDue }] });
/**
 * Two orders of one table, each with the same account. The cast tells TypeScript that there are
 * exactly two.
 */
const [first, round] = ["o1", "o2"].map((id) =>
  readRestaurantOrder({ id, restaurantStatus: "served", balanceDue: 50_000, account: describeAccount(50_000) }),
) as [ReturnType<typeof readRestaurantOrder>, ReturnType<typeof readRestaurantOrder>];
/**
 * Pays 20,000 of the 50,000 owed, so by itself it leaves the account open.
 */
const payment = {
  checkId: "check-1",
  breakdown: [{ method: "cash", amount: 20_000, reference: "" }],
  tipAccepted: false,
  tipAmount: 0,
  settleViaPos: false,
};

/**
 * Builds new actions on each call, so remembered keys and recent payments don't pass from one test
 * to the next.
 */
function openTill(mayWaive = true) {
  const queue = createStore<OperationsQueue>(() => ({
    ...emptyOperationsQueue,
    orders: [first, round],
    readOrders: [first, round],
  }));
  const [notices, settled]: [string[], RestaurantCheckSettlement[]] = [[], []];
  const onChangeRefused = vi.fn();
  const actions = createAccountActions(queue, {
    getPlace: () => ({ ownerUid: "owner", storeId: "s1", profileId: "till", profileName: "Rosa", userId: "u" }),
    getVisit: () => "",
    isOnline: () => true,
    onChangeRefused,
    showNotification: (text: string) => void notices.push(text),
    mayWaive: () => mayWaive,
    getTransferAccountId: () => "nequi",
    settleAtTill: (settlement) => void settled.push(settlement),
  });
  return {
    queue,
    notices,
    settled,
    onChangeRefused,
    giveBack: () =>
      actions.onAccountReverse(first, { paymentId: "p", amount: 5_000, reversalType: "refund", reason: "Fría" }),
    // Takes another order so that a test can pay again with a newer account.
    pay: (changes = {}, order = first) => actions.onAccountPay(order, { ...payment, ...changes }),
  };
}

/**
 * One key for each call, in the order of the calls, including those that failed.
 */
const listKeys = () => client.restaurantAccountRecordPayment.mock.calls.map(([{ idempotencyKey }]) => idempotencyKey);

// A reset also drops answers that were queued and not used, which would otherwise reach the next
// test.
beforeEach(() => void vi.resetAllMocks());
afterEach(() => void vi.useRealTimers());

test("who presses again after a lost answer asks for the same payment, until the cloud accepts or refuses it", async () => {
  // Just the date is faked, so promises and timers go on as usual.
  vi.useFakeTimers({ toFake: ["Date"] });
  const { queue, notices, pay } = openTill();
  const lost = Object.assign(new Error("gone"), { code: "functions/unavailable" });
  const orders = [{ orderId: "o1", restaurantStatus: "closed" }, { orderId: "o2" }];
  // Four answers for five presses: lost, accepted, refused, lost. The second tap below never
  // reaches the client.
  client.restaurantAccountRecordPayment
    .mockRejectedValueOnce(lost)
    .mockResolvedValueOnce({ account: describeAccount(30_000), orders })
    .mockRejectedValueOnce(new Error("Esta cuenta ya está pagada."))
    .mockRejectedValueOnce(lost);
  expect(await pay()).toBe(false);
  expect(notices.at(-1)).toContain("no se repite");
  // The change of 5,000 is told to the cashier but isn't part of the request, so this still counts
  // as the payment that was lost.
  expect(await pay({ change: 5_000 })).toBe(true);
  expect(notices.at(-1)).toMatch(/^Devuelta: \$\u00a05\.000\. Abono registrado/);
  // Both rounds of the table owe the rest, and the first one has left the board.
  expect(queue.getState().orders).toMatchObject([{ id: "o2", balanceDue: 30_000, paymentStatus: "partial" }]);
  expect(await pay(), "a second tap").toBe(false);
  // Right after a success the same check is refused. One second later it can be paid again.
  vi.setSystemTime(Date.now() + 1_000);
  await pay();
  await pay({ tipAccepted: true, tipAmount: 1_000 });
  const [one, again, refused, other] = listKeys();
  expect(again).toBe(one);
  // The accepted payment ended the first key, and the tip makes the last request a different one:
  // four calls, three keys.
  expect(new Set([one, refused, other]).size).toBe(3);
});

test("a guest who pays as much as the one before, whose answer was lost, pays too", async () => {
  const { pay } = openTill();
  client.restaurantAccountRecordPayment.mockRejectedValue(Object.assign(new Error("gone"), { code: "unavailable" }));
  await pay();
  // The first payment had been recorded although its answer was lost. Now that the account shows
  // it, an equal amount has to be a new payment.
  const payments = [{ id: "p1", amount: 20_000 }];
  await pay({}, { ...first, account: readRestaurantAccount({ ...describeAccount(30_000), payments }) });
  const [one, other] = listKeys();
  expect(other).not.toBe(one);
});

test("whoever takes more than a table still owes sees at once what it owes now", async () => {
  const { pay, onChangeRefused } = openTill();
  client.restaurantAccountRecordPayment.mockRejectedValueOnce(
    Object.assign(new Error("gone"), { code: "unavailable" }),
  );
  await pay();
  // A lost answer says nothing about the account having changed, so the board isn't told to read
  // again.
  expect(onChangeRefused).not.toHaveBeenCalled();
  const refusal = Object.assign(new Error("El pago supera lo que debe"), { code: "functions/failed-precondition" });
  client.restaurantAccountRecordPayment.mockRejectedValueOnce(refusal);
  await pay();
  expect(onChangeRefused).toHaveBeenCalledOnce();
});

test("a check goes to the till whole, or whoever entered its payment reads what is missing", async () => {
  const { notices, settled, pay } = openTill();
  // The cash covers 20,000 of 50,000, so the settlement can't be built and nothing reaches the
  // till.
  expect(await pay({ settleViaPos: true })).toBe(false);
  expect(notices).toEqual(["Los medios de pago deben cubrir exactamente el saldo y la propina aceptada."]);
  const breakdown = [{ method: "card", amount: 50_000, reference: "" }];
  expect(await pay({ settleViaPos: true, breakdown })).toBe(true);
  expect(settled).toMatchObject([{ orderId: "o1", total: 50_000, paymentMethod: "Tarjeta" }]);
  // Handing a check to the till records no payment in the cloud.
  expect(listKeys()).toEqual([]);
});

// The advice is expected in one case out of three: the account is left unpaid and the person may
// not waive the rest.
test.each([
  { who: "a cashier", mayWaive: false, paid: false, asks: true },
  { who: "an administrator", mayWaive: true, paid: false, asks: false },
  { who: "a cashier, of what was paid twice", mayWaive: false, paid: true, asks: false },
])("$who who gives money back reads whom to ask to end the bill: $asks", async ({ mayWaive, paid, asks }) => {
  const { notices, giveBack } = openTill(mayWaive);
  // Returning 5,000 leaves that much owed, unless it had been paid twice.
  client.restaurantAccountReversePayment.mockResolvedValue({ account: describeAccount(paid ? 0 : 5_000), paid });
  await giveBack();
  expect(notices.at(-1)?.includes("pídele a un administrador que lo marque aquí")).toBe(asks);
});
