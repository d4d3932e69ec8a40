import { formatMoney } from "../../core/rules/money";
import { AmountLine } from "../../ui/AmountLine";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import type { KitchenLine } from "../kitchen/kitchenLines";
import { isOrderOver } from "../orders/orderQueue";
import type { RestaurantOrder } from "../orders/restaurantOrder";

interface MissingDish {
  order: RestaurantOrder;
  line: KitchenLine;
}

/** Lists the dishes that ran out, and are on the same bill as this order. */
export function listMissingDishes(orders: readonly RestaurantOrder[], { id, account }: RestaurantOrder): MissingDish[] {
  const isOnBill = (order: RestaurantOrder) => order.id === id || (account?.id && order.account?.id === account.id);
  return orders
    .filter((order) => isOnBill(order) && !isOrderOver(order))
    .flatMap((order) => order.items.map((line) => ({ order, line })))
    .filter(({ line }) => line.kitchen.status === "missing");
}

export interface MissingDishesProps {
  dishes: readonly MissingDish[];
  busy: boolean;
  onRemove: (order: RestaurantOrder, line: KitchenLine) => Promise<boolean>;
}

/** What the guests would pay although it never came. */
export function MissingDishes({ dishes, busy, onRemove }: MissingDishesProps) {
  if (dishes.length === 0) return null;
  const removeAll = async () => {
    for (const { order, line } of dishes) if (!(await onRemove(order, line))) return;
  };
  return (
    <section aria-labelledby="missing-dishes" className="flex flex-col gap-2 rounded-card bg-warn-ground p-3 text-warn">
      <h3 id="missing-dishes" className="font-semibold">
        No salió de cocina, y sigue en la cuenta:
      </h3>
      <ul>
        {dishes.map(({ order, line: { lineId, quantity, name, subtotal, kitchen } }) => (
          <li key={`${order.id}/${lineId}`}>
            <AmountLine
              className=""
              label={[`${quantity} × ${name}`, kitchen.missingReason].filter(Boolean).join(" · ")}
            >
              {formatMoney(subtotal)}
            </AmountLine>
          </li>
        ))}
      </ul>
      <QuorviSecondaryButton disabled={busy} onClick={removeAll}>
        Retirar de la cuenta
      </QuorviSecondaryButton>
    </section>
  );
}
