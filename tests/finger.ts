import type { Locator, Page } from "playwright-core";

/** One finger on the screen of a phone, as the browser hears of a real one. */
export async function createFinger(page: Page) {
  const devTools = await page.context().newCDPSession(page);
  const touch = (type: "touchStart" | "touchMove" | "touchEnd", ...touchPoints: { x: number; y: number }[]) =>
    devTools.send("Input.dispatchTouchEvent", { type, touchPoints });
  /** Once the element stands still and nothing covers it. */
  async function press(element: Locator) {
    await element.click({ trial: true });
    const point = await findMiddle(element);
    await touch("touchStart", point);
    return point;
  }
  return {
    press,
    moveTo: async (element: Locator) => void (await touch("touchMove", await findMiddle(element))),
    lift: async () => void (await touch("touchEnd")),
    async swipe(element: Locator, distance: number) {
      const { x, y } = await press(element);
      for (const share of [0.25, 0.5, 0.75, 1]) await touch("touchMove", { x: x + distance * share, y });
      await touch("touchEnd");
    },
  };
}

async function findMiddle(element: Locator) {
  const box = await element.boundingBox();
  if (!box) throw new Error("The element is not in sight");
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 };
}
