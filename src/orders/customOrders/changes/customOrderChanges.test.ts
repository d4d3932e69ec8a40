/*
 * Moves, undoes, ticks and rewrites the work on an order through the real change functions,
 * against a shell held in memory. openShop keeps one order in its closure. Its save works out how
 * the wanted work differs from the copy the caller passed, then applies that difference to the
 * kept order. A test can therefore hand in an outdated copy and check that changes made in between
 * survive. Messages, team notices and the making of a sale are mocks, checked beside the stored
 * work.
 */
import { expect, test, vi } from "vitest";
import { type Fields, toFields } from "../../../core/rules/cloudValues";
import type { StoreRow } from "../../../core/rules/storeRow";
import { addTask, normalizeMadeToOrderChecklist } from "../../../goods/model/madeToOrderChecklist";
import { defaultCustomOrderStatuses as statuses } from "../../../sales/customOrders/customOrderStatuses";
import { applyCustomOrderChange, describeCustomOrderChange } from "../customOrderChange";
import { type CustomOrderChangesShell, createCustomOrderChanges } from "./customOrderChanges";

/**
 * The cast takes the first three default statuses by position. The tests below rely on their ids
 * being "created", "production" and "done", so another order of the defaults would break them.
 */
const [created, production, done] = statuses as [(typeof statuses)[0], (typeof statuses)[0], (typeof statuses)[0]];
const task = (id: string, text: string, order = 0) => ({ id, text, done: false, order });
/**
 * The order's list and its product's list hold the same tasks under the same ids, the order's with
 * "Torta: " before the text. It has no advance, so nothing counts as owed on it and it can become
 * a sale.
 */
const cake: StoreRow = {
  id: "cake",
  storeId: "s1",
  orderNumber: "QV-7",
  total: 50_000,
  paymentMethod: "Efectivo",
  customOrder: {
    enabled: true,
    statusId: "created",
    statusLabel: "Creado",
    statusColor: "#ef4444",
    isCompleted: false,
    completedAt: null,
    statusHistory: [{ statusId: "created" }],
    checklistEnabled: true,
    checklist: [task("a", "Torta: Hornear"), task("b", "Torta: Decorar", 1)],
    products: [{ id: "p1", name: "Torta", checklist: [task("a", "Hornear"), task("b", "Decorar", 1)] }],
  },
};
/**
 * 20,000 of the 50,000 is paid and 30,000 is noted as remaining, so finishing this order has to
 * wait for a payment.
 */
const unpaid = { ...cake, madeToOrderDownPayment: { enabled: true, amount: 20_000, remainingAmount: 30_000 } };

/** The device keeps an order, which others change too. */
function openShop(order: StoreRow, given: Partial<CustomOrderChangesShell> = {}) {
  // A function, because each save replaces the order in the closure; a value read once would go
  // stale.
  const work = () => toFields(order.customOrder);
  const showNotification = vi.fn<CustomOrderChangesShell["showNotification"]>();
  const shell = {
    showNotification,
    onCustomOrderNotification: vi.fn(),
    accountForCustomOrder: vi.fn(async () => true),
    // The shop is online, so no warning about a change that is only kept locally mixes with the
    // messages checked here.
    readSituation: () => ({
      activeStoreId: "s1",
      isOnline: true,
      customOrderStatuses: statuses,
      selectedProfile: { id: "ana", name: "Ana", role: "master", storeId: "s1" } as const,
    }),
    // The difference is taken from the copy that the caller passed, not from the order kept here.
    // A task ticked after that copy was read is thus no part of the difference and stays as it is.
    async saveCustomOrderLocalFirst({ order: shown, customOrder }: { order: StoreRow; customOrder: Fields }) {
      const change = describeCustomOrderChange(toFields(shown.customOrder), customOrder, String(customOrder.updatedAt));
      order = { ...order, customOrder: applyCustomOrderChange(work(), change) };
      return { order, customOrder: work(), clientMutationId: "m" };
    },
    ...given,
  };
  return { changes: createCustomOrderChanges(shell), shell, showNotification, work, read: () => order };
}

// The target is the step picked by hand, while the work is what gets stored. They part when a
// balance is due: "done" for the order that still owes 30,000 is stored as "payment_pending", not
// completed, and no sale is attempted.
test.each([
  {
    what: "being made isn't accounted for, paid or not",
    order: cake,
    target: production,
    isAccountedFor: false,
    canUndo: true,
    work: { statusId: "production", isCompleted: false, completedAt: null },
    message: "Encargo actualizado a En produccion.",
    event: "custom_order_status_changed",
  },
  {
    what: "finished becomes a sale, which nobody undoes in passing",
    order: cake,
    target: done,
    isAccountedFor: true,
    canUndo: false,
    work: { statusId: "done", isCompleted: true, completedAt: expect.any(String) },
    message: "Encargo actualizado a Terminado.",
    event: "custom_order_completed",
  },
  {
    what: "finished and partly paid waits for the rest",
    order: unpaid,
    target: done,
    isAccountedFor: false,
    canUndo: true,
    work: { statusId: "payment_pending", statusLabel: "Pagado", isCompleted: false, completedAt: null },
    message: "Encargo terminado. Queda pendiente confirmar el pago final.",
    event: "custom_order_status_changed",
  },
  {
    what: "finished and to be paid at the door goes there",
    order: { ...unpaid, paymentMethod: "Contra entrega" },
    target: done,
    isAccountedFor: false,
    canUndo: true,
    work: { statusId: "payment_pending", isCompleted: false, completedAt: null },
    message: "Encargo terminado. El comprador paga el saldo al recibir.",
    event: "custom_order_status_changed",
  },
])("work that is $what", async ({ order, target, isAccountedFor, canUndo, work, message, event }) => {
  const shop = openShop(order);
  expect(await shop.changes.moveToStatus(order, target)).toBe(true);
  expect(shop.work()).toMatchObject(work);
  // The history names the step that was stored, not the one picked: "payment_pending" for finished
  // work with a balance.
  const entry = { previousStatusId: "created", statusId: work.statusId, profileName: "Ana" };
  expect(shop.work().statusHistory).toEqual([{ statusId: "created" }, expect.objectContaining(entry)]);
  expect(shop.shell.accountForCustomOrder).toHaveBeenCalledTimes(Number(isAccountedFor));
  // Once a sale is made, the third argument is undefined, so the message offers no way back.
  const undo = canUndo ? expect.objectContaining({ label: "DESHACER" }) : undefined;
  expect(shop.showNotification).toHaveBeenLastCalledWith(message, "success", undo);
  // For the first case this is "custom_order_status_changed:s1:cake:production".
  const dedupeKey = `${event}:s1:cake:${work.statusId}`;
  expect(shop.shell.onCustomOrderNotification).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ eventType: event, dedupeKey }),
  );
});

