/*
 * Runs the reminder code against a simulated Android shell whose recorded calls serve as the
 * phone's notification list. openPhone fixes the date, opens one debt and hands back a way to
 * schedule and to list what was sent. One test follows a debt from scheduling through payment and
 * its undoing, the other takes a debt whose hour has come.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { openAndroidShell } from "../../../core/native/testing/androidShell";

beforeEach(() => localStorage.clear());

interface Notice {
  id: number;
  body?: string;
  schedule?: { at: Date };
}

const loan = { id: "loan", name: "Banco", principal: 500_000, totalInstallments: 5 };

/** Opens a phone with a debt whose first installment is due at this time. */
async function openPhone(now: Date, dueDate: Date) {
  // Only Date is replaced, so promises and real timers still run while the test awaits them.
  vi.useFakeTimers({ now, toFake: ["Date"] });
  const listNotices = (method: string): Notice[] =>
    calls.flatMap((call) =>
      call.method === method ? (call.options as { notifications: Notice[] }).notifications : [],
    );
  const { calls } = openAndroidShell({
    LocalNotifications: {
      checkPermissions: { display: "granted" },
      createChannel: undefined,
      // Everything scheduled so far is reported as pending, even after a cancellation. Following a
      // payment needs the ids in here, as only pending ones are remembered for restoring.
      getPending: () => ({ notifications: listNotices("schedule") }),
      schedule: undefined,
      cancel: undefined,
    },
  });
  const { openTestDebts } = await import("../testing/openTestDebts");
  const opened = openTestDebts([{ ...loan, nextDueDate: dueDate.toISOString() }]);
  const [record] = opened.panel.records;
  if (!record) throw new Error("There is no debt.");
  const { scheduleDebtReminders } = await import("./scheduleDebtReminders");
  return { ...opened, record, listNotices, schedule: () => scheduleDebtReminders(opened.panel, record, [2, 1, 0]) };
}

test("a phone reminds of the next installment on the chosen days, once each, until it is paid, and again when that is undone", async () => {
  const { panel, told, schedule, listNotices } = await openPhone(new Date(2026, 2, 5, 9), new Date(2026, 2, 15, 12));
  await schedule();
  await schedule();
  const notices = listNotices("schedule");
  expect(notices.slice(0, 3).map(({ body, schedule }) => [body, schedule?.at])).toEqual([
    ["Banco: vence en 2 dias.", new Date(2026, 2, 13, 8)],
    ["Banco: vence en 1 dia.", new Date(2026, 2, 14, 8)],
    ["Banco: vence hoy.", new Date(2026, 2, 15, 8)],
  ]);
  const ids = notices.map(({ id }) => id);
  // Scheduling twice sends six notices with three ids: the second round repeats those of the
  // first, so no reminder gets a second id.
  expect([new Set(ids).size, ids.slice(3)]).toEqual([3, ids.slice(0, 3)]);
  expect(told[0]?.msg).toBe("3 recordatorios programados.");

  const { applyDebtPayment } = await import("../records/debtPayments");
  const { followDueReminders } = await import("./followDueReminders");
  const change = async (records: typeof panel.records) => {
    const before = panel.records;
    // Changed records are recognised by updatedAt, and the faked clock moves only when told to.
    vi.advanceTimersByTime(1_000);
    panel.book.commit(records);
    await followDueReminders(before, panel.records);
    return listNotices("cancel").map(({ id }) => id);
  };
  const pay = (amount: number) =>
    change(panel.records.map((debt) => applyDebtPayment(debt, { amount, kind: "partial" }, "s1")));
  expect(await pay(40_000)).toEqual([]);
  const owing = panel.records;
  // One installment is 500 000 / 5 = 100 000: 40 000 leaves it open, another 60 000 settles it and
  // its three ids go.
  expect(await pay(60_000)).toEqual(ids.slice(0, 3));
  // The payment is taken back.
  await change(owing.map((debt) => ({ ...debt, updatedAt: new Date().toISOString() })));
  expect(listNotices("schedule").map(({ id }) => id)).toEqual([...ids, ...ids.slice(0, 3)]);
  expect(panel.windows.reminderId).toBe("");
});

test("nobody is reminded of an hour that has passed", async () => {
  // The notice for the due day itself falls at 8:00, exactly now, and an equal time counts as
  // passed.
  const { told, schedule, listNotices } = await openPhone(new Date(2026, 2, 5, 8), new Date(2026, 2, 5, 12));
  await schedule();
  expect(listNotices("schedule")).toEqual([]);
  expect(told[0]?.msg).toContain("las fechas ya pasaron");
});
