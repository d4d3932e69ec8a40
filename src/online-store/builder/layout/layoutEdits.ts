/*
 * Edits a layout tree by inserting, moving, patching or removing a node, and answers with a result
 * instead of throwing when an edit isn't allowed. An edit normalizes the stored value, checks its
 * conditions, builds new sections and hands them to a last check, which compares the node count
 * before and after normalizing. Key presses are translated into the same move by index, so the
 * rules for locks, nesting and limits stand in one place. Nothing is kept between calls, and the
 * given tree isn't changed.
 */
import { clamp } from "../../../core/rules/rounding";
import {
  canNestPremiumLayoutNode,
  normalizePremiumLayoutNode,
  normalizePremiumLayoutTree,
  type PremiumLayoutNode,
  type PremiumLayoutParentType,
  type PremiumLayoutTree,
  premiumLayoutLimits,
} from "../../../store-design/layoutTree";
import {
  countLayoutLevels,
  getLayoutChildren,
  type LocatedLayoutNode,
  listPremiumLayoutNodes,
  listWithChildren,
  locatePremiumLayoutNode,
} from "./layoutNodes";

/**
 * When several reasons apply, the first failed check decides: moving a locked node into itself
 * gives "node_locked", not "cyclic_move".
 */
export type PremiumLayoutRefusal =
  | "node_limit_reached"
  | "children_limit_reached"
  | "depth_limit_reached"
  | "byte_limit_reached"
  | "parent_not_found"
  | "parent_locked"
  | "invalid_child_type"
  | "node_not_found"
  | "node_locked"
  | "cyclic_move"
  | "same_position"
  | "boundary_reached"
  | "modifier_required"
  | "no_indent_target"
  | "no_outdent_target"
  | "unsupported_key"
  | "invalid_payload"
  | "invalid_edge";

export interface PremiumLayoutEditResult {
  /** The new tree, or the former one when the edit was refused. */
  tree: PremiumLayoutTree;
  /**
   * True for an accepted edit, without comparing values: a patch that repeats the present values
   * counts as a change, too.
   */
  changed: boolean;
  /** Why the edit was refused; empty when it wasn't. */
  reason: PremiumLayoutRefusal | "";
  /** The id of the node to select next. */
  focusId: string;
}

interface LayoutPlace {
  /** The id of the containing node; missing for the first level. */
  parentId?: string | null;
  /** The index before a moved node is taken out of its place. When missing, the node goes to the end. */
  index?: number;
}

export function refuseLayoutEdit(tree: unknown, reason: PremiumLayoutRefusal, focusId = ""): PremiumLayoutEditResult {
  return { tree: normalizePremiumLayoutTree(tree), changed: false, reason, focusId };
}

/** Refuses an edit that makes the tree exceed its limits, since normalizing such a tree would drop a part of it. */
function acceptWhole(
  tree: PremiumLayoutTree,
  sections: readonly PremiumLayoutNode[],
  focusId: string,
  refusedFocusId = "",
): PremiumLayoutEditResult {
  const edited = normalizePremiumLayoutTree({ version: 1, sections });
  // Counts the nodes before normalizing, nested ones included. If fewer are left afterwards,
  // something was dropped, and the former tree is returned instead.
  const wanted = listWithChildren(sections).length;
  if (listPremiumLayoutNodes(edited).length === wanted) return { tree: edited, changed: true, reason: "", focusId };
  return refuseLayoutEdit(tree, findBrokenLimit(sections, wanted), refusedFocusId);
}

/**
 * Finds the reason by elimination: when neither the depth nor the count is too large, the bytes
 * must be. The limit of children isn't looked for here, since inserting and moving check it
 * beforehand.
 */
function findBrokenLimit(sections: readonly PremiumLayoutNode[], count: number): PremiumLayoutRefusal {
  if (countLayoutLevels(sections) > premiumLayoutLimits.maxDepth) return "depth_limit_reached";
  return count > premiumLayoutLimits.maxNodes ? "node_limit_reached" : "byte_limit_reached";
}

interface Parent {
  type: PremiumLayoutParentType;
  locked: boolean;
  children: readonly PremiumLayoutNode[];
}

/**
 * Gives the root and a node the same shape, so that callers need no special case for the first
 * level. The root can't be locked. An element has no children and gives undefined, just like an
 * unknown id.
 */
function findParent(tree: PremiumLayoutTree, parentId: string | null | undefined): Parent | undefined {
  if (!parentId) return { type: "root", locked: false, children: tree.sections };
  const node = locatePremiumLayoutNode(tree, parentId)?.node;
  return node && "children" in node ? { type: node.nodeType, locked: node.locked, children: node.children } : undefined;
}

type Change<Value> = (value: Value) => Value;

/**
 * Changes one node. All nodes that don't contain it stay the same objects, so they needn't be checked or drawn again.
 */
