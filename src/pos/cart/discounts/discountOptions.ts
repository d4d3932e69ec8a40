interface DiscountChoice {
  maximum: number;
  step: number;
  /** The present percentage. It is offered too, even if it was typed or follows from a wished total. */
  current: number;
}

/** The percentages in the menu, rising from none to the maximum. */
export function listDiscountOptions({ maximum, step, current }: DiscountChoice): number[] {
  const width = Math.max(1, step || 5);
  const steps = Array.from({ length: Math.floor(maximum / width) + 1 }, (_, count) => count * width);
  return [...new Set([...steps, current])].sort((first, second) => first - second);
}
