import type { TableDraft } from "../backend/draft";

/** Hands the push service what a change has written for it. */
export async function sendPushes({ changed }: TableDraft): Promise<void> {
  if (changed.has("pushes")) console.warn("Push messages don't leave yet.");
}
