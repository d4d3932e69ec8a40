import { act } from "react";
import { expect, test, vi } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import { readRestaurantAccount } from "../account/restaurantAccount";
import { normalizeRestaurantLoyaltySettings } from "../loyalty/restaurantLoyaltyDomain";
import { readRestaurantOrder } from "../orders/restaurantOrder";
import { normalizeRestaurantPaymentSettings } from "../settings/paymentSettings";
import type { OperationsBoardProps } from "./boardProps";
import RestaurantOperationsBoard from "./RestaurantOperationsBoard";
import { readRestaurantTables, readServiceRequests } from "./restaurantTables";

const show = prepareTestPage();
const orders = [
  { id: "m4", orderNumber: "R-1", restaurantSource: "table", tableLabel: "Mesa 4" },
  { id: "d1", orderNumber: "R-2", restaurantSource: "delivery", customerName: "Ana Ruiz", restaurantStatus: "ready" },
  { id: "m7", orderNumber: "R-3", restaurantSource: "table", tableLabel: "Mesa 7", restaurantStatus: "canceled" },
].map((order) => readRestaurantOrder(order));

const open = (props: OperationsBoardProps = {}) => show(<RestaurantOperationsBoard orders={orders} {...props} />);
const listCards = () => [...document.querySelectorAll("article")].map((card) => card.getAttribute("aria-label"));
const listAreas = () =>
  [...document.querySelectorAll("[data-quorvi-operation-area-filter] [role=radio]")].map((area) => area.textContent);

test("everybody sees the areas of their work, with what is open in each", () => {
  open();
  expect(listAreas()).toEqual(["Pedidos2", "Cocina2", "Mesas1", "Domicilios1", "Para llevar0"]);
  expect(listCards()).toEqual(["Mesa 4"]);
  open({ capabilities: { kitchen: true } });
  expect(listAreas()).toEqual(["Cocina2"]);
  expect(find("h1").textContent).toBe("Cocina");
});

test("an order for later is told of where it is cooked, once its time has come", () => {
  vi.useFakeTimers({ now: new Date("2026-05-02T18:00:00Z") });
  const later = readRestaurantOrder({
    id: "d2",
    orderNumber: "R-9",
    restaurantSource: "delivery",
    scheduledFor: "2026-05-02T18:30:00Z",
  });
  const onNews = vi.fn();
  const pass = (minutes: number) => act(() => vi.advanceTimersByTime(minutes * 60_000));
  open({ orders: [later], onNews, capabilities: { kitchen: true, update: true } });
  pass(4);
  expect(onNews).not.toHaveBeenCalled();
  pass(2);
  expect(onNews).toHaveBeenCalledExactlyOnceWith("Pedido nuevo: Domicilio R-9.");
  expect(listCards()).toEqual(["Domicilio"]);
  pass(30);
  expect(onNews).toHaveBeenCalledOnce();
  vi.useRealTimers();
});

test("the card of a combo names what it serves", () => {
  const items = [{ name: "Menú del día", comboDishes: ["1 × Ajiaco", "2 × Jugo"] }];
  open({ orders: [readRestaurantOrder({ id: "m5", restaurantSource: "table", items })] });
  expect(find("article").textContent).toContain("Incluye: 1 × Ajiaco, 2 × Jugo");
});

test("whoever sends a delivery off reads that its guest transfers the money", () => {
  const away = { restaurantSource: "delivery", paymentStatus: "awaiting_manual_transfer" };
  open({ orders: [readRestaurantOrder({ id: "d4", ...away })] });
  click(findButton("Ver todos por llegada"));
  expect(find("article").textContent).toContain("Espera transferencia");
});

