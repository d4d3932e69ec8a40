import { isRecord } from "../../../core/rules/cloudValues";
import {
  canNestPremiumLayoutNode,
  normalizePremiumLayoutTree,
  type PremiumLayoutNode,
  type PremiumLayoutNodeType,
  premiumLayoutLimits,
} from "../../../store-design/layoutTree";
import {
  isWithin,
  movePremiumLayoutNode,
  type PremiumLayoutEditResult,
  type PremiumLayoutRefusal,
  refuseLayoutEdit,
} from "./layoutEdits";
import { countLayoutLevels, getLayoutChildren, locatePremiumLayoutNode } from "./layoutNodes";

/** The type under which a dragged node is passed on, as JSON. */
export const premiumLayoutNodeMime = "application/x-quorvi-premium-layout-node";

export interface PremiumLayoutDragPayload {
  mime: typeof premiumLayoutNodeMime;
  version: 1;
  nodeId: string;
  nodeType: PremiumLayoutNodeType;
  /** Null for a section on the first level. */
  sourceParentId: string | null;
  sourceIndex: number;
}

export type PremiumLayoutDropEdge = "before" | "inside" | "after";

type PremiumLayoutDropCheck =
  | { allowed: false; reason: PremiumLayoutRefusal }
  | {
      allowed: true;
      reason: "";
      nodeId: string;
      /** The id of the node to drop into; null for the first level. */
      parentId: string | null;
      /** The index before the dragged node is taken out of its place. */
      index: number;
      edge: PremiumLayoutDropEdge;
    };

/** Returns null for a node that is locked or doesn't exist. */
export function buildPremiumLayoutDragPayload(tree: unknown, nodeId: string): PremiumLayoutDragPayload | null {
  const found = locatePremiumLayoutNode(tree, nodeId);
  if (!found || found.node.locked) return null;
  return {
    mime: premiumLayoutNodeMime,
    version: 1,
    nodeId,
    nodeType: found.node.nodeType,
    sourceParentId: found.parentId,
    sourceIndex: found.index,
  };
}

const LONGEST_ID = 96;
const isNodeType = (value: unknown): value is PremiumLayoutNodeType =>
  value === "section" || value === "container" || value === "element";

export function parsePremiumLayoutDragPayload(value: unknown): PremiumLayoutDragPayload | null {
  if (!isRecord(value) || value.mime !== premiumLayoutNodeMime || value.version !== 1) return null;
  const { nodeId, nodeType, sourceParentId, sourceIndex } = value;
  if (typeof nodeId !== "string" || !isNodeType(nodeType)) return null;
  return {
    mime: premiumLayoutNodeMime,
    version: 1,
    nodeId: nodeId.slice(0, LONGEST_ID),
    nodeType,
    sourceParentId: typeof sourceParentId === "string" ? sourceParentId.slice(0, LONGEST_ID) : null,
    sourceIndex: typeof sourceIndex === "number" ? Math.max(0, Math.round(sourceIndex) || 0) : 0,
  };
}

export function readPremiumLayoutDragPayload(event: {
  dataTransfer: Pick<DataTransfer, "getData"> | null;
}): PremiumLayoutDragPayload | null {
  try {
    return parsePremiumLayoutDragPayload(JSON.parse(event.dataTransfer?.getData(premiumLayoutNodeMime) ?? ""));
  } catch {
    return null;
  }
}

/** Returns where a node would land if it were dropped at this height of a row. */
export function getPremiumLayoutDropEdge(
  { clientY, currentTarget }: { clientY: number; currentTarget: Pick<Element, "getBoundingClientRect"> },
  node: PremiumLayoutNode,
): PremiumLayoutDropEdge {
  const { top, height } = currentTarget.getBoundingClientRect();
  const place = height > 0 ? (clientY - top) / height : 0.5;
  if (node.nodeType === "element") return place < 0.5 ? "before" : "after";
  if (place < 0.25) return "before";
  return place > 0.75 ? "after" : "inside";
}

/**
 * Checks whether a node can be dropped here. This runs at each step of a drag, so it leaves out what the move itself
 * will find, such as a full parent.
 */
export function validatePremiumLayoutDrop(
  stored: unknown,
  payload: unknown,
  targetId: string,
  edge: PremiumLayoutDropEdge = "inside",
): PremiumLayoutDropCheck {
  const refuse = (reason: PremiumLayoutRefusal) => ({ allowed: false, reason }) as const;
  const tree = normalizePremiumLayoutTree(stored);
  const dragged = parsePremiumLayoutDragPayload(payload);
  if (!dragged) return refuse("invalid_payload");
  const node = locatePremiumLayoutNode(tree, dragged.nodeId)?.node;
  const target = locatePremiumLayoutNode(tree, targetId);
  if (!node || !target) return refuse("node_not_found");
  if (node.locked || target.node.locked) return refuse("node_locked");
  if (edge !== "inside" && edge !== "before" && edge !== "after") return refuse("invalid_edge");

  const isInside = edge === "inside";
  const parentType = isInside ? target.node.nodeType : target.parentType;
  const parentId = isInside ? target.node.id : target.parentId;
  if (!canNestPremiumLayoutNode(parentType, node.nodeType)) return refuse("invalid_child_type");
  if (parentId && isWithin(node, parentId)) return refuse("cyclic_move");
  const levelsAbove = target.ancestorIds.length + (isInside ? 1 : 0);
  if (levelsAbove + countLayoutLevels([node]) > premiumLayoutLimits.maxDepth) return refuse("depth_limit_reached");

  const ownIndex = edge === "after" ? target.index + 1 : target.index;
  const index = isInside ? getLayoutChildren(target.node).length : ownIndex;
  return { allowed: true, reason: "", nodeId: node.id, parentId, index, edge };
}

export function applyPremiumLayoutDrop(
  tree: unknown,
  payload: unknown,
  targetId: string,
  edge: PremiumLayoutDropEdge = "inside",
): PremiumLayoutEditResult {
  const drop = validatePremiumLayoutDrop(tree, payload, targetId, edge);
  if (!drop.allowed) return refuseLayoutEdit(tree, drop.reason);
  const moved = movePremiumLayoutNode(tree, drop.nodeId, drop);
  return moved.changed ? moved : { ...moved, focusId: "" };
}
