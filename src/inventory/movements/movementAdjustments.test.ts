import { beforeEach, expect, test, vi } from "vitest";
import { workAtOnce } from "../../core/runtime/slices";
import { collectStockCountAdjustments, mergeMovementAdjustments } from "./movementAdjustments";
import { appendInventoryMovementLog, readInventoryMovementLog } from "./movementLog";
import { buildInventoryMovementRows } from "./movementRows";

const END = "2026-03-05T15:00:00.000Z";

const counted = {
  ...{ id: `count-1-${Date.parse(END)}`, completedAt: END, createdByProfileName: "Ana" },
  items: [
    // Four were sold between the count and its end.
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
    // All that was missing had been sold by then.
    { productId: "soup", resolution: "adjust", difference: -1, stockBefore: 0, stockAfter: 0 },
  ],
};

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
  const adjustments = mergeMovementAdjustments(logged, collectStockCountAdjustments([counted]));
  const rows = workAtOnce(buildInventoryMovementRows({ adjustments }));
  expect(rows.map((row) => [row.source, row.productId, row.signedQuantity, row.stockBefore, row.stockAfter])).toEqual([
    ["Ajuste de inventario", "rice", -1, 6, 5],
    ["Entrada manual", "rice", 3, null, null],
    ["Reversion de entrada", "rice", -3, null, null],
    ["Ajuste de inventario", "parts", 2, 20, 22],
  ]);
  expect(rows[0]).toMatchObject({ responsible: "Ana", reference: "count-1" });
});

test("two devices that found the same two units, and then another one, have found three", () => {
  const found = { type: "inventory_verification_adjustment", productId: "rice", createdAt: END, virtualStock: 4 };
  const adjustments = mergeMovementAdjustments(
    [
      { ...found, id: "later", difference: 3, correction: 3, countedAt: "2026-03-05T12:00:00.000Z" },
      { ...found, id: "first", difference: 2, correction: 2, countedAt: "2026-03-05T10:00:00.000Z" },
      { ...found, id: "same", difference: 2, correction: 2, countedAt: "2026-03-05T11:00:00.000Z" },
    ],
    [],
  );
  const rows = workAtOnce(buildInventoryMovementRows({ adjustments }));
  expect(rows.map(({ id, signedQuantity }) => [id, signedQuantity])).toEqual([
    ["later", 1],
    ["first", 2],
  ]);
});

test("what a count found missing, and a till's late sale had taken, is told by the sale alone", () => {
  const found = { type: "inventory_verification_adjustment", productId: "rice", createdAt: END };
  const count = { ...found, difference: -1, correction: -1, countedAt: "2026-03-05T10:00:00.000Z" };
  const stockCounts = { stock: { correction: 0, countedAt: count.countedAt } };
  const adjustments = mergeMovementAdjustments([count], [], [{ id: "rice", name: "Arroz", stock: 9, stockCounts }]);
  expect(workAtOnce(buildInventoryMovementRows({ adjustments }))).toEqual([]);
});

test("what a device couldn't take from its empty shelf, and the cloud could, is told as it was in the cloud", () => {
  const found = { type: "inventory_verification_adjustment", productId: "rice", createdAt: END };
  // Four were missing, and the device had none left; in the cloud three of them were still there.
  const count = { ...found, difference: 0, correction: 0, countedAt: "2026-03-05T10:00:00.000Z" };
  const stockCounts = { stock: { correction: -3, countedAt: count.countedAt } };
  const adjustments = mergeMovementAdjustments([count], [], [{ id: "rice", name: "Arroz", stock: 0, stockCounts }]);
  expect(workAtOnce(buildInventoryMovementRows({ adjustments }))).toMatchObject([{ signedQuantity: -3 }]);
});

const stored = new Map<string, string>();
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
  expect([entries.length, entries[0]?.difference, entries.at(-1)?.difference]).toEqual([500, 501, 2]);
  expect(new Set(entries.map(({ id }) => id)).size).toBe(500);
});

test("a log that can't be read or written costs nobody their work", () => {
  stored.set("inventoryVerificationMovements:s1", "{");
  expect(readInventoryMovementLog("s1")).toEqual([]);
  vi.stubGlobal("localStorage", undefined);
  expect(appendInventoryMovementLog("s1", { difference: 1 })).toBe(false);
});
