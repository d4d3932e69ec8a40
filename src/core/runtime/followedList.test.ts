/*
 * Puts a tally and a filter through 400 random edits of one list and compares both with a fresh
 * count after each. The followers remember the list they saw last, so every round builds on the
 * one before.
 */
import { expect, test } from "vitest";
import { createFilter, createTally } from "./followedList";
import { workAtOnce } from "./slices";

const isEven = ({ value }: { value: number }) => value % 2 === 0;

test("whatever happens to a list, what follows it says what counting anew says, and looks at little else", () => {
  let seed = 7;
  const draw = (limit: number) => {
    // The fixed seed makes each run draw the same edits, so a failure can be repeated.
    seed = (seed * 48_271) % 2_147_483_647;
    return seed % limit;
  };
  let asked = 0;
  const followSum = createTally({
    begin: () => ({ total: 0 }),
    count(sums, { value }: { value: number }, sign) {
      asked++;
      sums.total += sign * value;
    },
  });
  const followEven = createFilter<{ value: number }>(isEven);
  let rows = Array.from({ length: 1_000 }, (_, value) => ({ value }));
  for (let round = 0; round < 400; round++) {
    const place = draw(rows.length);
    // The last two can exceed the 200 changes up to which a tally is adjusted, and so reach the
    // recount.
    const changes = [
      () => [...rows, { value: draw(100) }],
      () => rows.toSpliced(place, 1),
      () => rows.toSpliced(place, 1, { value: draw(100) }),
      () => rows.toSpliced(place, 1).toSpliced(draw(rows.length - 1), 0, { value: 7 }),
      () => rows.toSpliced(place, draw(300)),
      () => [...rows.map(({ value }) => ({ value })), ...rows.slice(0, 20)],
    ];
    // Seldom is much of a list another one.
    rows = changes[draw(20) === 0 ? draw(6) : draw(4)]?.() ?? rows;
    expect(workAtOnce(followSum(rows)).total).toBe(rows.reduce((sum, { value }) => sum + value, 0));
    expect(workAtOnce(followEven(rows))).toEqual(rows.filter(isEven));
  }
  // Counting 1,000 rows anew in 400 rounds would ask 400,000 times.
  expect(asked).toBeLessThan(40_000);
  const even = workAtOnce(followEven(rows));
  // An odd row at the end changes nothing that is wanted, so the very same array must come back.
  expect(workAtOnce(followEven([...rows, { value: 1 }]))).toBe(even);
});
