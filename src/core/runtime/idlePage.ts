import { withTimeout } from "./timeLimits";

interface Patience {
  limitMs: number;
  /** How long to wait in browsers that don't tell when they are idle. */
  fallbackMs: number;
}

let firstScreen: Promise<void> | undefined;
let endOpening = () => {};

/**
 * Call it when somebody waits for their store. Until its first screen shows, a page that pauses is only waiting for the
 * disk or the cloud.
 */
export function expectFirstScreen(): void {
  firstScreen ??= new Promise((resolve) => {
    endOpening = resolve;
  });
}

/** Call it when the page shows what it is about. */
export function noteFirstScreen(): void {
  firstScreen = undefined;
  endOpening();
}

/** Waits until the page has nothing to do, so that the first touch finds it ready to answer. */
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
