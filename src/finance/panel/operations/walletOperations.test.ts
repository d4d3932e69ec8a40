import { expect, test } from "vitest";
import type { FinanceRecord } from "../../records/financeRecord";
import { listPaymentWallets } from "../../wallets/configuredWallets";
import { cashWallet } from "../../wallets/paymentWallets";
import type { WalletMovement } from "../../wallets/walletMovements";
import { createTestPanel } from "../testing/financePanel";
import {
  confirmDeleteCashOnDeliveryMovement,
  toggleCashOnDeliveryAutoDiscount,
  withdrawCashOnDeliveryBalance,
} from "./cashOnDelivery";
import { withdrawDeliveryBalance } from "./deliveryWithdrawal";
import {
  createWalletAccountForm,
  editWalletAccount,
  loadWalletImage,
  nameWalletAccount,
  saveWalletAccount,
} from "./walletAccount";
import { registerWalletMovement } from "./walletMovement";

type Panel = ReturnType<typeof createTestPanel>["panel"];

const move = (fields: object) => (panel: Panel) =>
  registerWalletMovement(panel, { walletId: "cash", direction: "debit", amount: "900.000", note: "", ...fields });
const takeCollected =
  (amount: string, arrivalWalletId = "transfer_general") =>
  (panel: Panel) =>
    withdrawCashOnDeliveryBalance(panel, { amount, arrivalWalletId, note: "" });
const payCouriers =
  (amount: string, sourceWalletId = "cash") =>
  (panel: Panel) =>
    withdrawDeliveryBalance(panel, { amount, sourceWalletId, note: " Moto " });

test.each([
  {
    what: "more than an account holds can be taken out of it",
    run: move({}),
    saved: {
      type: "payment_wallet",
      financeScope: "payment_wallet",
      movementType: "wallet_withdrawal",
      paymentWalletMovementType: "wallet_withdrawal",
      walletId: "cash",
      walletMethod: "Efectivo",
      direction: "debit",
      financeDirection: "outflow",
      amount: 900_000,
      note: "Retiro manual",
    },
    told: "Movimiento registrado.",
  },
  {
    what: "an administrator puts money in",
    run: move({ direction: "credit" }),
    saved: { movementType: "wallet_deposit", direction: "credit", financeDirection: "income", note: "Ingreso manual" },
    told: "Movimiento registrado.",
  },
  {
    what: "all that the carrier holds can be noted as paid",
    run: takeCollected("30.000"),
    saved: {
      type: "cash_on_delivery_wallet",
      financeScope: "cash_on_delivery_wallet",
      amount: 30_000,
      cashOnDeliveryMovementType: "withdrawal",
      direction: "debit",
      arrivalWalletId: "transfer_general",
      note: "Retiro de saldo contra entrega",
    },
    told: "Retiro contra entrega registrado.",
  },
  {
    what: "couriers are paid out of an account",
    run: payCouriers("8.000"),
    saved: {
      type: "store_delivery_wallet",
      financeScope: "store_delivery_wallet",
      movementType: "delivery_withdrawal",
      walletId: "cash",
      paymentWalletId: "cash",
      targetPaymentWalletId: "cash",
      amount: 8_000,
      note: "Moto",
    },
    told: "Retiro de domicilios registrado.",
  },
])("$what", async ({ run, saved, told }) => {
  const { panel, actions, readSaved } = createTestPanel();
  await run(panel);
  expect(readSaved()).toMatchObject({ storeId: "store", ...saved });
  expect(actions.showNotification).toHaveBeenCalledExactlyOnceWith(told);
  expect(panel.show).toHaveBeenCalledOnce();
});

const onlyAdministrators = "Solo un administrador puede registrar ingresos en las cuentas.";

test.each([
  { run: move({ amount: "0" }), told: "Ingresa un valor válido." },
  { run: move({ walletId: "gone" }), told: "Ingresa un valor válido." },
  { run: move({ direction: "credit" }), told: onlyAdministrators },
  { run: takeCollected(""), told: "Ingresa un valor de retiro válido." },
  { run: takeCollected("30.001"), told: "El retiro supera el saldo contra entrega disponible." },
  { run: takeCollected("30.000", "gone"), told: "Selecciona la cuenta a la que llega el dinero." },
  { run: payCouriers("8.001"), told: "El retiro supera el saldo de domicilios disponible." },
  { run: payCouriers("1", "gone"), told: "Selecciona la cuenta de donde sale el dinero." },
])("a cashier is told «$told», and nothing is written", async ({ run, told }) => {
  const { panel, actions, readSaved } = createTestPanel({ settings: { canRegisterWalletIncome: false } });
  await run(panel);
  expect(actions.showNotification).toHaveBeenCalledExactlyOnceWith(told, "error");
  expect([readSaved(), panel.show.mock.calls]).toEqual([undefined, []]);
});

