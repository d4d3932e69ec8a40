import { type ComponentProps, type TouchEvent, useRef } from "react";

interface TouchSafeRangeInputProps extends Omit<ComponentProps<"input">, "type" | "value" | "onChange"> {
  value: number;
  onChangeValue: (value: number) => void;
}

interface Touch {
  x: number;
  y: number;
  /** The slider's value before the finger came. */
  value: number;
  isVertical: boolean;
}

const CLEARLY_VERTICAL_PX = 4;

/** A slider that a finger can pass over on its way down the page: one that turns out to scroll gives the value back. */
export function TouchSafeRangeInput({ value, onChangeValue, className = "", ...input }: TouchSafeRangeInputProps) {
  const touch = useRef<Touch>(null);

  const start = ({ touches }: TouchEvent<HTMLInputElement>) => {
    const finger = touches[0];
    touch.current = finger ? { x: finger.clientX, y: finger.clientY, value, isVertical: false } : null;
  };
  const move = ({ touches }: TouchEvent<HTMLInputElement>) => {
    const { current } = touch;
    const finger = touches[0];
    if (!current || !finger) return;
    const [across, down] = [Math.abs(finger.clientX - current.x), Math.abs(finger.clientY - current.y)];
    current.isVertical ||= down > across + CLEARLY_VERTICAL_PX;
  };
  const giveBack = (slider: HTMLInputElement, { value: earlier }: Touch) => {
    slider.value = String(earlier);
    onChangeValue(earlier);
  };
  /** Browsers that scroll the page themselves take the touch away, and say no more of it. */
  const end = (event: TouchEvent<HTMLInputElement>) => {
    const { current } = touch;
    touch.current = null;
    if (current && (current.isVertical || event.type === "touchcancel")) giveBack(event.currentTarget, current);
  };

  return (
    <input
      {...input}
      type="range"
      value={value}
      data-quorvi-modal-swipe-ignore="true"
      onTouchStart={start}
      onTouchMove={move}
      onTouchEnd={end}
      onTouchCancel={end}
      onChange={({ currentTarget }) => {
        if (touch.current?.isVertical) giveBack(currentTarget, touch.current);
        else onChangeValue(Number(currentTarget.value));
      }}
      className={`min-w-0 touch-pan-y accent-ink ${className}`}
    />
  );
}
