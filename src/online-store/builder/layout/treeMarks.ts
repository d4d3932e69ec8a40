import { createStore, type StoreApi } from "zustand";
import type { PremiumLayoutDropEdge } from "./layoutDrag";

export interface LayoutDropTarget {
  nodeId: string;
  edge: PremiumLayoutDropEdge;
  allowed: boolean;
}

/** What is marked in the tree. Each row reads its own marks, so that a step of a drag draws two rows and not all. */
interface TreeMarks {
  selectedId: string;
  /** The row that Tab leads to. */
  tabStopId: string;
  drop: LayoutDropTarget | null;
}

export type TreeMarksStore = StoreApi<TreeMarks>;

export const createTreeMarks = (): TreeMarksStore => createStore(() => ({ selectedId: "", tabStopId: "", drop: null }));
