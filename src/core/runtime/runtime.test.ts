// @vitest-environment jsdom
import { afterEach, expect, test, vi } from "vitest";
import { BUSY_EVENT, type BusyEventDetail, runWithBusyIndicator } from "./busyIndicator";
import { isNetworkError } from "./networkErrors";
import { playScanBeep } from "./sounds";
import { showSystemNotification } from "./systemNotices";
import { withTimeout } from "./timeLimits";

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test("the overlay is on the screen before the work begins, and ends also when it fails", async () => {
  const events: string[] = [];
  const listen = (event: Event) => {
    const { active, label } = (event as CustomEvent<BusyEventDetail>).detail;
    events.push(`${active} ${label}`);
  };
  window.addEventListener(BUSY_EVENT, listen);
  vi.stubGlobal("requestAnimationFrame", (draw: () => void) => {
    events.push("frame");
    draw();
  });
  await expect(
    runWithBusyIndicator("Guardando...", async () => {
      events.push("work");
      throw new Error("no");
    }),
  ).rejects.toThrow("no");
  window.removeEventListener(BUSY_EVENT, listen);
  expect(events).toEqual(["true Guardando...", "frame", "frame", "work", "false Guardando..."]);
});

test("the work goes on when the page leaves the screen, where nothing is drawn", async () => {
  vi.stubGlobal("requestAnimationFrame", () => {});
  const outcome = runWithBusyIndicator("Guardando...", async () => "saved");
  document.dispatchEvent(new Event("visibilitychange"));
  expect(await outcome).toBe("saved");
});

test("an operation that takes too long fails, and its late result changes nothing", async () => {
  vi.useFakeTimers();
  const late = new Promise((resolve) => setTimeout(resolve, 200, "late"));
  const outcome = withTimeout(late, 100).catch((error: Error) => error);
  await vi.advanceTimersByTimeAsync(300);
  expect(await outcome).toMatchObject({ message: "Tiempo de espera agotado" });
  expect(isNetworkError(await outcome)).toBe(true);
});

test.each([
  { error: { code: "unavailable" }, isNetwork: true },
  { error: new TypeError("Failed to Fetch"), isNetwork: true },
  { error: new Error("Sin conexión"), isNetwork: true },
  { error: { message: "critical-user-timeout" }, isNetwork: true },
  { error: { details: { code: "deadline-exceeded" } }, isNetwork: true },
  { error: { code: "permission-denied" }, isNetwork: false },
  { error: { code: "functions/failed-precondition", message: "Ya no queda Hora de internet." }, isNetwork: false },
  { error: new Error("apk_manifest_timeout"), isNetwork: false },
  { error: "offline", isNetwork: false },
  { error: undefined, isNetwork: false },
])("$error comes from the network: $isNetwork", ({ error, isNetwork }) => {
  expect(isNetworkError(error)).toBe(isNetwork);
});

test("a phone without sound still trembles when a code is read, and the scanner goes on", async () => {
  vi.useFakeTimers();
  const vibrate = vi.fn();
  vi.stubGlobal("navigator", { vibrate });
  await playScanBeep();
  vi.stubGlobal(
    "AudioContext",
    class {
      state = "suspended";
      resume = () => new Promise(() => {});
    },
  );
  const beep = playScanBeep();
  await vi.advanceTimersByTimeAsync(500);
  await beep;
  expect(vibrate.mock.calls).toEqual([[70], [70]]);
});

test("sounds go on after a call has interrupted them, as iPhones do", async () => {
  const resume = vi.fn(async () => {});
  vi.stubGlobal(
    "AudioContext",
    vi.fn(function (this: object) {
      Object.assign(this, { state: "interrupted", resume });
    }),
  );
  vi.resetModules();
  const { unlockAudioContext } = await import("./sounds");
  unlockAudioContext();
  expect(resume).toHaveBeenCalledOnce();
});

test("the browser shows a notice without pictures, and none when it may not", async () => {
  const shown = vi.fn();
  const show = Object.assign(
    class {
      constructor(...notice: unknown[]) {
        shown(...notice);
      }
    },
    { permission: "granted" },
  );
  vi.stubGlobal("Notification", show);
  expect(await showSystemNotification("Pedido nuevo", { body: "Mesa 4", icon: "/x.png" })).toBe(true);
  expect(shown).toHaveBeenCalledWith("Pedido nuevo", { body: "Mesa 4" });
  const ask = vi.fn();
  for (const permission of ["denied", "default"]) {
    Object.assign(show, { permission, requestPermission: ask });
    expect(await showSystemNotification("Otro")).toBe(false);
  }
  expect(ask).not.toHaveBeenCalled();
  expect(shown).toHaveBeenCalledTimes(1);
});
