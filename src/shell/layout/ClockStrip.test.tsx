/*
 * Checks when the strip asks for a look at the device's date, by faking when the cloud was last
 * read. The cases set that time ahead of or behind the device's clock. Afterwards the store is
 * marked as answered, and the strip must be empty.
 */
import { act } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { useAnsweredStore } from "../state/answeredStore";
import { useSession } from "../state/session";

vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));
/**
 * vi.mock is moved above the other code, so a variable that its factory uses has to be hoisted
 * too.
 */
const readAt = vi.hoisted(() => vi.fn());
vi.mock("../../local-first/collectionSyncState", () => ({
  readCollectionSyncState: async () => ({ savedAt: readAt() }),
}));
const { ClockStrip } = await import("./ClockStrip");

const show = prepareTestPage();
const HOUR_MS = 3_600_000;
const authUser = { uid: "ana", email: null, displayName: null, isAnonymous: false };

test.each([
  { what: "two days after its clock", hours: 48, isTold: true },
  { what: "two days after its clock, with a network that answers nothing", hours: 48, isOnline: true, isTold: true },
  { what: "an hour after it, as another clock has it", hours: 1, isTold: false },
  { what: "a week ago", hours: -168, isTold: false },
])("a device that read the cloud $what tells of its date: $isTold", async ({ hours, isOnline = false, isTold }) => {
  // Date stays real, so the offset below is counted from the actual time: 48 hours lie ahead, and
  // -168 are seven days back.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  readAt.mockReturnValue(new Date(Date.now() + hours * HOUR_MS).toISOString());
  // This state outlives a case; the "s1" set at the end of one would silence the next.
  useAnsweredStore.setState("");
  useSession.setState({ authUser, activeStoreId: "s1", isOnline });
  show(<ClockStrip storeId="s1" />);
  // The async variant also lets promises settle between timers, which the mocked read needs.
  await act(() => vi.advanceTimersByTimeAsync(5_000));
  expect(document.body.textContent).toBe(isTold ? "Revisa la fecha de este dispositivo" : "");
  act(() => useAnsweredStore.setState("s1"));
  expect(document.body.textContent).toBe("");
});
