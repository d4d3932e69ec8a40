import { afterEach, expect, test, vi } from "vitest";
import { createStore } from "zustand";
import { createPosSaleStore, type PosSaleState } from "../sale/posSaleState";
import type { PosActions, PosSettings } from "../sale/posShell";
import { createTestShell } from "../testing/posShell";
import { goOnWithoutSurcharge } from "./cardSurchargeQuestion";
import { selectPosPaymentMethod } from "./selectPosPaymentMethod";
import {
  changeTransferAccountMode,
  readRememberedTransferAccount,
  rememberTransferAccount,
} from "./transferAccountMemory";

afterEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});

function choose(
  method: string,
  initial: Partial<PosSaleState> = {},
  settings: Partial<PosSettings> = {},
  actions: Partial<PosActions> = {},
) {
  const showNotification = vi.fn();
  const sale = createPosSaleStore(initial);
  const shell = createStore(() => createTestShell({ settings, actions: { showNotification, ...actions } }));
  selectPosPaymentMethod({ sale, shell }, method);
  return { state: sale.getState(), said: showNotification.mock.calls };
}

const marta = { id: "c1", name: "Marta", email: "marta@quorvi.test" };
const deducted = { provider: "99envios", quoteRequest: { AplicaContrapago: true } };
const credit = { editingLayaway: { transactionKind: "layaway" as const }, paymentMethod: "Fiado" };

test.each<{ name: string; method: string; sale?: Partial<PosSaleState>; says: RegExp[]; chosen: string }>([
  {
    name: "a registered customer",
    method: "Contra entrega",
    sale: { selectedCustomer: marta },
    says: [],
    chosen: "Contra entrega",
  },
  { name: "nobody", method: "Contra entrega", says: [/requiere un cliente registrado/], chosen: "Efectivo" },
  {
    name: "the general customer",
    method: "Contra entrega",
    sale: { selectedCustomer: { id: "g", name: "GENERAL", email: "a@quorvi.test" } },
    says: [/requiere un cliente registrado/],
    chosen: "Efectivo",
  },
  {
    name: "somebody without an address for mail",
    method: "Contra entrega",
    sale: { selectedCustomer: { ...marta, email: "" } },
    says: [],
    chosen: "Contra entrega",
  },
  {
    name: "a carrier that keeps its price",
    method: "Contra entrega",
    sale: { selectedCustomer: marta, shippingQuoteSnapshot: deducted },
    says: [/puede descontar/],
    chosen: "Contra entrega",
  },
  {
    name: "an order that is paid in part already",
    method: "Fiado",
    sale: { downPaymentOrderDraft: "30.000" },
    says: [/ya tiene un abono/],
    chosen: "Efectivo",
  },
  {
    name: "a paid sale that is being changed",
    method: "Fiado",
    sale: { editingLayaway: { transactionKind: "sale" }, paymentMethod: "Tarjeta" },
    says: [/^Elimina esta venta y regístrala de nuevo como fiado\.$/],
    chosen: "Tarjeta",
  },
  {
    name: "store credit that is being changed",
    method: "Efectivo",
    sale: credit,
    says: [/conservar el método Fiado/],
    chosen: "Fiado",
  },
])("$method for $name ends as $chosen", ({ method, sale, says, chosen }) => {
  const { state, said } = choose(method, sale);
  expect(state.paymentMethod).toBe(chosen);
  expect(said.map(([text]) => text)).toEqual(says.map((text) => expect.stringMatching(text)));
});

test.each<{ method: string; settings?: Partial<PosSettings>; opens: string | null; chosen?: string }>([
  { method: "Mixto", opens: "mixed-payment", chosen: "Efectivo" },
  { method: "Fiado", opens: "credit" },
  { method: "Tarjeta", opens: "card-surcharge" },
  { method: "Tarjeta", settings: { cardSurchargeEnabled: true }, opens: "card-surcharge" },
  { method: "Tarjeta", settings: { cardSurchargeEnabled: true, cardSurchargePercent: 5 }, opens: null },
])("$method with $settings opens $opens", ({ method, settings, opens, chosen = method }) => {
  expect(choose(method, {}, settings).state).toMatchObject({ dialog: opens, paymentMethod: chosen });
});

test("a missing surcharge is a question for those who can set it, once on each device", () => {
  const cashier = choose("Tarjeta", {}, {}, { onOpenCardSurchargeConfig: undefined });
  expect(cashier.state).toMatchObject({ dialog: null, paymentMethod: "Tarjeta" });
  goOnWithoutSurcharge("store");
  sessionStorage.clear();
  expect(choose("Tarjeta").state).toMatchObject({ dialog: null, paymentMethod: "Tarjeta" });
});

test("a transfer starts with the account used last, or with the default one, but keeps that of an earlier sale", () => {
  const chooseTransfer = (sale: Partial<PosSaleState> = {}) => choose("Transferencia", sale).state.financeWalletId;
  rememberTransferAccount("store", "nequi");
  expect(chooseTransfer({ financeWalletId: "bancolombia" })).toBe("nequi");
  expect(chooseTransfer({ financeWalletId: "bancolombia", editingLayaway: { transactionKind: "sale" } })).toBe(
    "bancolombia",
  );

  changeTransferAccountMode("store", "default", "davivienda");
  changeTransferAccountMode("store", "last", "nequi");
  expect(chooseTransfer()).toBe("nequi");
  localStorage.setItem("quorvi-pos-transfer-wallet:store:mode", "default");
  expect(chooseTransfer()).toBe("davivienda");
});

test("a till on which nobody has chosen an account goes on with the one where the store's last transfer arrived", () => {
  const transfer = { paymentMethod: "Transferencia", financeWalletId: "nequi", createdAt: "2026-01-10T09:00:00.000Z" };
  const storeSales = [
    { ...transfer, id: "newest" },
    { ...transfer, id: "older", financeWalletId: "transfer_general", createdAt: "2026-01-09T09:00:00.000Z" },
    {
      ...transfer,
      id: "cash",
      paymentMethod: "Efectivo",
      financeWalletId: "cash",
      createdAt: "2026-01-11T09:00:00.000Z",
    },
  ];
  const chooseTransfer = (sales: typeof storeSales) => {
    const sale = createPosSaleStore();
    const shell = createStore(() => createTestShell({ data: { storeSales: sales } }));
    selectPosPaymentMethod({ sale, shell }, "Transferencia");
    return sale.getState().financeWalletId;
  };
  expect(chooseTransfer([])).toBe("");
  expect(chooseTransfer(storeSales)).toBe("nequi");
  // What is paid on store credit goes there, too.
  expect(readRememberedTransferAccount("store")).toBe("nequi");
});
