import { createContext, use } from "react";

/** All changes between the start and the end of a step are undone together. */
export const EditSteps = createContext({ onStepStart: () => {}, onStepEnd: () => {} });

/** Returns a function that runs several changes as one step to undo. */
export function useOneStep(): (act: () => void) => void {
  const { onStepStart, onStepEnd } = use(EditSteps);
  return (act) => {
    onStepStart();
    act();
    onStepEnd();
  };
}