test("undoing a step takes back nothing that was ticked since", async () => {
  const shop = openShop(cake);
  await shop.changes.moveToStatus(cake, production);
  const undo = shop.showNotification.mock.lastCall?.[2];
  // Ticked after the undo was offered: the copy inside the undo still has this task open, so an
  // undo that wrote its whole copy back would lose the tick.
  await shop.changes.toggleTask(shop.read(), task("a", "Hornear"));
  await undo?.onClick();
  expect(shop.work()).toMatchObject({
    statusId: "created",
    statusLabel: "Creado",
    isCompleted: false,
    checklist: [{ id: "a", done: true }, { done: false }],
    products: [{ checklist: [{ id: "a", done: true }, { done: false }] }],
  });
  // The undo has put the order back on "created", so moving it there again is no move: the answer
  // is false and nothing is saved.
  expect(await shop.changes.moveToStatus(shop.read(), created)).toBe(false);
});

test("a step is kept when its sale can't be made, and refused when the device can't keep it", async () => {
  // Both failures below are logged on purpose, which would clutter the test output.
  vi.spyOn(console, "error").mockImplementation(() => {});
  // The step is saved before the sale is tried, so this rejection changes the message but neither
  // the step nor the answer. No sale exists, so undoing is still offered.
  const offline = openShop(cake, { accountForCustomOrder: () => Promise.reject(new Error("unavailable")) });
  expect(await offline.changes.moveToStatus(cake, done)).toBe(true);
  const unaccounted = "Encargo actualizado, pero no se pudo crear la venta contable.";
  expect(offline.showNotification).toHaveBeenLastCalledWith(unaccounted, "error", expect.anything());

  // Here nothing is stored: the answer is false and the message comes without an undo. A note that
  // can't be kept is answered with false as well, not with a rejection.
  const full = openShop(cake, { saveCustomOrderLocalFirst: () => Promise.reject(new Error("quota")) });
  expect(await full.changes.moveToStatus(cake, done)).toBe(false);
  expect(full.showNotification).toHaveBeenLastCalledWith("No se pudo cambiar el estado del encargo.", "error");
  expect(await full.changes.saveNote(cake, "Sin azúcar")).toBe(false);
});

test("tasks that are rewritten, moved or taken out of an order change in its product too", async () => {
  const shop = openShop(cake);
  const written = normalizeMadeToOrderChecklist(toFields(cake.customOrder).checklist);
  // Somebody ticks one while the list is being written.
  await shop.changes.toggleTask(cake, task("a", "Hornear"));
  const [bake, decorate] = written as [(typeof written)[0], (typeof written)[0]];
  const [own, empty] = addTask(addTask([])) as [typeof bake, typeof bake];
  // Saved from the copy without the tick. The empty task is dropped but still uses up its place,
  // which is why the saved places are 0, 2 and 3. Spaces around a text are trimmed.
  const list = [{ ...decorate, text: " Torta: Decorar con fresas " }, empty, bake, { ...own, text: "Llamar a Eva" }];
  expect(await shop.changes.saveChecklist(cake, list)).toBe(true);
  expect(normalizeMadeToOrderChecklist(shop.work().checklist)).toMatchObject([
    { text: "Torta: Decorar con fresas", done: false, order: 0 },
    { text: "Torta: Hornear", done: true, order: 2 },
    { text: "Llamar a Eva", done: false, order: 3 },
  ]);
  // In the product the tasks lose the "Torta: " prefix. "Llamar a Eva" has no such prefix and
  // stays with the order alone.
  const readProduct = () => {
    const [product] = shop.work().products as Fields[];
    return normalizeMadeToOrderChecklist(product?.checklist).map(({ text }) => text);
  };
  expect(readProduct()).toEqual(["Decorar con fresas", "Hornear"]);

  // Needs the current order: only tasks in the passed copy can be noticed as removed, so with the
  // first copy "Llamar a Eva" would remain. An emptied list also switches the checklist off.
  await shop.changes.saveChecklist(shop.read(), []);
  expect(shop.work()).toMatchObject({ checklist: [], checklistEnabled: false });
  expect(readProduct()).toEqual([]);
});
