/*
 * Checks notices set by the device itself and the permission and token for push messages, against
 * a simulated Android shell. A test gives openAndroidShell the answers of each plugin's methods,
 * as a value or a function, and then reads the recorded calls to see what was sent and in what
 * order. The module under test is imported inside the test, after the shell is opened.
 */
import { expect, test, vi } from "vitest";
import { openAndroidShell } from "./testing/androidShell";

/**
 * One answer serves both plugins: notices read display, push messages read receive.
 */
const granted = { checkPermissions: { display: "granted", receive: "granted" }, createChannel: undefined };

// Ids are brought into 1 to 2,147,483,647 by a remainder and a lower bound: 2,147,483,650 %
// 2,147,483,647 is 3, while -7 and 0 are both raised to 1.
test.each([
  { id: 2_147_483_650, sent: 3 },
  { id: -7, sent: 1 },
  { id: 0, sent: 1 },
])("a reminder with the id $id is scheduled as $sent", async ({ id, sent }) => {
  const { calls } = openAndroidShell({ LocalNotifications: { ...granted, schedule: undefined } });
  const { scheduleNativeLocalNotification } = await import("./notifications");
  const at = new Date("2026-03-05T12:00:00Z");
  expect(await scheduleNativeLocalNotification({ id, at })).toEqual({
    scheduled: true,
    id: sent,
    at: at.toISOString(),
  });
  expect(calls.find(({ method }) => method === "createChannel")?.options).toMatchObject({
    id: "quorvi-debt-reminders",
  });
  // The schedule call comes last, after the channel is made. Title and body were left out, so the
  // Spanish defaults appear.
  expect(calls.at(-1)?.options).toMatchObject({
    notifications: [{ id: sent, title: "Quorvi", body: "Tienes un recordatorio pendiente." }],
  });
});

// The rows follow the order of the checks: runtime, permission, date. The bad date therefore needs
// granted permission to be reached at all. An undefined date falls back to the present moment and
// is valid.
test.each([
  { trouble: "in a browser", plugins: undefined, at: undefined, reason: "unsupported-runtime" },
  {
    trouble: "when the person refuses",
    plugins: { checkPermissions: { display: "prompt" }, requestPermissions: { display: "denied" } },
    at: undefined,
    reason: "permission-denied",
  },
  { trouble: "without a real date", plugins: granted, at: "mañana", reason: "invalid-date" },
])("$trouble nothing is scheduled: $reason", async ({ plugins, at, reason }) => {
  if (plugins) openAndroidShell({ LocalNotifications: plugins });
  const { scheduleNativeLocalNotification } = await import("./notifications");
  expect(await scheduleNativeLocalNotification({ at })).toEqual({ scheduled: false, reason });
});

test("reminders that are set together ask the person once, and all wait for the answer", async () => {
  // All three calls find "prompt" before any answer is in, so they must share one open question. A
  // second question would be answered "prompt", and its reminder would not be scheduled.
  const { calls } = openAndroidShell({
    LocalNotifications: {
      checkPermissions: { display: "prompt" },
      createChannel: undefined,
      schedule: undefined,
      // Android answers a second question by itself while the first one is open.
      requestPermissions: () => ({ display: countQuestions() === 1 ? "granted" : "prompt" }),
    },
  });
  // Declared after the shell because it reads its calls. The answer above uses it only once the
  // question is put, when it already exists.
  const countQuestions = () => calls.filter(({ method }) => method === "requestPermissions").length;
  const { scheduleNativeLocalNotification } = await import("./notifications");
  const answers = await Promise.all([1, 2, 3].map((id) => scheduleNativeLocalNotification({ id })));
  expect(answers.map(({ scheduled }) => scheduled)).toEqual([true, true, true]);
  expect(countQuestions()).toBe(1);
});

test("cancelling takes each real id once", async () => {
  const { calls } = openAndroidShell({ LocalNotifications: { cancel: undefined } });
  const { cancelNativeLocalNotifications } = await import("./notifications");
  // "5" and 5 become the same number, -1 and 0 are dropped, and 7.5 stays because only finite and
  // positive is required: two ids are left.
  expect(await cancelNativeLocalNotifications(["5", 5, -1, 0, 7.5])).toEqual({ cancelled: true, count: 2 });
  // An empty list succeeds without reaching the plugin, which is why one call is expected below.
  expect(await cancelNativeLocalNotifications([])).toEqual({ cancelled: true, count: 0 });
  expect(calls).toHaveLength(1);
  expect(calls[0]?.options).toEqual({ notifications: [{ id: 5 }, { id: 7.5 }] });
});

