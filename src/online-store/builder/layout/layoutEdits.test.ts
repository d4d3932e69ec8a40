/*
 * Checks the edits of a layout tree: moving by index or key, inserting, patching, removing, adding
 * with the needed wrappers, and choosing ids. Most cases start from one small normalized tree.
 * Sharing it works because an edit returns a new tree and leaves its input as it was. A refused
 * edit is recognized by its reason, and in several cases also by getting back the very same tree
 * object. The tests about limits build their own trees, filled exactly up to the limit in
 * question.
 */
import { expect, test } from "vitest";
import {
  measurePremiumLayoutBytes,
  normalizePremiumLayoutTree,
  premiumLayoutLimits,
} from "../../../store-design/layoutTree";
import { addToLayout, type LayoutAddition } from "./layoutAdditions";
import {
  applyPremiumLayoutKeyboardMove,
  insertPremiumLayoutNode,
  movePremiumLayoutNode,
  type PremiumLayoutEditResult,
  patchPremiumLayoutNode,
  removePremiumLayoutNode,
} from "./layoutEdits";
import {
  getLayoutChildren,
  listPremiumLayoutNodes,
  locatePremiumLayoutNode,
  uniquePremiumLayoutNodeId,
} from "./layoutNodes";

/**
 * These builders give just the fields a case cares about; normalizing turns the plain objects into
 * full nodes. Ids are chosen by hand so that the expectations can name them.
 */
const section = (id: string, ...children: object[]) => ({ id, nodeType: "section", children });
const box = (id: string, ...children: object[]) => ({ id, nodeType: "container", children });
const text = (id: string, words = "") => ({ id, nodeType: "element", kind: "text", props: { text: words } });
/**
 * Ids are numbered from 0: texts(3) gives t0, t1 and t2. A second list in the same tree needs
 * another prefix to keep its ids apart.
 */
const texts = (count: number, prefix = "t") => Array.from({ length: count }, (_, place) => text(`${prefix}${place}`));

/** top > [row > [a, b, c, d, e], inner > [deep > [x], y], empty], other */
const tree = normalizePremiumLayoutTree([
  section(
    "top",
    box("row", ...["a", "b", "c", "d", "e"].map((id) => text(id))),
    box("inner", box("deep", text("x")), text("y")),
    box("empty"),
  ),
  section("other"),
]);
/**
 * Reads the order as one string, such as "a c b d e". It is undefined when the parent isn't in the
 * tree, so a lost parent fails the comparison, too.
 */
const readChildren = ({ tree }: PremiumLayoutEditResult, parentId: string) => {
  const parent = locatePremiumLayoutNode(tree, parentId)?.node;
  return (
    parent &&
    getLayoutChildren(parent)
      .map(({ id }) => id)
      .join(" ")
  );
};
/**
 * Returns a locked copy; the shared tree stays unlocked for the other tests.
 */
const lock = (id: string) => patchPremiumLayoutNode(tree, id, { locked: true }).tree;

// The index counts places before the node is taken out. With b at 1, index 3 means the gap between
// c and d, so b ends at 2. Indexes 1 and 2 are the gaps on either side of b and change nothing. A
// missing index means the end, and -4 is raised to 0. Text b can't hold children, so it counts as
// a missing parent rather than a wrong type.
test.each([
  { node: "b", parentId: "row", index: 3, row: "a c b d e" },
  { node: "b", parentId: "row", index: 1, reason: "same_position" },
  { node: "b", parentId: "row", index: 2, reason: "same_position" },
  { node: "b", parentId: "row", row: "a c d e b" },
  { node: "y", parentId: "row", index: -4, row: "y a b c d e" },
  { node: "inner", parentId: "deep", reason: "cyclic_move" },
  { node: "inner", parentId: "inner", reason: "cyclic_move" },
  { node: "a", parentId: "top", reason: "invalid_child_type" },
  { node: "a", parentId: "b", reason: "parent_not_found" },
  { node: "gone", parentId: "row", reason: "node_not_found", focusId: "" },
])("moves $node to $index of $parentId: $row$reason", ({ node, parentId, index, row, reason = "", focusId = node }) => {
  const result = movePremiumLayoutNode(tree, node, { parentId, index });
  expect(result).toMatchObject({ reason, changed: !reason, focusId });
  // The comparison is by identity: a refusal has to return the same object, not an equal copy.
  if (row) expect(readChildren(result, "row")).toBe(row);
  else expect(result.tree).toBe(tree);
});