test("a board that was never read doesn't say that there is nothing to do", () => {
  open({ orders: [], lastUpdatedAt: "" });
  expect(document.body.textContent).toContain("Este dispositivo aún no ha leído los pedidos.");
  open({ orders: [], lastUpdatedAt: "", refreshing: true });
  expect(document.body.textContent).toContain("Cargando pedidos...");
  expect(document.body.textContent).not.toMatch(/No hay pedidos|0 visibles/);
  expect(listAreas()).toEqual(["Pedidos", "Cocina", "Mesas", "Domicilios", "Para llevar"]);
  open({ orders: [], lastUpdatedAt: "19:32:05" });
  expect(document.body.textContent).toContain("No hay pedidos pendientes de caja.");
});

test("a till without orders of tables is told of the others, one tap away", () => {
  open({ orders: orders.filter(({ id }) => id === "d1"), lastUpdatedAt: "19:32:05" });
  expect(listCards()).toEqual([]);
  click(findButton("Ver todos por llegada"));
  expect(listCards()).toEqual(["Ana Ruiz"]);
});

test("an order is voided for a reason, which stays typed until the cloud has taken it", async () => {
  const onStatusChange = vi.fn().mockResolvedValueOnce(false).mockResolvedValueOnce(true);
  open({ onStatusChange });
  click(findButton("Anular orden"));
  const reason = find<HTMLTextAreaElement>("textarea");
  insert(reason, "  ");
  expect(findButton("Confirmar anulación").disabled).toBe(true);
  insert(reason, "Se fueron");
  await act(async () => findButton("Confirmar anulación").click());
  expect(reason.value).toContain("Se fueron");
  await act(async () => findButton("Confirmar anulación").click());
  expect(document.querySelector("textarea")).toBeNull();
  expect(onStatusChange).toHaveBeenCalledWith(orders[0], "canceled", {
    reason: "Se fueron",
    cancellationType: "cancel",
  });
});

/** Guests have paid a part of what their table has ordered. */
const payPart = (balanceDue: number) => ({
  total: 30_000,
  balanceDue,
  account: readRestaurantAccount({ paidAmount: 10_000, balanceDue }),
});

/** Guests have left, and nobody is charged for what they ordered. */
const notCharged = {
  total: 30_000,
  balanceDue: 0,
  paid: true,
  account: readRestaurantAccount({ waivedAmount: 30_000 }),
};

test.each([
  { state: { paid: true }, other: notCharged, advice: "la anulación no devuelve el dinero" },
  // What is left to pay of the other orders is more than the instalment.
  { state: payPart(20_000), other: payPart(50_000), advice: "Ya hay un abono, y la anulación no devuelve el dinero" },
  { state: { restaurantStatus: "preparing" as const }, advice: "regístralo después como merma" },
])(
  "whoever voids an order reads what is still to be done, only where it is so: $advice",
  ({ state, other = {}, advice }) => {
    for (const changes of [other, state]) {
      open({ onStatusChange: vi.fn(), orders: orders.map((order) => ({ ...order, ...changes })) });
      click(findButton("Anular orden"));
      expect(find('[role="dialog"]').textContent.includes(advice)).toBe(changes === state);
      click(findButton("Conservar pedido"));
    }
  },
);

test.each([
  { restaurantSource: "delivery", restaurantStatus: "dispatched", step: "No se entregó" },
  { restaurantSource: "pickup", restaurantStatus: "ready", step: "No se recogió" },
])("a $restaurantSource that nobody has taken is voided where it is handed over", async ({ step, ...left }) => {
  const onStatusChange = vi.fn(async () => true);
  const away = readRestaurantOrder({ id: "d3", ...left });
  open({ onStatusChange, orders: [away], focusRequest: { orderId: "d3", nonce: "1", refreshSettled: true } });
  click(findButton(step));
  expect(find('[role="dialog"]').textContent).toContain("sigue descontado de las existencias");
  insert(find<HTMLTextAreaElement>("textarea"), "No había nadie");
  await act(async () => findButton("Confirmar anulación").click());
  const details = { reason: "No había nadie", cancellationType: "cancel" };
  expect(onStatusChange).toHaveBeenCalledExactlyOnceWith(away, "canceled", details);
});

