import { createContext, use } from "react";

/** Whatever changes between both is one step to undo. */
export const EditSteps = createContext({ onStepStart: () => {}, onStepEnd: () => {} });

/** For a press that changes several things. */
export function useOneStep(): (act: () => void) => void {
  const { onStepStart, onStepEnd } = use(EditSteps);
  return (act) => {
    onStepStart();
    act();
    onStepEnd();
  };
}
