/*
 * Checks how hand-made stock changes from a device's log, closed counts, the cloud and the
 * products' lots become one list of movements. Most tests pass plain records through
 * mergeMovementAdjustments and then through buildInventoryMovementRows, so they assert on the rows
 * a reader would see. Corrections by counts are compared by shelf and counting time, entries of
 * the log by their change, session or units. The last tests turn to the log itself, which lives in
 * localStorage; a stub backed by a map replaces it before each test.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { workAtOnce } from "../../core/runtime/slices";
import { collectStockCountAdjustments, mergeMovementAdjustments } from "./movementAdjustments";
import { appendInventoryMovementLog, readInventoryMovementLog } from "./movementLog";
import { buildInventoryMovementRows } from "./movementRows";

const END = "2026-03-05T15:00:00.000Z";

/**
 * The id ends in the milliseconds of completedAt, which findSessionId cuts off to get "count-1",
 * the session the log names. Rice moves 5 - 6 = -1 by its stock before and after. The screw has
 * neither, so its difference of 2 counts, under the product "parts". Oil is left out because it
 * isn't "adjust", and soup comes to 0 - 0 = 0 despite its difference of -1.
 */
const counted = {
  id: `count-1-${Date.parse(END)}`,
  completedAt: END,
  createdByProfileName: "Ana",
  items: [
    // Four units were sold between the count and its end.
    {
      productId: "rice",
      resolution: "adjust",
      virtualStock: 10,
      physicalStock: 9,
      difference: -1,
      stockBefore: 6,
      stockAfter: 5,
    },
    {
      productId: "component:parts:screw",
      sourceGroupId: "parts",
      sourceComponentId: "screw",
      resolution: "adjust",
      virtualStock: 20,
      physicalStock: 22,
      difference: 2,
    },
    { productId: "oil", resolution: "keep", difference: 3 },
    // All the missing units had been sold by then.
    { productId: "soup", resolution: "adjust", difference: -1, stockBefore: 0, stockAfter: 0 },
  ],
};

/**
 * The first two entries get the same keys as the count's items, "count-1:rice::-1" and
 * "count-1:parts:screw:2", so the merge drops them. The manual ones have no twin in another source
 * and stay.
 */
const logged = [
  { type: "inventory_verification_adjustment", sessionId: "count-1", productId: "rice", difference: -1 },
  {
    type: "inventory_verification_adjustment",
    sessionId: "count-1",
    productId: "parts",
    componentId: "screw",
    difference: 2,
  },
  { type: "manual_stock_entry", productId: "rice", difference: 3, createdAt: END, reference: "Agregar stock" },
  { type: "manual_stock_entry_reversal", productId: "rice", difference: -3, createdAt: END },
];

test("what a count has corrected is listed once, with the stock as it was by then", () => {
  const adjustments = mergeMovementAdjustments({ logged, counted: collectStockCountAdjustments([counted]) });
  const rows = workAtOnce(buildInventoryMovementRows({ adjustments }));
  expect(rows.map((row) => [row.source, row.productId, row.signedQuantity, row.stockBefore, row.stockAfter])).toEqual([
    ["Ajuste de inventario", "rice", -1, 6, 5],
    ["Entrada manual", "rice", 3, null, null],
    ["Reversion de entrada", "rice", -3, null, null],
    ["Ajuste de inventario", "parts", 2, 20, 22],
  ]);
  // Both values come from the count's history: the log's entry for the same correction has no name
  // in it.
  expect(rows[0]).toMatchObject({ responsible: "Ana", reference: "count-1" });
});

// A correction is a running total for its shelf. In order of countedAt the totals are 2, 2 and 3,
// so the counts moved 2, then 2 - 2 = 0, then 3 - 2 = 1 units. The one that moved nothing gets no
// row.
test("two devices that found the same two units, and then another one, have found three", () => {
  const found = { type: "inventory_verification_adjustment", productId: "rice", createdAt: END, virtualStock: 4 };
  const adjustments = mergeMovementAdjustments({
    logged: [
      { ...found, id: "later", difference: 3, correction: 3, countedAt: "2026-03-05T12:00:00.000Z" },
      { ...found, id: "first", difference: 2, correction: 2, countedAt: "2026-03-05T10:00:00.000Z" },
      { ...found, id: "same", difference: 2, correction: 2, countedAt: "2026-03-05T11:00:00.000Z" },
    ],
  });
  const rows = workAtOnce(buildInventoryMovementRows({ adjustments }));
  expect(rows.map(({ id, signedQuantity }) => [id, signedQuantity])).toEqual([
    ["later", 1],
    ["first", 2],
  ]);
});

