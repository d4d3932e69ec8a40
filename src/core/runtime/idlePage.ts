import { withTimeout } from "./timeLimits";

interface Patience {
  limitMs: number;
  /** For browsers that don't tell when they rest. */
  fallbackMs: number;
}

let firstScreen: Promise<void> | undefined;
let endOpening = () => {};

/** Somebody waits for their store: until its first screen is there, a page that pauses only waits for the disk or the cloud. */
export function expectFirstScreen(): void {
  firstScreen ??= new Promise((resolve) => {
    endOpening = resolve;
  });
}

/** It shows what it is about. */
export function noteFirstScreen(): void {
  firstScreen = undefined;
  endOpening();
}

/** So that the first touch finds a page that answers. */
export async function waitForIdlePage({ limitMs, fallbackMs }: Patience): Promise<void> {
  const latest = performance.now() + limitMs;
  await waitForPause({ limitMs, fallbackMs });
  const getRestMs = () => Math.max(1, latest - performance.now());
  if (!firstScreen) return;
  await withTimeout(firstScreen, getRestMs()).catch(() => {});
  await waitForPause({ limitMs: getRestMs(), fallbackMs: 0 });
}

function waitForPause({ limitMs, fallbackMs }: Patience): Promise<void> {
  return new Promise((resolve) => {
    if (typeof requestIdleCallback === "function") requestIdleCallback(() => resolve(), { timeout: limitMs });
    else setTimeout(resolve, fallbackMs);
  });
}