// Home on the first node and ArrowUp on it are refused for different reasons: ArrowUp is stopped
// at the boundary, while Home goes on to the move, which finds the same place. ArrowLeft puts x
// right behind its former parent, hence "deep x y". Neither row nor a can go one level up, since a
// container may not stand at the root, nor a text directly in a section.
test.each([
  { node: "a", key: "ArrowUp", reason: "boundary_reached" },
  { node: "a", key: "Home", reason: "same_position" },
  { node: "e", key: "End", reason: "same_position" },
  { node: "e", key: "ArrowDown", reason: "boundary_reached" },
  { node: "b", key: "ArrowDown", parent: "row", children: "a c b d e" },
  { node: "b", key: "End", parent: "row", children: "a c d e b" },
  { node: "y", key: "ArrowRight", parent: "deep", children: "x y" },
  { node: "a", key: "ArrowRight", reason: "no_indent_target" },
  { node: "b", key: "ArrowRight", reason: "no_indent_target" },
  { node: "other", key: "ArrowRight", reason: "invalid_child_type" },
  { node: "x", key: "ArrowLeft", parent: "inner", children: "deep x y" },
  { node: "row", key: "ArrowLeft", reason: "no_outdent_target" },
  { node: "a", key: "ArrowLeft", reason: "no_outdent_target" },
  { node: "top", key: "ArrowLeft", reason: "no_outdent_target" },
  { node: "a", key: "PageUp", reason: "unsupported_key" },
  { node: "a", key: "ArrowDown", altKey: false, reason: "modifier_required" },
])("Alt and $key on $node: $children$reason", ({ node, key, altKey = true, parent, children, reason = "" }) => {
  const result = applyPremiumLayoutKeyboardMove(tree, { nodeId: node, key, altKey });
  expect(result).toMatchObject({ reason, focusId: node });
  if (parent) expect(readChildren(result, parent)).toBe(children);
});

test("what is taken away leaves the owner at what held it, and what is locked stays", () => {
  expect(removePremiumLayoutNode(tree, "inner")).toMatchObject({ changed: true, focusId: "top" });
  expect(removePremiumLayoutNode(tree, "top")).toMatchObject({ changed: true, focusId: "" });
  const locked = lock("row");
  expect(removePremiumLayoutNode(locked, "row")).toMatchObject({ reason: "node_locked", focusId: "row" });
  // Here y itself is unlocked; the lock of the new parent is what refuses it.
  expect(movePremiumLayoutNode(locked, "y", { parentId: "row" }).reason).toBe("parent_locked");
  expect(insertPremiumLayoutNode(locked, text("new"), { parentId: "row" })).toMatchObject({
    reason: "parent_locked",
    focusId: "",
  });
  expect(patchPremiumLayoutNode(locked, "row", { label: "Fila" }).changed).toBe(true);
});

test("only what may stand in its parent is put there", () => {
  const insert = (node: object, parentId?: string) => insertPremiumLayoutNode(tree, node, { parentId }).reason;
  // In order: a text at the root, a text in a section, a container in a section, and a container
  // in a container. The empty reasons stand for accepted edits.
  expect([insert(text("n")), insert(text("n"), "top"), insert(box("n"), "top"), insert(box("n"), "row")]).toEqual([
    ...["invalid_child_type", "invalid_child_type", "", ""],
  ]);
});

test("nothing is added beyond the limits, and a full box can still be put in order", () => {
  // The nodes add up to 1 + 1 + 80 + 1 + 37 = 120, which is the node limit, while the 80 texts
  // also fill "many" to its own limit.
  const full = normalizePremiumLayoutTree([section("top", box("many", ...texts(80)), box("few", ...texts(37, "u")))]);
  expect(listPremiumLayoutNodes(full)).toHaveLength(premiumLayoutLimits.maxNodes);
  expect(insertPremiumLayoutNode(full, text("new"), { parentId: "few" }).reason).toBe("node_limit_reached");
  // A move adds no node, so the full tree doesn't matter here, but the full box does.
  expect(movePremiumLayoutNode(full, "u0", { parentId: "many" }).reason).toBe("children_limit_reached");
  expect(movePremiumLayoutNode(full, "t0", { parentId: "many" }).changed).toBe(true);
  // With one node fewer, the node limit, which is checked first, no longer hides the limit of
  // children.
  const roomy = removePremiumLayoutNode(full, "u0").tree;
  expect(insertPremiumLayoutNode(roomy, text("new"), { parentId: "many" }).reason).toBe("children_limit_reached");
});

