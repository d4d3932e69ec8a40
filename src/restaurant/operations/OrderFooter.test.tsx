import { act } from "react";
import { expect, test, vi } from "vitest";
import { find, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { normalizeKitchenStations } from "../kitchen/stations";
import { readRestaurantOrder } from "../orders/restaurantOrder";
import { BoardTime, type BoardView } from "./boardView";
import { OrderFooter } from "./OrderFooter";

const show = prepareTestPage();
const view: BoardView = {
  area: "kitchen",
  stations: normalizeKitchenStations([]),
  stationId: "all",
  capabilities: {},
  advancedOperationsEnabled: true,
  isOnline: true,
  takesPayments: false,
  actions: { onTicketUpdate: async () => true, onPrintOrder: async () => true, onStatusChange: async () => true },
  openDialog: () => undefined,
};

function showTicket(status: string) {
  const items = [{ name: "Ajiaco", kitchen: { status } }];
  const order = readRestaurantOrder({ id: "o", restaurantSource: "table", restaurantStatus: "preparing", items });
  show(<OrderFooter order={order} view={view} isUpdating={false} lines={order.items} />);
}

test("a station whose dishes were all taken off can only print that", () => {
  const order = readRestaurantOrder({
    items: [{ name: "Lulada" }],
    lastCorrection: { reason: "Se fue" },
    printCount: 1,
  });
  show(<OrderFooter order={order} view={{ ...view, stationId: "grill" }} isUpdating={false} lines={[]} />);
  const prints = [...document.querySelectorAll("button")].map(({ textContent }) => textContent);
  expect(prints.filter((name) => name.includes("mprimir"))).toEqual(["Imprimir cambio"]);
});

test("a hand that presses twice on a ticket doesn't hit the button that takes its place", async () => {
  vi.useFakeTimers();
  showTicket("preparing");
  expect(findButton("Ticket listo").closest("footer")?.style.pointerEvents).toBe("");
  showTicket("ready");
  findButton("Marcar terminado");
  expect(find("footer").style.pointerEvents).toBe("none");
  await act(() => vi.advanceTimersByTimeAsync(1_000));
  expect(find("footer").style.pointerEvents).toBe("");
});

test("an order for later can be begun before the kitchen sees it, for a guest who comes early", () => {
  const labels = (change: object, { now = 0, ...changes }: Partial<BoardView> & { now?: number } = {}) => {
    const order = readRestaurantOrder({
      restaurantSource: "pickup",
      restaurantStatus: "received",
      scheduledFor: "2026-03-08T14:00:00Z",
      items: [{ name: "Torta" }],
      ...change,
    });
    const counter: BoardView = { ...view, area: "pickup", capabilities: { update: true }, ...changes };
    show(
      <BoardTime value={now || Date.parse("2026-03-07T14:00:00Z")}>
        <OrderFooter order={order} view={counter} isUpdating={false} lines={order.items} />
      </BoardTime>,
    );
    return [...document.querySelectorAll("button")].map(({ textContent }) => textContent);
  };
  expect(labels({})).toEqual(["Iniciar preparación"]);
  expect(labels({ scheduledFor: "" })).toEqual([]);
  expect(labels({}, { now: Date.parse("2026-03-08T13:50:00Z") })).toEqual([]);
  expect(labels({}, { capabilities: { update: false } })).toEqual([]);
});
