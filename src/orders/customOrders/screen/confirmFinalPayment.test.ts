import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { openTestShop } from "../../../local-first/testing/openTestShop";
import { describeNewBalance, getCustomOrderPaymentHistory } from "../../../sales/customOrders/customOrderState";

/**
 * The shop is opened before the modules below are loaded. Static imports would be evaluated ahead
 * of this line, which is why they are dynamic.
 */
const { session, cloud } = await openTestShop();
const { setAccountDataOwner } = await import("../../../core/backend/accountDataOwner");
/**
 * Kept as a whole module, because spyOn needs the object on which it replaces the function.
 */
const awaitedWrites = await import("../../../core/backend/awaitedWrites");
const { confirmCustomOrderFinalPayment } = await import("./confirmFinalPayment");
const { settleBalanceAtDoor } = await import("../finalPayment");

/**
 * An order with 30 paid in advance and the given rest still open, so owe(70) stands for work worth
 * 100. It has no id: the tests use the id as the key in the cloud and add it to the order they
 * hand over.
 */
const owe = (remainingAmount: number) => ({
  storeId: "s1",
  orderNumber: "Q-7",
  customOrder: {
    enabled: true,
    statusId: "payment_pending",
    statusHistory: [{ statusId: "created" }],
    note: "Sin azúcar",
  },
  madeToOrderDownPayment: { enabled: true, status: "pending_balance", amount: 30, remainingAmount },
});

/**
 * Shared by all tests. It names no shiftId, so a payment belongs to a drawer only where a test
 * adds one.
 */
const shell = {
  activeStoreId: "s1",
  selectedProfile: { id: "ana", storeId: "s1", name: "Ana", role: "master" } as const,
  canReachCloud: () => true,
  onCloudRecordsWritten: vi.fn(),
  onRecordNeededInCloud: async () => {},
  onRefreshRecords: vi.fn(),
  onCustomOrderNotification: vi.fn(),
  showNotification: vi.fn(),
  transferAccount: { id: "nequi", name: "Nequi" },
};

/**
 * Spread into the expectation as the message and its kind.
 */
const PAID = ["Pago final confirmado y saldo contabilizado.", "success"];
/**
 * Reads the cloud's own record, so the tests judge what was stored and not what was announced.
 */
const read = (collection: string, id: string) => cloud((store) => store.get(collection, id));

beforeEach(() => {
  // The mocks in the shell live as long as the file. Without this, the counts of calls would
  // include those of earlier tests.
  vi.clearAllMocks();
  setAccountDataOwner(session.ownerUid);
});

test("whoever pays the rest takes the finished work along, and the money is counted once also when the first answer was lost", async () => {
  await cloud((store) => store.set("orders", "cake", owe(70)));
  // The write does reach the cloud, and only then does the call fail, as when the answer is lost
  // on its way back. This holds for one call.
  const answer = vi.spyOn(awaitedWrites, "awaitCloudWrite").mockImplementationOnce(async (write) => {
    await write();
    throw new Error("Tiempo de espera agotado");
  });
  const pay = () => confirmCustomOrderFinalPayment({ ...owe(70), id: "cake" }, "Transferencia", shell);
  await pay();
  answer.mockRestore();
  expect(shell.showNotification).toHaveBeenLastCalledWith(expect.stringContaining("no respondió"), "error");
  // Without an answer the device can't know that the records exist, so it isn't told of any.
  expect(shell.onCloudRecordsWritten).not.toHaveBeenCalled();

  // The same old order, still showing 70 as owed, is paid again although the cloud already has it
  // as paid. This must end as a success and not as a second payment.
  await pay();
  expect(shell.showNotification).toHaveBeenLastCalledWith(...PAID);
  // 30 in advance and 70 now make 100; counting the second try as well would give 170. The history
  // must have exactly two steps, as toMatchObject also compares the length of lists, so the repeat
  // may not add a third.
  const paid = {
    status: "delivered",
    paymentStatus: "paid",
    paidAmount: 100,
    madeToOrderDownPayment: { status: "paid", remainingAmount: 0, balancePayment: { financeWalletId: "nequi" } },
    customOrder: {
      isCompleted: true,
      note: "Sin azúcar",
      statusHistory: [{ statusId: "created" }, { previousStatusId: "payment_pending", profileName: "Ana" }],
    },
  };
  expect(await read("orders", "cake")).toMatchObject(paid);
  const account = { paymentMethod: "Transferencia", financeWalletId: "nequi" };
  // The id is made from the order's id, so both tries meet in the same record.
  expect(await read("finances", "custom-order-balance-cake")).toMatchObject({
    amount: 70,
    orderId: "cake",
    ...account,
  });
  // Exactly two calls are allowed, the money before the order, each compared by its first record.
  expect(shell.onCloudRecordsWritten.mock.calls.map(([collection, [record]]) => [collection, record])).toEqual([
    ["finances", expect.objectContaining({ id: "custom-order-balance-cake", amount: 70 })],
    ["orders", expect.objectContaining({ id: "cake", paymentStatus: "paid" })],
  ]);
});