test("a box that would come to stand too deep stays where it is, with its text", () => {
  // reduceRight wraps from the inside out, so level1 is the outermost box. With top as level 1,
  // level6 stands on 7 and its text on 8. The card would stand on 8 there and its own text on 9,
  // one too deep. In level5 they come to 7 and 8.
  const nested = [1, 2, 3, 4, 5, 6].reduceRight<object>((inner, level) => box(`level${level}`, inner), text("end"));
  const deep = normalizePremiumLayoutTree([section("top", nested, box("card", text("words")))]);
  const moved = movePremiumLayoutNode(deep, "card", { parentId: "level6" });
  expect(moved).toMatchObject({ changed: false, reason: "depth_limit_reached", focusId: "card" });
  expect(moved.tree).toBe(deep);
  expect(movePremiumLayoutNode(deep, "card", { parentId: "level5" }).changed).toBe(true);
});

test("the last byte still fits; a longer text is refused before another element vanishes for it", () => {
  const long = "a".repeat(premiumLayoutLimits.maxTextLength);
  const many = Array.from({ length: 25 }, (_, place) => text(`long${place}`, long));
  const almost = normalizePremiumLayoutTree([section("top", box("box", ...many, text("last")))]);
  const room = premiumLayoutLimits.maxSerializedBytes - measurePremiumLayoutBytes(almost);
  // These two checks guard the setup: the room must be positive and shorter than the longest text,
  // or the case would meet the text limit instead of the byte limit.
  expect(room).toBeGreaterThan(0);
  expect(room).toBeLessThan(premiumLayoutLimits.maxTextLength);
  const write = (length: number) => patchPremiumLayoutNode(almost, "last", { props: { text: "a".repeat(length) } });
  // The last text starts empty and each "a" takes one byte, so a text of that length fills the
  // tree exactly.
  expect(measurePremiumLayoutBytes(write(room).tree)).toBe(premiumLayoutLimits.maxSerializedBytes);
  expect(write(room + 1)).toMatchObject({ changed: false, reason: "byte_limit_reached", tree: almost });
  const full = write(room).tree;
  expect(insertPremiumLayoutNode(full, text("new"), { parentId: "box" }).reason).toBe("byte_limit_reached");
});

const image: LayoutAddition = { nodeType: "element", kind: "image" };
const grid: LayoutAddition = { nodeType: "container", mode: "grid" };
// The created ids run from the outside in, and the parent is that of the innermost one. An image
// needs a flex box when the selected section has none, whereas a grid can stand in the section
// directly. With y selected, which can't hold anything, the image goes into y's parent.
test.each([
  { addition: image, selectedId: "", stored: [], created: "section flex image", parentId: "flex" },
  { addition: grid, selectedId: "", stored: [], created: "section grid", parentId: "section" },
  { addition: image, selectedId: "", stored: tree, created: "image", parentId: "row" },
  { addition: image, selectedId: "y", stored: tree, created: "image", parentId: "inner" },
  { addition: image, selectedId: "other", stored: tree, created: "flex image", parentId: "flex" },
  { addition: grid, selectedId: "other", stored: tree, created: "grid", parentId: "other" },
  { addition: grid, selectedId: "x", stored: tree, created: "grid", parentId: "deep" },
  { addition: { nodeType: "section" } as const, selectedId: "x", stored: tree, created: "section", parentId: null },
])("adds $created where the owner is ($selectedId)", ({ addition, selectedId, stored, created, parentId }) => {
  const result = addToLayout(stored, addition, selectedId);
  expect(result).toMatchObject({ createdIds: created.split(" "), parentId, focusId: created.split(" ").at(-1) });
  expect(locatePremiumLayoutNode(result.tree, result.focusId)?.parentId).toBe(parentId);
});

test("what can't be added whole isn't begun", () => {
  const sections = Array.from({ length: 60 }, (_, place) => section(`s${place}`));
  // That makes 60 + 1 + 1 + 58 = 120 nodes. Once t0 is gone there is room for one, but an image in
  // the empty s0 needs two, the flex box and itself.
  const filled = normalizePremiumLayoutTree([...sections, section("last", box("box", ...texts(58)))]);
  expect(listPremiumLayoutNodes(filled)).toHaveLength(premiumLayoutLimits.maxNodes);
  const roomForOne = removePremiumLayoutNode(filled, "t0").tree;
  const refused = addToLayout(roomForOne, image, "s0");
  expect(refused).toMatchObject({ changed: false, reason: "node_limit_reached", createdIds: [] });
  expect(refused.tree).toBe(roomForOne);
});

test("new ids take the first free number", () => {
  // "flex" itself is free although "flex-2" is taken, so it gets no number.
  const taken = normalizePremiumLayoutTree([section("text"), section("text-2"), section("flex-2")]);
  expect([uniquePremiumLayoutNodeId(taken, "text"), uniquePremiumLayoutNodeId(taken, "flex")]).toEqual([
    "text-3",
    "flex",
  ]);
});
