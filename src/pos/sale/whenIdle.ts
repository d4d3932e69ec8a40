import type { PosSaleStore } from "./posSaleState";

/**
 * Runs something once the last sale is stored. Its cart is emptied only then, so the next customer's article has to
 * wait.
 */
export function whenIdle(sale: PosSaleStore, run: () => void): void {
  if (!sale.getState().isProcessing) {
    run();
    return;
  }
  const stop = sale.subscribe(({ isProcessing }) => {
    if (isProcessing) return;
    stop();
    run();
  });
}
