import type { PremiumBreakpoint } from "../../../store-design/designSystem/recipes";
import { premiumLayoutLimits } from "../../../store-design/layoutTree";
import type { LayoutAddition } from "./layoutAdditions";
import type { PremiumLayoutDropEdge } from "./layoutDrag";
import type { PremiumLayoutRefusal } from "./layoutEdits";

export interface LayoutNodeUpdate {
  type: "update";
  source: "inspector";
  nodeId: string;
  /** "container" means the settings for computers, "responsive" those that another screen has of its own. */
  field: "label" | "semantic" | "mode" | "props" | "style" | "responsive" | "container";
  breakpoint?: PremiumBreakpoint;
}

/** Describes what the owner did to get the new tree. */
export type PremiumLayoutChange = { focusId: string } & (
  | (LayoutAddition & { type: "insert"; source: "toolbar"; parentId?: string | null; createdIds: string[] })
  | {
      type: "move";
      source: "drag";
      nodeId: string;
      targetId: string;
      edge: PremiumLayoutDropEdge;
      parentId: string | null;
      index: number | null;
    }
  | { type: "move"; source: "keyboard"; nodeId: string; key: string }
  | { type: "remove"; source: "tree"; nodeId: string }
  | LayoutNodeUpdate
);

/** Only refusals that need an explanation: everybody sees that the last node can't move further down. */
export const layoutRefusalTexts: Partial<Record<PremiumLayoutRefusal, string>> = {
  depth_limit_reached: `Ahí no cabe: quedaría a más de ${premiumLayoutLimits.maxDepth} niveles de profundidad. Ponlo en un contenedor menos profundo.`,
  byte_limit_reached:
    "No cabe: esta sección llegó a su tamaño máximo. Acorta un texto, quita un elemento o sigue en otra sección.",
  node_limit_reached: `No cabe: esta sección ya tiene ${premiumLayoutLimits.maxNodes} nodos, el máximo. Quita alguno o sigue en otra sección.`,
  children_limit_reached: `Ahí no cabe: ese lugar ya tiene ${premiumLayoutLimits.maxChildren} elementos, el máximo. Usa otro contenedor.`,
  parent_locked: "Ese lugar está bloqueado y no recibe elementos. Elige otro en el árbol.",
  node_locked: "Está bloqueado: no se puede mover ni eliminar.",
};
