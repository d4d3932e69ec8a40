import { expect, test } from "vitest";
import { buildWalletAccountRecord } from "../../src/finance/wallets/walletAccountRecord";
import { buildDownPaymentFinanceRecord } from "../../src/sales/records/downPaymentFinance";
import { buildPaymentExpense, buildPurchaseExpense } from "../../src/suppliers/purchaseMoney";
import { readFinanceKind } from "./financeRights";

const now = "2026-03-05T10:00:00.000Z";
const payer = { profileId: "luz", profileNameSnapshot: "Luz" };
const purchase = { id: "p1", storeId: "s1", supplierId: "x", supplierNameSnapshot: "Lácteos", total: 9 };
const advance = buildDownPaymentFinanceRecord({
  storeId: "s1",
  orderId: "o1",
  orderNumber: "QV-1",
  amount: 20_000,
  note: "",
  now,
  profile: null,
});
const setUp = (walletId: string) => ({
  id: "transfer-1",
  ...buildWalletAccountRecord({
    storeId: "s1",
    walletId,
    name: "Nequi",
    color: "",
    iconLabel: "",
    openingBalance: 5_000,
    profile: null,
  }),
});
const expense = buildPurchaseExpense(purchase as never, payer, { now, restaurantMode: false });
const difference = { id: "d", type: "profit", walletId: "cash", authorizationLogId: "a", amount: 9 };

test.each([
  { what: "an order's advance", finance: advance, kind: "advance" },
  { what: "a purchase", finance: expense, kind: "expense" },
  {
    what: "a supplier's payment",
    finance: buildPaymentExpense({ ...payer, id: "x", amount: 9 } as never, { now, restaurantMode: true }),
    kind: "expense",
  },
  { what: "a new account", finance: setUp("transfer-1"), kind: "newAccount" },
  { what: "what a till lacked", finance: difference, kind: "difference" },

  { what: "an advance that goes out", finance: { ...advance, financeDirection: "outflow" }, kind: "booking" },
  { what: "an advance below nothing", finance: { ...advance, amount: -20_000 }, kind: "booking" },
  { what: "an advance for no order", finance: { ...advance, orderId: "" }, kind: "booking" },
  {
    what: "an advance that the carrier loses",
    finance: { ...advance, scope: "cash_on_delivery_wallet" },
    kind: "booking",
  },
  { what: "an advance that arrives elsewhere", finance: { ...advance, arrivalWalletId: "cash" }, kind: "deposit" },
  { what: "a purchase that brings money", finance: { ...expense, direction: "credit" }, kind: "booking" },
  { what: "a purchase that earns", finance: { ...expense, operationType: "inflow" }, kind: "booking" },
  { what: "a purchase put into an account", finance: { ...expense, financeScope: "payment_wallet" }, kind: "deposit" },
  { what: "the drawer's account, set up anew", finance: { ...setUp("cash"), id: "cash" }, kind: "booking" },
  {
    what: "the drawer's account by another spelling",
    finance: { ...setUp("cash"), id: "cash ", walletId: "cash " },
    kind: "booking",
  },
  { what: "another's account, set up anew", finance: setUp("transfer-2"), kind: "booking" },
  {
    what: "a new account that gets money at once",
    finance: { ...setUp("transfer-1"), movementType: "", paymentWalletMovementType: "", amount: 9 },
    kind: "deposit",
  },
  { what: "profit that nobody agreed to", finance: { ...difference, authorizationLogId: "" }, kind: "booking" },
])("$what is: $kind", ({ finance, kind }) => {
  expect(readFinanceKind(finance)).toBe(kind);
});
