/*
 * Turns pointer positions and arrow keys into a point on a rectangle, measured in shares of its
 * width and height. It keeps no state: the caller gets the new point, works out a colour and
 * passes the thumb's place back in. What the two directions mean is left to the caller, so one
 * component serves both a field and a strip.
 */
import type { KeyboardEvent, PointerEvent } from "react";

interface Point {
  /** From 0 at the left edge to 1 at the right. */
  x: number;
  /** From 0 at the top to 1 at the bottom. */
  y: number;
}

interface ColorSurfaceProps {
  label: string;
  valueText: string;
  value: number;
  maxValue: number;
  /** The thumb's place. */
  point: Point;
  onMove: (point: Point) => void;
  color: string;
  background: string;
  className: string;
}

const ARROWS: Record<string, readonly [x: number, y: number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** A field of colours with a thumb, moved by pointer or arrow keys; with the capital key in greater steps. */
export function ColorSurface({
  label,
  valueText,
  value,
  maxValue,
  point,
  onMove,
  color,
  background,
  className,
}: ColorSurfaceProps) {
  const follow = (event: PointerEvent<HTMLDivElement>) => {
    const { left, top, width, height } = event.currentTarget.getBoundingClientRect();
    // At 50 px from the left of a surface 200 px wide, x is 0.25. A pointer beyond the edge counts
    // as on it.
    onMove({ x: clampShare((event.clientX - left) / width), y: clampShare((event.clientY - top) / height) });
  };
  const start = (event: PointerEvent<HTMLDivElement>) => {
    event.preventDefault();
    // With the capture, a drag goes on when the pointer leaves the surface.
    event.currentTarget.setPointerCapture(event.pointerId);
    follow(event);
  };
  const step = (event: KeyboardEvent) => {
    const arrow = ARROWS[event.key];
    // Other keys keep their usual effect, such as Tab. For arrows the page's scrolling is
    // prevented.
    if (!arrow) return;
    event.preventDefault();
    // One unit of the scale as a share: 1/360 is a degree on the hue strip, and 10/100 is ten
    // percent on the field.
    const size = (event.shiftKey ? 10 : 1) / maxValue;
    onMove({ x: clampShare(point.x + arrow[0] * size), y: clampShare(point.y + arrow[1] * size) });
  };
  // Moves count while the main button or a finger is down, so a mouse that merely hovers changes
  // nothing.
  return (
    <div
      role="slider"
      tabIndex={0}
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={maxValue}
      aria-valuenow={Math.round(value)}
      aria-valuetext={valueText}
      data-quorvi-modal-swipe-ignore="true"
      onPointerDown={start}
      onPointerMove={(event) => event.buttons & 1 && follow(event)}
      onKeyDown={step}
      className={`relative touch-none rounded-control outline-offset-2 focus-visible:outline-2 focus-visible:outline-ink ${className}`}
      style={{ background }}
    >
      <span
        aria-hidden
        className="pointer-events-none absolute size-6 -translate-1/2 rounded-full border-3 border-[#fff] shadow-[0_0_0_1px_rgb(0_0_0/0.4)]"
        style={{ left: `${point.x * 100}%`, top: `${point.y * 100}%`, background: color }}
      />
    </div>
  );
}

function clampShare(share: number): number {
  return Math.min(1, Math.max(0, share));
}
