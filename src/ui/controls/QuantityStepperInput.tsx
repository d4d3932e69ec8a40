import { type FocusEvent, type KeyboardEvent, type SyntheticEvent, useState } from "react";

interface QuantityStepperInputProps {
  value: number;
  onCommit: (quantity: number) => void;
  ariaLabel?: string;
  /** What there is, shown while somebody types; null for no limit. */
  available?: number | null;
  className?: string;
}

/** The number between "less" and "more". Typed, it counts when the field is left; anything but a new quantity is dropped. */
export function QuantityStepperInput({
  value,
  onCommit,
  ariaLabel = "Cantidad",
  available = null,
  className = "",
}: QuantityStepperInputProps) {
  /** Undefined while nobody types: the field then shows the value. */
  const [typed, setTyped] = useState<string>();
  const text = typed ?? String(value);

  const begin = ({ currentTarget }: FocusEvent<HTMLInputElement>) => {
    setTyped(currentTarget.value);
    currentTarget.select();
    blurWithKeyboard(currentTarget);
  };
  const commit = () => {
    const quantity = Number(typed);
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
        inputMode="numeric"
        autoComplete="off"
        aria-label={ariaLabel}
        value={text}
        onFocus={begin}
        onBlur={commit}
        onChange={({ target }) => setTyped(target.value.replace(/\D/g, ""))}
        onKeyDown={leaveOnEnter}
        // It stands in rows that open something when they are pressed.
        onPointerDown={stopPropagation}
        onClick={stopPropagation}
        style={{ width: `${Math.max(2, text.length) + 0.6}ch` }}
        className={`bg-transparent text-center text-input tabular-nums outline-offset-0 ${className}`}
      />
      {available !== null && typed !== undefined && (
        <span
          aria-hidden
          className="absolute right-0 bottom-full mb-1 whitespace-nowrap rounded-control bg-ink px-2 py-0.5 text-app text-caption"
        >
          Disponible: {available}
        </span>
      )}
    </span>
  );
}

const stopPropagation = (event: SyntheticEvent) => event.stopPropagation();

const KEYBOARD_PX = 120;
const NO_KEYBOARD_PX = 80;

/** Who closes the phone's keyboard is done with the field. */
function blurWithKeyboard(field: HTMLInputElement): void {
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
