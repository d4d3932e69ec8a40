import { expect, test } from "vitest";
import type { TodayTransaction } from "../records/todayTransactions";
import { findNewestCorrectable, findTransactionRights } from "./transactionRights";

const OPENED_AT = Date.parse("2026-05-10T12:00:00Z");
const at = (minutesBefore: number) => new Date(OPENED_AT - minutesBefore * 60_000).toISOString();
const sale = (fields: Partial<TodayTransaction>): TodayTransaction => ({
  ...{ id: "v1", transactionKind: "sale", date: at(2) },
  ...fields,
});
const credit = sale({ id: "layaway-c1", transactionKind: "layaway", date: at(0) });
const order = sale({ id: "p1", transactionKind: "order", date: at(1) });

test.each([
  { what: "a sale of 2 minutes ago", label: "Cambio directo permitido", may: "edit void" },
  { what: "a sale of 4 minutes ago", row: { date: at(4) }, label: "Requiere autorización", may: "ask" },
  {
    what: "the same for an approver",
    row: { date: at(4) },
    isApprover: true,
    label: "Cambio directo permitido",
    may: "edit void",
  },
  { what: "a sale behind store credit", newer: [credit], label: "Cambio directo permitido", may: "edit void" },
  { what: "a sale behind an order", newer: [order], label: "Requiere autorización", may: "ask" },
  { what: "an order", row: order, label: "Pedido editable", may: "edit" },
  { what: "store credit, also for an approver", row: credit, isApprover: true, label: "Fiado creado", may: "ask" },
  { what: "a voided sale", row: { status: "canceled" }, isApprover: true, label: "Anulada", may: "" },
  {
    what: "a void that the cloud doesn't know yet",
    row: { status: "canceled", localFirst: { pendingSync: true, operation: "cancel" } },
    ...{ isApprover: true, label: "Anulacion pendiente de sincronizar", may: "" },
  },
])("$what: $label", ({ row = {}, newer = [], isApprover = false, label, may }) => {
  const transaction = sale(row);
  const newestId = findNewestCorrectable([...newer, transaction]);
  const rights = findTransactionRights(transaction, { isApprover, openedAt: OPENED_AT, newestId });
  const { mayEdit, mayVoid, mayAsk } = rights;
  expect(rights.label).toBe(label);
  expect([mayEdit && "edit", mayVoid && "void", mayAsk && "ask"].filter(Boolean).join(" ")).toBe(may);
});
