import { expect, test } from "vitest";
import { buildLayawayReminderDates } from "./installmentSchedule";

test.each([
  { firstDate: "2026-03-01", frequency: "weekly", installments: 2.7, dates: ["2026-03-01", "2026-03-08"] },
  {
    firstDate: "2026-01-10",
    frequency: "biweekly",
    installments: 3,
    dates: ["2026-01-10", "2026-01-25", "2026-02-09"],
  },
  {
    firstDate: "2026-01-31",
    frequency: "monthly",
    installments: 3,
    dates: ["2026-01-31", "2026-02-28", "2026-03-31"],
  },
  { firstDate: "2026-01-10", frequency: "monthly", installments: 0, dates: ["2026-01-10"] },
  { firstDate: "2026-01-10", frequency: "", installments: 3, dates: ["2026-01-10"] },
  { firstDate: "", frequency: "weekly", installments: 3, dates: [] },
  { firstDate: "mañana", frequency: "weekly", installments: 3, dates: [] },
])("$installments instalments, '$frequency' from '$firstDate'", ({ dates, ...plan }) => {
  expect(buildLayawayReminderDates(plan)).toEqual(dates);
});
