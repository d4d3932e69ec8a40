import type { Locator } from "playwright-core";

/** Whether a person can press the element where it is. A script's click would first scroll to it, also in hidden parts. */
export function isInSight(element: Locator): Promise<boolean> {
  return element.evaluate((node) => {
    const { x, y, width, height } = node.getBoundingClientRect();
    return node.contains(document.elementFromPoint(x + width / 2, y + height / 2));
  });
}
