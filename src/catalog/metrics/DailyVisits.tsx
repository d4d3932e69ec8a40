/*
 * Draws the visits of each day as a row of bars that scrolls sideways when it is too narrow, with
 * the first and last date below. The heights are computed for the whole list at once, since each
 * depends on the busiest day. Every bar also carries its date and count as hidden text for screen
 * readers.
 */
import { useLayoutEffect, useRef } from "react";
import { createDateStyle } from "../../core/rules/dateTexts";
import { getDayHeights } from "./catalogMetrics";
import { formatCount } from "./numbers";

interface DailyVisitsProps {
  days: readonly { date: string; visits: number }[];
  checkoutStarts: number;
}

export function DailyVisits({ days, checkoutStarts }: DailyVisitsProps) {
  const chart = useRef<HTMLDivElement>(null);
  // Has the same order and length as the days, so a bar finds its height by its index.
  const heights = getDayHeights(days);
  // If not all days fit, the last ones are shown.
  // biome-ignore lint/correctness/useExhaustiveDependencies: other days are the reason to run
  useLayoutEffect(() => {
    // The browser stops at the furthest possible position. Doing this before painting avoids a
    // visible jump.
    if (chart.current) chart.current.scrollLeft = chart.current.scrollWidth;
  }, [days]);
  return (
    <section aria-label="Tráfico diario" className="min-w-0 rounded-card border border-line p-4">
      <div className="flex flex-wrap justify-between gap-x-4">
        <h3 className="font-semibold">Tráfico diario</h3>
        <p className="text-muted text-small">{formatCount(checkoutStarts)} inicios de compra</p>
        <p className="w-full text-muted text-small">Visitas registradas por día</p>
      </div>
      <div ref={chart} className="mt-3 overflow-x-auto">
        <div className="min-w-fit">
          <ol className="flex h-32 items-end gap-0.5">
            {days.map(({ date, visits }, index) => (
              <li
                key={date}
                title={`${date}: ${formatCount(visits)} visitas`}
                style={{ height: `${heights[index]}%` }}
                className={`min-w-1.5 flex-1 rounded-t-xs ${visits > 0 ? "bg-muted" : "bg-line"}`}
              >
                <span className="sr-only">{`${date}: ${formatCount(visits)} visitas`}</span>
              </li>
            ))}
          </ol>
          <p className="mt-1 flex justify-between gap-3 whitespace-nowrap text-caption text-muted tabular-nums">
            <FirstAndLast days={days} />
          </p>
        </div>
      </div>
    </section>
  );
}

/**
 * A date without a time is read as midnight in UTC. Formatted in a zone west of it, it would show
 * the day before.
 */
const dayStyle = createDateStyle({ day: "numeric", month: "short", timeZone: "UTC" });

/**
 * A single day gets one label instead of the same one twice, and an empty list gets none.
 */
function FirstAndLast({ days }: Pick<DailyVisitsProps, "days">) {
  const ends = days.length > 1 ? [days[0], days.at(-1)] : days;
  return ends.map((day) => day && <span key={day.date}>{describeDay(day.date)}</span>);
}

/**
 * Text that can't be read as a date, such as "ayer", is shown unchanged.
 */
const describeDay = (date: string): string => (Number.isNaN(Date.parse(date)) ? date : dayStyle.format(new Date(date)));
