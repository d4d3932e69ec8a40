/** A counter stays on one page all day: what a weak line kept from it is read again, less and less often. */
const FIRST_RETRY_MS = 2_000;
const LAST_RETRY_MS = 300_000;

/** Repeats a reading until it says that nothing is missing, or until nobody needs it any more. */
export async function readUntilDone(read: () => Promise<boolean>, isNeeded: () => boolean): Promise<void> {
  for (let pauseMs = FIRST_RETRY_MS; isNeeded(); pauseMs = Math.min(2 * pauseMs, LAST_RETRY_MS)) {
    if (await read()) return;
    await new Promise((resolve) => setTimeout(resolve, pauseMs));
  }
}
