/*
 * Joins the actions for typing, choosing, histories and closing into one object over a shared
 * store and shell. Choosing is given typing's leaveCount, and closing the history actions, so
 * typing and histories have to be created first.
 */
import { createChoosingActions } from "./choosingActions";
import { createClosingActions } from "./closingActions";
import type { CountShell } from "./countShell";
import type { CountStore } from "./countState";
import { createHistoryActions } from "./historyActions";
import { createTypingActions } from "./typingActions";

export type CountActions = ReturnType<typeof createCountActions>;

/** Creates the actions of a count. Each reads the current state when it is called. */
export function createCountActions(store: CountStore, getShell: () => CountShell) {
  const typing = createTypingActions(store, getShell);
  const choosing = createChoosingActions(store, getShell, typing.leaveCount);
  const histories = createHistoryActions(store, getShell);
  const closing = createClosingActions(store, getShell, histories);
  // keepHistories and shareHistory are left to the closing actions and aren't handed out.
  const { loadHistories, askToDeleteHistory } = histories;
  return { ...typing, ...choosing, ...closing, loadHistories, askToDeleteHistory };
}
