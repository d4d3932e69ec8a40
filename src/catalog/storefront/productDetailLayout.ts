/** Decides which parts of an opened product get a place on its page, and how much room its photos get. */

/**
 * Returns false for markup without text. Editors leave elements and no-break spaces behind when a description is
 * deleted.
 */
export function hasVisibleRichText(markup: string): boolean {
  return markup.replace(/<[^<>]*>|&nbsp;|&#160;/g, " ").trim() !== "";
}

/** Returns 0.75 for "3:4". Whatever isn't a ratio counts as a square. */
export function parseAspectRatioText(text: string): number {
  const [width = 0, height = 0] = text.split(":").map(Number);
  const areSides = [width, height].every((side) => side > 0 && Number.isFinite(side));
  return areSides ? width / height : 1;
}

/** Returns the columns of a wide screen, where the photos stand beside the text. Wider photos get more room. */
export function getProductDetailColumns(photoRatio = 1): string {
  // The percentages limit the columns' least widths, which could exceed the page with very large letters.
  if (photoRatio < 0.82) return "minmax(min(22rem, 42%), 0.82fr) minmax(min(28rem, 54%), 1fr)";
  if (photoRatio > 1.22) return "minmax(min(34rem, 54%), 1.08fr) minmax(min(26rem, 42%), 0.88fr)";
  return "minmax(min(28rem, 48%), 1fr) minmax(min(27rem, 48%), 0.92fr)";
}
