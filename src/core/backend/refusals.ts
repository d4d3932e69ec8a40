/** Nobody can tell whether what was asked for is done. */
const UNANSWERED = ["functions/unavailable", "functions/internal", "functions/deadline-exceeded"];

/** What one of the cloud's functions says about why it refuses; empty when there was no answer. */
export function readRefusal(error: unknown): string {
  const { code, message = "" } = error as { code?: string; message?: string };
  return code?.startsWith("functions/") && !UNANSWERED.includes(code) ? message : "";
}
