import { useMemo, useRef, useState } from "react";
import {
  applyKitchenTicketAction,
  type KitchenLineAction,
  suitsKitchenAction,
} from "../src/restaurant/kitchen/kitchenActions";
import type { KitchenLine } from "../src/restaurant/kitchen/kitchenLines";
import type { OperationActions } from "../src/restaurant/operations/operationsState";
import RestaurantOperationsBoard from "../src/restaurant/operations/RestaurantOperationsBoard";
import { type RestaurantOrder, readRestaurantOrder } from "../src/restaurant/orders/restaurantOrder";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { QuorviSegmentedControl } from "../src/ui/controls/QuorviSegmentedControl";
import { QuorviCheckbox } from "../src/ui/controls/QuorviToggles";
import { Section } from "./Section";

const SIZES = [0, 12, 150].map((value) => ({ value, label: `${value} pedidos` }));

/** A restaurant's evening on one device: what is pressed happens at once, as if the cloud answered within a moment. */
export function OperationsBoard() {
  const [count, setCount] = useState(12);
  const [orders, setOrders] = useState(() => takeOrders(count));
  const [isFollowed, setIsFollowed] = useState(true);
  const [isOnline, setIsOnline] = useState(true);
  const [updatingOrderId, setUpdatingOrderId] = useState("");
  const actions = useEvening(setOrders, setUpdatingOrderId);
  return (
    <Section title="Tablero del restaurante">
      <div className="flex flex-wrap items-center gap-4">
        <QuorviSegmentedControl
          aria-label="Cantidad de comandas"
          value={count}
          onChange={(size) => {
            setCount(size);
            setOrders(takeOrders(size));
          }}
          options={SIZES}
        />
        <QuorviCheckbox label="Cocina línea a línea" checked={isFollowed} onChange={() => setIsFollowed(!isFollowed)} />
        <QuorviCheckbox label="Con red" checked={isOnline} onChange={() => setIsOnline(!isOnline)} />
        <QuorviSecondaryButton onClick={() => setOrders(changeElsewhere)}>
          Otro equipo cambia la primera
        </QuorviSecondaryButton>
      </div>
      <RestaurantOperationsBoard
        {...actions}
        orders={orders}
        advancedOperationsEnabled={isFollowed}
        isOnline={isOnline}
        updatingOrderId={updatingOrderId}
        lastUpdatedAt="19:32:05"
      />
    </Section>
  );
}

type SetOrders = (change: (orders: readonly RestaurantOrder[]) => readonly RestaurantOrder[]) => void;

function useEvening(setOrders: SetOrders, setUpdatingOrderId: (id: string) => void): Partial<OperationActions> {
  const change = useRef(async (changed: RestaurantOrder, edit: (order: RestaurantOrder) => RestaurantOrder) => {
    setUpdatingOrderId(changed.id);
    await new Promise((resolve) => setTimeout(resolve, 200));
    setOrders((orders) => orders.map((order) => (order.id === changed.id ? edit(order) : order)));
    setUpdatingOrderId("");
    return true;
  }).current;
  return useMemo(() => {
    const cook = (order: RestaurantOrder, lines: readonly KitchenLine[], action: KitchenLineAction, options = {}) => {
      const suiting = lines.filter((line) => suitsKitchenAction(line, action)).map(({ lineIndex }) => lineIndex);
      const actor = { now: new Date().toISOString(), profileId: "ana", profileName: "Ana Torres" };
      return change(order, (latest) => applyKitchenTicketAction(latest, suiting, action, actor, options));
    };
    return {
      onRefresh() {},
      onStatusChange: (order, restaurantStatus, { reason = "" } = {}) =>
        change(order, (latest) => ({ ...latest, restaurantStatus, cancelReason: reason })),
      onLineUpdate: (order, line, action, options) => cook(order, [line], action, options),
      onTicketUpdate: (order, lines, action) => cook(order, lines, action),
      onPrintOrder: (order) => change(order, (latest) => ({ ...latest, printCount: latest.printCount + 1 })),
      onRemoveMissingLine: (order, { lineIndex }) =>
        change(order, (latest) => ({ ...latest, items: latest.items.filter((line) => line.lineIndex !== lineIndex) })),
    };
  }, [change]);
}

const DISHES = [
  { name: "Bandeja paisa", price: 32_000, addonNames: ["Sin chicharrón", "Aguacate extra"] },
  { name: "Ajiaco santafereño", price: 28_000 },
  { name: "Limonada de coco", price: 11_000, kitchen: { stationId: "bar" } },
  {
    name: "Mojarra frita con patacón y arroz con coco",
    price: 38_000,
    allergens: ["Pescado"],
    allergyNote: "Muy alérgico",
  },
  { name: "Jugo de lulo", price: 9_000, variantName: "En leche", kitchen: { stationId: "bar" } },
  { name: "Arroz con leche", price: 9_500, kitchen: { stationId: "desserts", status: "held", courseId: "dessert" } },
];
const STATUSES = ["received", "preparing", "ready", "received", "served", "preparing", "awaiting_payment"];
const SOURCES = ["table", "table", "delivery", "table", "pickup"];
const MINUTE_MS = 60_000;

/** The first ones are small, as in most evenings; of 150 each has ten lines. */
function takeOrders(count: number): readonly RestaurantOrder[] {
  return Array.from({ length: count }, (_, number) => {
    const createdAt = new Date(Date.now() - (count - number) * 3 * MINUTE_MS).toISOString();
    const lines = count > 100 ? 10 : 1 + (number % 4);
    const items = Array.from({ length: lines }, (_, place) => orderDish(number + place, place, createdAt));
    const total = items.reduce((sum, { subtotal }) => sum + subtotal, 0);
    return readRestaurantOrder({
      ...{ id: `o${number}`, orderNumber: `R-${1_200 + number}`, createdAt, items, total, balanceDue: total },
      ...{
        restaurantSource: SOURCES[number % 5],
        restaurantStatus: STATUSES[number % 7],
        tableLabel: `Mesa ${number + 1}`,
      },
      ...{ customerName: number % 2 ? "María Fernanda Rodríguez" : "José Pérez" },
      orderNote: number % 4 === 1 ? "Cumpleaños: la vela va con el postre" : "",
    });
  });
}

function orderDish(number: number, lineIndex: number, queuedAt: string) {
  const dish = DISHES[number % DISHES.length];
  const quantity = 1 + (number % 3);
  const kitchen = { stationId: "kitchen", ...dish?.kitchen, queuedAt };
  return { ...dish, lineIndex, quantity, subtotal: quantity * (dish?.price ?? 0), kitchen };
}

/** Another device has moved the first table's order: the cards of all others stay as they are. */
function changeElsewhere([first, ...others]: readonly RestaurantOrder[]): readonly RestaurantOrder[] {
  return first ? [{ ...first, orderNote: first.orderNote ? "" : "Sin prisa" }, ...others] : [];
}
