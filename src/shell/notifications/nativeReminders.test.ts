import { expect, test, vi } from "vitest";
import { openAndroidShell } from "../../core/native/testing/androidShell";
import { hashLayawayReminderKey } from "../../customers/credit/layawayReminders";

const layaways = [
  { id: "today", storeId: "s1", total: 90, reminderDates: ["2026-03-05"] },
  { id: "soon", storeId: "s1", total: 90, reminderDates: ["2026-03-08"] },
  { id: "paid", storeId: "s1", total: 90, paidAmount: 90, reminderDates: ["2026-03-08"] },
];
const getId = (layawayId: string, day: string) => hashLayawayReminderKey(`s1:${layawayId}:${day}:0`);

test("a phone reminds of what is still owed: today's reminder stays, a paid one goes, other stores' aren't touched", async () => {
  vi.useFakeTimers({ now: new Date(2026, 2, 5, 8), toFake: ["Date"] });
  const extra = { reminderType: "fiado_due", storeId: "s1" };
  const notifications = [
    { id: getId("today", "2026-03-05"), extra },
    { id: getId("paid", "2026-03-08"), extra },
    { id: 7, extra: { ...extra, storeId: "s2" } },
  ];
  const { calls } = openAndroidShell({
    LocalNotifications: {
      ...{ getPending: { notifications }, checkPermissions: { display: "granted" } },
      ...{ createChannel: undefined, schedule: undefined, cancel: undefined },
    },
  });
  const { listReminderOffsets, syncNativeCreditReminders } = await import("./nativeReminders");
  const getOptions = (name: string) => calls.filter(({ method }) => method === name).map(({ options }) => options);

  const offsets = listReminderOffsets({ notificationFiadosTwoDaysBefore: true });
  await syncNativeCreditReminders({ storeId: "s1", layaways, offsets }, () => false);
  expect(getOptions("cancel")).toEqual([{ notifications: [{ id: getId("paid", "2026-03-08") }] }]);
  expect(getOptions("schedule")).toMatchObject([
    { notifications: [{ title: "Fiado próximo a vencer", extra: { ...extra, layawayId: "soon", offsetDays: 2 } }] },
    { notifications: [{ title: "Fiado por cobrar hoy", extra: { open: "fiados", dueDate: "2026-03-08" } }] },
  ]);

  calls.length = 0;
  const none = listReminderOffsets({ notificationFiadosEnabled: false });
  await syncNativeCreditReminders({ storeId: "s1", layaways, offsets: none }, () => false);
  expect(getOptions("cancel")).toMatchObject([{ notifications: notifications.slice(0, 2).map(({ id }) => ({ id })) }]);
  expect(getOptions("schedule")).toEqual([]);
});
