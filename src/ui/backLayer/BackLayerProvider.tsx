import { createContext, type ReactNode, useContext, useEffect, useLayoutEffect, useMemo, useReducer } from "react";
import { waitTwoFrames } from "../../core/runtime/busyIndicator";
import { type BackLayerController, createBackLayerController } from "./backLayerController";
import { takeHistoryStep } from "./historySteps";
import { isBackLayerPublicRoute } from "./isBackLayerPublicRoute";

declare global {
  interface Window {
    /** How many back navigation controllers run. */
    __quorviBackListenerCount?: number;
  }
}

const BackLayerContext = createContext<BackLayerController | undefined>(undefined);

export function useBackLayerContext(): BackLayerController | undefined {
  return useContext(BackLayerContext);
}

/** One stack of layers for the page. A change draws only this component again: what is inside stays as it is. */
export function BackLayerProvider({ children }: { children: ReactNode }) {
  const [changes, countChange] = useReducer((count: number) => count + 1, 0);
  const controller = useMemo(
    () => createBackLayerController({ isPublicRoute: isBackLayerPublicRoute, onChange: countChange }),
    [],
  );
  // The history is written before the browser draws the layer: whoever sees it may press "back" at once.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a change is the reason to run, though nothing reads it
  useLayoutEffect(() => takeHistoryStep(controller.syncHistory), [controller, changes]);
  useEffect(() => {
    // The signed-in application has more to decide about a step back, and then does it itself.
    const followHistory = ({ state }: PopStateEvent) => {
      if (window.__quorviBackListenerCount) return;
      const details = { source: "popstate" };
      // A sheet closed by its own button leaves an entry behind, and the form beneath it is listed in the one reached.
      const isClosing =
        controller.applyHistoryState(state, details) ||
        (!isBackLayerPublicRoute() && controller.closeTopLayer(details));
      // A layer that refused gets its entry back, or the next press would close the one beneath.
      if (isClosing) void waitTwoFrames().then(controller.syncHistory);
    };
    window.addEventListener("popstate", followHistory);
    return () => {
      window.removeEventListener("popstate", followHistory);
      controller.reset();
    };
  }, [controller]);

  return <BackLayerContext value={controller}>{children}</BackLayerContext>;
}
