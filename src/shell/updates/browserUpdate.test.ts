// @vitest-environment jsdom
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { useNotices } from "../services/notices";
import { useAppUpdate } from "./appUpdateState";

/**
 * Vitest moves vi.mock above the imports, so the functions it hands out must be created just as
 * early.
 */
const update = vi.hoisted(() => ({
  checkWebAppUpdate: vi.fn(async () => true),
  waitForWebAppUpdate: vi.fn(async () => {}),
  activateWebAppUpdate: vi.fn(async () => {}),
  reloadForUpdate: vi.fn(),
}));
vi.mock("../../core/startup/webAppUpdate", () => update);
vi.stubEnv("VITE_LOCAL_BACKEND_URL", "http://127.0.0.1:1");
/**
 * Imported after the stub, since a module that reads the variable while loading would miss a later
 * one.
 */
const { runAppUpdate } = await import("./runAppUpdate");

/**
 * Used as the body of a mocked step, this opens a dialog exactly while the update is waiting.
 */
const openWindow = async () => document.body.setAttribute("data-quorvi-modal-backdrop", "true");

beforeEach(() => {
  vi.useFakeTimers();
  // The store outlives a test, and the timer that would set this back is gone with the fake clock.
  useAppUpdate.setState({ isApplying: false });
});

afterEach(() => {
  vi.useRealTimers();
  vi.clearAllMocks();
  document.body.removeAttribute("data-quorvi-modal-backdrop");
});

test("nobody works on a page that is about to go, unless it stays after all", async () => {
  await runAppUpdate();
  expect(update.reloadForUpdate).toHaveBeenCalledTimes(1);
  expect(useAppUpdate.getState()).toMatchObject({ isApplying: true, isRunning: false });
  // The same 15 seconds as the limit in runAppUpdate, after which the page is usable again.
  vi.advanceTimersByTime(15_000);
  expect(useAppUpdate.getState().isApplying).toBe(false);
});

test("a cursor in an empty search field holds up nothing; what stands in one does", async () => {
  const field = document.body.appendChild(document.createElement("input"));
  onTestFinished(() => field.remove());
  field.type = "search";
  field.focus();
  field.value = "Panela";
  await runAppUpdate();
  expect(update.reloadForUpdate).not.toHaveBeenCalled();
  field.value = "";
  await runAppUpdate();
  expect(update.reloadForUpdate).toHaveBeenCalledTimes(1);
});

// The question is asked before and after the activation: the first row stops with 0 activations,
// the second with 1, and neither reloads.
test.each([
  { meanwhile: "the new version arrives", step: update.waitForWebAppUpdate, activations: 0 },
  { meanwhile: "it takes over", step: update.activateWebAppUpdate, activations: 1 },
])("whoever opens a window while $meanwhile keeps the page", async ({ step, activations }) => {
  step.mockImplementationOnce(openWindow);
  await runAppUpdate();
  expect([update.activateWebAppUpdate, update.reloadForUpdate].map(({ mock }) => mock.calls.length)).toEqual([
    activations,
    0,
  ]);
  expect(useNotices.getState().notification?.msg).toMatch(/^Actualizacion lista\. Se aplicara cuando/);
});
