import { findFreeId } from "../../../store-design/componentProperties";
import {
  normalizePremiumLayoutTree,
  type PremiumLayoutNode,
  type PremiumLayoutParentType,
} from "../../../store-design/layoutTree";

export interface LocatedLayoutNode {
  node: PremiumLayoutNode;
  /** The id of the containing node; null for a section on the first level. */
  parentId: string | null;
  parentType: PremiumLayoutParentType;
  /** The place among its siblings. */
  index: number;
  /** The ids of the containing nodes, from the outside in. */
  ancestorIds: string[];
}

export const getLayoutChildren = (node: PremiumLayoutNode): readonly PremiumLayoutNode[] =>
  "children" in node ? node.children : [];

export function locatePremiumLayoutNode(tree: unknown, nodeId: string): LocatedLayoutNode | null {
  const search = (
    nodes: readonly PremiumLayoutNode[],
    parentType: PremiumLayoutParentType,
    ancestorIds: string[],
  ): LocatedLayoutNode | null => {
    for (const [index, node] of nodes.entries()) {
      if (node.id === nodeId) return { node, parentId: ancestorIds.at(-1) ?? null, parentType, index, ancestorIds };
      const found = search(getLayoutChildren(node), node.nodeType, [...ancestorIds, node.id]);
      if (found) return found;
    }
    return null;
  };
  return search(normalizePremiumLayoutTree(tree).sections, "root", []);
}

/** Lists all nodes, each before those within it, which is the order of the editor's rows. */
export function listPremiumLayoutNodes(tree: unknown): PremiumLayoutNode[] {
  return listWithChildren(normalizePremiumLayoutTree(tree).sections);
}

export const listWithChildren = (nodes: readonly PremiumLayoutNode[]): PremiumLayoutNode[] =>
  nodes.flatMap((node) => [node, ...listWithChildren(getLayoutChildren(node))]);

/** Counts the levels of these nodes and all nodes within them. */
export const countLayoutLevels = (nodes: readonly PremiumLayoutNode[]): number =>
  Math.max(0, ...nodes.map((node) => 1 + countLayoutLevels(getLayoutChildren(node))));

export function uniquePremiumLayoutNodeId(tree: unknown, base: string): string {
  const taken = new Set(listPremiumLayoutNodes(tree).map(({ id }) => id));
  return findFreeId(base, taken, "first");
}

/** Returns the short word beside a node's name. */
export function getPremiumLayoutNodeBadge(node: PremiumLayoutNode): string {
  if (node.nodeType === "element") return node.kind;
  if (node.nodeType === "section") return node.semantic;
  return node.mode === "grid" ? "Grid" : "Flex";
}

/** Returns the node's type when the owner has removed its name. */
export const getLayoutNodeName = (node: PremiumLayoutNode): string => node.label || getPremiumLayoutNodeBadge(node);
