import type { PosSaleStore } from "./posSaleState";

/** Whoever sells goes on while the last sale is being stored, whose cart is then emptied: the next customer's article waits. */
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
