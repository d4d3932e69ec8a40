/*
 * Shows one month as a grid of day buttons and reports the pressed day as a text. The month on
 * view is the component's own state, moved by the arrows and the year wheel, while the chosen day
 * belongs to the caller, so leafing through months chooses nothing. On each render the grid's
 * dates become texts, which are compared with the chosen day, today and the limits, and the
 * results decide each button's look and whether it can be pressed.
 */
import { ChevronLeft, ChevronRight } from "lucide-react";
import { useState } from "react";
import { createDateStyle } from "../../core/rules/dateTexts";
import { buildMonthGrid, clampYear, getYearRange, parseIsoDateAtNoon, toIsoDateText } from "./calendarDates";
import { nameWithValues } from "./nameWithValues";
import { QuorviYearWheel } from "./QuorviYearWheel";

/**
 * Monday comes first, and the grid's first column has to agree with that. Martes and Miércoles
 * both shorten to "M", so the full name serves as key and title.
 */
const WEEKDAYS = ["Lunes", "Martes", "Miércoles", "Jueves", "Viernes", "Sábado", "Domingo"];

const monthStyle = createDateStyle({ month: "long" });
const dayStyle = createDateStyle({ dateStyle: "full" });

interface MonthCalendarProps {
  /** The chosen day. All days are texts such as "2026-03-05", empty for none. */
  day: string;
  /**
   * Both limits can be chosen themselves: with "2026-03-05" here, "2026-03-04" is the last
   * disabled day. An empty text needs no check here, as no text sorts before it, but for `max` it
   * does, as every day sorts after it.
   */
  min: string;
  max: string;
  onChoose: (day: string) => void;
}

/** Begins at the chosen day's month, or at this one. */
export function MonthCalendar({ day, min, max, onChoose }: MonthCalendarProps) {
  // Read once, on mounting: a `day` that changes later is marked in the grid but doesn't turn the
  // page to its month.
  const [month, setMonth] = useState(() => parseIsoDateAtNoon(day) ?? new Date());
  const [isYearOpen, setIsYearOpen] = useState(false);
  // The arrows build the first of a month from these, and `Date` carries over the year: from
  // January 2026, month -1 gives December 2025. Starting from the 31st instead could skip a short
  // month.
  const [year, monthIndex] = [month.getFullYear(), month.getMonth()];
  const years = getYearRange(year, min, max);
  const today = toIsoDateText(new Date());
  const arrow = "grid size-11 place-items-center rounded-control text-muted hover:bg-surface-2";

  return (
    <div>
      <div className="flex items-center justify-between">
        <button
          type="button"
          aria-label="Mes anterior"
          className={arrow}
          onClick={() => setMonth(new Date(year, monthIndex - 1))}
        >
          <ChevronLeft size={20} aria-hidden />
        </button>
        <div className="text-center">
          <p className="font-semibold first-letter:uppercase" aria-live="polite">
            {monthStyle.format(month)}
          </p>
          <button
            type="button"
            aria-label={nameWithValues("Cambiar año", year)}
            aria-expanded={isYearOpen}
            onClick={() => setIsYearOpen(!isYearOpen)}
            className="px-4 text-muted tabular-nums underline decoration-line underline-offset-4 pointer-coarse:min-h-11"
          >
            {year}
          </button>
        </div>
        <button
          type="button"
          aria-label="Mes siguiente"
          className={arrow}
          onClick={() => setMonth(new Date(year, monthIndex + 1))}
        >
          <ChevronRight size={20} aria-hidden />
        </button>
      </div>
      {isYearOpen && (
        <QuorviYearWheel
          value={year}
          {...years}
          onChange={(chosen) => setMonth(new Date(clampYear(chosen || year, years), monthIndex))}
          onDone={() => setIsYearOpen(false)}
        />
      )}
      <div className="mt-2 grid grid-cols-7 gap-1 text-center tabular-nums">
        {WEEKDAYS.map((name) => (
          <abbr key={name} title={name} className="py-1 text-caption text-muted no-underline">
            {name[0]}
          </abbr>
        ))}
        {buildMonthGrid(month).map((date) => {
          const value = toIsoDateText(date);
          return (
            <DayButton
              key={value}
              date={date}
              isChosen={value === day}
              isToday={value === today}
              isOfMonth={date.getMonth() === monthIndex}
              // Texts of this form are in the order of their days.
              isOutside={value < min || (max !== "" && value > max)}
              onChoose={() => onChoose(value)}
            />
          );
        })}
      </div>
    </div>
  );
}

interface DayButtonProps {
  date: Date;
  isChosen: boolean;
  isToday: boolean;
  /**
   * False for days of a neighbouring month. They look paler but can be chosen like the others.
   */
  isOfMonth: boolean;
  isOutside: boolean;
  onChoose: () => void;
}

function DayButton({ date, isChosen, isToday, isOfMonth, isOutside, onChoose }: DayButtonProps) {
  return (
    <button
      type="button"
      disabled={isOutside}
      aria-label={dayStyle.format(date)}
      aria-pressed={isChosen}
      aria-current={isToday ? "date" : undefined}
      onClick={onChoose}
      className={`aspect-square min-h-10 rounded-control disabled:opacity-30 ${chooseDayLook({ isChosen, isToday, isOfMonth })}`}
    >
      {date.getDate()}
    </button>
  );
}

/**
 * The order matters: a chosen day that is also today keeps the chosen colour and gets a ring, and
 * today stands out even among a neighbouring month's days.
 */
function chooseDayLook({ isChosen, isToday, isOfMonth }: Pick<DayButtonProps, "isChosen" | "isToday" | "isOfMonth">) {
  if (isChosen)
    return `bg-chosen text-on-chosen ${isToday ? "ring-2 ring-good ring-offset-1 ring-offset-surface" : ""}`;
  if (isToday) return "bg-good text-app";
  return isOfMonth ? "bg-surface-2" : "text-muted";
}
