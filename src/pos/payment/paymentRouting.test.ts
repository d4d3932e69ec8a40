import { afterEach, expect, test } from "vitest";
import { createStore } from "zustand";
import { createPosSaleStore, type PosSaleState } from "../sale/posSaleState";
import { settleSale } from "../sale/saleRules";
import { createTestShell } from "../testing/posShell";
import { getPaymentRouting, getUsualTransferAccount } from "./paymentRouting";
import { selectPosPaymentMethod } from "./selectPosPaymentMethod";
import { rememberTransferAccount } from "./transferAccountMemory";

afterEach(() => localStorage.clear());
const shell = createTestShell({ data: { storeFinances: [{ id: "nequi", type: "payment_wallet", name: "Nequi" }] } });
const share = (method: string) => ({ method, baseAmount: "10000" });

test.each<{ sale: Partial<PosSaleState>; account: string | undefined }>([
  { sale: { paymentMethod: "Efectivo" }, account: "Efectivo" },
  { sale: { paymentMethod: "Tarjeta", financeWalletId: "nequi" }, account: "Tarjeta / pasarela" },
  { sale: { paymentMethod: "Transferencia", financeWalletId: "nequi" }, account: "Nequi" },
  { sale: { paymentMethod: "Transferencia", financeWalletId: "removed" }, account: "Transferencia general" },
  {
    sale: {
      paymentMethod: "Mixto",
      financeWalletId: "nequi",
      paymentBreakdown: [share("Efectivo"), share("Transferencia")],
    },
    account: "Nequi",
  },
  {
    sale: { paymentMethod: "Mixto", paymentBreakdown: [share("Efectivo"), share("Tarjeta")] },
    account: undefined,
  },
  { sale: { paymentMethod: "Contra entrega" }, account: undefined },
  { sale: { paymentMethod: "Fiado" }, account: undefined },
])("$sale goes to $account", ({ sale, account }) => {
  expect(getPaymentRouting(createPosSaleStore(sale).getState(), shell)?.financeWalletName).toBe(account);
});

const transfer = { paymentMethod: "Transferencia", financeWalletId: "nequi" };
const advance = { downPaymentOrderDraft: "30.000" };
const atDoor = { paymentMethod: "Contra entrega" };

test.each<{ what: string; steps: Partial<PosSaleState>[]; account: string | undefined }>([
  { what: "paid before a quote has the rest collected", steps: [transfer, advance, atDoor], account: "Nequi" },
  { what: "whose account is chosen afterwards", steps: [advance, transfer, atDoor], account: "Nequi" },
  { what: "paid when that was settled", steps: [transfer, atDoor, advance], account: undefined },
  { what: "taken back", steps: [transfer, advance, atDoor, { downPaymentOrderDraft: "" }], account: undefined },
])("an advance $what goes to $account", ({ steps, account }) => {
  const choose = (sale: PosSaleState, step: Partial<PosSaleState>) => settleSale({ ...sale, ...step }, sale, shell);
  const sale = steps.reduce(choose, createPosSaleStore().getState());
  expect(getPaymentRouting(sale, shell)?.financeWalletName).toBe(account);
});

const day = (date: number) => `2026-03-0${date}T09:00:00.000Z`;
const account = (name: string, id = name, date = 5) => ({ id, type: "payment_wallet", name, createdAt: day(date) });

test.each([
  { accounts: [], goesTo: "Transferencia general" },
  { accounts: [account("Nequi")], goesTo: "Nequi" },
  { accounts: [account("Nequi"), account("Caja fuerte")], goesTo: "Nequi" },
  { accounts: [account("Caja fuerte")], goesTo: "Transferencia general" },
  { accounts: [account("Nequi"), account("Bancolombia")], goesTo: "Transferencia general" },
  { accounts: [account("Daviplata", "transfer_general"), account("Bancolombia")], goesTo: "Daviplata" },
  // It was there, and the store's transfers went on as before.
  { accounts: [account("Bancolombia", "savings", 1)], goesTo: "Transferencia general" },
])("where nobody has chosen one of $accounts, a transfer goes to $goesTo", ({ accounts, goesTo }) => {
  const sale = { id: "sale", paymentMethod: "Transferencia", financeWalletId: "transfer_general", createdAt: day(3) };
  const stores = {
    sale: createPosSaleStore(),
    shell: createStore(() => createTestShell({ data: { storeFinances: accounts, storeSales: [sale] } })),
  };
  // What asks for no account, such as a table's check, begins with the same one.
  expect(getUsualTransferAccount(stores.shell.getState().data, "store").name).toBe(goesTo);
  selectPosPaymentMethod(stores, "Transferencia");
  expect(getPaymentRouting(stores.sale.getState(), stores.shell.getState())?.financeWalletName).toBe(goesTo);
});

test("a transfer from before a reload goes to the account that the device remembers", () => {
  rememberTransferAccount("store", "nequi");
  const sale = createPosSaleStore({ paymentMethod: "Transferencia" }).getState();
  expect(getPaymentRouting(sale, shell)).toEqual({
    financeWalletId: "nequi",
    paymentWalletId: "nequi",
    financeWalletName: "Nequi",
    financeWalletSnapshot: expect.objectContaining({ id: "nequi", color: "#6d28d9", iconLabel: "NQ", imageUrl: "" }),
    paymentRouting: { financeWalletId: "nequi", financeWalletName: "Nequi", paymentMethod: "Transferencia" },
  });
});