test("whoever may only send deliveries off reads who notes that nobody was at home", () => {
  const away = { restaurantSource: "delivery", restaurantStatus: "dispatched" };
  const delivery = { assignee: { name: "Wilmar" } };
  const capabilities = { cashier: true, delivery: true };
  open({ capabilities, orders: [readRestaurantOrder({ id: "d5", ...away, restaurantDelivery: delivery })] });
  click(findButton("Ver todos por llegada"));
  expect(find("article").textContent).not.toContain("No se entregó");
  click(findButton("Wilmar"));
  expect(find('[role="dialog"]').textContent).toContain("un administrador lo marca en el pedido como «No se entregó»");
});

test("an order that somebody asks for is shown wherever it is, and once it is told that it can't be", () => {
  const onFocusUnavailable = vi.fn();
  const ask = (orderId: string, nonce: string, refreshSettled = true) =>
    open({ onFocusUnavailable, focusRequest: { orderId, nonce, refreshSettled } });
  ask("d1", "1");
  expect(find("h1").textContent).toBe("Domicilios");
  expect(find("article[aria-current=true]").getAttribute("aria-label")).toBe("Ana Ruiz");
  ask("m7", "2");
  expect(listCards()).toEqual(["Mesa 7"]);
  ask("gone", "3", false);
  expect(onFocusUnavailable).not.toHaveBeenCalled();
  ask("gone", "3");
  ask("gone", "3");
  expect(onFocusUnavailable.mock.calls.map(([, details]) => details)).toEqual([{ reason: "not_loaded" }]);
});

test("a table that a notice tells of is shown with its orders, once it is there", () => {
  const focusRequest = { orderId: "", tableId: "t7", nonce: "1", refreshSettled: false };
  open({ focusRequest });
  expect(find("h1").textContent).toBe("Pedidos");
  const tables = readRestaurantTables([{ id: "t7", tableCode: "7", label: "Mesa 7" }]);
  const onFocusShown = vi.fn();
  open({ focusRequest, tables, onFocusShown });
  expect(onFocusShown).toHaveBeenCalledOnce();
  expect(find("h1").textContent).toBe("Mesas y servicio");
  expect(document.body.textContent).toContain("Comandas · Mesa 7");
  click(findButton("Ver todas las mesas"));
  open({ focusRequest, tables: [...tables] });
  expect(document.body.textContent).not.toContain("Comandas · Mesa 7");
});

test("what a guest ate on another day is looked for among the closed orders, and its account opens", () => {
  const closed = readRestaurantOrder({ id: "m1", tableLabel: "Mesa 1", restaurantStatus: "closed" });
  const onFindClosedOrder = vi.fn(async () => closed);
  const onFocusUnavailable = vi.fn();
  const accounts = { actions: {}, customers: [], loyaltySettings: normalizeRestaurantLoyaltySettings({}) };
  const paymentSettings = normalizeRestaurantPaymentSettings({});
  const focusRequest = { orderId: "m1", orderNumber: "R-9", nonce: "1", refreshSettled: true };
  const props = { accounts: { ...accounts, paymentSettings } as never, focusRequest, onFindClosedOrder };
  open({ ...props, onFocusUnavailable });
  open({ ...props, onFocusUnavailable });
  expect(onFindClosedOrder).toHaveBeenCalledExactlyOnceWith("R-9");
  open({ ...props, onFocusUnavailable, orders: [...orders, closed] });
  expect(find('[role="dialog"]').textContent).toContain("Cuenta · Mesa 1");
  expect(onFocusUnavailable).not.toHaveBeenCalled();
  // Who takes no payments has no account to look at.
  open({ focusRequest: { ...focusRequest, nonce: "2" }, onFocusUnavailable, orders: [closed] });
  expect(onFocusUnavailable.mock.calls.map(([, details]) => details)).toEqual([{ reason: "closed" }]);
});

