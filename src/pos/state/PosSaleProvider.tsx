import { createContext, type ReactNode, useContext, useLayoutEffect, useState } from "react";
import { createStore, useStore } from "zustand";
import type { PosSaleState, PosSaleStore, PosStores } from "../sale/posSaleState";
import type { PosShell } from "../sale/posShell";

const PosSaleContext = createContext<PosStores | undefined>(undefined);

interface PosSaleProviderProps {
  sale: PosSaleStore;
  shell: PosShell;
  children: ReactNode;
}

/**
 * One sale for everything inside. Components select what they show, so that a tap on a product draws the cart and not the
 * 20,000 products beside it.
 */
export function PosSaleProvider({ sale, shell, children }: PosSaleProviderProps) {
  const [shellStore] = useState(() => createStore<PosShell>(() => shell));
  useLayoutEffect(() => shellStore.setState(shell), [shellStore, shell]);
  const [value] = useState<PosStores>(() => ({ sale, shell: shellStore }));
  return <PosSaleContext value={value}>{children}</PosSaleContext>;
}

/** The stores, for actions, which read the state when they run. */
export function usePosStores(): PosStores {
  const value = useContext(PosSaleContext);
  if (!value) throw new Error("The sale screen's parts must be inside PosSaleProvider");
  return value;
}

export function usePosSale<Selected>(select: (state: PosSaleState) => Selected): Selected {
  return useStore(usePosStores().sale, select);
}

export function usePosShell<Selected>(select: (shell: PosShell) => Selected): Selected {
  return useStore(usePosStores().shell, select);
}
