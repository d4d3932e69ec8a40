import { type FocusEvent, type KeyboardEvent, type SyntheticEvent, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { useUndoScan } from "../scanner/useUndoScan";

interface QuantityStepperInputProps {
  value: number;
  onCommit: (quantity: number) => void;
  ariaLabel?: string;
  /** The available amount, shown while somebody types; null for no limit. */
  available?: number | null;
  className?: string;
}

/**
 * The number between "less" and "more". Typed, it counts when the field is left. Anything but a new whole quantity is
 * dropped: who types 0,3 wants neither 3 nor 0.
 */
export function QuantityStepperInput({
  value,
  onCommit,
  ariaLabel = "Cantidad",
  available = null,
  className = "",
}: QuantityStepperInputProps) {
  const field = useRef<HTMLInputElement>(null);
  const [isFocused, setIsFocused] = useState(false);
  /** Undefined until somebody types: until then the value can change, and must not be overwritten. */
  const [typed, setTyped] = useState<string>();
  const text = typed ?? String(value);
  const quantity = typed === undefined ? value : readQuantity(typed);
  const isWhole = Number.isInteger(quantity);
  // When the next article is scanned, its code must not end up in this field.
  useUndoScan(
    () => typed,
    (before) => {
      flushSync(() => setTyped(before));
      field.current?.blur();
    },
    isFocused,
  );

  const begin = ({ currentTarget }: FocusEvent<HTMLInputElement>) => {
    setIsFocused(true);
    currentTarget.select();
    leaveWithKeyboard(currentTarget);
  };
  const commit = () => {
    setIsFocused(false);
    setTyped(undefined);
    if (Number.isSafeInteger(quantity) && quantity > 0 && quantity !== value) onCommit(quantity);
  };
  const leaveOnEnter = (event: KeyboardEvent<HTMLInputElement>) => {
    event.stopPropagation();
    if (event.key === "Enter") event.currentTarget.blur();
  };
  return (
    <span className="relative inline-flex">
      <input
        ref={field}
        inputMode="numeric"
        autoComplete="off"
        aria-label={ariaLabel}
        aria-invalid={!isWhole || undefined}
        value={text}
        onFocus={begin}
        onBlur={commit}
        onChange={({ target }) => setTyped(target.value.replace(/[^\d.,]/g, ""))}
        onKeyDown={leaveOnEnter}
        // The field stands in rows that open something when they are pressed.
        onPointerDown={stopPropagation}
        onClick={stopPropagation}
        style={{ width: `${Math.max(2, text.length) + 0.6}ch` }}
        className={`bg-transparent text-center text-input tabular-nums outline-offset-0 ${className}`}
      />
      {isFocused && (available !== null || !isWhole) && (
        <span
          aria-hidden
          className="absolute right-0 bottom-full -mb-1.5 whitespace-nowrap rounded-control bg-ink px-2 py-0.5 text-app text-caption"
        >
          {isWhole ? `Disponible: ${available}` : "Solo cantidades enteras"}
        </span>
      )}
    </span>
  );
}

/** "1.500" and "2,000" are thousands, since only whole quantities are sold. */
const readQuantity = (typed: string): number =>
  Number(/^[1-9]\d{0,2}([.,]\d{3})+$/.test(typed) ? typed.replace(/[.,]/g, "") : typed.replace(",", "."));

const stopPropagation = (event: SyntheticEvent) => event.stopPropagation();

const KEYBOARD_PX = 120;
const NO_KEYBOARD_PX = 80;

/** Leaves the field when the phone's keyboard is closed, since the person is done with it then. */
function leaveWithKeyboard(field: HTMLInputElement): void {
  const viewport = window.visualViewport;
  if (!viewport) return;
  const fullHeight = viewport.height;
  const watching = new AbortController();
  let wasOpen = false;
  const follow = () => {
    const covered = fullHeight - viewport.height;
    if (covered > KEYBOARD_PX) wasOpen = true;
    else if (wasOpen && covered < NO_KEYBOARD_PX) field.blur();
  };
  viewport.addEventListener("resize", follow, { signal: watching.signal });
  field.addEventListener("blur", () => watching.abort(), { once: true });
}
