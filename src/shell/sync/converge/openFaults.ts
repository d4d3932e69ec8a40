import { test } from "vitest";

/**
 * The stories that still end badly. Their tests pass as long as they do, and fail once they end well: whoever mends a fault
 * takes its line off.
 */
const openFaults: readonly string[] = [];

/** As `test`, for a story that may be among them. */
export function tell(story: string, play: () => Promise<void>): void {
  const isOpen = openFaults.includes(story);
  test(story, { fails: isOpen, timeout: LIMIT_MS }, play);
}

/** A busy machine takes its time. */
const LIMIT_MS = 60_000;
