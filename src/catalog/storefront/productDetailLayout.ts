/** Of an opened product: what is worth a place on its page, and how much of it the photos get. */

/** Editors leave elements and no-break spaces behind where a description was deleted. */
export function hasVisibleRichText(markup: string): boolean {
  return markup.replace(/<[^<>]*>|&nbsp;|&#160;/g, " ").trim() !== "";
}

/** "3:4" is 0.75; whatever isn't a ratio is a square. */
export function parseAspectRatioText(text: string): number {
  const [width = 0, height = 0] = text.split(":").map(Number);
  const areSides = [width, height].every((side) => side > 0 && Number.isFinite(side));
  return areSides ? width / height : 1;
}

/** On wide screens the photos stand beside the text: the wider they are, the more room they get. */
export function getProductDetailColumns(photoRatio = 1): string {
  // With very large letters the least widths would be more than there is.
  if (photoRatio < 0.82) return "minmax(min(22rem, 42%), 0.82fr) minmax(min(28rem, 54%), 1fr)";
  if (photoRatio > 1.22) return "minmax(min(34rem, 54%), 1.08fr) minmax(min(26rem, 42%), 0.88fr)";
  return "minmax(min(28rem, 48%), 1fr) minmax(min(27rem, 48%), 0.92fr)";
}
