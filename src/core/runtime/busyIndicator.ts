/** Shows the application's overlay while something runs that a person has to wait for. The shell listens and counts. */
export const BUSY_EVENT = "quorvi:busy";

export interface BusyEventDetail {
  active: boolean;
  label: string;
}

const DEFAULT_LABEL = "Procesando...";

/** Each call with true needs exactly one with false. */
export function setBusyIndicator(active: boolean, label = DEFAULT_LABEL): void {
  globalThis.window?.dispatchEvent(new CustomEvent<BusyEventDetail>(BUSY_EVENT, { detail: { active, label } }));
}

/** Says something else about what is running already. */
export function renameBusyIndicator(label: string): void {
  setBusyIndicator(true, label);
  setBusyIndicator(false, label);
}

export async function runWithBusyIndicator<Result>(label: string, task: () => Promise<Result>): Promise<Result> {
  const shownLabel = label || DEFAULT_LABEL;
  setBusyIndicator(true, shownLabel);
  try {
    await waitTwoFrames();
    return await task();
  } finally {
    setBusyIndicator(false, shownLabel);
  }
}

/**
 * Waits until the browser has drawn what was just changed: otherwise heavy work would begin before anything shows. A
 * page that isn't visible draws nothing, and a sale there must not wait until somebody looks again.
 */
export function waitTwoFrames(): Promise<void> {
  return new Promise((resolve) => {
    if (typeof requestAnimationFrame !== "function" || document.hidden) {
      setTimeout(resolve, 0);
      return;
    }
    const finish = () => {
      document.removeEventListener("visibilitychange", finish);
      resolve();
    };
    document.addEventListener("visibilitychange", finish);
    requestAnimationFrame(() => requestAnimationFrame(finish));
  });
}
