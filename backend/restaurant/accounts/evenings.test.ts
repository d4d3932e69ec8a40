import { expect, test } from "vitest";
import { playEvening } from "./testing/evening";

// The numbers choose what happens. Each evening is another one, and the same each time.
test.each([12, 13, 40, 51])(
  "evening %i: bills, money, sales, stock and points agree with what happened at the tables",
  async (seed) => {
    const differences = await playEvening(seed);
    expect(differences).toEqual([]);
  },
);
