export const SECOND_TAP_MS = 500;

/**
 * Remembers for half a second what was paid. Many tap twice, and by the second tap the payment is done and its button free again, or
 * drawn anew somewhere else.
 */
export function createJustPaid() {
  const paidAt = new Map<string, number>();
  return {
    add: (id: string) => void paidAt.set(id, Date.now()),
    has: (id: string) => Math.abs(Date.now() - (paidAt.get(id) ?? 0)) < SECOND_TAP_MS,
  };
}
