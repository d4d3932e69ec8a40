import { expect } from "vitest";
import type { Shop } from "./shop";

/**
 * `opening` is what a device worked out before the day began. Each still works out the same, of what has been on the list all
 * day: its report of movements misses nothing, and tells nothing twice.
 */
export async function expectMovementsToldOnce({ devices }: Shop, opening: Record<string, number>): Promise<void> {
  for (const { name, application } of devices) {
    const told = Object.entries(await application.countOpeningStock()).filter(([place]) => place in opening);
    expect(opening, `${name} tells each movement once`).toMatchObject(Object.fromEntries(told));
  }
}
