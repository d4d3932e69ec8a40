/*
 * Checks that a change by somebody who can't publish is remembered until it is settled, also
 * across a restart, for which forgetting the store memories stands, and that turns are spread.
 */
import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import {
  buildLocalSyncMarkers,
  nameUnpublishedChange,
  saveLocalSyncModuleMarkers,
} from "../../local-first/sync/moduleMarkers";
import { forgetStoreMemories } from "../state/storeMemory";
import { countTimeToTurn, findOthersChange, settleOthersChanges } from "./othersChanges";

const hearOfChange = (reason: string) =>
  saveLocalSyncModuleMarkers("s1", buildLocalSyncMarkers(["inventory"], { reason }));

test("what others changed who can't publish is found until buyers see it", async () => {
  await hearOfChange("outbox-pos");
  expect(await findOthersChange("s1")).toBe(false);

  await hearOfChange(nameUnpublishedChange("catalog-order"));
  expect(await findOthersChange("s1")).toBe(true);
  // A till that may publish has sold since, and told of that.
  await hearOfChange("outbox-pos");
  // The newer mark has replaced the one that counted, so this comes from memory.
  expect(await findOthersChange("s1")).toBe(true);

  await hearOfChange(nameUnpublishedChange("marketplace-order"));
  forgetStoreMemories();
  // With the memory gone, the mark is compared with the one in device storage, which is still
  // unsettled.
  expect(await findOthersChange("s1")).toBe(true);
  settleOthersChanges("s1");
  forgetStoreMemories();
  expect(await findOthersChange("s1")).toBe(false);
});

test("devices wait for turns of their own, each for the same one until buyers see everything", () => {
  // Forgetting clears the turn, so each call draws a new one.
  const drawTurn = () => {
    forgetStoreMemories();
    return countTimeToTurn("s1");
  };
  const turns = Array.from({ length: 20 }, drawTurn);
  expect(Math.min(...turns)).toBeGreaterThan(1_000);
  // Turns range over 60 seconds, so 20 of them practically never fall within 10.
  expect(Math.max(...turns) - Math.min(...turns)).toBeGreaterThan(10_000);
  expect(countTimeToTurn("s1")).toBeLessThanOrEqual(turns.at(-1) ?? 0);
});