// Ids inside a count's items are overwritten with an empty one, so they can't take the place of
// other movements. The third item claims a correction of -5 an hour before the noted count. If
// leaveAlone didn't remove that claim, the noted count would come to -5 - (-5) = 0 and vanish.
test("a made-up count hides neither what somebody sold or took, nor what another count found missing", () => {
  const createdAt = END;
  const noted = [
    { id: "taken", type: "stock_edit", productId: "rice", difference: -4, createdAt },
    {
      id: "missing",
      type: "inventory_verification_adjustment",
      ...({ productId: "rice", difference: -5, correction: -5, countedAt: END, createdAt } as const),
    },
  ];
  const sales = [{ id: "s1", date: END, items: [{ productId: "rice", quantity: 2 }] }];
  const item = { productId: "rice", resolution: "adjust", difference: -0.1 };
  const items = [
    { ...item, id: "taken" },
    { ...item, id: "sale:s1:0" },
    { ...item, correction: -5, countedAt: "2026-03-05T14:00:00.000Z" },
  ];
  const counts = [{ id: "made-up", completedAt: END, items }];
  const adjustments = mergeMovementAdjustments({ logged: [], counted: collectStockCountAdjustments(counts), noted });
  const rows = workAtOnce(buildInventoryMovementRows({ sales, adjustments }));
  // Sorting without a comparator goes by text, which puts "-0.1" before "-2".
  expect(rows.map(({ signedQuantity }) => signedQuantity).sort()).toEqual([-0.1, -0.1, -0.1, -2, -4, -5]);
});

// For the last count of a shelf the product's own correction wins over the reported one. Here that
// gives -1 + 0 - (-1) = 0 units, hence no row.
test("what a count found missing, and a till's late sale had taken, is told by the sale alone", () => {
  const found = { type: "inventory_verification_adjustment", productId: "rice", createdAt: END };
  const count = { ...found, difference: -1, correction: -1, countedAt: "2026-03-05T10:00:00.000Z" };
  const stockCounts = { stock: { correction: 0, countedAt: count.countedAt } };
  const products = [{ id: "rice", name: "Arroz", stock: 9, stockCounts }];
  const adjustments = mergeMovementAdjustments({ logged: [count], products });
  expect(workAtOnce(buildInventoryMovementRows({ adjustments }))).toEqual([]);
});

// The same rule in the other direction: 0 + (-3) - 0 = -3, so a count that moved nothing on the
// device still gets a row.
test("what a device couldn't take from its empty shelf, and the cloud could, is told as it was in the cloud", () => {
  const found = { type: "inventory_verification_adjustment", productId: "rice", createdAt: END };
  // Four units were missing. The device had none left, but in the cloud there were still three.
  const count = { ...found, difference: 0, correction: 0, countedAt: "2026-03-05T10:00:00.000Z" };
  const stockCounts = { stock: { correction: -3, countedAt: count.countedAt } };
  const products = [{ id: "rice", name: "Arroz", stock: 0, stockCounts }];
  const adjustments = mergeMovementAdjustments({ logged: [count], products });
  expect(workAtOnce(buildInventoryMovementRows({ adjustments }))).toMatchObject([{ signedQuantity: -3 }]);
});

const lot = { id: "a", quantity: 8, createdAt: END };
const soap = { id: "soap", name: "Jabón", stock: 8, stockLots: [lot] };
const entry = { type: "manual_stock_entry", productId: "soap", productNameSnapshot: "Jabón", createdAt: END };

