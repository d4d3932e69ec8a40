import type { Locator, Page } from "playwright-core";

type TouchType = "touchStart" | "touchMove" | "touchEnd" | "touchCancel";

interface Point {
  x: number;
  y: number;
}

/** The distance from an edge of the element; by default its middle. */
interface Edge {
  fromBottom?: number;
  fromRight?: number;
}

/** How long a finger takes to swipe. */
const SWIPE_MS = 200;

/** Simulates a finger on a phone's screen with real touch events. */
export async function createFinger(page: Page) {
  const devTools = await page.context().newCDPSession(page);
  let pressedAt = 0;
  const touchAt = (time: number, type: TouchType, ...touchPoints: Point[]) =>
    devTools.send("Input.dispatchTouchEvent", { type, touchPoints, timestamp: time / 1_000 });
  const touch = (type: TouchType, ...touchPoints: Point[]) => touchAt(Date.now(), type, ...touchPoints);
  const lift = async () => void (await touch("touchEnd"));
  /**
   * Presses the element once it no longer moves and nothing covers it. It may still move before the finger touches it,
   * as in a form.
   */
  async function press(element: Locator): Promise<Point> {
    await element.click({ trial: true });
    const point = await findPoint(element);
    pressedAt = Date.now();
    await touchAt(pressedAt, "touchStart", point);
    const { y } = await findPoint(element);
    if (Math.abs(y - point.y) < 1) return point;
    await touch("touchCancel");
    return press(element);
  }
  /** The page may take its time for each touch, but a finger doesn't wait for it. */
  async function drag(element: Locator, way: Point) {
    const { x, y } = await press(element);
    for (const share of [0.25, 0.5, 0.75, 1]) {
      await touchAt(pressedAt + SWIPE_MS * share, "touchMove", { x: x + way.x * share, y: y + way.y * share });
    }
    await touchAt(pressedAt + SWIPE_MS, "touchEnd");
  }
  return {
    press,
    lift,
    moveTo: async (element: Locator, edge?: Edge) => void (await touch("touchMove", await findPoint(element, edge))),
    /** Places two fingers on either side of the element's middle, moves them apart and lifts them. */
    async spread(element: Locator, [from, to]: readonly [number, number]) {
      await element.click({ trial: true });
      const { x, y } = await findPoint(element);
      const place = (distance: number) => [-0.5, 0.5].map((share) => ({ x: x + share * distance, y }));
      await touch("touchStart", ...place(from));
      await touch("touchMove", ...place(to));
      await lift();
    },
    swipe: (element: Locator, distance: number) => drag(element, { x: distance, y: 0 }),
    pullDown: (element: Locator, distance: number) => drag(element, { x: 0, y: distance }),
  };
}

async function findPoint(element: Locator, { fromBottom, fromRight }: Edge = {}) {
  const box = await element.boundingBox();
  if (!box) throw new Error("The element is not in sight");
  const x = fromRight ? box.x + box.width - fromRight : box.x + box.width / 2;
  const y = fromBottom ? box.y + box.height - fromBottom : box.y + box.height / 2;
  return { x, y };
}
