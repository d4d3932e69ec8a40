import { expect, test } from "vitest";
import { mergeFinanceSalesAndPaidOrders } from "../../core/rules/financeRecords";
import type { StoreRow } from "../../core/rules/storeRow";
import { areLinked, readTransactionLinks } from "../../core/rules/transactionLinks";
import { findRelatedSale } from "../voiding/voidPlan";
import { findOrderForSale, findSaleForOrder, isMadeOfOrder, isOrderOfSale, isSaleOfOrder } from "./saleOrderLinks";

/*
 * Whether a sale and an order belong together is asked in nine ways. Whoever sells can write a sale that names any order, and
 * an order that names any sale: what a wrong answer would cost decides whose word counts.
 */

const storeId = "s1";

const questions = {
  /** Is it one row in the list of orders? */
  areLinked: (sale, order) =>
    areLinked(
      readTransactionLinks({ sourceType: "sale", record: sale }),
      readTransactionLinks({ sourceType: "order", record: order }),
    ),
  /** Which sale may have come of this order? */
  findSaleForOrder: (sale, order) => findSaleForOrder(order, [sale], storeId) === sale,
  /** Which order may this sale have? */
  findOrderForSale: (sale, order) => findOrderForSale(sale, [order], storeId) === order,
  /** Is the order that was found changed, or void, together with the sale? */
  isOrderOfSale: (sale, order) => isOrderOfSale({ ...order }, { ...sale }),
  /** Is an order that is paid at the door sold already, by the sale that it names? */
  isMadeOfOrder: (sale, order) => isMadeOfOrder({ ...sale }, order.id),
  /** Is the sale that was found for an order its own? */
  isSaleOfOrder: (sale, order) => isSaleOfOrder(sale, order),
  /** Is the sale void, too, when the order is called off? */
  findRelatedSale: (sale, order) => findRelatedSale({ ...order, sourceType: "order" }, [sale]) === sale,
  /** Do the finances count their money once? */
  countOnceUntil2026: (sale, order) => countOnce(sale, order, "2026-11-01"),
  countOnceSince2027: (sale, order) => countOnce(sale, order, "2027-01-02"),
} satisfies Record<string, (sale: StoreRow, order: StoreRow) => boolean>;

const countOnce = (sale: StoreRow, order: StoreRow, createdAt: string) =>
  mergeFinanceSalesAndPaidOrders([{ ...sale, createdAt }], [{ ...order, createdAt }]).length === 1;

type Reasons = Partial<Record<keyof typeof questions, string>>;

const ORDER_IS_SILENT = "a sale can name a stranger's order, or have its number: the order has to name the sale";
const SALE_IS_SILENT = "an order that named a stranger's sale would be in no books: the sale has to name the order";
const OTHER_NUMBER = "another number is another customer's sale";
const HIDDEN_MONEY = "a made-up sale could hide what a newer order has earned";
const OTHER_MARK = "numbers are drawn by chance, and the marks tell them apart";
const NEVER_ALONE = "whoever writes such ids writes the names, too: nothing else is looked at";

/** What knows a sale and an order by nothing but the names, numbers and marks in them. */
const tellApart = (reason: string): Reasons => ({
  areLinked: reason,
  findSaleForOrder: reason,
  findOrderForSale: reason,
  findRelatedSale: reason,
  countOnceUntil2026: reason,
  countOnceSince2027: reason,
});

interface Pair {
  pair: string;
  sale?: object;
  order?: object;
  /** The questions that are answered with no, each with its reason. All others are answered with yes. */
  no: Reasons;
}

test.each<Pair>([
  { pair: "they name each other", sale: { orderId: "o1" }, order: { saleId: "v1" }, no: {} },
  {
    pair: "the order names the sale, and has its number",
    sale: { orderNumber: "7" },
    order: { saleId: "v1", orderNumber: "7" },
    no: { isMadeOfOrder: SALE_IS_SILENT },
  },
  {
    pair: "the order names the sale, and has another number",
    sale: { orderNumber: "7" },
    order: { saleId: "v1", orderNumber: "8" },
    no: { isMadeOfOrder: SALE_IS_SILENT, isSaleOfOrder: OTHER_NUMBER, findRelatedSale: OTHER_NUMBER },
  },
  {
    pair: "the order names the sale, and neither has a number",
    order: { saleId: "v1" },
    no: { isMadeOfOrder: SALE_IS_SILENT },
  },
  {
    pair: "only the sale names the order",
    sale: { orderId: "o1" },
    no: { isOrderOfSale: ORDER_IS_SILENT },
  },
  {
    pair: "only the sale names the order, and has earned less",
    sale: { orderId: "o1", total: 900 },
    no: { isOrderOfSale: ORDER_IS_SILENT, countOnceSince2027: HIDDEN_MONEY },
  },
  {
    pair: "the sale names the order, which names another sale",
    sale: { orderId: "o1" },
    order: { saleId: "v9" },
    no: { isOrderOfSale: ORDER_IS_SILENT },
  },
  {
    pair: "they only have the same number",
    sale: { orderNumber: "7" },
    order: { orderNumber: "7" },
    no: { isOrderOfSale: ORDER_IS_SILENT, isMadeOfOrder: SALE_IS_SILENT, countOnceSince2027: HIDDEN_MONEY },
  },
  {
    pair: "they have the same number, and different marks",
    sale: { orderNumber: "7", clientMutationId: "a" },
    order: { orderNumber: "7", clientMutationId: "b" },
    no: { ...tellApart(OTHER_MARK), isOrderOfSale: ORDER_IS_SILENT, isMadeOfOrder: SALE_IS_SILENT },
  },
  {
    pair: "the order has the id of one that is made with the sale",
    order: { id: "v1-order" },
    no: tellApart(NEVER_ALONE),
  },
  {
    pair: "the sale has the id of one that is made of the order",
    sale: { id: "o1-sale" },
    no: { ...tellApart(NEVER_ALONE), isOrderOfSale: ORDER_IS_SILENT, isMadeOfOrder: SALE_IS_SILENT },
  },
])("$pair", ({ sale, order, no }) => {
  const common = { storeId, total: 1_000, paymentMethod: "Efectivo", items: [] };
  const sold = { ...common, id: "v1", ...sale };
  const ordered = { ...common, id: "o1", ...order };
  const refusing = Object.entries(questions).flatMap(([question, ask]) => (ask(sold, ordered) ? [] : [question]));
  expect(refusing.sort()).toEqual(Object.keys(no).sort());
});
