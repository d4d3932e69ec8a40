// @vitest-environment jsdom
import "fake-indexeddb/auto";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createStore } from "zustand/vanilla";
import { workAtOnce } from "../../../core/runtime/slices";
import { designSampleStore } from "../../../store-design/testing/designStore";
import { commitDraft, openEditingSession } from "../editingSession";
import { readKeptDesigns, readRefusedTime, refuseLostDesign } from "./keptDesigns";
import {
  addPremiumRestorePoint,
  BEFORE_RESTORING,
  createPremiumRestorePoint,
  type PremiumRestorePoint,
  restorePremiumDraft,
} from "./restorePoints";
import { addKeptPoints, findLostDesign, keepWhileDesigned, readKeptPoints } from "./unsavedDesign";

const store = { id: "s1", name: "Luna" };
const openSession = () => createStore(() => openEditingSession({ store, config: designSampleStore() }));
type Session = ReturnType<typeof openSession>;

/**
 * Goes through commitDraft, so the session gets a new draft object. The subscription in
 * keepWhileDesigned compares drafts by identity and would ignore a change made inside the old one.
 */
const rename = (session: Session, name: string) =>
  session.setState((state) => commitDraft(state, (draft) => ({ ...draft, brand: { ...draft.brand, name } })));

// Only these three are faked. Everything else that schedules work stays real, so the fake database
// can finish its reads and writes. The start time lies after the timestamps written out further
// down, so a point made "now" is newer than they are.
beforeEach(() => vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"], now: 1_772_712_000_000 }));
afterEach(() => vi.useRealTimers());

test("what a crash cut off is offered when the designer opens again, until it got into the settings", async () => {
  const session = openSession();
  const stop = keepWhileDesigned(session, "crash");
  rename(session, "Luna 1");
  // Each rename comes 900 ms after the one before, within the pause of 1,000 ms, so the pause
  // alone would never let a save happen. The last one falls at 9,900 ms, where the longest wait
  // leaves min(1,000, 10,000 - 9,900) = 100 ms. waitFor moves the fake clock on with each check
  // and so uses these up.
  for (let second = 2; second <= 12; second++) {
    vi.advanceTimersByTime(900);
    rename(session, `Luna ${second}`);
  }
  await vi.waitFor(async () => expect(await readKeptDesigns("crash")).toHaveLength(1));
  vi.advanceTimersByTime(2_000);
  const readNames = async () => (await readKeptDesigns("crash")) as { snapshot: { brand: { name: string } } }[];
  await vi.waitFor(async () => expect((await readNames())[0]?.snapshot.brand.name).toBe("Luna 12"));

  // The first session isn't stopped, since a crash gives it no chance to clean up. This second one
  // starts from the sample settings, which know nothing of the renames.
  const { restorePoints, savedDraft } = openSession().getState();
  const kept = workAtOnce(readKeptPoints(await readKeptDesigns("crash"), store));
  const points = addKeptPoints(restorePoints, kept, store);
  const lost = findLostDesign(points, savedDraft);
  expect(lost).toMatchObject({ label: "Cambios sin guardar", snapshot: { brand: { name: "Luna 12" } } });
  const restored = restorePremiumDraft(points, lost?.id, savedDraft, store);
  // The restored draft stands in for the saved one: once the settings hold the same design, the
  // point is no longer lost.
  expect(restored && findLostDesign(points, restored)).toBeUndefined();

  stop();
  await vi.waitFor(async () => expect(await readKeptDesigns("crash")).toEqual([]));
});

test("the last words before the browser is closed stay, though the device's database has no time for them", async () => {
  const session = openSession();
  // The returned stop function is left uncalled, because it would delete the copy.
  keepWhileDesigned(session, "closed");
  rename(session, "Luna de hoy");
  window.dispatchEvent(new Event("pagehide"));
  const written = localStorage.getItem("closed:closing") ?? "";

  // Under a new key there is only this entry and nothing in the database, as if the write to the
  // database had never finished. The first read has to move the entry there, because the second
  // one finds it gone from localStorage and must still return the design.
  localStorage.setItem("reopened:closing", written);
  const kept = { label: "Cambios sin guardar", snapshot: { brand: { name: "Luna de hoy" } } };
  expect(await readKeptDesigns("reopened")).toMatchObject([kept]);
  expect(localStorage.getItem("reopened:closing")).toBeNull();
  expect(await readKeptDesigns("reopened")).toMatchObject([kept]);
});

test("nothing is offered that is older than what another device has saved since", () => {
  const session = openSession();
  rename(session, "Vieja");
  const { draft, savedDraft } = session.getState();
  // A day older than the save below, so it isn't offered although its design differs from the
  // saved one.
  const points = [createPremiumRestorePoint(draft, store, { createdAt: "2026-02-01T12:00:00.000Z" })];
  const publish = { ...savedDraft.builder?.publish, draftUpdatedAt: "2026-02-02T12:00:00.000Z" };
  const saved = { ...savedDraft, builder: { ...savedDraft.builder, publish } } as typeof savedDraft;
  expect(findLostDesign(points, saved)).toBeUndefined();
  expect(findLostDesign(addPremiumRestorePoint(points, draft, store), saved)).toBeDefined();
});

test("what its owner refused or left for another design isn't offered again, and what they make later is", () => {
  const session = openSession();
  rename(session, "Vieja");
  const { draft, savedDraft } = session.getState();
  const [lost, ...others] = addPremiumRestorePoint([], draft, store);
  // The clock stands still, so the refusal carries exactly the point's own time. A point counts as
  // refused up to and including that time, and one made 1 ms later is offered.
  refuseLostDesign("refused", lost?.createdAt ?? "");
  const find = (points: readonly PremiumRestorePoint[]) =>
    findLostDesign(points, savedDraft, readRefusedTime("refused"));
  expect(find([lost as PremiumRestorePoint, ...others])).toBeUndefined();
  vi.advanceTimersByTime(1);
  expect(find(addPremiumRestorePoint([], draft, store))).toBeDefined();
  // This point is newer than the refusal too, so its source alone keeps it from being offered.
  expect(find(addPremiumRestorePoint([], draft, store, { source: BEFORE_RESTORING }))).toBeUndefined();
});
