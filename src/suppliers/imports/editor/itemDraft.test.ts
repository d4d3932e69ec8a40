/*
 * Checks two rules of the product draft: the units per box follow from the quantity and the boxes
 * until somebody types them, and a draft that is put in the list gets its totals worked out again.
 */
import { expect, test } from "vitest";
import { changeItem, editItem, findItemFault, type ItemDraft, putItem, startItem } from "./itemDraft";

const type = (...changes: Partial<ItemDraft>[]) => changes.reduce(changeItem, startItem());

// Each object in `typed` is one edit, applied in order. 10 units in 3 boxes suggest 4 a box.
// Typing 3 gives 3 × 3 = 9, too few for 10 units, hence the fault.
test.each<{ typed: Partial<ItemDraft>[]; units: unknown; fault: RegExp | string }>([
  { typed: [{ quantity: "10" }, { boxes: "3" }], units: 4, fault: "" },
  { typed: [{ quantity: "10", boxes: "3" }, { boxes: "" }], units: "", fault: "" },
  { typed: [{ quantity: "10", boxes: "3" }, { unitsPerBox: "5" }, { quantity: "12" }], units: "5", fault: "" },
  { typed: [{ quantity: "10", boxes: "3" }, { unitsPerBox: "3" }], units: "3", fault: /entre 4 y 4 unidades/ },
  { typed: [{ name: " " }], units: "", fault: "Agrega nombre del producto." },
])("$typed gives $units units a box", ({ typed, units, fault }) => {
  const { draft } = type({ name: "Lámpara" }, ...typed);
  expect(draft.unitsPerBox).toBe(units);
  expect(findItemFault(draft)).toEqual(fault instanceof RegExp ? expect.stringMatching(fault) : fault);
});

test("an edited product keeps its place, and its totals follow from what was changed", () => {
  // The comma counts as a decimal sign: 100 × 1.25 = 125. The box weight is rounded to 12.13
  // before it is multiplied by 4, which gives 48.52 and not 48.5.
  const { draft } = type({ name: "Lámpara", quantity: "100", unitPriceUsd: "1,25", boxes: "4", boxWeightKg: "12.125" });
  const [lamp] = putItem([], draft);
  expect(lamp).toMatchObject({ totalPriceUsd: 125, unitsPerBox: 25, totalWeightKg: 48.52 });
  const items = putItem(lamp ? [lamp] : [], type({ name: "Ventilador" }).draft);
  // The saved 25 equals the suggestion for 100 units in 4 boxes, so it counts as computed and
  // becomes 200 / 4 = 50.
  const edited = changeItem(editItem(items[0] as never), { quantity: "200" });
  expect(putItem(items, edited.draft)).toMatchObject([{ totalPriceUsd: 250, unitsPerBox: 50 }, { name: "Ventilador" }]);
});