function changeNode(
  nodes: readonly PremiumLayoutNode[],
  nodeId: string,
  change: Change<PremiumLayoutNode>,
): PremiumLayoutNode[] {
  return nodes.map((node) => {
    // The search doesn't go on below the found node, and it relies on an id standing for one node.
    if (node.id === nodeId) return change(node);
    const children = getLayoutChildren(node);
    const changed = changeNode(children, nodeId, change);
    // The recursion returns a new array each time, so the children are compared one by one. For a
    // node without children, every() is true at once and the node itself is kept.
    return changed.every((child, index) => child === children[index]) ? node : withChildren(node, changed);
  });
}

/**
 * The cast is needed because the spread loses the tie between a node's type and its children.
 * Callers must see to it that the node may hold them.
 */
const withChildren = (node: PremiumLayoutNode, children: readonly PremiumLayoutNode[]) =>
  ({ ...node, children }) as PremiumLayoutNode;

function changeChildren(
  sections: readonly PremiumLayoutNode[],
  parentId: string | null | undefined,
  change: Change<readonly PremiumLayoutNode[]>,
): readonly PremiumLayoutNode[] {
  // The first level has no node around it, so the list of sections is itself what gets changed.
  if (!parentId) return change(sections);
  return changeNode(sections, parentId, (parent) => withChildren(parent, change(getLayoutChildren(parent))));
}

/**
 * The length is a valid result, as it means the gap behind the last child. With 5 children, -4
 * gives 0, 9 gives 5, and a missing or non-finite index gives 5.
 */
const clampIndex = (index: number | undefined, length: number) =>
  index === undefined || !Number.isFinite(index) ? length : clamp(Math.round(index), 0, length);

export function insertPremiumLayoutNode(
  stored: unknown,
  node: object,
  { parentId, index }: LayoutPlace = {},
): PremiumLayoutEditResult {
  const tree = normalizePremiumLayoutTree(stored);
  const refuse = (reason: PremiumLayoutRefusal) => refuseLayoutEdit(tree, reason);
  // This counts one more node. A node that brings children of its own can still exceed the limit,
  // which the last check finds.
  if (listPremiumLayoutNodes(tree).length >= premiumLayoutLimits.maxNodes) return refuse("node_limit_reached");
  const parent = findParent(tree, parentId);
  if (!parent) return refuse("parent_not_found");
  if (parent.locked) return refuse("parent_locked");
  if (parent.children.length >= premiumLayoutLimits.maxChildren) return refuse("children_limit_reached");
  // Needs the parent's type, since whether a node is valid depends on where it is to stand.
  const inserted = normalizePremiumLayoutNode(node, parent.type);
  if (!inserted) return refuse("invalid_child_type");

  const place = clampIndex(index, parent.children.length);
  const sections = changeChildren(tree.sections, parentId, (children) => children.toSpliced(place, 0, inserted));
  return acceptWhole(tree, sections, inserted.id);
}

export function movePremiumLayoutNode(
  stored: unknown,
  nodeId: string,
  { parentId, index }: LayoutPlace,
): PremiumLayoutEditResult {
  const tree = normalizePremiumLayoutTree(stored);
  const found = locatePremiumLayoutNode(tree, nodeId);
  if (!found) return refuseLayoutEdit(tree, "node_not_found");
  const refuse = (reason: PremiumLayoutRefusal) => refuseLayoutEdit(tree, reason, nodeId);
  const { node } = found;
  if (node.locked) return refuse("node_locked");
  // Must come before the node is taken out: a target within it would vanish with it, and the node
  // could not be put back.
  if (parentId && isWithin(node, parentId)) return refuse("cyclic_move");
  const parent = findParent(tree, parentId);
  if (!parent) return refuse("parent_not_found");
  if (parent.locked) return refuse("parent_locked");
  if (!canNestPremiumLayoutNode(parent.type, node.nodeType)) return refuse("invalid_child_type");

  // A missing parent id and null both mean the first level, while a located node has null there,
  // so the two are brought to one form.
  const isOwnParent = (parentId || null) === found.parentId;
  const wanted = clampIndex(index, parent.children.length);
  // The node leaves its place first, so those behind it move up by one.
  const place = isOwnParent && wanted > found.index ? wanted - 1 : wanted;
  // Both gaps beside the node end up here: at index 1, a wanted 1 stays 1 and a wanted 2 becomes
  // 1.
  if (isOwnParent && place === found.index) return refuse("same_position");
  // Within its own parent the node adds no child, so a full parent can still be reordered.
  if (!isOwnParent && parent.children.length >= premiumLayoutLimits.maxChildren) {
    return refuse("children_limit_reached");
  }
  // Taking out comes first, because the place was worked out for the list without the node. The
  // same node object is then put back, with everything in it.
  const without = changeChildren(tree.sections, found.parentId, (children) => children.toSpliced(found.index, 1));
  const sections = changeChildren(without, parentId, (children) => children.toSpliced(place, 0, node));
  return acceptWhole(tree, sections, nodeId, nodeId);
}

/** Returns true for the node itself and for those within it. */
export const isWithin = (node: PremiumLayoutNode, nodeId: string): boolean =>
  listWithChildren([node]).some(({ id }) => id === nodeId);

