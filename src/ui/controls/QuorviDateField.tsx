/*
 * Joins a sheet field to a month calendar: the field shows the chosen day as text, and its sheet
 * holds the calendar and, where allowed, a button that clears the day. Choosing and clearing take
 * the same path, which tells the caller first and then closes the sheet. The day itself lives with
 * the caller.
 */
import { Calendar } from "lucide-react";
import { formatDateFieldLabel, toIsoDateText } from "./calendarDates";
import { MonthCalendar } from "./MonthCalendar";
import { QuorviSecondaryButton } from "./QuorviButtons";
import { SheetField, type SheetFieldSettings } from "./SheetField";

interface QuorviDateFieldProps extends SheetFieldSettings {
  /** "2026-03-05"; other forms of a date are converted. */
  value?: unknown;
  /**
   * Gets an empty text when the day is cleared.
   */
  onChange?: (value: string) => void;
  clearable?: boolean;
  /** What the day is for, if the sheet's title doesn't say it. */
  ariaLabel?: string;
  /** The first and the last day that can be chosen. */
  min?: unknown;
  max?: unknown;
}

export function QuorviDateField({
  value,
  onChange,
  placeholder = "Seleccionar fecha",
  modalTitle = "Seleccionar fecha",
  clearable = true,
  min,
  max,
  ...field
}: QuorviDateFieldProps) {
  const text = formatDateFieldLabel(value);
  // Empty when the value gives no label. It is also the calendar's key, so another day builds a
  // new calendar instead of updating the old one.
  const day = text && toIsoDateText(value);
  return (
    <SheetField {...field} placeholder={placeholder} modalTitle={modalTitle} icon={Calendar} text={text}>
      {(close) => {
        const choose = (chosen: string) => {
          onChange?.(chosen);
          close();
        };
        return (
          <>
            <MonthCalendar key={day} day={day} min={toIsoDateText(min)} max={toIsoDateText(max)} onChoose={choose} />
            {clearable && day && (
              <QuorviSecondaryButton className="mt-3 w-full" onClick={() => choose("")}>
                Limpiar fecha
              </QuorviSecondaryButton>
            )}
          </>
        );
      }}
    </SheetField>
  );
}
