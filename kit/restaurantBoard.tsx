/*
 * Runs the restaurant board on invented orders, without a server. `createEvening` keeps two things
 * apart: `stored`, the orders as the cloud would have them, and `queue`, what this device shows.
 * The board's actions append changes to the queue only, whereas the other device's button alters
 * `stored` and then reads one page of it into the queue. The board subscribes to the queue through
 * `FollowedBoard`, so the controls above it aren't redrawn when an order changes.
 */
import { type ComponentProps, useState } from "react";
import { createStore, type StoreApi, useStore } from "zustand";
import type { KitchenLine } from "../src/restaurant/kitchen/kitchenLines";
import type { OrderChange } from "../src/restaurant/offline/orderChanges";
import { emptyOperationsQueue, type OperationsQueue, showOrders } from "../src/restaurant/operations/operationsQueue";
import type { OperationActions, OperationFocusRequest } from "../src/restaurant/operations/operationsState";
import RestaurantOperationsBoard from "../src/restaurant/operations/RestaurantOperationsBoard";
import { createOrderReader } from "../src/restaurant/orders/orderReader";
import type { RestaurantOrder } from "../src/restaurant/orders/restaurantOrder";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { QuorviSegmentedControl } from "../src/ui/controls/QuorviSegmentedControl";
import { QuorviCheckbox } from "../src/ui/controls/QuorviToggles";
import { Section } from "./Section";

/**
 * An empty board, a usual evening and a heavy one. The last passes the limit of 100 in
 * `takeOrders`, so it has 150 × 10 = 1,500 lines.
 */
const SIZES = [0, 12, 150].map((value) => ({ value, label: `${value} pedidos` }));

/**
 * A restaurant's evening on one device, with another one in the same kitchen. Changes are shown at once, as in the
 * application.
 */
export function OperationsBoard() {
  const [count, setCount] = useState(12);
  // Created once, with the first count. Later counts go through `begin`, which refills the same
  // store, so the board's subscription stays valid.
  const [evening] = useState(() => createEvening(count));
  const [isFollowed, setIsFollowed] = useState(true);
  const [isOnline, setIsOnline] = useState(true);
  // The button aims at the newest order, "o11" when there are 12. Its nonce comes from the clock,
  // so pressing again makes a request that differs even though the order is the same.
  const [focusRequest, setFocusRequest] = useState<OperationFocusRequest | null>(null);
  return (
    <Section title="Tablero del restaurante">
      <div className="flex flex-wrap items-center gap-4">
        <QuorviSegmentedControl
          aria-label="Cantidad de comandas"
          value={count}
          onChange={(size) => {
            // The two belong together: `count` gives the id of the last order for the focus
            // button, and `begin` replaces the orders themselves.
            setCount(size);
            evening.begin(size);
          }}
          options={SIZES}
        />
        <QuorviCheckbox label="Cocina línea a línea" checked={isFollowed} onChange={() => setIsFollowed(!isFollowed)} />
        <QuorviCheckbox label="Con red" checked={isOnline} onChange={() => setIsOnline(!isOnline)} />
        <QuorviSecondaryButton onClick={evening.changeElsewhere}>Otro equipo cambia la primera</QuorviSecondaryButton>
        <QuorviSecondaryButton
          onClick={() =>
            setFocusRequest({ orderId: `o${count - 1}`, nonce: String(performance.now()), refreshSettled: true })
          }
        >
          Un aviso abre la última
        </QuorviSecondaryButton>
      </div>
      <FollowedBoard
        {...evening.actions}
        queue={evening.queue}
        focusRequest={focusRequest}
        advancedOperationsEnabled={isFollowed}
        isOnline={isOnline}
        lastUpdatedAt="19:32:05"
      />
    </Section>
  );
}

/**
 * Leaves out `orders` because `FollowedBoard` takes them from the queue. Everything else is passed
 * through to the board.
 */
interface FollowedBoardProps extends Omit<ComponentProps<typeof RestaurantOperationsBoard>, "orders"> {
  queue: StoreApi<OperationsQueue>;
}

/** Redraws only the board when the orders change, as in the application. */
function FollowedBoard({ queue, ...board }: FollowedBoardProps) {
  // Selects only `orders`, so an update of the queue that keeps the same `orders` value doesn't
  // redraw the board.
  const orders = useStore(queue, (state) => state.orders);
  return <RestaurantOperationsBoard {...board} orders={orders} />;
}

/**
 * One reader serves both the full read and the page read below.
 */
const readAnswers = createOrderReader();

/**
 * Lays the result of `showOrders` over the queue, so fields that it leaves out keep their values.
 */
const readOrders = (queue: OperationsQueue, answers: readonly StoredOrder[]): OperationsQueue => ({
  ...queue,
  ...showOrders(queue, { readOrders: readAnswers(answers) }),
});

/** The number of orders that the cloud sends at once. */
const PAGE_SIZE = 40;

/**
 * Reads only the first page again and keeps the orders after it as they were read before. With 150
 * orders, 40 are read and 110 are kept; with 12, nothing is left to keep. This relies on both
 * lists having the same order, which holds because `changeFirst` replaces the first entry in
 * place.
 */
function readPage(queue: OperationsQueue, answers: readonly StoredOrder[]): OperationsQueue {
  const others = queue.readOrders.slice(PAGE_SIZE);
  return { ...queue, ...showOrders(queue, { readOrders: [...readAnswers(answers.slice(0, PAGE_SIZE)), ...others] }) };
}

/**
 * `stored` lives in this closure and is reached only through the two methods. The actions get just
 * the queue, so what this device changes never arrives in `stored`.
 */
