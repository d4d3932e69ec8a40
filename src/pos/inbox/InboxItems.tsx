import { useState } from "react";
import { type Fields, isRecord } from "../../core/rules/cloudValues";
import { formatMoney } from "../../core/rules/money";
import { asArray, firstText } from "../../core/rules/text";
import { describeSoldItem } from "../../goods/stock/productWeightPricing";

/** The goods as the buyer saw them in the catalog. The store may have changed or deleted the products since. */
function listInboxItems({ items }: Fields) {
  return asArray(items)
    .filter(isRecord)
    .map((item) => {
      const quantity = Number(item.quantity) || 1;
      const price = Number(item.price) || Number(item.unitPrice) || 0;
      const name = [firstText(item.name) || "Producto", firstText(item.variantName)].filter(Boolean).join(" - ");
      const addons = asArray(item.addonsSelected)
        .filter(isRecord)
        .map((addon) => firstText(addon.name));
      const said = describeSoldItem({ name, quantity, orderedUnit: item.orderedUnit });
      return { said, addons: addons.filter(Boolean).join(", "), amount: price * quantity };
    });
}

export const sumInboxItems = (order: Fields): number =>
  listInboxItems(order).reduce((sum, { amount }) => sum + amount, 0);

/** More lines are folded away, since the buttons below them have to be in reach on a phone. */
const LINES_AT_FIRST = 10;

export function InboxItems({ order }: { order: Fields }) {
  const [isWhole, setIsWhole] = useState(false);
  const items = listInboxItems(order);
  if (items.length === 0) return null;
  const shown = isWhole ? items : items.slice(0, LINES_AT_FIRST);
  return (
    <ul className="flex flex-col gap-1 text-small">
      {shown.map(({ said, addons, amount }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a sent order never changes its lines, and two can be the same
        <li key={index} className="flex items-baseline justify-between gap-3">
          <span className="min-w-0 wrap-anywhere">
            {said}
            {addons && <span className="block text-muted">{addons}</span>}
          </span>
          <span className="shrink-0 tabular-nums">{formatMoney(amount)}</span>
        </li>
      ))}
      {shown.length < items.length && (
        <li>
          <button
            type="button"
            onClick={() => setIsWhole(true)}
            className="min-h-11 font-medium underline underline-offset-4"
          >
            Ver {items.length - shown.length} más
          </button>
        </li>
      )}
    </ul>
  );
}
