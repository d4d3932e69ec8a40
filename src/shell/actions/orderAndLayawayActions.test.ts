import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { openTestShop } from "../../local-first/testing/openTestShop";

const { session, cloud } = await openTestShop();
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const awaitedWrites = await import("../../core/backend/awaitedWrites");
const { useCollections } = await import("../state/collections");
const { useSession } = await import("../state/session");
const { addMadeToOrderPayment, cancelLocalOrderState, keepRecord, saveLocalOrderState } = await import(
  "./orderAndLayawayActions"
);

beforeEach(() => {
  setAccountDataOwner(session.ownerUid);
  const authUser = { uid: session.ownerUid, email: "ana@quorvi.test", displayName: "Ana", isAnonymous: false };
  useSession.setState({ authUser, activeStoreId: "s1", isOnline: true });
});

test("what a page changed is shown and kept, and nothing else of the record is lost", async () => {
  await putLocalDbRecord("orders", { id: "o1", storeId: "s1", note: "Tocar dos veces" });
  await keepRecord("layaways", { id: "c1", remainingBalance: 5 });
  await saveLocalOrderState({ id: "o1", status: "paid" });
  const layaway = { id: "c1", storeId: "s1", remainingBalance: 5 };
  expect(await getLocalDbRecord("layaways", "c1")).toMatchObject(layaway);
  expect(useCollections.getState().layaways).toMatchObject([layaway]);
  await cancelLocalOrderState({ id: "o1" }, { cancelReason: "No había" });
  const order = { status: "canceled", cancelReason: "No había" };
  expect(await getLocalDbRecord("orders", "o1")).toMatchObject({ ...order, note: "Tocar dos veces" });
  expect(useCollections.getState().orders).toMatchObject([order]);
});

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
  const { finance, remainingAmount } = await addMadeToOrderPayment({ order: { id: "cake" }, amount: 20 });
  expect(remainingAmount).toBe(40);
  const paid = { paidAmount: 60, madeToOrderDownPayment: { payments: [{ amount: 10 }, { amount: 20 }] } };
  expect(await cloud((store) => store.get("orders", "cake"))).toMatchObject(paid);
  expect(await cloud((store) => store.get("finances", finance.id))).toMatchObject({ amount: 20, orderId: "cake" });
  expect(await getLocalDbRecord("orders", "cake")).toMatchObject(paid);
  expect(useCollections.getState().finances).toMatchObject([{ id: finance.id, amount: 20 }]);

  const ghost = addMadeToOrderPayment({ order: { id: "ghost" }, amount: 20 });
  await expect(ghost).rejects.toThrow("No se encontro el pedido para registrar el abono.");
  useSession.setState({ isOnline: false });
  const message = "Conecta Quorvi para registrar el abono sin descuadrar la contabilidad.";
  await expect(addMadeToOrderPayment({ order: { id: "cake" }, amount: 20 })).rejects.toThrow(message);
  expect(await cloud((store) => store.list("finances"))).toHaveLength(1);
});

test("a payment whose answer was lost is the same one when somebody presses again", async () => {
  const madeToOrderDownPayment = { enabled: true, amount: 30, remainingAmount: 70 };
  await cloud((store) =>
    store.set("orders", "pie", { storeId: "s1", customOrder: { enabled: true }, madeToOrderDownPayment }),
  );
  useSession.setState({ activeStoreId: "s1", isOnline: true });
  const pay = () => addMadeToOrderPayment({ order: { id: "pie", storeId: "s1" }, amount: 20 });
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
