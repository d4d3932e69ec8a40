import { create } from "zustand";

/** Counts of waiting work that take a look through long lists. */
interface PendingCounts {
  orders: number;
  customOrders: number;
  dueCredits: number;
  lowStockProducts: number;
}

export const noPendingCounts: PendingCounts = { orders: 0, customOrders: 0, dueCredits: 0, lowStockProducts: 0 };

export const usePendingCounts = create<PendingCounts>(() => noPendingCounts);
