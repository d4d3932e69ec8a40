/*
 * Checks what a simulated Android phone is told to cancel and to schedule when a store's reminders
 * are synced. openPhone fixes the date and the pending list, and returns a function that runs one
 * sync and collects its calls. The families come from the real describe functions, so plans, ids
 * and syncing are tested together. The pending list stays as given, even after a cancel, whereas
 * marks in device storage carry over from one sync to the next, so the order of syncs within a
 * test matters.
 */
import { expect, test, vi } from "vitest";
import { openAndroidShell } from "../../core/native/testing/androidShell";
import { hashLayawayReminderKey } from "../../customers/credit/layawayReminders";
import { hashReminderId } from "../../sales/customOrders/dueReminders";

/** A phone with these reminders still to come. */
async function openPhone(now: Date, notifications: { id: number; extra: object }[]) {
  // Just Date is faked. Real timers keep running, so nothing awaited during a sync can hang on a
  // stopped clock.
  vi.useFakeTimers({ now, toFake: ["Date"] });
  const { calls } = openAndroidShell({
    LocalNotifications: {
      getPending: { notifications },
      checkPermissions: { display: "granted" },
      createChannel: undefined,
      schedule: undefined,
      cancel: undefined,
    },
  });
  const { syncNativeReminders } = await import("./nativeReminders");
  return async (family: Parameters<typeof syncNativeReminders>[0]) => {
    // Emptied in place, because the shell goes on writing to this same array. Each sync thus
    // reports its own calls alone.
    calls.length = 0;
    await syncNativeReminders(family, () => false);
    const getOptions = (name: string) => calls.filter(({ method }) => method === name).map(({ options }) => options);
    return { cancelled: getOptions("cancel"), scheduled: getOptions("schedule") };
  };
}

test("a phone reminds of what is still owed: today's reminder stays, a paid one goes, other stores' aren't touched", async () => {
  const layaways = [
    { id: "today", storeId: "s1", total: 90, reminderDates: ["2026-03-05"] },
    { id: "soon", storeId: "s1", total: 90, reminderDates: ["2026-03-08"] },
    { id: "paid", storeId: "s1", total: 90, paidAmount: 90, reminderDates: ["2026-03-08"] },
    { id: "cancelled", storeId: "s1", total: 90, orderId: "o1", reminderDates: ["2026-03-08"] },
  ];
  const orders = [{ id: "o1", storeId: "s1", status: "canceled" }];
  // The id must be hashed from the same key as the plan's, here with offset 0, since a pending
  // reminder is matched by id and due date together.
  const describePending = (layawayId: string, dueDate: string, storeId = "s1") => ({
    id: hashLayawayReminderKey(`${storeId}:${layawayId}:${dueDate}:0`),
    extra: { reminderType: "fiado_due", storeId, dueDate },
  });
  const pending = [describePending("today", "2026-03-05"), describePending("paid", "2026-03-08")];
  // The last one belongs to store s2. The sync filters by store before comparing, so it must not
  // show up among the cancelled.
  const sync = await openPhone(new Date(2026, 2, 5, 8), [...pending, describePending("paid", "2026-03-08", "s2")]);
  const { describeCreditReminders, listReminderOffsets } = await import("./nativeCreditReminders");

  const offsets = listReminderOffsets({ notificationFiadosTwoDaysBefore: true });
  const { cancelled, scheduled } = await sync(describeCreditReminders({ storeId: "s1", layaways, orders, offsets }));
  // The reminder of 5 March stays, although that day has come: it is among the plans made as of
  // yesterday.
  expect(cancelled).toEqual([{ notifications: [{ id: pending[1]?.id }] }]);
  const extra = { reminderType: "fiado_due", storeId: "s1", layawayId: "soon", dueDate: "2026-03-08" };
  // The offsets are [0, 2], so credit due on 8 March gets a reminder on the 6th and one on the
  // 8th, in this order and in separate calls.
  expect(scheduled).toMatchObject([
    { notifications: [{ title: "Fiado próximo a vencer", extra: { ...extra, offsetDays: 2 } }] },
    { notifications: [{ title: "Fiado por cobrar hoy", extra: { ...extra, open: "fiados", type: "layaway" } }] },
  ]);

  // No offsets means no plans, neither as of now nor as of yesterday, so today's reminder goes as
  // well.
  const none = listReminderOffsets({ notificationFiadosEnabled: false });
  const switchedOff = await sync(describeCreditReminders({ storeId: "s1", layaways, orders, offsets: none }));
  expect(switchedOff).toEqual({ cancelled: [{ notifications: pending.map(({ id }) => ({ id })) }], scheduled: [] });
});

test("a phone reminds of promised work, and of what is due today once", async () => {
  const promise = (id: string, dueDate: string) => ({ id, storeId: "s1", customOrder: { enabled: true, dueDate } });
  const describePending = (orderId: string, dueDate: string, offsetDays: number) => ({
    id: hashReminderId("custom-order-due", "s1", orderId, offsetDays),
    extra: { reminderType: "custom_order_due", storeId: "s1", orderId, dueDate, offsetDays },
  });
  // The cake was promised for the 7th and is now due on the 8th. The id contains no date and stays
  // the same, so it is the due date that makes the pending reminder outdated; the new one is then
  // set under the same number.
  const putOff = describePending("cake", "2026-03-07", 0);
  const sync = await openPhone(new Date(2026, 2, 5, 10), [putOff, describePending("bread", "2026-03-06", 0)]);
  const { describeCustomOrderReminders } = await import("./nativeCustomOrderReminders");
  const describe = (orders: ReturnType<typeof promise>[]) =>
    describeCustomOrderReminders({ storeId: "s1", orders, statuses: [] });

  // On 5 March at 10:00 the bread is due tomorrow: its same-day reminder is pending already, and
  // the one for the day before is late. The cake needs both of its own, on the 7th and the 8th.
  const orders = [promise("cake", "2026-03-08"), promise("bread", "2026-03-06")];
  const first = await sync(describe(orders));
  expect(first.cancelled).toEqual([{ notifications: [{ id: putOff.id }] }]);
  // A late reminder is given ten seconds from now, at 10:00:10. Scheduling it also writes the mark
  // that keeps the last sync of this test from giving it again.
  const missed = describePending("bread", "2026-03-06", 1);
  expect(first.scheduled).toMatchObject([
    { notifications: [{ ...missed, title: "Encargo por vencer", schedule: { at: new Date(2026, 2, 5, 10, 0, 10) } }] },
    { notifications: [describePending("cake", "2026-03-08", 1)] },
    { notifications: [{ id: putOff.id, extra: { open: "custom-orders", dueDate: "2026-03-08" } }] },
  ]);
  // Opened again, the application doesn't repeat what the person has just read.
  expect((await sync(describe([promise("bread", "2026-03-06")]))).scheduled).toEqual([]);
});
