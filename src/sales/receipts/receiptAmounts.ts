import { formatMoney, formatPercent } from "../../core/rules/money";
import type { ReceiptSection } from "./receipt";
import { getShippingLineLabel } from "./shippingLineLabel";

export interface ReceiptAmount {
  kind: "discount" | "extra" | "shipping" | "surcharge";
  label: string;
  /** The amount; below 0 for what is taken off. */
  amount: number;
  /** The amount with its sign, as a chat and a picture show it. */
  text: string;
}

/** All that lies between a receipt's subtotal and its total. */
export function listReceiptAmounts(section: ReceiptSection): ReceiptAmount[] {
  const { discountAmount = 0, extraProfitAmount = 0, shippingTotal = 0, cardSurchargeAmount = 0 } = section;
  const amounts: ReceiptAmount[] = [
    {
      kind: "discount",
      label: `Descuento ${formatPercent(section.discountPercent)}`,
      amount: -discountAmount,
      text: `-${formatMoney(discountAmount)}`,
    },
    { kind: "extra", label: "Extra", amount: extraProfitAmount, text: `+${formatMoney(extraProfitAmount)}` },
    {
      kind: "shipping",
      label: getShippingLineLabel(section),
      amount: shippingTotal,
      text: formatMoney(shippingTotal),
    },
    {
      kind: "surcharge",
      label: `Recargo tarjeta ${formatPercent(section.cardSurchargePercent)}`,
      amount: cardSurchargeAmount,
      text: formatMoney(cardSurchargeAmount),
    },
  ];
  return amounts.filter(({ kind, amount }) => (kind === "discount" ? amount < 0 : amount > 0));
}
