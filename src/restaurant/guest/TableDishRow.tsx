/*
 * Draws one dish of a guest's order, with a button that opens it, a toggle for sharing it and a
 * stepper for its quantity. The row changes nothing itself: it passes the dish to the caller's
 * callbacks and shows the result when the changed dish comes back as a prop.
 */
import { Users } from "lucide-react";
import { formatMoney } from "../../core/rules/money";
import { UNLIMITED_STOCK } from "../../goods/stock/availableStock";
import { QuantityStepper } from "../../ui/controls/QuantityStepper";
import type { TableDish } from "./useTableOrder";

export interface TableDishActions<Dish extends TableDish> {
  /** Opens the dish, to choose it differently. */
  onOpenItem: (dish: Dish) => void;
  /** 0 takes it out. */
  onSetItemQuantity: (dish: Dish, quantity: number) => void;
  /**
   * Gets the dish as it is before the change, so the caller has to flip sharedItem.
   */
  onToggleSharedItem: (dish: Dish) => void;
}

interface TableDishRowProps<Dish extends TableDish> extends TableDishActions<Dish> {
  dish: Dish;
}

export function TableDishRow<Dish extends TableDish>({ dish, ...actions }: TableDishRowProps<Dish>) {
  // The price is for one portion and stands beside the quantity, not multiplied. A stock of
  // UNLIMITED_STOCK goes to the stepper as null, any other number as it is.
  const { variantName, addonNames, quantity, price, stock, sharedItem } = dish;
  // Used only in the controls' labels, which would otherwise name nothing when a dish has an empty
  // name.
  const name = dish.name || "plato";
  // Empty parts drop out with their separator: "Grande" with two addons gives "Grande · Arroz,
  // Aguacate", and without a variant just "Arroz, Aguacate".
  const details = [variantName, addonNames.join(", ")].filter(Boolean).join(" · ");
  const hint = "Repartir este artículo proporcionalmente entre las cuentas de la mesa";
  return (
    <li className="flex flex-wrap items-center justify-between gap-2 rounded-card border border-line p-3">
      <button type="button" onClick={() => actions.onOpenItem(dish)} className="min-w-40 flex-1 text-left">
        <span className="line-clamp-2 font-medium">{dish.name}</span>
        {details && <span className="block text-muted text-small">{details}</span>}
        <span className="block text-muted text-small tabular-nums">
          {quantity} × {formatMoney(price)}
        </span>
        {sharedItem && (
          <span className="block text-info text-small">Artículo compartido · se repartirá entre las cuentas</span>
        )}
      </button>
      <span className="ml-auto flex items-center gap-2">
        <button
          type="button"
          aria-pressed={sharedItem}
          aria-label={`Repartir ${name} entre las cuentas`}
          title={hint}
          onClick={() => actions.onToggleSharedItem(dish)}
          className="grid size-11 place-items-center rounded-control border border-line aria-pressed:border-chosen aria-pressed:bg-chosen aria-pressed:text-on-chosen"
        >
          <Users size={18} aria-hidden />
        </button>
        <QuantityStepper
          name={name}
          quantity={quantity}
          available={stock === UNLIMITED_STOCK ? null : stock}
          onChange={(wanted) => actions.onSetItemQuantity(dish, wanted)}
        />
      </span>
    </li>
  );
}
