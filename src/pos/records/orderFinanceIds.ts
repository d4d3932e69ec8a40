import { type Fields, toFields } from "../../core/rules/cloudValues";
import { asArray, firstText, toText } from "../../core/rules/text";

/** How records refer to what they belong to. An order and its money say it in the same fields. */
const REFERENCES = {
  order: ["orderId", "sourceOrderId", "originalOrderId", "deliveredFromOrderId"],
  sale: ["saleId", "originalSaleId", "sourceSaleId", "relatedSaleId"],
  layaway: ["layawayId", "originalLayawayId", "sourceLayawayId", "relatedLayawayId"],
};

/** The money that goes when the order does: what the order names itself, and what names the order. */
export function collectOrderFinanceIds({
  order,
  financeRows,
}: {
  order: object;
  financeRows: readonly object[];
}): string[] {
  const fields = toFields(order);
  const orderNumber = toText(fields.orderNumber).trim();
  const orderIds = new Set([toText(fields.id).trim(), ...readIds(fields, REFERENCES.order)].filter(Boolean));
  const saleIds = new Set([...readSourceId(fields, "sale"), ...readIds(fields, REFERENCES.sale)]);
  const layawayIds = new Set([...readSourceId(fields, "layaway"), ...readIds(fields, REFERENCES.layaway)]);
  const belongsToOrder = (row: Fields) =>
    readIds(row, REFERENCES.order).some((id) => orderIds.has(id)) ||
    readIds(row, REFERENCES.sale).some((id) => saleIds.has(id)) ||
    readIds(row, REFERENCES.layaway).some((id) => layawayIds.has(id)) ||
    (orderNumber !== "" && toText(row.orderNumber).trim() === orderNumber);
  const linkedIds = financeRows
    .map(toFields)
    .filter(belongsToOrder)
    .map(({ id }) => id);
  const ids = [...listNamedFinanceIds(fields), ...linkedIds].map((id) => toText(id).trim());
  return [...new Set(ids)].filter(Boolean);
}

function readIds(record: Fields, names: readonly string[]): string[] {
  return names.map((name) => toText(record[name]).trim()).filter(Boolean);
}

/** An order that stands for a sale or for store credit has its id, behind a mark. */
function readSourceId({ id, sourceType }: Fields, kind: "sale" | "layaway"): string[] {
  const sourceId = toText(id)
    .trim()
    .replace(new RegExp(`^${kind}-`), "");
  return sourceType === kind && sourceId ? [sourceId] : [];
}

function listNamedFinanceIds(order: Fields): unknown[] {
  const customOrder = toFields(order.customOrder);
  const downPayments = [order.madeToOrderDownPayment, customOrder.madeToOrderDownPayment].map(toFields);
  return [
    ...downPayments.flatMap(({ initialFinanceId, balanceFinanceId, payments }) => [
      initialFinanceId,
      balanceFinanceId,
      ...asArray(payments)
        .map(toFields)
        .map(({ financeId, id }) => firstText(financeId, id)),
    ]),
    customOrder.balanceFinanceId,
    order.financeId,
    order.initialFinanceId,
    order.balanceFinanceId,
    ...asArray(order.financeIds),
  ];
}
