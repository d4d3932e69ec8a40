interface DiscountChoice {
  maximum: number;
  step: number;
  /** One that was typed, or follows from a wished total, is among them. */
  current: number;
}

/** What the menu offers, in percent and rising: none, and each step up to the maximum. */
export function listDiscountOptions({ maximum, step, current }: DiscountChoice): number[] {
  const width = Math.max(1, step || 5);
  const steps = Array.from({ length: Math.floor(maximum / width) + 1 }, (_, count) => count * width);
  return [...new Set([...steps, current])].sort((first, second) => first - second);
}
