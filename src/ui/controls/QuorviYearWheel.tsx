import { type KeyboardEvent, useEffect, useMemo, useRef, useState } from "react";
import { clampYear } from "./calendarDates";
import { QuorviSecondaryButton } from "./QuorviButtons";

interface QuorviYearWheelProps {
  value?: number;
  minYear?: number;
  maxYear?: number;
  onChange?: (year: number) => void;
  onDone?: () => void;
  className?: string;
}

/** The year that rests in the middle this long is the chosen one. */
const SETTLE_MS = 90;
const UNLOCK_MS = 120;

/** A year chosen by turning, by tapping or by typing. Turning changes it and keeps the wheel open. */
export function QuorviYearWheel({
  value = new Date().getFullYear(),
  minYear = 1900,
  maxYear = 2100,
  onChange,
  onDone,
  className = "",
}: QuorviYearWheelProps) {
  const [first, last] = [minYear || 1900, maxYear || 2100].sort((a, b) => a - b) as [number, number];
  const range = { minYear: first, maxYear: last };
  const years = useMemo(() => Array.from({ length: last - first + 1 }, (_, index) => first + index), [first, last]);
  const [draft, setDraft] = useState(String(value));
  const wheel = useRef<HTMLDivElement>(null);

  const commit = (given: unknown) => {
    const year = clampYear(given, range);
    setDraft(String(year));
    onChange?.(year);
  };
  const commitAndClose = (given: unknown) => {
    commit(given);
    onDone?.();
  };
  const handleScroll = useWheelScroll(wheel, value, commit);
  const handleKey = (event: KeyboardEvent) => {
    if (event.key !== "Enter") return;
    event.preventDefault();
    commitAndClose(draft);
  };

  return (
    <div data-quorvi-year-wheel="true" className={`my-2 rounded-card border border-line p-3 ${className}`}>
      <div className="flex gap-2">
        <input
          aria-label="Escribir año"
          inputMode="numeric"
          value={draft}
          onChange={(event) => setDraft(event.target.value.replace(/[^\d-]/g, "").slice(0, 5))}
          onKeyDown={handleKey}
          onBlur={() => setDraft(String(clampYear(draft, range)))}
          data-quorvi-year-wheel-input="true"
          className="h-11 min-w-0 flex-1 rounded-control border border-line bg-surface px-3 text-center text-input tabular-nums"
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
          onScroll={handleScroll}
          data-quorvi-year-wheel-viewport="true"
          data-quorvi-modal-swipe-ignore="true"
          className="relative flex h-52 snap-y snap-mandatory flex-col overflow-y-auto overscroll-contain py-21 [mask-image:linear-gradient(transparent,black_30%,black_70%,transparent)]"
        >
          {years.map((year) => (
            <button
              key={year}
              type="button"
              role="option"
              aria-selected={year === value}
              data-quorvi-year={year}
              data-quorvi-year-selected={year === value}
              onClick={() => commitAndClose(year)}
              className={`h-10 shrink-0 snap-center rounded-control tabular-nums ${year === value ? "bg-ink font-semibold text-app text-input" : "text-muted"}`}
            >
              {year}
            </button>
          ))}
        </div>
      </div>
      <p data-quorvi-year-wheel-help="true" className="mt-2 text-center text-muted text-small">
        Desliza para cambiar el año o escribelo arriba.
      </p>
    </div>
  );
}

/** Keeps the current year in the middle, and commits the one that a person turns there. */
function useWheelScroll(
  wheel: React.RefObject<HTMLDivElement | null>,
  value: number,
  commit: (year: number) => void,
): () => void {
  const isTurning = useRef(false);
  /** Where the wheel itself scrolled to: the event that follows is its echo. */
  const ownPosition = useRef<number>(undefined);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  useEffect(() => {
    const element = wheel.current;
    const button = element?.querySelector<HTMLElement>(`[data-quorvi-year="${value}"]`);
    if (isTurning.current || !element || !button) return;
    element.scrollTop = button.offsetTop + button.offsetHeight / 2 - element.clientHeight / 2;
    ownPosition.current = element.scrollTop;
  }, [wheel, value]);

  const chooseMiddle = () => {
    const element = wheel.current;
    if (!element) return;
    const middle = element.scrollTop + element.clientHeight / 2;
    const distance = (button: HTMLElement) => Math.abs(button.offsetTop + button.offsetHeight / 2 - middle);
    const buttons = [...element.querySelectorAll<HTMLElement>("[data-quorvi-year]")];
    const [nearest] = buttons.sort((a, b) => distance(a) - distance(b));
    const year = Number(nearest?.dataset.quorviYear);
    if (year && year !== value) commit(year);
    timer.current = setTimeout(() => {
      isTurning.current = false;
    }, UNLOCK_MS);
  };

  return () => {
    const isEcho = Math.abs((wheel.current?.scrollTop ?? 0) - (ownPosition.current ?? Number.NaN)) <= 1;
    ownPosition.current = undefined;
    if (isEcho) return;
    isTurning.current = true;
    clearTimeout(timer.current);
    timer.current = setTimeout(chooseMiddle, SETTLE_MS);
  };
}