export function removePremiumLayoutNode(stored: unknown, nodeId: string): PremiumLayoutEditResult {
  const tree = normalizePremiumLayoutTree(stored);
  const found = locatePremiumLayoutNode(tree, nodeId);
  if (!found) return refuseLayoutEdit(tree, "node_not_found");
  if (found.node.locked) return refuseLayoutEdit(tree, "node_locked", nodeId);
  const sections = changeChildren(tree.sections, found.parentId, (children) => children.toSpliced(found.index, 1));
  // The focus goes to the parent, as the removed id no longer leads anywhere. A section has none,
  // so nothing is selected.
  return acceptWhole(tree, sections, found.parentId ?? "");
}

/** Changes the fields of a node. This works for a locked node, too, since the lock only keeps it in its place. */
export function patchPremiumLayoutNode(stored: unknown, nodeId: string, patch: object): PremiumLayoutEditResult {
  const tree = normalizePremiumLayoutTree(stored);
  if (!locatePremiumLayoutNode(tree, nodeId)) return refuseLayoutEdit(tree, "node_not_found");
  // The spread is shallow: a patch with props replaces that whole object, and props it leaves out
  // aren't carried over.
  const sections = changeNode(tree.sections, nodeId, (node) => ({ ...node, ...patch }) as PremiumLayoutNode);
  return acceptWhole(tree, sections, nodeId, nodeId);
}

type LayoutDirection = "up" | "down" | "first" | "last";

function movePremiumLayoutNodeByDirection(
  stored: unknown,
  nodeId: string,
  direction: LayoutDirection,
): PremiumLayoutEditResult {
  const tree = normalizePremiumLayoutTree(stored);
  const found = locatePremiumLayoutNode(tree, nodeId);
  if (!found) return refuseLayoutEdit(tree, "node_not_found");
  const { parentId, index } = found;
  const count = findParent(tree, parentId)?.children.length ?? 0;
  // Checked before the move, so a locked node at the edge gets "boundary_reached" rather than
  // "node_locked".
  if ((direction === "up" && index === 0) || (direction === "down" && index === count - 1)) {
    return refuseLayoutEdit(tree, "boundary_reached", nodeId);
  }
  // These are gaps in the list before the move. Down is index + 2, because index + 1 is the gap
  // right behind the node: from 1 it asks for 3 and lands on 2.
  const places = { first: 0, last: count, up: index - 1, down: index + 2 };
  return movePremiumLayoutNode(tree, nodeId, { parentId, index: places[direction] });
}

const DIRECTIONS: Partial<Record<string, LayoutDirection>> = {
  ArrowUp: "up",
  ArrowDown: "down",
  Home: "first",
  End: "last",
};

interface LayoutKeyPress {
  nodeId: string;
  key: string;
  altKey?: boolean;
}

/** Moves a node with Alt and an arrow key: among its siblings, into the one before it, or out of its parent. */
export function applyPremiumLayoutKeyboardMove(
  stored: unknown,
  { nodeId, key, altKey = false }: LayoutKeyPress,
): PremiumLayoutEditResult {
  const tree = normalizePremiumLayoutTree(stored);
  // Comes before the search for the node, so without Alt even an unknown id gives
  // "modifier_required".
  if (!altKey) return refuseLayoutEdit(tree, "modifier_required", nodeId);
  const direction = DIRECTIONS[key];
  if (direction) return movePremiumLayoutNodeByDirection(tree, nodeId, direction);
  const found = locatePremiumLayoutNode(tree, nodeId);
  if (!found) return refuseLayoutEdit(tree, "node_not_found");
  if (key === "ArrowRight") return indentNode(tree, found);
  if (key === "ArrowLeft") return outdentNode(tree, found);
  return refuseLayoutEdit(tree, "unsupported_key", nodeId);
}

function indentNode(tree: PremiumLayoutTree, { node, parentId, index }: LocatedLayoutNode): PremiumLayoutEditResult {
  // For the first child this reads index -1, which is undefined and gives "no_indent_target".
  const before = findParent(tree, parentId)?.children[index - 1];
  if (!before || !("children" in before)) return refuseLayoutEdit(tree, "no_indent_target", node.id);
  // Without an index the node becomes the last child. Locks, nesting and limits are left to the
  // move.
  return movePremiumLayoutNode(tree, node.id, { parentId: before.id });
}

function outdentNode(tree: PremiumLayoutTree, { node, parentId }: LocatedLayoutNode): PremiumLayoutEditResult {
  const parent = parentId ? locatePremiumLayoutNode(tree, parentId) : null;
  // The parent's own parent type is what counts, since that is where the node would stand.
  if (!parent || !canNestPremiumLayoutNode(parent.parentType, node.nodeType)) {
    return refuseLayoutEdit(tree, "no_outdent_target", node.id);
  }
  // One behind the former parent: x leaves deep, which has index 0, and gets index 1 in inner.
  return movePremiumLayoutNode(tree, node.id, { parentId: parent.parentId, index: parent.index + 1 });
}
