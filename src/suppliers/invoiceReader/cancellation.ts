export const createAbortError = () => new DOMException("Operación cancelada.", "AbortError");

/** Between the steps of a reading. Who cancelled it wants to hear nothing more: the error's name tells the screens. */
export function throwIfAborted(signal: AbortSignal | null | undefined): void {
  if (signal?.aborted) throw createAbortError();
}

/** For work that can't be stopped on its way: who cancels it needn't wait for its end. */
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
