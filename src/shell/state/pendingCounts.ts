import { create } from "zustand";

/** What waits for somebody in the open store, as far as it takes a look through long lists. */
interface PendingCounts {
  orders: number;
  customOrders: number;
  dueCredits: number;
  lowStockProducts: number;
}

export const noPendingCounts: PendingCounts = { orders: 0, customOrders: 0, dueCredits: 0, lowStockProducts: 0 };

export const usePendingCounts = create<PendingCounts>(() => noPendingCounts);
