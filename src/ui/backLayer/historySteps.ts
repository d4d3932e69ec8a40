/**
 * Steps back in the browser's history, on pages that write it themselves. The browser takes a moment for each, and would take one
 * that is asked for meanwhile from the wrong entry: it waits its turn.
 */
let waiting: (() => void)[] | undefined;
let stepLimit: ReturnType<typeof setTimeout> | undefined;

/** A browser that doesn't answer so long has gone nowhere. */
const STEP_BACK_LIMIT_MS = 500;

/** Does at once what changes the history, or as soon as the browser is where it was sent. */
export function takeHistoryStep(step: () => void): void {
  if (waiting) waiting.push(step);
  else step();
}

/** Goes back in the history. Call it only within a step. */
export function stepBackInHistory(entries: number): void {
  waiting = [];
  stepLimit = setTimeout(finish, STEP_BACK_LIMIT_MS);
  // This listener comes after the permanent ones: waiting steps begin with what those make of the entry.
  window.addEventListener("popstate", finish);
  history.go(-entries);
}

function finish(): void {
  clearTimeout(stepLimit);
  window.removeEventListener("popstate", finish);
  const steps = waiting ?? [];
  waiting = undefined;
  for (const step of steps) takeHistoryStep(step);
}