test("what an order costs in addition once all was paid is money of its own, in the drawer of whoever takes it", async () => {
  // The advance belongs to the shift "monday" and the balance, paid below, to "tuesday", so a
  // mix-up of the two would show.
  const parcel = { ...owe(70), advanceShiftId: "monday", shipping: { enabled: true, amount: 9 } };
  await cloud((store) => store.set("orders", "flan", parcel));
  await confirmCustomOrderFinalPayment({ ...parcel, id: "flan" }, "Efectivo", { ...shell, shiftId: "tuesday" });
  const paid = (await read("orders", "flan")) ?? {};
  // All 100 are paid and the total rises to 112, so 12 are owed anew.
  const dearer = { ...paid, total: 112, ...describeNewBalance(paid, 112) };
  const collected = { ...dearer, id: "flan", paymentMethod: "Contra entrega" };
  // The first way to settle the 12 is at the door. It is worked out here without being stored, and
  // the far date shows that only the new payment takes it: the 70 keep their own.
  const brought = { ...collected, ...settleBalanceAtDoor(collected, "2099-01-01") };
  expect(getCustomOrderPaymentHistory(brought)).toMatchObject([
    { amount: 30, shiftId: "monday" },
    { amount: 70, shiftId: "tuesday", date: expect.not.stringContaining("2099") },
    { amount: 12, shiftId: "", date: "2099-01-01" },
  ]);
  // The second way starts again from the stored order that owes 12, this time by transfer and
  // without a shift.
  await cloud((store) => store.set("orders", "flan", dearer));
  await confirmCustomOrderFinalPayment({ ...dearer, id: "flan", storeId: "s1" }, "Transferencia", shell);

  const order = { ...(await read("orders", "flan")), id: "flan" };
  expect(order).toMatchObject({ paidAmount: 112, madeToOrderDownPayment: { remainingAmount: 0 } });
  // The new payment is added behind the others, and the 70 keep their method and shift instead of
  // taking over those of the 12.
  expect(getCustomOrderPaymentHistory(order)).toMatchObject([
    { amount: 30, shiftId: "monday" },
    { amount: 70, shiftId: "tuesday", paymentMethod: "Efectivo" },
    { amount: 12, shiftId: "", paymentMethod: "Transferencia" },
  ]);
  const finances = await cloud((store) => store.find("finances", { orderId: "flan" }));
  // The 12 have a record of their own beside the 70, not written over them. The 30 are missing
  // because this test never books the advance. Sorting makes the check independent of the order in
  // which they are found.
  expect(finances.map(([, { amount }]) => amount).toSorted()).toEqual([12, 70]);
});

test("what a carrier still has to bring isn't handed over by its last payment", async () => {
  // Unlike the first order, which became "delivered" when paid, this one has shipping and a status
  // of its own. Only its paymentStatus may change.
  const parcel = { ...owe(70), status: "pending", shipping: { enabled: true, amount: 9 } };
  await cloud((store) => store.set("orders", "tart", parcel));
  await confirmCustomOrderFinalPayment({ ...parcel, id: "tart" }, "Efectivo", shell);
  expect(await read("orders", "tart")).toMatchObject({ status: "pending", paymentStatus: "paid" });
});

// The device shows 70 as owed in both cases, while the cloud has either 50 or a canceled order.
test.each([
  { now: owe(50), told: "El pedido cambió en otro dispositivo. Revísalo y vuelve a intentarlo." },
  { now: { ...owe(70), status: "canceled" }, told: "El pedido esta anulado y no se puede cobrar." },
])("nothing is written when it isn't owed as shown any more: $told", async ({ now, told }) => {
  await cloud((store) => store.set("orders", "pie", now));
  await confirmCustomOrderFinalPayment({ ...owe(70), id: "pie" }, "Efectivo", shell);
  expect(shell.showNotification).toHaveBeenCalledExactlyOnceWith(told, "error");
  // A refusal means that the device's figures are out of date, so the orders are fetched again.
  expect(shell.onRefreshRecords).toHaveBeenCalledWith("orders");
  expect(await read("orders", "pie")).toEqual(now);
  expect(await read("finances", "custom-order-balance-pie")).toBeUndefined();
});

test.each([
  { order: owe(0), isOnline: true, told: "Este pedido no tiene saldo pendiente." },
  {
    order: owe(70),
    isOnline: false,
    told: "Conecta Quorvi para confirmar el pago final y evitar descuadres de contabilidad.",
  },
])("the cloud isn't asked where that makes no sense: $told", async ({ order, isOnline, told }) => {
  // No order "ghost" is stored. Both cases are answered before takeBalance is reached, and the
  // single message shows that nothing further was tried.
  await confirmCustomOrderFinalPayment({ ...order, id: "ghost" }, "Efectivo", {
    ...shell,
    canReachCloud: () => isOnline,
  });
  expect(shell.showNotification).toHaveBeenCalledExactlyOnceWith(told, "error");
});

test("an order that names other money doesn't write over it", async () => {
  const order = owe(70);
  // The stored order names an existing finance record as the one for its balance. The payment must
  // keep to the id made from the order's id and leave the 5,000,000 of "deposit" as they are.
  const named = { ...order.madeToOrderDownPayment, balanceFinanceId: "deposit" };
  const deposit = { storeId: "s1", type: "payment_wallet", amount: 5_000_000 };
  await cloud((store) => store.set("finances", "deposit", deposit));
  await cloud((store) => store.set("orders", "crafted", { ...order, madeToOrderDownPayment: named }));
  await confirmCustomOrderFinalPayment({ ...order, id: "crafted" }, "Efectivo", shell);
  expect(shell.showNotification).toHaveBeenLastCalledWith(...PAID);
  expect(await read("finances", "deposit")).toEqual(deposit);
  expect(await read("finances", "custom-order-balance-crafted")).toMatchObject({ amount: 70, orderId: "crafted" });
});
