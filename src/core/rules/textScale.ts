/** How much larger than usual the letters can be before boards, the cart and dialogs no longer hold them. */
export const SMALLEST_TEXT_SCALE = 1;
export const LARGEST_TEXT_SCALE = 1.12;

export function clampTextScale(value: unknown): number {
  const scale = Math.round(Number(value) * 100) / 100;
  return Math.min(LARGEST_TEXT_SCALE, Math.max(SMALLEST_TEXT_SCALE, scale || SMALLEST_TEXT_SCALE));
}
