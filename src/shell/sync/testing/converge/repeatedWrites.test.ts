/*
 * Each story about a write straight to the cloud is played with two devices. The first one writes
 * but doesn't hear that it arrived, the second reads the cloud and goes on, and then the first
 * presses again. The cloud is read after each of these three, and the last two readings must be
 * the same.
 */
import "fake-indexeddb/auto";
import { beforeAll, expect, onTestFinished, test } from "vitest";
import { ACCOUNT_COLLECTIONS } from "../../../../../backend/deletion/belongings";
import { buildApplication, type StartApplication } from "../buildApplication";
import { monthGoods } from "../month/goods";
import { Lab, LIMIT_MS } from "./lab";
import { repeatedStories } from "./repeatedStories";

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

const stories = Object.values(repeatedStories).flatMap((told) =>
  typeof told === "string" ? [] : Object.entries(told),
);

test("every collection to which devices may write has a story, or says why it has none", () => {
  // The comparison works both ways: a new collection without an entry fails, and so does an entry
  // whose collection is gone.
  expect(Object.keys(repeatedStories).sort()).toEqual(ACCOUNT_COLLECTIONS.toSorted());
});

for (const [what, { prepare, press, pressAgain = press, follow, read, before, after }] of stories) {
  test(
    `${what}, before somebody who missed the answer presses again`,
    async () => {
      const lab = await Lab.open(startApplication, monthGoods);
      onTestFinished(() => lab.close());
      const [a, b] = [lab.a.application, lab.b.application];
      await prepare?.(a);
      await lab.meet();

      // This has to stand right before `press`, since it is the next confirmation that gets lost.
      lab.a.loseNextConfirmation();
      await press(a);
      expect(await read(lab)).toEqual(before);
      // Only the second device reads, so the first still doesn't know how things stand when it
      // presses again.
      await lab.readAll([lab.b]);
      await follow(b);
      await lab.send(lab.b);
      expect(await read(lab), "before the first person presses again").toEqual(after);
      await pressAgain(a);
      await lab.meet();
      expect(await read(lab), "afterwards").toEqual(after);
    },
    LIMIT_MS,
  );
}
