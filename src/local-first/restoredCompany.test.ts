/*
 * Checks which restored records accompany a given one to the cloud. One shared list holds several
 * deals that have a customer, an account or a supplier in common, and each case starts from
 * another record in it. The expected ids show that links are followed through deals, but not
 * through what they share.
 */
import { expect, test } from "vitest";
import { findCompany } from "./restoredCompany";
import type { RestoredRecord, ReturningCollection } from "./restoredRecords";

const restore = (collection: ReturningCollection, record: { id: string; [field: string]: unknown }) =>
  ({ collection, record }) satisfies RestoredRecord;

const restored = [
  restore("customers", { id: "eva" }),
  restore("orders", { id: "cake", customerId: "eva", madeToOrderDownPayment: { initialFinanceId: "advance" } }),
  restore("finances", { id: "advance", orderId: "cake" }),
  restore("finances", { id: "nequi" }),
  restore("sales", { id: "lamp", customerId: "eva", financeWalletId: "nequi" }),
  restore("orders", { id: "lamp-order", saleId: "lamp" }),
  restore("sales", { id: "coffee", financeWalletId: "nequi" }),
  restore("suppliers", { id: "farm" }),
  restore("supplier_purchases", { id: "beans", supplierId: "farm" }),
  restore("supplier_payables", { id: "debt", purchaseId: "beans", supplierId: "farm" }),
  restore("supplier_payments", { id: "half", payableId: "debt", supplierId: "farm" }),
  restore("finances", { id: "expense", supplierPaymentId: "half", supplierPayableId: "debt" }),
  restore("supplier_purchases", { id: "milk", supplierId: "farm" }),
];

// From lamp-order the first round finds lamp, and only the next finds eva and nequi, which lamp
// names. Coffee stays out although it names nequi too, and farm alone brings nobody.
test.each([
  { first: "cake", company: ["eva", "advance"] },
  { first: "lamp", company: ["eva", "nequi", "lamp-order"] },
  { first: "lamp-order", company: ["eva", "nequi", "lamp"] },
  { first: "debt", company: ["farm", "beans", "half", "expense"] },
  { first: "farm", company: [] },
])("with $first come back $company, and nothing that merely has the same customer or account", ({ first, company }) => {
  const [found] = restored.filter(({ record }) => record.id === first);
  const ids = found ? findCompany(found, restored).map(({ record }) => record.id) : [];
  // The order counts as well: the first record leads, and the others follow as they stand in the
  // list.
  expect(ids).toEqual([first, ...company]);
});
