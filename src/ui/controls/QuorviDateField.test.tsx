/*
 * Opens QuorviDateField as a person would, and reads its calendar and year wheel through button
 * labels and ARIA attributes. Delivery holds the day, so a choice comes back to the field as its
 * new value. The fake clock fixes which day is today and lets the wheel's resting time be stepped
 * by the millisecond. The year wheel's box and getYearRange are also tested by themselves.
 */
import { act, useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { getYearRange } from "./calendarDates";
import { QuorviDateField } from "./QuorviDateField";
import { QuorviYearWheel } from "./QuorviYearWheel";
import { click, find, findButton, insert, prepareTestPage } from "./testing/testPage";

const show = prepareTestPage();

beforeEach(() => {
  // Months count from 0, so this is 20 March. In a zone behind UTC it is already the 21st in UTC
  // at this hour, and a today taken from there would mark the wrong day.
  vi.useFakeTimers({ now: new Date(2024, 2, 20, 23, 30) });
});

function Delivery({ initial = "2024-03-05", ...props }: Parameters<typeof QuorviDateField>[0] & { initial?: string }) {
  const [day, setDay] = useState(initial);
  return <QuorviDateField value={day} onChange={setDay} modalTitle="Entrega" {...props} />;
}

/** The six weeks on the screen. */
function listDays(): HTMLButtonElement[] {
  return [...document.querySelectorAll<HTMLButtonElement>("[role=dialog] button[aria-pressed]")];
}

test("the calendar opens at the chosen day, and a faint day of the next month is chosen like any other", () => {
  show(<Delivery />);
  click(findButton("Entrega: 05 de mar de 2024"));
  const days = listDays();
  // March 2024 begins on a Friday. With weeks from Monday the grid starts four days earlier, on 26
  // February, and its 42 days end on 7 April.
  expect(days).toHaveLength(42);
  expect(days[0]?.ariaLabel).toBe("lunes, 26 de febrero de 2024");
  expect(find("[aria-pressed=true]").textContent).toBe("5");
  expect(find("[aria-current=date]").textContent).toBe("20");

  click(findButton("lunes, 1 de abril de 2024"));
  expect(document.querySelector("[role=dialog]")).toBeNull();
  click(findButton("Entrega: 01 de abr de 2024"));
  click(findButton("Limpiar fecha"));
  // Clearing chose the empty text, so the button has only its title as a name, and there is no day
  // left to clear.
  click(findButton("Entrega"));
  expect(find("[role=dialog]").textContent).not.toContain("Limpiar fecha");
});

test("a month that begins on a Sunday shows six days of the month before", () => {
  show(<Delivery initial="2024-09-10" />);
  click(findButton("Entrega: 10 de sept de 2024"));
  // 26 to 31 August take the places 0 to 5, so Sunday the 1st closes the first week at place 6.
  expect(listDays()[6]?.ariaLabel).toBe("domingo, 1 de septiembre de 2024");
});

// In the second case March is on the screen but the first open day is in April, so just the faint
// 6 and 7 April remain. A `max` that is no date sets no limit.
test.each([
  { min: "2024-03-05", max: "2024-03-07", open: ["5", "6", "7"] },
  { min: "2024-04-06", max: "mañana", open: ["6", "7"] },
])("days from $min to $max can be chosen", ({ min, max, open }) => {
  show(<Delivery min={min} max={max} />);
  click(findButton("Entrega: 05 de mar de 2024"));
  expect(listDays().flatMap((day) => (day.disabled ? [] : day.textContent))).toEqual(open);
});

// "20245" isn't cut to 2024 but held to the largest year, and an empty box falls to the smallest.
test.each([
  { typed: "20245", year: 2100 },
  { typed: "a19x98", year: 1998 },
  { typed: "", year: 1900 },
])("$typed in the year box means $year", ({ typed, year }) => {
  const [change, done] = [vi.fn(), vi.fn()];
  show(<QuorviYearWheel value={2024} onChange={change} onDone={done} />);
  const box = find<HTMLInputElement>("input");
  box.select();
  insert(box, typed);
  act(() => box.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", bubbles: true })));
  expect(change).toHaveBeenCalledExactlyOnceWith(year);
  expect(done).toHaveBeenCalledTimes(1);
});

test("a year that rests in the middle of the wheel is chosen, and the wheel stays open", () => {
  layOutWheel();
  show(<Delivery />);
  click(findButton("Entrega: 05 de mar de 2024"));
  click(findButton("Cambiar año: 2024"));
  const wheel = find("[role=listbox]");
  const scrollTo = (year: number) => {
    // 1998 lies at 98 × 40 = 3920, and the wheel is put at 3935: 15 px is less than half a row, so
    // the nearest year is still 1998.
    wheel.scrollTop = (year - FIRST_YEAR) * ROW_PX + 15;
    act(() => wheel.dispatchEvent(new Event("scroll")));
  };
  scrollTo(2010);
  // One millisecond short of the 90 after which a year is chosen. The next scroll starts the wait
  // anew, so 2010 is passed over.
  act(() => vi.advanceTimersByTime(89));
  scrollTo(1998);
  act(() => vi.advanceTimersByTime(89));
  findButton("Cambiar año: 2024");
  act(() => vi.advanceTimersByTime(1));
  findButton("Cambiar año: 1998");
  // The box is still there, so a year chosen by scrolling doesn't end the choice, as Enter does by
  // calling onDone.
  expect(find<HTMLInputElement>("[data-quorvi-year-wheel-input]").value).toBe("1998");
  expect(findButton("domingo, 1 de marzo de 1998").disabled).toBe(false);
});

const FIRST_YEAR = 1900;
const ROW_PX = 40;

/** jsdom lays nothing out. */
function layOutWheel(): void {
  // The wheel gets the height of a single row, so its middle is the middle of the row at
  // `scrollTop`.
  vi.spyOn(HTMLElement.prototype, "offsetHeight", "get").mockReturnValue(ROW_PX);
  vi.spyOn(HTMLElement.prototype, "clientHeight", "get").mockReturnValue(ROW_PX);
  vi.spyOn(HTMLElement.prototype, "offsetTop", "get").mockImplementation(function (this: HTMLElement) {
    // The place follows from the year in the row's data attribute; an element without one gets
    // NaN.
    return (Number(this.dataset.quorviYear) - FIRST_YEAR) * ROW_PX;
  });
}

// 1870 is 80 years before the shown 1950, and 2170 is 80 years after 2090. With both limits given,
// the range is just their years.
test.each([
  { shown: 1950, min: "", max: "", range: { minYear: 1870, maxYear: 2104 } },
  { shown: 2090, min: "", max: "", range: { minYear: 1900, maxYear: 2170 } },
  { shown: 2024, min: "2020-05-01", max: "2026-01-31", range: { minYear: 2020, maxYear: 2026 } },
])("the wheel of $shown, from $min to $max, has the years $range", ({ shown, min, max, range }) => {
  expect(getYearRange(shown, min, max)).toEqual(range);
});
