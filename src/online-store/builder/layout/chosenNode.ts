import { createStore, useStore } from "zustand";

/** The element of a free section that the owner pressed on the canvas or in the tree. It is marked in both. */
export const chosenLayoutNode = createStore(() => ({ sectionId: "", nodeId: "" }));

export const useChosenLayoutNode = (sectionId: string): string =>
  useStore(chosenLayoutNode, (chosen) => (chosen.sectionId === sectionId ? chosen.nodeId : ""));
