import { expect, test } from "vitest";
import { readRestaurantOrder } from "../orders/restaurantOrder";
import type { BoardView, OperationArea } from "./boardView";
import { findMoveObstacle, getStatusActionLabel, isSentFromHere, listStatusActions } from "./statusActions";

interface Shown {
  area: OperationArea;
  capabilities?: BoardView["capabilities"];
  lines?: string[];
}

function describeActions(order: Record<string, unknown>, { area, capabilities = {}, lines }: Shown) {
  const view = { area, capabilities, advancedOperationsEnabled: lines !== undefined } as BoardView;
  const items = lines?.map((status) => ({ kitchen: { status } }));
  const read = readRestaurantOrder({ restaurantSource: "table", items, ...order });
  return listStatusActions(read, view).map(
    (target) => getStatusActionLabel(target, read) + (findMoveObstacle(read, target, view) && " (todavía no)"),
  );
}

const delivery = { restaurantSource: "delivery", restaurantStatus: "ready" };
const served = { restaurantStatus: "served", balanceDue: 20_000 };

test.each<[string, Record<string, unknown>, Shown, string[]]>([
  ["the kitchen starts what came in", {}, { area: "kitchen" }, ["Iniciar preparación"]],
  ["the till voids it", {}, { area: "cashier" }, ["Anular orden"]],
  ["a waiter takes it to the table", { restaurantStatus: "ready" }, { area: "tables" }, ["Confirmar entrega a mesa"]],
  ["the till doesn't", { restaurantStatus: "ready" }, { area: "cashier" }, []],
  [
    "whoever sends deliveries off also hands over what is fetched",
    { restaurantSource: "pickup", restaurantStatus: "ready" },
    { area: "pickup", capabilities: { delivery: true } },
    ["Confirmar entrega"],
  ],
  ["nobody leaves without a courier", delivery, { area: "delivery" }, ["Marcar despachado (todavía no)"]],
  [
    "a courier leaves",
    { ...delivery, restaurantDelivery: { assignee: { name: "Luis" } } },
    { area: "cashier" },
    ["Marcar despachado"],
  ],
  ["an unpaid table is waited for", served, { area: "cashier" }, ["Esperar pago"]],
  ["a paid one is closed", { ...served, balanceDue: 0 }, { area: "cashier" }, ["Confirmar pago y cerrar"]],
  ["a cook doesn't collect", served, { area: "cashier", capabilities: { update: true } }, []],
  ["what was voided can only come back", { restaurantStatus: "canceled" }, { area: "cashier" }, ["Reabrir orden"]],
  ["its lines come first", { restaurantStatus: "preparing" }, { area: "kitchen", lines: ["ready", "preparing"] }, []],
  [
    "a dish that ran out holds the order",
    { restaurantStatus: "preparing" },
    { area: "kitchen", lines: ["ready", "missing"] },
    ["Marcar terminado (todavía no)"],
  ],
  [
    "all of its lines are done",
    { restaurantStatus: "preparing" },
    { area: "kitchen", lines: ["ready", "ready"] },
    ["Marcar terminado"],
  ],
])("%s", (_, order, shown, actions) => {
  expect(describeActions(order, shown)).toEqual(actions);
});

test.each([
  { restaurantStatus: "preparing", isSent: true },
  { restaurantStatus: "canceled", isSent: false },
])("a delivery that is $restaurantStatus gets a courier: $isSent", ({ restaurantStatus, isSent }) => {
  const view = { area: "delivery", capabilities: {} } as BoardView;
  expect(isSentFromHere(readRestaurantOrder({ ...delivery, restaurantStatus }), view)).toBe(isSent);
});
