import { type Fields, toFields } from "../../core/rules/cloudValues";
import { toAmount } from "../../core/rules/recordAmounts";
import { sum } from "../../core/rules/rounding";
import { asArray, nameOrDefault } from "../../core/rules/text";
import { describeSoldItem, isWeightPricedProduct } from "./productWeightPricing";

export interface SoldLine {
  label: string;
  amount: number;
  /** The line as it was stored. Missing where guests have paid only a part of it. */
  item?: Fields;
}

/**
 * Describes what a sale or an order consists of, line by line. Guests who pay a part of their bill have bought no 0,821
 * dishes, so their payment is one line, such as "Parte de: Ajiaco, Jugo de mora".
 */
export function listSoldLines({ items, restaurantAccountId }: Fields, nameless = "Producto"): SoldLine[] {
  const sold = asArray(items).map(toFields);
  const readName = ({ name }: Fields) => nameOrDefault(name, nameless);
  const readAmount = ({ price, quantity }: Fields) => toAmount(price) * toAmount(quantity);
  if (!restaurantAccountId || sold.every(isWhole)) {
    return sold.map((item) => ({
      label: describeSoldItem({ ...item, name: readName(item) }),
      amount: readAmount(item),
      item,
    }));
  }
  const names = [...new Set(sold.map(readName))];
  return [{ label: `Parte de: ${names.join(", ")}`, amount: sum(sold.map(readAmount)) }];
}

/** Shares of a dish are rounded to six decimals, so that three thirds aren't exactly one. What is weighed is whole. */
function isWhole(item: Fields): boolean {
  const quantity = toAmount(item.quantity);
  return isWeightPricedProduct(item) || Boolean(item.orderedUnit) || Math.abs(quantity - Math.round(quantity)) < 0.0005;
}
