/** So that the first touch finds a page that answers. */
export function waitForIdlePage({ limitMs, fallbackMs }: { limitMs: number; fallbackMs: number }): Promise<void> {
  return new Promise((resolve) => {
    if (typeof requestIdleCallback === "function") requestIdleCallback(() => resolve(), { timeout: limitMs });
    else setTimeout(resolve, fallbackMs);
  });
}
