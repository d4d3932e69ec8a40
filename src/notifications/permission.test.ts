// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { openAndroidShell } from "../core/native/testing/androidShell";
import { getNotificationPermissionSummary, requestDeviceNotificationPermission } from "./permission";
import {
  dismissNotificationPermissionPrompt,
  readNotificationPermissionMeta,
  writeNotificationPermissionMeta,
} from "./permissionRecord";

/**
 * The clock stands still at this moment, so the times in the records can be compared exactly.
 */
const NOW = "2026-12-24T15:00:00.000Z";
beforeEach(() => {
  localStorage.clear();
  vi.useFakeTimers({ now: new Date(NOW) });
  // jsdom has no `matchMedia`. This one answers no to every query.
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
});
// Stubbed globals would otherwise stay for the next test. The cases without `Notification` depend
// on its absence.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test.each([
  { permission: undefined, state: "unsupported", title: "Este navegador no soporta notificaciones", canRequest: false },
  { permission: "granted", state: "granted", title: "Notificaciones activas", canRequest: false },
  { permission: "default", state: "default", title: "Activa notificaciones cuando quieras", canRequest: true },
  { permission: "denied", state: "denied", title: "Notificaciones bloqueadas", canRequest: false },
])("a browser with the permission $permission reads as “$title”", ({ permission, ...summary }) => {
  // jsdom doesn't provide `Notification`, so the case without a permission leaves it undefined and
  // stands for a browser that can't show any.
  if (permission) vi.stubGlobal("Notification", { permission });
  expect(getNotificationPermissionSummary()).toMatchObject(summary);
});

// The second user agent also names Chrome, as many browsers do, yet the help for Samsung's browser
// is expected.
test.each([
  { userAgent: "Mozilla/5.0 Firefox/130", help: "Permitir. En Firefox revisa Permisos del sitio." },
  { userAgent: "Mozilla/5.0 SamsungBrowser/23 Chrome/115", help: "cambia Notificaciones a Permitir." },
])("who blocked them in $userAgent reads how to allow them there", ({ userAgent, help }) => {
  vi.stubGlobal("Notification", { permission: "denied" });
  vi.stubGlobal("navigator", { userAgent });
  // Compares just the end of the message, where the advice for the browser stands.
  expect(getNotificationPermissionSummary().message.endsWith(help)).toBe(true);
});

test("the Android shell can always be asked, though its browser has no notifications", async () => {
  openAndroidShell();
  const permission = await import("./permission");
  // `Notification` is missing here too, which would read as unsupported in a browser. The shell
  // therefore has to be recognised before that.
  expect(permission.getNotificationPermissionSummary()).toMatchObject({ state: "native", canRequest: true });
});

// A prompt closed without a choice and a request that fails have the same outcome: no decision is
// stored, only the time of the request, and the error doesn't reach the caller.
test.each([
  { answer: async () => "granted", ok: true, permission: "granted", kept: { grantedAt: NOW } },
  { answer: async () => "denied", ok: false, permission: "denied", kept: { deniedAt: NOW } },
  { answer: async () => "default", ok: false, permission: "default", kept: {} },
  { answer: () => Promise.reject(new Error("No tap")), ok: false, permission: "default", kept: {} },
])("somebody who is asked leaves it $permission, which is remembered", async ({ answer, ok, permission, kept }) => {
  // `permission` stays "default" even after the answer, so the expected result can only come from
  // what `requestPermission` returns.
  vi.stubGlobal("Notification", { permission: "default", requestPermission: answer });
  const message = ok ? "Permiso concedido." : "No se activaron las notificaciones.";
  const result = { ok, permission, state: permission, requested: true, message };
  expect(await requestDeviceNotificationPermission("chat-ana")).toEqual(result);
  expect(readNotificationPermissionMeta("chat-ana")).toEqual({ updatedAt: NOW, lastPermissionRequestAt: NOW, ...kept });
});

test("nobody is asked what is decided already, or what the browser can't ask", async () => {
  const requestPermission = vi.fn();
  vi.stubGlobal("Notification", { permission: "granted", requestPermission });
  expect(await requestDeviceNotificationPermission()).toMatchObject({ ok: true, requested: false });
  expect(requestPermission).not.toHaveBeenCalled();

  // Without `requestPermission` nobody can be asked, although the permission is still undecided.
  vi.stubGlobal("Notification", { permission: "default" });
  expect(await requestDeviceNotificationPermission()).toMatchObject({ ok: false, state: "unsupported" });
  // There is no `grantedAt`, so the first call, which found the permission already granted, left
  // none in this record.
  expect(readNotificationPermissionMeta()).toEqual({ updatedAt: NOW, unsupportedAt: NOW });
});

test("each scope remembers its own, and starts anew from what can't be read", () => {
  // A given `updatedAt` is kept. Without one the current time is used, as the dismissal below
  // shows.
  writeNotificationPermissionMeta({ grantedAt: NOW, updatedAt: "2026-01-01T00:00:00.000Z" }, "fcm-ana");
  dismissNotificationPermissionPrompt("admin-notifications");
  expect(readNotificationPermissionMeta("fcm-ana")).toEqual({ grantedAt: NOW, updatedAt: "2026-01-01T00:00:00.000Z" });
  expect(readNotificationPermissionMeta("admin-notifications")).toEqual({ userDismissedAt: NOW, updatedAt: NOW });

  localStorage.setItem("quorvi-notification-permission:global", "{");
  expect(readNotificationPermissionMeta()).toEqual({});
  // The broken record counts as empty, so writing replaces it instead of failing.
  expect(writeNotificationPermissionMeta({ deniedAt: NOW })).toEqual({ deniedAt: NOW, updatedAt: NOW });
});
