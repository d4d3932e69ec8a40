export const createAbortError = () => new DOMException("Operación cancelada.", "AbortError");

/**
 * Called between the steps of a reading. The screens recognise a cancelled reading by the name of this error, and show
 * no message.
 */
export function throwIfAborted(signal: AbortSignal | null | undefined): void {
  if (signal?.aborted) throw createAbortError();
}

/** Returns the result of work that can't be interrupted, but rejects at once when it is cancelled. */
export async function untilAborted<Result>(
  signal: AbortSignal | null | undefined,
  work: Promise<Result>,
): Promise<Result> {
  let refuse = () => {};
  const aborted = new Promise<never>((_, reject) => {
    refuse = () => reject(createAbortError());
  });
  if (signal?.aborted) refuse();
  signal?.addEventListener("abort", refuse);
  try {
    return await Promise.race([aborted, work]);
  } finally {
    signal?.removeEventListener("abort", refuse);
  }
}
