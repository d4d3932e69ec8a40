import { createStore, type StoreApi } from "zustand";
import type { PremiumLayoutDropEdge } from "./layoutDrag";

export interface LayoutDropTarget {
  nodeId: string;
  edge: PremiumLayoutDropEdge;
  allowed: boolean;
}

/**
 * What is marked in the tree. Each row subscribes to its own marks, so that a step of a drag redraws two rows instead
 * of all.
 */
interface TreeMarks {
  selectedId: string;
  /** The id of the row that Tab leads to. */
  tabStopId: string;
  drop: LayoutDropTarget | null;
}

export type TreeMarksStore = StoreApi<TreeMarks>;

export const createTreeMarks = (): TreeMarksStore => createStore(() => ({ selectedId: "", tabStopId: "", drop: null }));
