import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { keepStoreState } from "./drafts/restorePoints";
import { isSameDesign } from "./drafts/sameDesign";
import type { EditingSession } from "./editingSession";

/** The designer's last visit, for as long as the application stays open. */
let lastVisit: { owner: string; session: EditingSession } | undefined;

export function keepSteps(session: EditingSession): void {
  lastVisit = { owner: getAccountDataOwner(), session };
}

/**
 * Restores the steps to undo of the last visit: saving and publishing close the designer, and somebody who opens it
 * again can continue where they were.
 */
export function resumeSteps(opened: EditingSession): EditingSession {
  const isOurs = lastVisit?.owner === getAccountDataOwner() && lastVisit.session.store.id === opened.store.id;
  if (!lastVisit || !isOurs || !isSameDesign(lastVisit.session.draft, opened.draft)) return opened;
  const keep = (draft: EditingSession["draft"]) => keepStoreState(draft, opened.draft);
  const { undoable, redoable } = lastVisit.session;
  return { ...opened, undoable: undoable.map(keep), redoable: redoable.map(keep) };
}
