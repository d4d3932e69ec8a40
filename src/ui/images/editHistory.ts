/*
 * Moves states between a past, a present and a future, and returns a new history instead of
 * changing the given one. edit compares first, then beginStep saves the present and continueStep
 * replaces it. A drag calls beginStep once and continueStep for its small changes, so a single
 * undo takes all of them back.
 */
import { isSameValue } from "../../core/rules/fingerprint";

/** Steps that a person can undo and redo, the newest first. */
export interface EditHistory<State> {
  /**
   * The latest state stands last here, where undo takes it; in future the next one to redo stands
   * first.
   */
  past: readonly State[];
  present: State;
  future: readonly State[];
}

const MAX_STEPS = 60;

export function startHistory<State>(present: State): EditHistory<State> {
  return { past: [], present, future: [] };
}

/** Adds one step; none if the change changes nothing. */
export function edit<State extends object>(history: EditHistory<State>, change: Partial<State>): EditHistory<State> {
  const { present } = history;
  // Only the fields in the change are compared. Without this check an empty edit would pass
  // through beginStep and lose the redo states.
  const isChange = Object.entries(change).some(([field, value]) => !isSameValue(present[field as keyof State], value));
  return isChange ? continueStep(beginStep(history), change) : history;
}

/** Begins a step that consists of many small changes, such as a drag. */
export function beginStep<State>({ past, present }: EditHistory<State>): EditHistory<State> {
  // With sixty states kept, adding another drops the oldest at the front.
  return { past: [...past, present].slice(-MAX_STEPS), present, future: [] };
}

export function continueStep<State extends object>(
  history: EditHistory<State>,
  change: Partial<State>,
): EditHistory<State> {
  // Saves nothing in past, so without an earlier beginStep the replaced state can't be undone.
  return { ...history, present: { ...history.present, ...change } };
}

export function undo<State>(history: EditHistory<State>): EditHistory<State> {
  const { past, present, future } = history;
  const [previous] = past.slice(-1);
  // Nothing is left to undo. A state that is itself undefined would look the same, so it can't
  // serve as a step.
  if (previous === undefined) return history;
  return { past: past.slice(0, -1), present: previous, future: [present, ...future].slice(0, MAX_STEPS) };
}

export function redo<State>(history: EditHistory<State>): EditHistory<State> {
  const { past, present, future } = history;
  const [next, ...later] = future;
  if (next === undefined) return history;
  return { past: [...past, present].slice(-MAX_STEPS), present: next, future: later };
}
