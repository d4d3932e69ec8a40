/*
 * Checks which step an order's card shows and which step comes next. Each row gives a stored step
 * id, and where needed its own list of steps or a down payment; the test builds an order from it
 * and compares both labels. The next step is looked up in the offered list, as that function
 * requires.
 */
import { expect, test } from "vitest";
import {
  type CustomOrderStatus,
  defaultCustomOrderStatuses,
  normalizeCustomOrderStatuses,
} from "../../sales/customOrders/customOrderStatuses";
import { getCustomOrderPageStatuses, getNextCustomOrderStatus, getShownCustomOrderStatus } from "./customOrderSteps";

/**
 * A store's own list, with a hidden step in the middle. An order left in "old" is shown at
 * "Horneado", the last offered step before it, and goes on to "Decorado".
 */
const bakery = normalizeCustomOrderStatuses([
  { id: "asked", label: "Pedido" },
  { id: "baked", label: "Horneado" },
  { id: "old", label: "Glaseado", hidden: true },
  { id: "decorated", label: "Decorado" },
  { id: "sent", label: "En camino" },
  { id: "gone", label: "Entregado", requiresShipping: true },
]);

/**
 * With a balance open, "Pagado" follows "Terminado"; without one, "Terminado" is the end.
 */
const owed = { madeToOrderDownPayment: { enabled: true, status: "pending_balance", remainingAmount: 50_000 } };
const paid = { madeToOrderDownPayment: { enabled: true, status: "paid", remainingAmount: 0 } };

// An empty or unknown id is shown at the first step and also gets that step as its next, not the
// second.
test.each<{ statuses?: readonly CustomOrderStatus[]; id: string; order?: object; shown: string; next: string }>([
  { id: "", shown: "Creado", next: "Creado" },
  { id: "production", shown: "En produccion", next: "Terminado" },
  { id: "done", shown: "Terminado", next: "Terminado" },
  { id: "pending_delivery", shown: "Terminado", next: "Terminado" },
  { id: "done", order: owed, shown: "Terminado", next: "Pagado" },
  { id: "payment_pending", order: owed, shown: "Pagado", next: "Pagado" },
  { id: "payment_pending", order: paid, shown: "Pagado", next: "Pagado" },
  { statuses: bakery, id: "old", shown: "Horneado", next: "Decorado" },
  { statuses: bakery, id: "gone", shown: "Decorado", next: "Decorado" },
  { statuses: bakery, id: "forgotten", shown: "Pedido", next: "Pedido" },
])("an order in '$id' is shown as $shown, and goes on to $next", (step) => {
  const { statuses = defaultCustomOrderStatuses, id, shown, next } = step;
  const order = { ...step.order, customOrder: { enabled: true, statusId: id } };
  expect(getShownCustomOrderStatus(order, statuses)?.label).toBe(shown);
  const offered = getCustomOrderPageStatuses(order, statuses);
  expect(getNextCustomOrderStatus(order, offered, statuses)?.label).toBe(next);
});
