/*
 * Draws a text input with a button that opens a modal list of suggestions. Both ways of entering a
 * text end in the same onChange: the input passes on its own event, while a pressed suggestion
 * builds a change with createValueChange and then closes the list. The text itself lives with the
 * caller, so the field shows a new one only when it comes back as `value`; what is kept here is
 * whether the list is open.
 */
import { Check, ChevronDown } from "lucide-react";
import { type ComponentProps, useMemo, useState } from "react";
import { QuorviModal } from "../modal/QuorviModal";
import { useFieldMessage } from "./FieldFrame";
import { FIELD_STYLE } from "./fieldStyle";
import { type GivenOption, normalizeSuggestionOptions } from "./selectOptions";
import { createValueChange, type ValueChange } from "./valueChange";

interface OptionPickerTextFieldProps
  extends Pick<ComponentProps<"input">, "disabled" | "placeholder" | "maxLength" | "required"> {
  value?: string;
  options?: readonly GivenOption[];
  /**
   * Callers may read `target` and nothing else, because the input hands over a React event and the
   * list an object made by createValueChange.
   */
  onChange: (change: Pick<ValueChange, "target">) => void;
  className?: string;
  modalTitle?: string;
  ariaLabel?: string;
}

/** A text that is typed freely, or taken from those used before. */
export function OptionPickerTextField({
  value = "",
  options,
  onChange,
  className = "",
  modalTitle = "Seleccionar opcion",
  ariaLabel,
  ...input
}: OptionPickerTextFieldProps) {
  const message = useFieldMessage();
  const [isOpen, setIsOpen] = useState(false);
  // When this comes out empty the button is disabled, so the list isn't opened with nothing in it.
  // Callers should keep the same array between renders, since a new one makes the memo run again.
  const suggestions = useMemo(() => normalizeSuggestionOptions(options), [options]);
  const close = () => setIsOpen(false);
  return (
    <div className={`relative ${className}`}>
      <input
        {...message}
        {...input}
        type="text"
        aria-label={ariaLabel}
        value={value}
        onChange={onChange}
        className={`${FIELD_STYLE} pr-12`}
      />
      <button
        type="button"
        aria-label={`Abrir ${modalTitle.toLocaleLowerCase("es")}`}
        aria-haspopup="dialog"
        disabled={input.disabled || !suggestions.length}
        onClick={() => setIsOpen(true)}
        className="absolute inset-y-0 right-0 grid w-11 place-items-center text-muted disabled:opacity-40"
      >
        <ChevronDown size={17} aria-hidden />
      </button>
      <QuorviModal
        isOpen={isOpen}
        onClose={close}
        title={modalTitle}
        maxWidth="sm:max-w-sm"
        backLayerPriority={10_010}
        zIndex="z-[10020]"
      >
        <ul className="-m-1 flex max-h-[min(55dvh,28rem)] flex-col gap-2 overflow-y-auto overscroll-contain p-1">
          {suggestions.map((option) => {
            // The whole text must be equal: with "Caf" typed, an option "Café" isn't marked.
            const isCurrent = option.value === value;
            return (
              <li key={option.value}>
                <button
                  type="button"
                  aria-pressed={isCurrent}
                  onClick={() => {
                    // Pressing the marked option also calls onChange, with the text that is
                    // already there.
                    onChange(createValueChange(option.value, {}));
                    close();
                  }}
                  className={`flex min-h-11 w-full items-center gap-3 rounded-control border px-3 text-left ${isCurrent ? "border-chosen bg-chosen text-on-chosen" : "border-line"}`}
                >
                  <span className="min-w-0 flex-1">{option.label}</span>
                  {isCurrent && <Check size={17} aria-hidden className="shrink-0" />}
                </button>
              </li>
            );
          })}
        </ul>
      </QuorviModal>
    </div>
  );
}
