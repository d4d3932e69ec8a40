import { expect, test } from "vitest";
import { workAtOnce } from "../core/runtime/slices";
import { summarizeFinances } from "../finance/panel/summarizeFinances";
import { buildPaymentWalletLedgers } from "../finance/wallets/walletLedgers";
import { buildPaymentExpense, buildPurchaseExpense } from "./purchaseMoney";
import { normalizeSupplierPurchase } from "./purchases";

const payer = { profileId: "ana", profileNameSnapshot: "Ana" };
const purchase = normalizeSupplierPurchase({ id: "p1", storeId: "s1", supplierId: "sol", total: 60_000 });
const payment = {
  id: "pay",
  payableId: "debt",
  purchaseId: "p1",
  supplierId: "sol",
  supplierNameSnapshot: "El Sol",
  amount: 60_000,
  notes: "",
  ...payer,
  createdAt: "",
  updatedAt: "",
};

test.each([
  { what: "A shop's goods come back with their sale", restaurantMode: false, cost: 60_000 },
  { what: "A restaurant's ingredients don't", restaurantMode: true, cost: 0 },
])("$what: 60,000 paid and 100,000 sold earn 40,000, which lie in the drawer", ({ restaurantMode, cost }) => {
  const context = { now: "2026-05-04T12:00:00.000Z", restaurantMode };
  for (const expense of [buildPurchaseExpense(purchase, payer, context), buildPaymentExpense(payment, context)]) {
    const items = [{ name: "Pan", price: 100_000, cost, quantity: 1 }];
    const sale = {
      id: "sale",
      date: context.now,
      items,
      total: 100_000,
      paymentMethod: "Efectivo",
      status: "completed",
    };
    const money = { sales: [sale], orders: [], finances: [expense] };
    const summary = workAtOnce(summarizeFinances(money));
    const [cash] = buildPaymentWalletLedgers({ ...money, shippingRecords: [], countryCode: "CO" });
    expect(summary).toMatchObject({ availableProfit: 40_000, availableCapital: 0 });
    expect(cash).toMatchObject({ id: "cash", balance: 40_000 });
  }
});
