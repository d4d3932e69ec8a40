/** Between the steps of a reading. Who cancelled it wants to hear nothing more: the error's name tells the screens. */
export function throwIfAborted(signal: AbortSignal | null | undefined): void {
  if (signal?.aborted) throw new DOMException("Operación cancelada.", "AbortError");
}
