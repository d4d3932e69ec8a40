/*
 * Opens stores one after another on fake timers and checks for which of them the preparation
 * starts. The hook runs in an empty component, with the preparation itself mocked and the
 * installed state steered through matchMedia.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { prepareTestPage } from "../../ui/controls/testing/testPage";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { useAutomaticPreparation } from "./automaticPreparation";

const prepareStore = vi.hoisted(() => vi.fn());
vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));
vi.mock("../actions/offlineStatus", () => ({ prepareStore }));

const show = prepareTestPage();

function Preparation() {
  useAutomaticPreparation();
  return null;
}

const openStore = (storeId: string) =>
  act(async () => {
    useSession.setState({ activeStoreId: storeId });
    // Longer than the 1,500 ms that the hook waits before it starts.
    await vi.advanceTimersByTimeAsync(2_000);
  });

beforeEach(() => {
  vi.useFakeTimers();
  useCollections.setState({ stores: [{ id: "s1" }, { id: "s2" }] });
  useSession.setState({ ...useSession.getInitialState(), authLoading: false, isOnline: true });
});

test("an installed application is prepared once for each store, and again after a start that failed", async () => {
  const matchMedia = vi.fn(() => ({ matches: false }));
  vi.stubGlobal("matchMedia", matchMedia);
  show(<Preparation />);
  await openStore("s1");
  expect(prepareStore).not.toHaveBeenCalled();

  matchMedia.mockReturnValue({ matches: true });
  prepareStore.mockRejectedValueOnce(new Error("no line")).mockResolvedValue({ preparedAt: "2026-03-05" });
  // The first call, for s2, fails and the one for s1 succeeds. Neither second visit calls again,
  // as both keys have been tried.
  for (const storeId of ["s2", "s1", "s2", "s1"]) await openStore(storeId);
  expect(prepareStore.mock.calls).toEqual([["s2"], ["s1"]]);
  // Nothing is stored for s2, so a later start of the application would try it again.
  expect(Object.entries(localStorage)).toEqual([
    ["quorvi-auto-offline-prep-anon-s1-", "done"],
    ["quorvi-auto-offline-prep-anon-s1-:at", "2026-03-05"],
  ]);
});
