/** The codes of a delivery. Either all units have the same code, or each scanned code has its own number of units. */
export interface IntakeCodes {
  code: string;
  codes: readonly { code: string; quantity: number }[];
}

/**
 * Adds a scanned code to the form for incoming stock. If codes are read one after the other, each scan counts as one
 * unit.
 */
export function addIntakeCode({ codes }: IntakeCodes, code: string, isContinuous: boolean): IntakeCodes {
  if (!isContinuous) return { code, codes: [] };
  const isKnown = codes.some((entry) => entry.code === code);
  const counted = codes.map((entry) => (entry.code === code ? { ...entry, quantity: entry.quantity + 1 } : entry));
  return { code: "", codes: isKnown ? counted : [...counted, { code, quantity: 1 }] };
}
