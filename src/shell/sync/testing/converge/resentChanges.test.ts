/*
 * Each change that waits in a device's outbox is sent while the answer gets lost, so the device
 * keeps it and sends it again later. In between, the second device reads the change and goes on
 * from there. The late repetition must leave the cloud as the second device left it.
 */
import "fake-indexeddb/auto";
import { beforeAll, expect, onTestFinished, test } from "vitest";
import { UNDO_MS } from "../../../../local-first/deleteWithUndo";
import { buildApplication, type StartApplication } from "../buildApplication";
import type { Device } from "../device";
import { monthGoods } from "../month/goods";
import { Lab, LIMIT_MS } from "./lab";
import { resentStories } from "./resentStories";

let startApplication: StartApplication;
beforeAll(async () => {
  startApplication = await buildApplication();
});

/** Lists what waits, by the names in the table of handlers. */
const listWaiting = async ({ application }: Device) =>
  (await application.listWaiting()).map(({ entityType, operationType }) => `${entityType}:${operationType}`);

const stories = Object.entries(resentStories).flatMap(([kind, told]) =>
  typeof told === "string" ? [] : Object.entries(told).map(([what, story]) => ({ kind, what, ...story })),
);

test("every kind of change that can wait for the cloud has a story", async () => {
  const lab = await Lab.open(startApplication);
  onTestFinished(() => lab.close());
  // The kinds come from the application itself, so a new kind of change fails here until it gets
  // an entry.
  expect(Object.keys(resentStories).sort()).toEqual(lab.a.application.listChangeKinds().sort());
});

for (const { kind, what, change, isInRestaurant, lost, follow, read, before, after } of stories) {
  test(
    `${what}, before a lost answer makes the first device send again`,
    async () => {
      const lab = await (isInRestaurant
        ? Lab.openRestaurant(startApplication)
        : Lab.open(startApplication, monthGoods));
      onTestFinished(() => lab.close());
      const [a, b] = [lab.a.application, lab.b.application];
      await a.changeTurn("alma", "50000");
      // What `prepare` returns goes to the change, to `follow` and to `read`, so they speak of the
      // same record.
      const id = (await change.prepare?.(a)) ?? "";
      await lab.meet();
      for (const application of [a, b]) await application.synchroniseDebts();

      // Without a network the change can't go out while it is made, so it has to wait in the
      // outbox.
      lab.a.setOnline(false);
      await change.make(a, id);
      lab.a.setOnline(true);
      // Debts have their own way to the cloud.
      await a.synchroniseDebts();
      await lab.sendUnheard(lab.a, lost);
      // If the change no longer waited, nothing would be sent again, and the story would prove
      // nothing.
      expect(await listWaiting(lab.a)).toContain(kind);
      expect(await read(lab, id)).toEqual(before);

      await lab.readAll([lab.b]);
      await b.readStore();
      await follow(b, id);
      // What the second device did may still be open to undoing, so that time passes before it
      // sends.
      await lab.clock.jump(UNDO_MS);
      await lab.send(lab.b);
      expect(await read(lab, id), "before the first device returns").toEqual(after);
      // The first device sends its change again here, after the other's has arrived.
      await lab.meet();
      await lab.meet();
      expect(await read(lab, id), "afterwards").toEqual(after);
    },
    LIMIT_MS,
  );
}
