/*
 * Tests the path of a drag: building the payload, reading it back, finding the edge under the
 * pointer, and checking and applying the drop. The drop cases share one small tree and expect it
 * in its first state, so a drop must not change the tree it is given.
 */
import { expect, test } from "vitest";
import { normalizePremiumLayoutNode, normalizePremiumLayoutTree } from "../../../store-design/layoutTree";
import {
  applyPremiumLayoutDrop,
  buildPremiumLayoutDragPayload,
  getPremiumLayoutDropEdge,
  type PremiumLayoutDropEdge,
  parsePremiumLayoutDragPayload,
  premiumLayoutNodeMime,
  readPremiumLayoutDragPayload,
  validatePremiumLayoutDrop,
} from "./layoutDrag";

const text = (id: string) => ({ id, nodeType: "element", kind: "text" });
const box = (id: string, ...children: object[]) => ({ id, nodeType: "container", children });
/**
 * With the section "top" as level 1, these boxes fill levels 2 to 7. "two" has two levels of its
 * own: inside l7 it would reach level 9 and is refused, before l7 it reaches level 8 and still
 * fits.
 */
const deepest = box("l2", box("l3", box("l4", box("l5", box("l6", box("l7"))))));
const tree = normalizePremiumLayoutTree([
  {
    id: "top",
    nodeType: "section",
    children: [box("one", text("a"), text("b")), box("two", text("c")), { ...box("fixed"), locked: true }, deepest],
  },
]);

// The index counts the dragged node in its old place, so a after b gives 2. Refused cases name no
// parentId or index, and so only the reason is compared.
test.each([
  { dragged: "a", target: "two", edge: "inside", parentId: "two", index: 1 },
  { dragged: "a", target: "c", edge: "before", parentId: "two", index: 0 },
  { dragged: "a", target: "b", edge: "after", parentId: "one", index: 2 },
  { dragged: "a", target: "top", edge: "inside", reason: "invalid_child_type" },
  { dragged: "a", target: "b", edge: "inside", reason: "invalid_child_type" },
  { dragged: "one", target: "one", edge: "inside", reason: "cyclic_move" },
  { dragged: "a", target: "fixed", edge: "after", reason: "node_locked" },
  { dragged: "a", target: "gone", edge: "after", reason: "node_not_found" },
  { dragged: "two", target: "l7", edge: "inside", reason: "depth_limit_reached" },
  { dragged: "two", target: "l7", edge: "before", parentId: "l6", index: 0 },
  { dragged: "a", target: "two", edge: "beside", reason: "invalid_edge" },
])("$dragged $edge $target: $parentId $index$reason", ({ dragged, target, edge, reason = "", ...place }) => {
  const payload = buildPremiumLayoutDragPayload(tree, dragged);
  const check = validatePremiumLayoutDrop(tree, payload, target, edge as PremiumLayoutDropEdge);
  expect(check).toMatchObject({ allowed: !reason, reason, ...place });
  // The drop must agree with the check: it changes the tree exactly when the check allows it.
  const dropped = applyPremiumLayoutDrop(tree, payload, target, edge as PremiumLayoutDropEdge);
  expect(dropped).toMatchObject({ changed: !reason, reason, focusId: reason ? "" : dragged });
});

test("a drag says what is dragged, and nothing foreign passes for one", () => {
  const payload = buildPremiumLayoutDragPayload(tree, "b");
  expect(payload).toEqual({
    mime: premiumLayoutNodeMime,
    version: 1,
    nodeId: "b",
    nodeType: "element",
    sourceParentId: "one",
    sourceIndex: 1,
  });
  // A locked node gives no payload, so its drag can't begin.
  expect(buildPremiumLayoutDragPayload(tree, "fixed")).toBeNull();
  const read = (data: string) => readPremiumLayoutDragPayload({ dataTransfer: { getData: () => data } });
  expect(read(JSON.stringify(payload))).toEqual(payload);
  // The first two aren't JSON, and the parse error becomes null. "null" does parse, but isn't a
  // record.
  expect([read(""), read("{"), read("null"), validatePremiumLayoutDrop(tree, null, "two").reason]).toEqual([
    ...[null, null, null, "invalid_payload"],
  ]);
  // Each case spoils one field of a valid payload, so that field alone causes the refusal.
  for (const wrong of [{ version: 2 }, { nodeId: 4 }, { mime: "text/plain" }, { nodeType: "root" }]) {
    expect(parsePremiumLayoutDragPayload({ ...payload, ...wrong })).toBeNull();
  }
  // These faults are mended instead of refused: the id is cut to 96 characters, a parent id that
  // isn't text becomes null, and 2.6 is rounded to 3.
  const odd = { ...payload, nodeId: "x".repeat(120), sourceParentId: 7, sourceIndex: 2.6 };
  expect(parsePremiumLayoutDragPayload(odd)).toMatchObject({
    nodeId: "x".repeat(96),
    sourceParentId: null,
    sourceIndex: 3,
  });
  expect(parsePremiumLayoutDragPayload({ ...payload, sourceIndex: -3 })?.sourceIndex).toBe(0);
});

// A box has three zones, split at 0.25 and 0.75 of its height; an element has two, split at 0.5. A
// row without height counts as 0.5, which means inside a box but after an element.
test.each([
  { row: box("row"), height: 100, edges: { 20: "before", 50: "inside", 80: "after" } },
  { row: text("row"), height: 100, edges: { 49: "before", 50: "after" } },
  { row: box("row"), height: 0, edges: { 0: "inside" } },
  { row: text("row"), height: 0, edges: { 0: "after" } },
])("the height of the pointer over a row of $height pixels says where: $edges", ({ row, height, edges }) => {
  const node = normalizePremiumLayoutNode(row, "container");
  if (!node) throw new Error("No row");
  // The row starts at 200, so the test fails if the top isn't subtracted from the pointer's
  // height.
  const currentTarget = { getBoundingClientRect: () => ({ top: 200, height }) as DOMRect };
  const read = Object.keys(edges).map((y) => [
    y,
    getPremiumLayoutDropEdge({ clientY: 200 + Number(y), currentTarget }, node),
  ]);
  expect(Object.fromEntries(read)).toEqual(edges);
});
