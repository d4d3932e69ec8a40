import { Calendar, ChevronLeft, ChevronRight } from "lucide-react";
import { useState } from "react";
import { QuorviModal } from "../modal/QuorviModal";
import {
  buildMonthGrid,
  clampYear,
  formatDateFieldLabel,
  getYearRange,
  moveToMonth,
  parseIsoDateAtNoon,
  toIsoDateText,
} from "./calendarDates";
import { FieldButton } from "./FieldButton";
import { QuorviSecondaryButton } from "./QuorviButtons";
import { QuorviYearWheel } from "./QuorviYearWheel";

interface QuorviDateFieldProps {
  /** "2026-03-05"; other forms of a date are converted. */
  value?: unknown;
  onChange?: (value: string) => void;
  placeholder?: string;
  modalTitle?: string;
  className?: string;
  disabled?: boolean;
  clearable?: boolean;
  min?: string;
  max?: string;
  backLayerId?: string;
  backLayerLabel?: string;
  modalZIndex?: string;
}

export function QuorviDateField({
  value,
  onChange,
  placeholder = "Seleccionar fecha",
  modalTitle = "Seleccionar fecha",
  className,
  disabled,
  clearable = true,
  min = "",
  max = "",
  backLayerId,
  backLayerLabel,
  modalZIndex,
}: QuorviDateFieldProps) {
  const [isOpen, setIsOpen] = useState(false);
  const day = parseIsoDateAtNoon(value) ? toIsoDateText(value) : "";
  const label = formatDateFieldLabel(day);
  const close = () => setIsOpen(false);
  const choose = (chosen: string) => {
    onChange?.(chosen);
    close();
  };

  return (
    <>
      <FieldButton
        aria-label={label ? `${modalTitle}: ${label}` : modalTitle}
        aria-haspopup="dialog"
        className={className}
        disabled={disabled}
        onClick={() => setIsOpen(true)}
        icon={Calendar}
        isEmpty={!label}
      >
        {label || placeholder}
      </FieldButton>
      <QuorviModal
        isOpen={isOpen}
        onClose={close}
        title={modalTitle}
        maxWidth="sm:max-w-sm"
        backLayerId={backLayerId}
        backLayerLabel={backLayerLabel}
        backLayerPriority={980}
        zIndex={modalZIndex || undefined}
      >
        <MonthCalendar key={day} day={day} min={min} max={max} onChoose={choose} />
        {clearable && day && (
          <QuorviSecondaryButton className="mt-3 w-full" onClick={() => choose("")}>
            Limpiar fecha
          </QuorviSecondaryButton>
        )}
      </QuorviModal>
    </>
  );
}

const WEEKDAYS = ["L", "M", "M", "J", "V", "S", "D"];
const WEEKDAY_NAMES = ["lunes", "martes", "miércoles", "jueves", "viernes", "sábado", "domingo"];

const monthStyle = new Intl.DateTimeFormat("es-CO", { month: "long" });
const dayStyle = new Intl.DateTimeFormat("es-CO", { dateStyle: "full" });

interface MonthCalendarProps {
  day: string;
  min: string;
  max: string;
  onChoose: (day: string) => void;
}

/** Begins at the chosen day's month, or at this one. */
function MonthCalendar({ day, min, max, onChoose }: MonthCalendarProps) {
  const [month, setMonth] = useState(() => parseIsoDateAtNoon(day) ?? new Date());
  const [isYearOpen, setIsYearOpen] = useState(false);
  const [year, monthIndex] = [month.getFullYear(), month.getMonth()];
  const years = getYearRange(year, min, max);
  const goTo = (nextYear: number, nextMonth: number) => setMonth(moveToMonth(month, nextYear, nextMonth));
  const arrow = "grid size-11 place-items-center rounded-control text-muted hover:bg-surface-2";

  return (
    <div>
      <div className="flex items-center justify-between">
        <button type="button" aria-label="Mes anterior" className={arrow} onClick={() => goTo(year, monthIndex - 1)}>
          <ChevronLeft size={20} aria-hidden />
        </button>
        <div className="text-center">
          <p className="font-semibold capitalize" aria-live="polite">
            {monthStyle.format(month)}
          </p>
          <button
            type="button"
            aria-label="Cambiar año"
            aria-expanded={isYearOpen}
            onClick={() => setIsYearOpen(!isYearOpen)}
            className="px-3 text-muted tabular-nums underline decoration-line underline-offset-4"
          >
            {year}
          </button>
        </div>
        <button type="button" aria-label="Mes siguiente" className={arrow} onClick={() => goTo(year, monthIndex + 1)}>
          <ChevronRight size={20} aria-hidden />
        </button>
      </div>
      {isYearOpen && (
        <QuorviYearWheel
          value={year}
          {...years}
          onChange={(chosen) => goTo(clampYear(chosen || year, years), monthIndex)}
          onDone={() => setIsYearOpen(false)}
        />
      )}
      <div className="mt-2 grid grid-cols-7 gap-1 text-center tabular-nums">
        {WEEKDAYS.map((letter, index) => (
          <abbr
            key={WEEKDAY_NAMES[index]}
            title={WEEKDAY_NAMES[index]}
            className="py-1 text-caption text-muted no-underline"
          >
            {letter}
          </abbr>
        ))}
        {buildMonthGrid(month).map((date) => (
          <DayButton
            key={date.getTime()}
            date={date}
            isOfMonth={date.getMonth() === monthIndex}
            {...{ day, min, max, onChoose }}
          />
        ))}
      </div>
    </div>
  );
}

function DayButton({
  date,
  isOfMonth,
  day,
  min,
  max,
  onChoose,
}: MonthCalendarProps & { date: Date; isOfMonth: boolean }) {
  const value = toIsoDateText(date);
  const [isChosen, isToday] = [value === day, value === toIsoDateText(new Date())];
  // Texts of this form are in the order of their days.
  const isOutside = Boolean((min && value < toIsoDateText(min)) || (max && value > toIsoDateText(max)));
  const look = isChosen
    ? "bg-ink text-app"
    : isToday
      ? "bg-good text-app"
      : isOfMonth
        ? "bg-surface-2"
        : "text-muted/60";
  return (
    <button
      type="button"
      disabled={isOutside}
      aria-label={dayStyle.format(date)}
      aria-pressed={isChosen}
      aria-current={isToday ? "date" : undefined}
      onClick={() => onChoose(value)}
      className={`aspect-square min-h-10 rounded-control disabled:opacity-30 ${look} ${isChosen && isToday ? "ring-2 ring-good ring-offset-1 ring-offset-surface" : ""}`}
    >
      {date.getDate()}
    </button>
  );
}