test("a cook who asks for an order that has left the kitchen is told so", () => {
  const onFocusUnavailable = vi.fn();
  const served = readRestaurantOrder({ id: "m4", restaurantSource: "table", restaurantStatus: "served" });
  const focusRequest = { orderId: "m4", nonce: "1", refreshSettled: true };
  open({ orders: [served], capabilities: { kitchen: true }, focusRequest, onFocusUnavailable });
  expect(onFocusUnavailable).toHaveBeenCalledExactlyOnceWith(focusRequest, { reason: "not_loaded" });
});

test("nobody begins to cook what was voided", () => {
  const items = [{ name: "Ajiaco" }, { name: "Flan", kitchen: { status: "held" } }];
  const order = readRestaurantOrder({ id: "m4", restaurantSource: "table", restaurantStatus: "canceled", items });
  open({ orders: [order], capabilities: { kitchen: true, update: true }, advancedOperationsEnabled: true });
  click(findButton("Ver anuladas"));
  expect(find("article").textContent).toContain("Ajiaco");
  expect(find("article").querySelector("button")).toBeNull();
});

test("whoever hands over a dish reads what was asked for with it, and that it is late", () => {
  const queuedAt = new Date(Date.now() - 20 * 60_000).toISOString();
  const kitchen = { queuedAt, prepMinutes: 15, seatLabel: "2", note: "Sin cebolla" };
  const order = readRestaurantOrder({ id: "m4", restaurantSource: "table", items: [{ name: "Ajiaco", kitchen }] });
  open({ orders: [order], advancedOperationsEnabled: true });
  expect(find("article").textContent).toContain("Asiento 2 · 20 / 15 min · Fuera de tiempoNota: Sin cebolla");
});

test("who serves a table sees its orders alone, until it is gone or they look at the room again", () => {
  const tables = readRestaurantTables([
    { id: "t4", tableCode: "4", label: "Mesa 4" },
    { id: "t9", tableCode: "9" },
  ]);
  const props = { capabilities: { tablesView: true }, tables, diningRooms: [] };
  Element.prototype.scrollIntoView = vi.fn();
  open(props);
  click(find('[data-restaurant-table-id="t9"]'));
  expect(find("#operation-queue").textContent).toBe("Comandas · Mesa 9");
  expect(listCards()).toEqual([]);
  click(findButton("Plano"));
  click(find('[data-restaurant-table-id="t4"]'));
  expect(listCards()).toEqual(["Mesa 4"]);
  click(find('[data-restaurant-table-id="t9"]'));
  open({ ...props, tables: tables.slice(0, 1) });
  open(props);
  expect(listCards()).toEqual(["Mesa 4"]);
  expect(document.querySelector("[aria-pressed=true]")).toBeNull();
});

test.each([
  { what: "paid, and nobody marked it as served", minutes: 25, order: { paid: true }, free: 1 },
  { what: "still owed", minutes: 60, order: {}, free: 0 },
])("a table whose dish of $minutes minutes ago is $what: $free free", ({ order, minutes, free }) => {
  const createdAt = new Date(Date.now() - minutes * 60_000).toISOString();
  const orders = [readRestaurantOrder({ id: "m4", restaurantSource: "table", tableId: "t4", createdAt, ...order })];
  open({ capabilities: { tablesView: true }, tables: readRestaurantTables([{ id: "t4" }]), orders });
  expect(document.body.textContent).toContain(`Libres ${free} · ocupadas ${1 - free}.`);
});

test("whoever calls from a table is listed for the till and the room, and not for the kitchen", () => {
  const onResolveServiceRequest = vi.fn();
  const serviceRequests = readServiceRequests([{ id: "r1", tableCode: "4", requestType: "check" }]);
  open({ serviceRequests, onResolveServiceRequest });
  expect(document.body.textContent).toContain("Mesa 4Solicitó la cuenta");
  click(findButton("Atendida: Mesa 4"));
  expect(onResolveServiceRequest).toHaveBeenCalledWith("r1");
  open({ serviceRequests, capabilities: { kitchen: true } });
  expect(document.body.textContent).not.toContain("Solicitó la cuenta");
});
