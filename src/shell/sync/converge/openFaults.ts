import { test } from "vitest";

/**
 * The stories that still end badly. Their tests pass as long as they do, and fail once they end well: whoever mends a fault
 * takes its line off.
 */
const openFaults: readonly string[] = [
  "supplier: two devices change different fields, the one that is offline first",
  "supplier: two devices change different fields, the one that is offline last",
  "supplier: back from a backup on both devices, and edited on both",
  "supplier: the screen keeps an edit that waits while the cloud is read, and shows the other's afterwards",
  "an account's opening balance stays when a device without a network has renamed the account",
  "account: two devices change different fields, the one that is offline first",
  "account: two devices change different fields, the one that is offline last",
  "account: back from a backup on both devices, and edited on both",
  "account: the screen keeps an edit that waits while the cloud is read, and shows the other's afterwards",
];

/** As `test`, for a story that may be among them. */
export function tell(story: string, play: () => Promise<void>): void {
  const isOpen = openFaults.includes(story);
  test(story, { fails: isOpen, timeout: LIMIT_MS }, play);
}

/** A busy machine takes its time. */
const LIMIT_MS = 60_000;