// What came in with a lot is worked out backwards from its present units and the noted changes to
// it. With 8 units left after a change of -2 it came in with 10, and a lot that is gone after -7
// came in with 7. The order in moved matters, since the rows aren't sorted here.
test.each([
  {
    what: "a device without a network tells what came in with each lot",
    told: { logged: [], products: [soap] },
    moved: [8],
  },
  {
    what: "what the cloud tells, neither the lot nor the device's own log tells again",
    told: {
      logged: [{ ...entry, changeId: "change", difference: 8 }],
      noted: [{ ...entry, id: "1", changeId: "change", difference: 8, lots: [{ id: "a", units: 8, createdAt: END }] }],
      products: [soap],
    },
    moved: [8],
  },
  {
    what: "an older entry of the log, which doesn't name its change, is its lot",
    told: { logged: [{ ...entry, difference: 8 }], products: [soap] },
    moved: [8],
  },
  {
    what: "a lot that was corrected since came in as it was",
    told: {
      logged: [],
      noted: [
        { ...entry, id: "1", type: "stock_edit", difference: -2, lots: [{ id: "a", units: -2, createdAt: END }] },
      ],
      products: [soap],
    },
    moved: [-2, 10],
  },
  {
    what: "a lot that is gone had come in",
    told: {
      logged: [],
      noted: [{ ...entry, id: "1", difference: -3, lots: [{ id: "old", units: -7, createdAt: END }] }],
      products: [{ ...soap, stockLots: [] }],
    },
    moved: [-3, 7],
  },
  {
    what: "what a supplier brought is told by its purchase",
    told: { logged: [], products: [{ ...soap, stockLots: [{ ...lot, id: "purchase-p1-1" }] }] },
    moved: [],
  },
])("$what", ({ told, moved }) => {
  const rows = workAtOnce(buildInventoryMovementRows({ adjustments: mergeMovementAdjustments(told) }));
  expect(rows.map(({ signedQuantity }) => signedQuantity)).toEqual(moved);
});

// Both reports share product and countedAt, so they are joined into one row. The units come from
// the cloud and the name from the device. The stock of 4 and 0 is dropped, because it belongs to a
// correction of -4 and would contradict -3.
test("of a count the cloud knows what it corrected there, and its history who took it", () => {
  const countedAt = "2026-03-05T12:00:00.000Z";
  const count = { ...entry, type: "inventory_verification_adjustment", countedAt };
  const adjustments = mergeMovementAdjustments({
    logged: [{ ...count, difference: -4, correction: -4, profileName: "Ana", virtualStock: 4, physicalStock: 0 }],
    noted: [{ ...count, difference: -3, correction: -3 }],
  });
  const rows = workAtOnce(buildInventoryMovementRows({ adjustments }));
  expect(rows).toMatchObject([{ signedQuantity: -3, responsible: "Ana", stockAfter: null }]);
});

const stored = new Map<string, string>();
// This also runs before the tests above, and it brings the stub back after a test has replaced it.
beforeEach(() => {
  stored.clear();
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  });
});

test("the device keeps the newest 500 changes, each under an id of its own", () => {
  for (let difference = 1; difference <= 501; difference++) {
    expect(appendInventoryMovementLog("s1", { difference })).toBe(true);
  }
  const entries = readInventoryMovementLog("s1") as { id: string; difference: number }[];
  // The newest entry comes first. Of the differences 1 to 501 the oldest, 1, has been pushed out,
  // so the list ends with 2.
  expect([entries.length, entries[0]?.difference, entries.at(-1)?.difference]).toEqual([500, 501, 2]);
  expect(new Set(entries.map(({ id }) => id)).size).toBe(500);
});

test("a log that can't be read or written costs nobody their work", () => {
  // The text is broken JSON, and its key has to be the one the log reads for store "s1", or the
  // test would never meet it.
  stored.set("inventoryVerificationMovements:s1", "{");
  expect(readInventoryMovementLog("s1")).toEqual([]);
  // Without any storage, appending has to report false instead of throwing, so that the caller can
  // carry on.
  vi.stubGlobal("localStorage", undefined);
  expect(appendInventoryMovementLog("s1", { difference: 1 })).toBe(false);
});
