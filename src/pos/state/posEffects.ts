import { useEffect, useLayoutEffect } from "react";
import { shallow } from "zustand/shallow";
import { findProductById } from "../../goods/stock/findProduct";
import { clearSoldCart } from "../commit/onDevice/soldCart";
import { settleSale } from "../sale/saleRules";
import { usePosStores } from "./PosSaleProvider";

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

  useEffect(() => {
    const check = () => clearSoldCart({ sale, shell });
    check();
    // Another window has changed its cart, and perhaps sold it.
    window.addEventListener("storage", check);
    return () => window.removeEventListener("storage", check);
  }, [sale, shell]);

  // The first tap would wait until thousands of products are indexed: that happens once the screen is drawn.
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let indexed: unknown;
    function indexInventory(): void {
      const { activeInventory } = shell.getState().data;
      if (activeInventory === indexed) return;
      indexed = activeInventory;
      clearTimeout(timer);
      timer = setTimeout(() => findProductById(activeInventory, ""));
    }
    indexInventory();
    const unsubscribe = shell.subscribe(indexInventory);
    return () => {
      unsubscribe();
      clearTimeout(timer);
    };
  }, [shell]);
}
