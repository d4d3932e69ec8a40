import { useLayoutEffect } from "react";
import { shallow } from "zustand/shallow";
import { usePosStores } from "./PosSaleProvider";
import { settleSale } from "./saleRules";

/** Keeps the sale consistent, whoever changes it. One screen needs it once. */
export function usePosEffects(): void {
  const { sale, shell } = usePosStores();
  useLayoutEffect(() => {
    let settled = sale.getState();
    function settle(): void {
      const state = sale.getState();
      const next = settleSale(state, settled, shell.getState());
      settled = next;
      if (!shallow(next, state)) sale.setState(next);
    }
    settle();
    const stops = [sale.subscribe(settle), shell.subscribe(settle)];
    return () => {
      for (const stop of stops) stop();
    };
  }, [sale, shell]);
}
