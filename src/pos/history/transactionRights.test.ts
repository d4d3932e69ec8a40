/*
 * Goes through a table of transactions and onlookers, and compares the label and the offered
 * actions with the rights that are found. A case names only what differs from the usual: a cashier
 * with a cart, looking at a sale of two minutes ago. The test fills in the rest, finds the newest
 * correctable id in the case's own list, and flattens the rights into one string of words. The
 * opening time is a fixed moment, so no case depends on the clock.
 */
import { expect, test } from "vitest";
import type { TodayTransaction } from "./todayTransactions";
import { findNewestCorrectable, findTransactionRights } from "./transactionRights";

const OPENED_AT = Date.parse("2026-05-10T12:00:00Z");
/**
 * Counts back from the opening: `at(2)` is 11:58 UTC, which is still fresh, and `at(4)` is 11:56,
 * which no longer is.
 */
const at = (minutesBefore: number) => new Date(OPENED_AT - minutesBefore * 60_000).toISOString();
/**
 * The given fields come last and win, so a whole transaction can be passed as well: `row: order`
 * replaces even the id.
 */
const sale = (fields: Partial<TodayTransaction>): TodayTransaction => ({
  id: "v1",
  transactionKind: "sale",
  date: at(2),
  ...fields,
});
/**
 * Both are newer than the usual sale, by two minutes and by one, so they can stand before it in a
 * list.
 */
const credit = sale({ id: "layaway-c1", transactionKind: "layaway", date: at(0) });
const order = sale({ id: "p1", transactionKind: "order", date: at(1) });

type Onlooker = Parameters<typeof findTransactionRights>[1];

/**
 * Fields of the onlooker stand directly in a case, and the test gathers them with a rest pattern.
 * `may` has its words in the order edit, void, ask, open-order, and is empty if nothing is
 * offered.
 */
interface RightsCase extends Partial<Onlooker> {
  what: string;
  row?: Partial<TodayTransaction>;
  newer?: TodayTransaction[];
  label: string;
  may: string;
}

test.each<RightsCase>([
  { what: "a sale of 2 minutes ago", label: "Cambio directo permitido", may: "edit-in-cart void" },
  { what: "a sale of 4 minutes ago", row: { date: at(4) }, label: "Requiere autorización", may: "ask" },
  {
    what: "the same, while a change of it is asked for",
    row: { date: at(4), isChangeAsked: true },
    label: "Esperando autorización",
    may: "",
  },
  {
    what: "the same, once the administrators agreed to a change",
    row: { date: at(4), isEditApproved: true },
    label: "Edición autorizada",
    may: "edit-in-cart",
  },
  {
    what: "the same without a cart to change it in",
    row: { date: at(4), isEditApproved: true },
    hasCart: false,
    label: "Requiere autorización",
    may: "ask",
  },
  {
    what: "the same for an approver",
    row: { date: at(4) },
    isApprover: true,
    label: "Cambio directo permitido",
    may: "edit-in-cart void",
  },
  { what: "a sale behind store credit", newer: [credit], label: "Cambio directo permitido", may: "edit-in-cart void" },
  { what: "a sale behind an order", newer: [order], label: "Requiere autorización", may: "ask" },
  { what: "an order", row: order, label: "Pedido editable", may: "edit-in-dialog" },
  {
    what: "an order for an administrator",
    row: order,
    mayEditOrdersInCart: true,
    label: "Pedido editable",
    may: "edit-in-cart",
  },
  { what: "a sale of one line", hasCart: false, label: "Cambio directo permitido", may: "void" },
  { what: "store credit", row: credit, mayOpenOrders: true, label: "Fiado creado", may: "ask" },
  {
    what: "the same for an approver, who would ask themselves",
    row: credit,
    isApprover: true,
    mayOpenOrders: true,
    label: "Fiado creado",
    may: "open-order",
  },
  {
    what: "the same for an approver without a page of orders",
    row: credit,
    isApprover: true,
    label: "Fiado creado",
    may: "ask",
  },
  {
    what: "the same, while a change of it is asked for",
    row: { ...credit, isChangeAsked: true },
    label: "Esperando autorización",
    may: "",
  },
  { what: "a voided sale", row: { status: "canceled" }, isApprover: true, label: "Anulada", may: "" },
  {
    what: "a void that the cloud doesn't know yet",
    row: { status: "canceled", localFirst: { pendingSync: true, operation: "cancel" } },
    isApprover: true,
    label: "Anulacion pendiente de sincronizar",
    may: "",
  },
])("$what: $label", ({ label, may, row = {}, newer = [], ...onlooker }) => {
  const transaction = sale(row);
  // The newest has to come first, because the search takes the first match. With `[credit, sale]`
  // the credit is passed over and "v1" is found; with `[order, sale]` it is "p1", so the sale has
  // to be asked for.
  const newestId = findNewestCorrectable([...newer, transaction]);
  const usual = { isApprover: false, mayOpenOrders: false, mayEditOrdersInCart: false, hasCart: true };
  const rights = findTransactionRights(transaction, { ...usual, ...onlooker, openedAt: OPENED_AT, newestId });
  const { editPlace, mayVoid, mayAsk, opensOrder } = rights;
  // What isn't offered leaves `false` or `undefined` here, and the filter below drops it before
  // the words are joined.
  const offered = [editPlace && `edit-in-${editPlace}`, mayVoid && "void", mayAsk && "ask", opensOrder && "open-order"];
  expect({ label: rights.label, may: offered.filter(Boolean).join(" ") }).toEqual({ label, may });
});