function createEvening(count: number) {
  let stored = takeOrders(count);
  const queue = createStore(() => readOrders(emptyOperationsQueue, stored));
  return {
    queue,
    actions: createActions(queue),
    // Starts again from the empty queue, which also drops the changes made on the previous
    // evening.
    begin(size: number) {
      stored = takeOrders(size);
      queue.setState(readOrders(emptyOperationsQueue, stored));
    },
    // Updates `stored` first, since the page is read from it. The current queue is passed along,
    // so this device's own changes stay in it. The first order's note switches between empty and
    // "Sin prisa" with each press, and an evening without orders stays empty.
    changeElsewhere() {
      stored = changeFirst(stored);
      queue.setState(readPage(queue.getState(), stored));
    },
  };
}

/**
 * Turns each action of the board into a recorded change with the state that it expects to find:
 * the order's status, or the revisions of its kitchen lines.
 */
function createActions(queue: StoreApi<OperationsQueue>): Partial<OperationActions> {
  // Records who did what and when, and answers true without asking anyone. The request is copied,
  // so the recorded change doesn't share its top-level object with the caller.
  const change = async (order: RestaurantOrder, kind: OrderChange["kind"], request: object) => {
    const actor = { now: new Date().toISOString(), profileId: "ana", profileName: "Ana Torres" };
    const made = { actionId: actor.now, orderId: order.id, kind, request: { ...request }, actor, isKept: false };
    // Appends to the state as it is at this moment, so quick successive actions build on each
    // other. There is no `await` before it, so the queue has changed by the time the caller gets
    // the promise.
    queue.setState((state) => showOrders(state, { changes: [...state.changes, made] }));
    return true;
  };
  // A ticket covers several lines, so each revision travels with the index of its line.
  const describeLine = ({ lineIndex, kitchen }: KitchenLine) => ({ lineIndex, revision: kitchen.revision });
  return {
    onRefresh() {},
    onStatusChange: (order, nextStatus) =>
      change(order, "status_update", { nextStatus, expectedStatus: order.restaurantStatus }),
    // The options come first, so they can add to the request but can't override the action, the
    // line or the expected revision.
    onLineUpdate: (order, line, action, options) =>
      change(order, "line_update", {
        ...options,
        action,
        lineIndex: line.lineIndex,
        expectedRevision: line.kitchen.revision,
      }),
    onTicketUpdate: (order, lines, action) =>
      change(order, "ticket_update", { action, expectedRevisions: lines.map(describeLine) }),
    onPrintOrder: (order, stationId) => change(order, "print_register", { stationId }),
  };
}

/**
 * Together they cover add-ons, a variant, allergens and a held course. A dish without a `kitchen`
 * goes to the station that `orderDish` sets by default.
 */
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
/**
 * Repeated entries are more frequent on the board. Seven statuses against five sources means that
 * a pair of the two comes back only after 35 orders.
 */
const STATUSES = ["received", "preparing", "ready", "received", "served", "preparing", "awaiting_payment"];
const SOURCES = ["table", "table", "delivery", "table", "pickup"];
const MINUTE_MS = 60_000;

/**
 * Names just the field that `changeFirst` reads and replaces. The objects from `takeOrders` hold
 * many more, which go to the order reader.
 */
interface StoredOrder {
  orderNote: string;
}

/** Creates orders. Most are small, as on a usual evening, but with more than 100 orders each has ten lines. */
function takeOrders(count: number): readonly StoredOrder[] {
  return Array.from({ length: count }, (_, number) => {
    // Orders are three minutes apart and run from oldest to newest. With 12 of them, the first is
    // 36 minutes old and the last is 3.
    const createdAt = new Date(Date.now() - (count - number) * 3 * MINUTE_MS).toISOString();
    // Up to 100 orders, the number of lines cycles through 1, 2, 3 and 4.
    const lines = count > 100 ? 10 : 1 + (number % 4);
    // Adding the place to the order's number starts each order at a different dish and gives
    // neighbouring lines different ones.
    const items = Array.from({ length: lines }, (_, place) => orderDish(number + place, place, createdAt));
    // Summed from the lines, so the total always matches them. The balance due is the same amount,
    // as nothing has been paid.
    const total = items.reduce((sum, { subtotal }) => sum + subtotal, 0);
    return {
      id: `o${number}`,
      orderNumber: `R-${1_200 + number}`,
      createdAt,
      items,
      total,
      balanceDue: total,
      restaurantSource: SOURCES[number % 5],
      restaurantStatus: STATUSES[number % 7],
      tableLabel: `Mesa ${number + 1}`,
      customerName: number % 2 ? "María Fernanda Rodríguez" : "José Pérez",
      orderNote: number % 4 === 1 ? "Cumpleaños: la vela va con el postre" : "",
    };
  });
}

/**
 * Picks dish and quantity from the number by remainder, so the same number always gives the same
 * line. Number 7 is the second dish (7 % 6 = 1) twice (1 + 7 % 3 = 2), which makes 2 × 28,000 =
 * 56,000.
 */
function orderDish(number: number, lineIndex: number, queuedAt: string) {
  const dish = DISHES[number % DISHES.length];
  const quantity = 1 + (number % 3);
  // The order of the spread matters: a dish's own station, such as "bar", replaces the default,
  // and the time is set last for every line.
  const kitchen = { stationId: "kitchen", ...dish?.kitchen, queuedAt };
  return { ...dish, lineIndex, quantity, subtotal: quantity * (dish?.price ?? 0), kitchen };
}

/** Changes the first table's order as another device would. */
const changeFirst = ([first, ...others]: readonly StoredOrder[]): readonly StoredOrder[] =>
  first ? [{ ...first, orderNote: first.orderNote ? "" : "Sin prisa" }, ...others] : [];
