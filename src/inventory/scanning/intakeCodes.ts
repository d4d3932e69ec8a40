/** Under which codes a delivery is counted: all of it under one, or so many units under each that was read. */
export interface IntakeCodes {
  code: string;
  codes: readonly { code: string; quantity: number }[];
}

/** For the form that takes stock in: read one after the other, each code counts a unit. */
export function addIntakeCode({ codes }: IntakeCodes, code: string, isContinuous: boolean): IntakeCodes {
  if (!isContinuous) return { code, codes: [] };
  const isKnown = codes.some((entry) => entry.code === code);
  const counted = codes.map((entry) => (entry.code === code ? { ...entry, quantity: entry.quantity + 1 } : entry));
  return { code: "", codes: isKnown ? counted : [...counted, { code, quantity: 1 }] };
}
