import { toFields } from "../../core/rules/cloudValues";
import { formatMoney } from "../../core/rules/money";
import { toAmount } from "../../core/rules/recordAmounts";
import { asArray } from "../../core/rules/text";
import { describeSoldItem } from "../../goods/stock/productWeightPricing";
import { getCartItemDiscountLabel } from "../../sales/records/cartLinePrice";
import { OrderItemThumbnail } from "./OrderItemThumbnail";
import type { OrderCardPage } from "./orderActions";

const MOST_ITEMS = 4;

interface CardItemsProps {
  items: unknown;
  findProduct: OrderCardPage["findProduct"];
  /** Shows all items, and larger, as in the order's detail. */
  isWhole?: boolean;
}

/** An order's lines, or the first of them. */
export function CardItems({ items, findProduct, isWhole = false }: CardItemsProps) {
  const shown = asArray(items)
    .slice(0, isWhole ? undefined : MOST_ITEMS)
    .map(toFields);
  if (shown.length === 0) return null;
  return (
    <div className="flex flex-col gap-2">
      <h4 className="text-muted text-small">Productos</h4>
      <ul className="flex flex-col gap-2">
        {shown.map((item, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the lines of an order have no ids of their own
          <li key={place} className="flex items-center gap-3">
            <OrderItemThumbnail item={item} inventoryProduct={findProduct(item)} edgeLength={isWhole ? 3 : undefined} />
            <span className="min-w-0 flex-1 text-pretty">
              {describeSoldItem(item)}
              <span className="block text-good text-small">{getCartItemDiscountLabel(item)}</span>
            </span>
            <span className="tabular-nums">{formatMoney(toAmount(item.price) * toAmount(item.quantity))}</span>
          </li>
        ))}
      </ul>
    </div>
  );
}
