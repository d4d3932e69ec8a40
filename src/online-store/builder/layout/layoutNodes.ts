import { findFreeId } from "../../../store-design/componentProperties";
import {
  normalizePremiumLayoutTree,
  type PremiumLayoutNode,
  type PremiumLayoutParentType,
} from "../../../store-design/layoutTree";

export interface LocatedLayoutNode {
  node: PremiumLayoutNode;
  /** Null for a section of the first level. */
  parentId: string | null;
  parentType: PremiumLayoutParentType;
  /** Among its siblings. */
  index: number;
  /** From the outside in. */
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

/** Each before what stands in it, as the editor shows them one below the other. */
export function listPremiumLayoutNodes(tree: unknown): PremiumLayoutNode[] {
  return listWithChildren(normalizePremiumLayoutTree(tree).sections);
}

export const listWithChildren = (nodes: readonly PremiumLayoutNode[]): PremiumLayoutNode[] =>
  nodes.flatMap((node) => [node, ...listWithChildren(getLayoutChildren(node))]);

/** On how many levels these nodes stand, with all that is in them. */
export const countLayoutLevels = (nodes: readonly PremiumLayoutNode[]): number =>
  Math.max(0, ...nodes.map((node) => 1 + countLayoutLevels(getLayoutChildren(node))));

export function uniquePremiumLayoutNodeId(tree: unknown, base: string): string {
  const taken = new Set(listPremiumLayoutNodes(tree).map(({ id }) => id));
  return findFreeId(base, taken, "first");
}

/** The small word beside a node's name. */
export function getPremiumLayoutNodeBadge(node: PremiumLayoutNode): string {
  if (node.nodeType === "element") return node.kind;
  if (node.nodeType === "section") return node.semantic;
  return node.mode === "grid" ? "Grid" : "Flex";
}

/** Its owner may have taken its name away. */
export const getLayoutNodeName = (node: PremiumLayoutNode): string => node.label || getPremiumLayoutNodeBadge(node);
