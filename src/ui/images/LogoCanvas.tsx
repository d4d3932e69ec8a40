/*
 * Draws the picture with its current look onto a canvas and turns drags on it into new offsets.
 * The look belongs to the caller: a drag reports offsets, they come back as properties, and the
 * effect redraws. The caller also owns the reference to the canvas, so it can reach the drawn
 * picture.
 */
import { type PointerEvent, type RefObject, useEffect, useRef } from "react";
import { clampLogoOffset, type Drawing, drawLogoFrame, type FrameSize, type LogoLook } from "./logoFrame";

interface LogoCanvasProps {
  canvasRef: RefObject<HTMLCanvasElement | null>;
  image: Drawing | undefined;
  look: LogoLook;
  size: FrameSize;
  isBusy: boolean;
  /** Called with each step of a drag. `isFirst` marks the first one. */
  onPan: (offsets: Pick<LogoLook, "offsetX" | "offsetY">, isFirst: boolean) => void;
}

/**
 * Where the pointer and the picture were when the drag began. Later steps are measured from there
 * and not from the last step, so clamping doesn't add up to a drift.
 */
interface Drag {
  pointerId: number;
  clientX: number;
  clientY: number;
  offsetX: number;
  offsetY: number;
  hasMoved: boolean;
}

/** The picture as it will be saved. It can be dragged. */
export function LogoCanvas({ canvasRef, image, look, size, isBusy, onPan }: LogoCanvasProps) {
  // A ref, because a drag's bookkeeping needs no render of its own.
  const drag = useRef<Drag>(null);
  // Taken apart so that the effect depends on the single values. A new look object with the same
  // values draws nothing.
  const { background, scale, offsetX, offsetY, tintColor } = look;
  const { width, height } = size;

  useEffect(() => {
    const canvas = canvasRef.current;
    if (!canvas || !image) return;
    // Several changes before the next frame lead to one drawing, as the cleanup cancels the one
    // that is still waiting.
    const frame = requestAnimationFrame(() =>
      drawLogoFrame(canvas, image, { background, scale, offsetX, offsetY, tintColor }, { width, height }),
    );
    return () => cancelAnimationFrame(frame);
  }, [canvasRef, image, background, scale, offsetX, offsetY, tintColor, width, height]);

  const start = (event: PointerEvent<HTMLCanvasElement>) => {
    // A second finger can't take over a drag that is under way.
    if (isBusy || !image || drag.current) return;
    event.preventDefault();
    event.currentTarget.setPointerCapture(event.pointerId);
    const { pointerId, clientX, clientY } = event;
    drag.current = { pointerId, clientX, clientY, offsetX, offsetY, hasMoved: false };
  };
  const move = (event: PointerEvent<HTMLCanvasElement>) => {
    const from = drag.current;
    // Also ends here when there is no drag, since undefined equals no pointer's id.
    if (from?.pointerId !== event.pointerId) return;
    const shown = event.currentTarget.getBoundingClientRect();
    // Screen pixels become pixels of the frame: with a frame 800 wide shown at 400, a drag of 10
    // moves the picture by 20.
    const offsets = {
      offsetX: clampLogoOffset(from.offsetX + ((event.clientX - from.clientX) * width) / shown.width),
      offsetY: clampLogoOffset(from.offsetY + ((event.clientY - from.clientY) * height) / shown.height),
    };
    // A press that hasn't moved the picture yet isn't a drag, so a mere tap reports nothing. After
    // the first step, coming back to the start is reported too.
    if (!from.hasMoved && offsets.offsetX === from.offsetX && offsets.offsetY === from.offsetY) return;
    onPan(offsets, !from.hasMoved);
    from.hasMoved = true;
  };
  // Releasing also loses the capture, so this can run twice for one drag; the second time finds
  // nothing to end.
  const end = (event: PointerEvent) => {
    if (drag.current?.pointerId === event.pointerId) drag.current = null;
  };

  return (
    <canvas
      ref={canvasRef}
      role="img"
      aria-label="Vista previa de la imagen"
      onPointerDown={start}
      onPointerMove={move}
      onPointerUp={end}
      onPointerCancel={end}
      onLostPointerCapture={end}
      className={`h-52 touch-none rounded-card border border-line bg-[repeating-conic-gradient(#e5e7eb_0_25%,#ffffff_0_50%)] bg-size-[16px_16px] ${isBusy ? "cursor-wait opacity-60" : "cursor-grab active:cursor-grabbing"}`}
      style={{ aspectRatio: `${width} / ${height}` }}
    />
  );
}
