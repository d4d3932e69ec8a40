import { create } from "zustand";

/** Stands apart from the restaurant's orders, whose code a shop's till does without. */
export const useTablesNews = create(() => ({
  /** A waiter, who reads no board, was told of something at the tables and hasn't looked at them since. */
  haveTablesNews: false,
  /** Something was done at the tables on this device, and its board hasn't read the orders since. */
  isBoardOutdated: false,
  /** How often reservations or the waiting list have changed elsewhere since the application was opened. */
  guestChanges: 0,
}));
