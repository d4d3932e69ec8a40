import { create } from "zustand";

/** Stands apart from the restaurant's orders, whose code a shop's till does without. */
export const useTablesNews = create(() => ({
  /** A waiter, who reads no board, was told of something at the tables and hasn't looked at them since. */
  haveTablesNews: false,
  /** Orders were made or changed on this device outside of its board, which has not read them since. */
  isBoardOutdated: false,
  /** How often reservations or the waiting list have changed elsewhere since the application was opened. */
  guestChanges: 0,
}));
