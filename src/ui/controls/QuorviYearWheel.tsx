import { type RefObject, useEffect, useMemo, useRef, useState } from "react";
import { clampYear } from "./calendarDates";
import { FIELD_STYLE } from "./fieldStyle";
import { QuorviSecondaryButton } from "./QuorviButtons";

interface QuorviYearWheelProps {
  value?: number;
  minYear?: number;
  maxYear?: number;
  onChange?: (year: number) => void;
  onDone?: () => void;
  className?: string;
}

/** A year chosen by turning, by tapping or by typing. Turning changes it and keeps the wheel open. */
export function QuorviYearWheel({
  value = new Date().getFullYear(),
  minYear,
  maxYear,
  onChange,
  onDone,
  className = "",
}: QuorviYearWheelProps) {
  const bounds = [minYear || 1900, maxYear || 2100];
  const range = { minYear: Math.min(...bounds), maxYear: Math.max(...bounds) };
  const [draft, setDraft] = useState(String(value));
  useEffect(() => setDraft(String(value)), [value]);

  const commit = (given: unknown) => {
    const year = clampYear(given, range);
    setDraft(String(year));
    onChange?.(year);
  };
  const wheel = useRef<HTMLDivElement>(null);
  const turning = useTurning(wheel, value, commit);
  const commitAndClose = (given: unknown) => {
    turning.stop();
    commit(given);
    onDone?.();
  };

  return (
    <div data-quorvi-year-wheel="true" className={`my-2 rounded-card border border-line p-3 ${className}`}>
      <div className="flex gap-2">
        <input
          aria-label="Escribir año"
          inputMode="numeric"
          value={draft}
          onChange={(event) => setDraft(event.target.value.replace(/[^\d-]/g, "").slice(0, 5))}
          onKeyDown={(event) => {
            if (event.key !== "Enter") return;
            // The form around it isn't finished.
            event.preventDefault();
            commitAndClose(draft);
          }}
          onBlur={() => setDraft(String(clampYear(draft, range)))}
          data-quorvi-year-wheel-input="true"
          className={`${FIELD_STYLE} text-center tabular-nums`}
        />
        <QuorviSecondaryButton data-quorvi-year-wheel-apply="true" onClick={() => commitAndClose(draft)}>
          Aplicar
        </QuorviSecondaryButton>
      </div>
      <div className="relative mt-2">
        <div
          data-quorvi-year-wheel-center="true"
          className="pointer-events-none absolute inset-x-0 top-1/2 h-11 -translate-y-1/2 rounded-control bg-surface-2"
        />
        <div
          ref={wheel}
          role="listbox"
          tabIndex={0}
          aria-label="Seleccionar año"
          onScroll={turning.follow}
          data-quorvi-year-wheel-viewport="true"
          data-quorvi-modal-swipe-ignore="true"
          className="relative flex h-52 snap-y snap-mandatory flex-col overflow-y-auto overscroll-contain py-21"
        >
          <YearOptions {...range} value={value} onChoose={commitAndClose} />
        </div>
        <div data-quorvi-year-wheel-fade="top" className={`${FADE} top-0 bg-linear-to-b`} />
        <div data-quorvi-year-wheel-fade="bottom" className={`${FADE} bottom-0 bg-linear-to-t`} />
      </div>
      <p data-quorvi-year-wheel-help="true" className="mt-2 text-center text-muted text-small">
        Desliza para cambiar el año o escribelo arriba.
      </p>
    </div>
  );
}

const FADE = "pointer-events-none absolute inset-x-0 h-16 from-surface to-transparent";

interface YearOptionsProps {
  minYear: number;
  maxYear: number;
  value: number;
  onChoose: (year: number) => void;
}

/** Out of the way of the Tab key, which would stop at two hundred years: the arrows turn the wheel. */
function YearOptions({ minYear, maxYear, value, onChoose }: YearOptionsProps) {
  const years = useMemo(
    () => Array.from({ length: maxYear - minYear + 1 }, (_, index) => minYear + index),
    [minYear, maxYear],
  );
  return years.map((year) => (
    <button
      key={year}
      type="button"
      role="option"
      tabIndex={-1}
      aria-selected={year === value}
      data-quorvi-year={year}
      data-quorvi-year-selected={year === value}
      onClick={() => onChoose(year)}
      className={`h-10 shrink-0 snap-center rounded-control tabular-nums ${year === value ? "bg-chosen font-semibold text-on-chosen text-input" : "text-muted"}`}
    >
      {year}
    </button>
  ));
}

/** The year that rests in the middle this long is the chosen one. */
const SETTLE_MS = 90;
/** The wheel then still moves a little, to the middle of that year. */
const UNLOCK_MS = 120;

/** Keeps the current year in the middle, and commits the one that a person turns there. */
function useTurning(wheel: RefObject<HTMLElement | null>, value: number, commit: (year: number) => void) {
  const isTurning = useRef(false);
  /** The position to which the wheel itself has scrolled. The scroll event that follows is only its echo. */
  const ownPosition = useRef<number>(undefined);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  useEffect(() => {
    const element = wheel.current;
    const button = element?.querySelector<HTMLElement>(`[data-quorvi-year="${value}"]`);
    if (isTurning.current || !element || !button) return;
    element.scrollTop = getMiddle(button) - element.clientHeight / 2;
    ownPosition.current = element.scrollTop;
  }, [wheel, value]);

  const stop = () => {
    clearTimeout(timer.current);
    isTurning.current = false;
  };
  const settle = () => {
    const element = wheel.current;
    if (!element) return;
    const middle = element.scrollTop + element.clientHeight / 2;
    const distance = (button: HTMLElement) => Math.abs(getMiddle(button) - middle);
    const [nearest] = [...element.querySelectorAll<HTMLElement>("[data-quorvi-year]")].sort(
      (a, b) => distance(a) - distance(b),
    );
    const year = Number(nearest?.dataset.quorviYear);
    timer.current = setTimeout(stop, UNLOCK_MS);
    if (year && year !== value) commit(year);
  };
  const follow = () => {
    const isEcho = Math.abs((wheel.current?.scrollTop ?? 0) - (ownPosition.current ?? Number.NaN)) <= 1;
    ownPosition.current = undefined;
    if (isEcho) return;
    isTurning.current = true;
    clearTimeout(timer.current);
    timer.current = setTimeout(settle, SETTLE_MS);
  };
  return { follow, stop };
}

function getMiddle(button: HTMLElement): number {
  return button.offsetTop + button.offsetHeight / 2;
}
