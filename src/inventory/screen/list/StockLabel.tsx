import { describeProduct } from "../../../goods/model/productTexts";
import { nameWithValues } from "../../../ui/controls/nameWithValues";
import { getInventoryAvailabilityLabel } from "./itemLabels";
import type { InventoryItemView } from "./itemView";

interface StockLabelProps extends InventoryItemView {
  /** The text before the number. */
  prefix?: string;
  className: string;
}

/**
 * Shows the stock. In a shop, the number leads to where its units came from. A restaurant reads whether the dish is
 * available.
 */
export function StockLabel({
  item,
  stock,
  isSoldOut,
  restaurantMode,
  onViewStock,
  prefix = "",
  className,
}: StockLabelProps) {
  if (restaurantMode) {
    const { available, label } = getInventoryAvailabilityLabel(item, stock, isSoldOut);
    const colours = available ? "bg-good-ground text-good" : "bg-bad-ground text-bad";
    return <span className={`truncate rounded-control px-2 py-1 text-caption ${colours}`}>{label}</span>;
  }
  const figure = describeProduct(item, stock).stock;
  const text = prefix + figure;
  if (!onViewStock) return <span className={className}>{text}</span>;
  return (
    <button
      type="button"
      aria-label={nameWithValues(`Ver stock de ${item.name}`, figure)}
      data-quorvi-themed-stock="true"
      onClick={() => onViewStock(item)}
      className={className}
    >
      {text}
    </button>
  );
}
