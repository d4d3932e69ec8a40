import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { listWorkPayments } from "../../finance/wallets/saleWallets";
import { openTestShop } from "../../local-first/testing/openTestShop";

const { session, cloud } = await openTestShop();
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const awaitedWrites = await import("../../core/backend/awaitedWrites");
const { createWorkPayments } = await import("./takeWorkPayment");

const situation = {
  activeStoreId: "s1",
  selectedProfile: null,
  canReachCloud: true,
  transferAccount: { id: "nequi", name: "Nequi" },
};
const readSituation = vi.fn(() => situation);
const byTransfer = { amount: 20, paymentMethod: "Transferencia" } as const;
const onCloudRecordsWritten = vi.fn();
const onCustomOrderNotification = vi.fn();
const addMadeToOrderPayment = createWorkPayments({
  readSituation,
  onCloudRecordsWritten,
  onCustomOrderNotification,
  onRecordNeededInCloud: async () => {},
});

beforeEach(() => setAccountDataOwner(session.ownerUid));

test("a payment for a cake adds to what another device took, in the order and in the books", async () => {
  const madeToOrderDownPayment = { enabled: true, amount: 30, remainingAmount: 60, payments: [{ amount: 10 }] };
  const cake = {
    storeId: "s1",
    orderNumber: "Q-7",
    total: 100,
    customOrder: { enabled: true },
    madeToOrderDownPayment,
  };
  await cloud((store) => store.set("orders", "cake", cake));
  const { finance, remainingAmount } = await addMadeToOrderPayment({ order: { id: "cake" }, ...byTransfer });
  expect(remainingAmount).toBe(40);
  const paid = {
    paidAmount: 60,
    madeToOrderDownPayment: { payments: [{ amount: 10 }, { amount: 20, financeWalletId: "nequi" }] },
  };
  expect(await cloud((store) => store.get("orders", "cake"))).toMatchObject(paid);
  expect(await cloud((store) => store.get("finances", finance.id))).toMatchObject({ amount: 20, orderId: "cake" });
  expect(onCloudRecordsWritten.mock.calls).toMatchObject([
    ["orders", [{ ...paid, id: "cake", storeId: "s1" }], "custom-order-partial-payment"],
    ["finances", [{ id: finance.id, amount: 20 }], "custom-order-partial-payment"],
  ]);

  const ghost = addMadeToOrderPayment({ order: { id: "ghost" }, ...byTransfer });
  await expect(ghost).rejects.toThrow("No se encontro el pedido para registrar el abono.");
  readSituation.mockReturnValueOnce({ ...situation, canReachCloud: false });
  const message = "Conecta Quorvi para registrar el abono sin descuadrar la contabilidad.";
  await expect(addMadeToOrderPayment({ order: { id: "cake" }, ...byTransfer })).rejects.toThrow(message);
  expect(await cloud((store) => store.list("finances"))).toHaveLength(1);
});

test.each([
  { what: "before it is baked", statusId: "production", isDone: false, status: "created" },
  { what: "once it is baked", statusId: "payment_pending", isDone: true, status: "delivered" },
])("who pays all the rest of a cake $what has it then: $isDone", async ({ statusId, isDone, status }) => {
  const madeToOrderDownPayment = { enabled: true, amount: 30, remainingAmount: 70 };
  const order = { id: statusId, storeId: "s1", status: "created", madeToOrderDownPayment };
  const cake = { ...order, customOrder: { enabled: true, isCompleted: false, statusId } };
  await cloud((store) => store.set("orders", cake.id, cake));
  onCustomOrderNotification.mockClear();
  expect(await addMadeToOrderPayment({ ...byTransfer, order: cake, amount: 70 })).toMatchObject({ remainingAmount: 0 });
  expect(await cloud((store) => store.get("orders", cake.id))).toMatchObject({
    status,
    paymentStatus: "paid",
    paidAmount: 100,
    customOrder: { statusId, isCompleted: isDone },
  });
  expect(onCustomOrderNotification).toHaveBeenCalledTimes(Number(isDone));
});

test.each([
  { what: "whoever notes it", taken: {}, shiftId: "own" },
  { what: "a colleague", taken: { shiftId: "of-carmen" }, shiftId: "of-carmen" },
  { what: "nobody with a drawer", taken: { shiftId: "" }, shiftId: undefined },
])("cash that $what took is expected in the drawer $shiftId, be it a part or the rest", async ({ taken, shiftId }) => {
  readSituation.mockReturnValue({ ...situation, shiftId: "own" } as typeof situation);
  const madeToOrderDownPayment = { enabled: true, amount: 30, remainingAmount: 70 };
  const id = `cake-of-${shiftId}`;
  const cake = { id, storeId: "s1", madeToOrderDownPayment, customOrder: { enabled: true } };
  await cloud((store) => store.set("orders", id, cake));
  const inCash = { paymentMethod: "Efectivo", ...taken } as const;
  await addMadeToOrderPayment({ ...inCash, order: cake, amount: 20 });
  const read = async () => (await cloud((store) => store.get("orders", id))) as typeof cake;
  await addMadeToOrderPayment({ ...inCash, order: await read(), amount: 50 });
  readSituation.mockReturnValue(situation);
  expect(listWorkPayments(await read()).map((payment) => [payment.amount, payment.shiftId || undefined])).toEqual([
    [30, undefined],
    [20, shiftId],
    [50, shiftId],
  ]);
});

test("a payment whose answer was lost is the same one when somebody presses again", async () => {
  const madeToOrderDownPayment = { enabled: true, amount: 30, remainingAmount: 70 };
  await cloud((store) =>
    store.set("orders", "pie", { storeId: "s1", customOrder: { enabled: true }, madeToOrderDownPayment }),
  );
  const pay = () => addMadeToOrderPayment({ order: { id: "pie", storeId: "s1" }, ...byTransfer });
  const answer = vi.spyOn(awaitedWrites, "awaitCloudWrite").mockImplementationOnce(async (write) => {
    await write();
    throw new Error("Tiempo de espera agotado");
  });
  await expect(pay()).rejects.toThrow("Tiempo de espera agotado");
  answer.mockRestore();
  expect(await pay()).toMatchObject({ previousBalance: 70, remainingAmount: 50, finance: { amount: 20 } });
  const readBalance = () => cloud((store) => store.get("orders", "pie")?.pendingAccountingAmount);
  expect(await readBalance()).toBe(50);
  // The next press is another payment.
  expect(await pay()).toMatchObject({ previousBalance: 50, remainingAmount: 30 });
  expect(await readBalance()).toBe(30);
});
