/** The part of a section that somebody points at: its texts and buttons, or its picture. */
export type PremiumEditTarget = "content" | "media";

const MARK = "data-premium-builder-edit-target";

/**
 * Finds out whether the texts or the picture of a section are meant. The nearest marked part decides. When its bare
 * background or an unmarked part was pressed, a picture underneath is meant, since a cover's words often lie on its
 * photo.
 */
export function findEditTarget(pressed: Element, { clientX, clientY }: { clientX: number; clientY: number }) {
  const marked = pressed.closest(`[${MARK}]`);
  if (marked && marked !== pressed) return readMark(marked);
  const page = pressed.ownerDocument;
  const section = pressed.closest("[data-premium-builder-section]");
  const below = page.elementsFromPoint?.(clientX, clientY) ?? [pressed];
  const isPicture = (element: Element) =>
    element.localName === "img" || (element.hasAttribute(MARK) && readMark(element) === "media");
  const hasPicture = below.some((element) => section?.contains(element) && isPicture(element));
  if (hasPicture) return "media";
  return marked ? readMark(marked) : "content";
}

const readMark = (element: Element): PremiumEditTarget =>
  element.getAttribute(MARK) === "media" ? "media" : "content";