test("a notice that may not be shown is left to the browser", async () => {
  // Showing a notice at once never asks for permission, so a refusal just gives false.
  openAndroidShell({ LocalNotifications: { checkPermissions: { display: "denied" } } });
  const { showNativeLocalNotification } = await import("./notifications");
  expect(await showNativeLocalNotification("Pedido nuevo")).toBe(false);
});

test("who may receive messages may see them, when the shell tells nothing else", async () => {
  // Without the LocalNotifications plugin the display answer is copied from receive; the display
  // value in this object is not read.
  openAndroidShell({ PushNotifications: granted });
  const { checkNativeNotificationPermission } = await import("./pushRegistration");
  expect(await checkNativeNotificationPermission()).toEqual({ receive: "granted", display: "granted", granted: true });
});

test("who allows messages may see them at once in a shell without reminders", async () => {
  const answers = { checkPermissions: { receive: "prompt" }, requestPermissions: { receive: "granted" } };
  openAndroidShell({ PushNotifications: answers });
  const { requestNativeNotificationPermission } = await import("./pushRegistration");
  // Display starts as "prompt", copied from receive, and must be worked out again after the
  // question, or it would stay undecided.
  expect(await requestNativeNotificationPermission()).toMatchObject({ display: "granted", granted: true });
});

test("an older shell without notices says so, and leaves them to the browser", async () => {
  openAndroidShell();
  const { scheduleNativeLocalNotification, showNativeLocalNotification } = await import("./notifications");
  const { getNativePushToken } = await import("./pushRegistration");
  expect(await scheduleNativeLocalNotification({})).toEqual({ scheduled: false, reason: "plugin-unavailable" });
  expect(await showNativeLocalNotification("Pedido nuevo")).toBe(false);
  await expect(getNativePushToken()).rejects.toThrow("native-push-plugin-not-available");
});

test("a refusal stands, and is not asked about again", async () => {
  const denied = { checkPermissions: { receive: "denied", display: "denied" } };
  const { calls } = openAndroidShell({ PushNotifications: denied, LocalNotifications: denied });
  const { requestNativeNotificationPermission } = await import("./pushRegistration");
  expect(await requestNativeNotificationPermission()).toMatchObject({ receive: "denied", granted: false });
  // The set folds the checks of both plugins into one name. Any question put to the person would
  // add requestPermissions.
  expect(new Set(calls.map(({ method }) => method))).toEqual(new Set(["checkPermissions"]));
});

// An outcome is either the token or the message of the error. An empty error text gives way to a
// code, and an empty token is an error too.
test.each([
  { event: "registration", payload: { value: "token-1" }, outcome: "token-1" },
  { event: "registration", payload: { value: "" }, outcome: "native-push-empty-token" },
  { event: "registrationError", payload: { error: "" }, outcome: "native-push-registration-error" },
  { event: "registrationError", payload: { error: "no network" }, outcome: "no network" },
  { event: "nothing", payload: {}, outcome: "native-push-registration-timeout" },
])("asking for the device's address, answered by $event, ends in $outcome", async ({ event, payload, outcome }) => {
  // The event is sent from within register, so it is caught only if the listeners were added
  // before that call.
  const shell = openAndroidShell({
    PushNotifications: { ...granted, register: () => shell.emit("PushNotifications", event, payload) },
  });
  const { getNativePushToken } = await import("./pushRegistration");
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  // Caught at once, so that a rejection is never left unhandled while the clock is moved, and both
  // kinds of outcome compare as text.
  const answer = getNativePushToken().catch((error: Error) => error.message);
  // The time limit is set just before register is called. Moving the clock earlier would miss it.
  await expect.poll(() => shell.calls.at(-1)?.method).toBe("register");
  // As long as the limit itself, so the row without an event runs into it.
  await vi.advanceTimersByTimeAsync(15_000);
  vi.useRealTimers();
  expect(await answer).toBe(outcome);
  expect(shell.listenerCount("PushNotifications", "registration")).toBe(0);
});
