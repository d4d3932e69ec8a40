import type { PremiumContainerMode, PremiumLayoutElementKind } from "../../../store-design/layoutNodes";
import { normalizePremiumLayoutTree, type PremiumLayoutTree } from "../../../store-design/layoutTree";
import { premiumLayoutElementDefaults } from "./elementDefaults";
import { insertPremiumLayoutNode, type PremiumLayoutEditResult } from "./layoutEdits";
import {
  listPremiumLayoutNodes,
  listWithChildren,
  locatePremiumLayoutNode,
  uniquePremiumLayoutNodeId,
} from "./layoutNodes";

/** What the toolbar can add. */
export type LayoutAddition =
  | { nodeType: "section" }
  | { nodeType: "container"; mode: PremiumContainerMode }
  | { nodeType: "element"; kind: PremiumLayoutElementKind };

interface LayoutAdditionResult extends PremiumLayoutEditResult {
  /** The id of the node that now contains the addition; null for the first level. */
  parentId: string | null;
  /** The ids of all new nodes, from the outside in. They include those that had to be created to hold the addition. */
  createdIds: string[];
}

/**
 * Adds a node where the owner is working, and creates the boxes that are missing to hold it. Either everything is added
 * or nothing.
 */
export function addToLayout(stored: unknown, addition: LayoutAddition, selectedId: string): LayoutAdditionResult {
  const tree = normalizePremiumLayoutTree(stored);
  const steps: (LayoutAddition & { parentId?: string })[] = [];
  const parentId = addition.nodeType === "section" ? undefined : findPlace(tree, addition.nodeType, selectedId);
  if (addition.nodeType !== "section" && !parentId) {
    const sectionId = addition.nodeType === "element" ? findSection(tree, selectedId) : undefined;
    if (!sectionId) steps.push({ nodeType: "section" });
    if (addition.nodeType === "element") steps.push({ nodeType: "container", mode: "flex", parentId: sectionId });
  }
  steps.push({ ...addition, parentId });

  let result: PremiumLayoutEditResult = { tree, changed: false, reason: "", focusId: "" };
  const createdIds: string[] = [];
  let lastParentId: string | null = null;
  for (const step of steps) {
    lastParentId = step.parentId ?? createdIds.at(-1) ?? null;
    const id = uniquePremiumLayoutNodeId(result.tree, getIdBase(step));
    result = insertPremiumLayoutNode(result.tree, { ...describeNode(step), id }, { parentId: lastParentId });
    if (!result.changed) return { ...result, tree, parentId: null, createdIds: [] };
    createdIds.push(id);
  }
  return { ...result, parentId: lastParentId, createdIds };
}

function getIdBase(addition: LayoutAddition): string {
  if (addition.nodeType === "section") return "section";
  return addition.nodeType === "container" ? addition.mode : addition.kind;
}

function describeNode(addition: LayoutAddition): object {
  const { nodeType } = addition;
  if (nodeType === "section") return { nodeType, label: "Nueva sección", semantic: "section" };
  if (nodeType === "container") return { nodeType, mode: addition.mode, label: `Contenedor ${addition.mode}` };
  return { nodeType, kind: addition.kind, ...premiumLayoutElementDefaults[addition.kind] };
}

/** Finds an existing node that can hold a new container or element, beginning with the selected one. */
function findPlace(tree: PremiumLayoutTree, nodeType: "container" | "element", selectedId: string): string | undefined {
  const selected = locatePremiumLayoutNode(tree, selectedId);
  if (selected?.node.nodeType === "container") return selected.node.id;
  if (selected?.parentType === "container") return selected.parentId ?? undefined;
  if (nodeType === "container") return findSection(tree, selectedId);
  const around = selected ? listWithChildren([selected.node]) : listPremiumLayoutNodes(tree);
  return around.find((node) => node.nodeType === "container")?.id;
}

function findSection(tree: PremiumLayoutTree, selectedId: string): string | undefined {
  return (tree.sections.find(({ id }) => id === selectedId) ?? tree.sections[0])?.id;
}
