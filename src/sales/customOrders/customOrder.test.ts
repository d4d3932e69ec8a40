/*
 * Checks how a cart becomes custom work, when an edited order loses that work, and how a store's
 * list of steps is completed. The first part builds on one cake whose tasks are stored out of
 * order, one without an id and one without text, so that sorting, naming and dropping show in a
 * single result.
 */
import { expect, test } from "vitest";
import { buildCustomOrderFromItems, shouldDropCustomOrderOnEdit } from "./customOrder";
import { defaultCustomOrderStatuses, normalizeCustomOrderStatuses } from "./customOrderStatuses";

const now = "2026-03-05T10:00:00.000Z";
const cake = {
  id: "p1",
  name: "Torta",
  price: 50_000,
  cost: 20_000,
  quantity: 1,
  madeToOrder: true,
  madeToOrderChecklist: [
    { id: "", text: " Decorar ", done: false, order: 1 },
    { id: "a", text: "Hornear", done: false, createdAt: "2026-01-01", order: 0 },
    { id: "b", text: " ", done: false, order: 2 },
  ],
};
const given = { hasShipping: false, paymentMethod: "Efectivo", now };

test("what is made to order becomes work, each task with its product", () => {
  // The addon has no id, so its name serves as one, and its price is capital plus profit: 500 +
  // 500 = 1,000.
  const addonsSelected = [{ name: "Vela", capital: 500, profit: 500, customDescription: "Roja" }];
  const items = [
    { ...cake, id: "p0", madeToOrder: false },
    { ...cake, addonsSelected },
    { ...cake, variantName: "Grande" },
  ];
  const customOrder = buildCustomOrderFromItems({ ...given, items });
  expect(customOrder).toMatchObject({
    statusId: "created",
    checklistEnabled: true,
    statuses: defaultCustomOrderStatuses,
    statusHistory: [{ statusId: "created", statusLabel: "Creado", changedAt: now, source: "created" }],
    products: [
      { id: "p1", quantity: 1, addons: [{ id: "Vela", name: "Vela", price: 1_000, description: "Roja" }] },
      { id: "p1", variantName: "Grande", addons: [] },
    ],
  });
  // The blank task is gone and the rest follow their order. Both lines are product p1, so the
  // second gets the prefix p1-1 and starts at 100, which keeps ids apart and its tasks behind the
  // first's. Ready goods aren't counted: this second line is the third of the cart.
  expect(customOrder?.checklist.map(({ id, text, order, createdAt }) => [id, text, order, createdAt])).toEqual([
    ["p1-a", "Torta: Hornear", 0, "2026-01-01"],
    ["p1-task-1", "Torta: Decorar", 1, now],
    ["p1-1-a", "Torta: Hornear", 100, "2026-01-01"],
    ["p1-1-task-1", "Torta: Decorar", 101, now],
  ]);
});

test("a cart of ready goods is no work", () => {
  expect(buildCustomOrderFromItems({ ...given, items: [{ ...cake, madeToOrder: false }] })).toBeNull();
});

// Work is dropped only if there was some and no item is made to order any more; an item without
// the flag counts as ready.
test.each([
  { customOrder: { enabled: true }, nextItems: [{ madeToOrder: false }, {}], isDropped: true },
  { customOrder: { enabled: true }, nextItems: [{}, { madeToOrder: true }], isDropped: false },
  { customOrder: undefined, nextItems: [], isDropped: false },
])("an order with $customOrder that is changed to $nextItems drops its work: $isDropped", (edit) => {
  expect(shouldDropCustomOrderOnEdit(edit, edit.nextItems)).toBe(edit.isDropped);
});

test.each([
  { what: "names of the delivery", stored: [{ id: "delivered" }, { id: " shipped " }] },
  { what: "nothing", stored: [] },
  { what: "no list", stored: "created" },
])("a store with $what gets the usual steps", ({ stored }) => {
  expect(normalizeCustomOrderStatuses(stored)).toEqual(defaultCustomOrderStatuses);
});

test("a store's own steps have a beginning, an end, names and colours", () => {
  const describe = (stored: object[]) =>
    normalizeCustomOrderStatuses(stored).map(({ id, label, color, initial, final, hidden, order }) =>
      [id, label, color, initial && "initial", final && "final", hidden && "hidden", order].filter(
        (part) => part !== false,
      ),
    );
  // Missing ids, names and colours follow the stored place, so z is Estado 1 even though its order
  // of 9 puts it last. A hidden step can be neither beginning nor end: the first visible one
  // becomes initial, and the final mark moves to the last visible one.
  expect(describe([{ id: "z", order: 9, color: "#ABC" }, { hidden: true, final: true }, {}])).toEqual([
    ["status-2", "Estado 2", "#f97316", "hidden", 0],
    ["status-3", "Estado 3", "#22c55e", "initial", 1],
    ["z", "Estado 1", "#aabbcc", "final", 2],
  ]);
  // With every step hidden, the first is shown again and is both beginning and end.
  expect(describe([{ hidden: true }, { hidden: true }])).toEqual([
    ["status-1", "Estado 1", "#ef4444", "initial", "final", 0],
    ["status-2", "Estado 2", "#f97316", "hidden", 1],
  ]);
});