test("an account is one record, however often it is changed", async () => {
  const { panel, actions, readSaved } = createTestPanel();
  const account = { ...createWalletAccountForm(), name: "N".repeat(90), iconLabel: "nequi" };
  await saveWalletAccount(panel, account);
  expect(readSaved()).toMatchObject({ id: account.id, walletId: account.id, walletIconLabel: "NEQU", amount: 0 });
  expect(readSaved()?.walletName).toHaveLength(80);
  const finance = { id: "f1", createdAt: "2026-03-05" };
  await saveWalletAccount(panel, { ...account, configFinanceId: "f1", finance });
  expect(readSaved()).toMatchObject({ ...finance, walletId: account.id });

  const [cash, general] = panel.figures.paymentWallets;
  if (general) await saveWalletAccount(panel, editWalletAccount(general));
  expect(readSaved()).toMatchObject({ id: "transfer_general-store", walletId: "transfer_general" });
  if (cash) await saveWalletAccount(panel, { ...editWalletAccount(cash), openingBalance: "80.000" });
  const [saved, ...others] = listPaymentWallets([readSaved() as FinanceRecord]);
  expect(saved).toMatchObject({
    ...cashWallet,
    updatedAt: expect.any(String),
    openingBalance: 80_000,
    configFinanceId: "cash-store",
  });
  expect(others).toHaveLength(2);
  await saveWalletAccount(panel, { ...account, name: " " });
  expect(actions.showNotification).toHaveBeenLastCalledWith("Ponle un nombre a la cuenta.", "error");
});

test.each([
  { name: "Nequi de Ana", look: { name: "Nequi de Ana", color: "#6d28d9", iconLabel: "NQ" } },
  { name: "Caja fuerte", look: { name: "Caja fuerte", iconLabel: "CF" } },
])("an account called «$name» looks like $look", ({ name, look }) => {
  expect(nameWalletAccount(name, "CO")).toEqual(look);
});

test.each([
  { bytes: 250 * 1024, told: "No se pudo procesar la imagen" },
  { bytes: 250 * 1024 + 1, told: "La imagen debe pesar máximo 250 KB para no cargar demasiado Finanzas." },
])("a file of $bytes bytes that holds no picture: «$told»", async ({ bytes, told }) => {
  const { panel, actions } = createTestPanel();
  expect(await loadWalletImage(panel, new File([new Uint8Array(bytes)], "logo.png"))).toBeUndefined();
  expect(actions.showNotification).toHaveBeenCalledExactlyOnceWith(told, "error");
});

const movement: WalletMovement = {
  id: "m",
  sourceKey: "order:p1:cash-on-delivery-credit",
  sourceType: "order_delivery",
  direction: "credit",
  amount: 80_000,
  date: "2026-03-05",
  title: "Pedido contra entrega",
  detail: "Eva",
  persisted: false,
  sourceOrderId: "p1",
  orderNumber: "QV-7",
};

test("what follows from an order is left out of the balance; what somebody noted is deleted", async () => {
  const { panel, actions, readSaved } = createTestPanel();
  const confirm = async (confirmed: WalletMovement) => {
    confirmDeleteCashOnDeliveryMovement(panel, confirmed);
    await actions.setConfirmDialog.mock.lastCall?.[0].action?.();
  };
  await confirm(movement);
  expect(readSaved()).toMatchObject({
    financeScope: "cash_on_delivery_wallet",
    cashOnDeliveryMovementType: "source_exclusion",
    amount: 0,
    excludedSourceKey: movement.sourceKey,
    sourceOrderId: "p1",
    orderNumber: "QV-7",
  });
  expect(actions.showNotification).toHaveBeenLastCalledWith("Movimiento contra entrega borrado.");
  const finance = { id: "f1", amount: 80_000 };
  await confirm({ ...movement, finance, persisted: true });
  expect(actions.onDeleteFinanceWithdrawal).toHaveBeenCalledWith(finance);
  expect([actions.onPersistFinance, actions.showNotification].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
  await confirm({ ...movement, sourceKey: "" });
  expect(actions.showNotification).toHaveBeenLastCalledWith("No se pudo borrar el movimiento.", "error");
});

test("whether the discount was saved is told", async () => {
  const { panel, actions } = createTestPanel();
  await toggleCashOnDeliveryAutoDiscount(panel, false);
  expect(actions.showNotification).toHaveBeenLastCalledWith("El descuento automático de envíos quedó desactivado.");
  actions.onCashOnDeliveryAutoDiscountChange.mockRejectedValueOnce(new Error("unavailable"));
  await toggleCashOnDeliveryAutoDiscount(panel, true);
  expect(actions.showNotification).toHaveBeenLastCalledWith(
    "No se pudo guardar la configuración contra entrega.",
    "error",
  );
});
