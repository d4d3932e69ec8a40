import { wrapWords } from "../../core/rules/wrapWords";

/** What pictures with text are drawn with: receipts and quotations that people send each other. */
export function getPen(canvas: HTMLCanvasElement): CanvasRenderingContext2D {
  const pen = canvas.getContext("2d");
  if (!pen) throw new Error("canvas-unavailable");
  return pen;
}

export const font = (weight: number, size: number) => `${weight} ${size}px Arial`;

interface Writing {
  x: number;
  /** Where the letters stand. */
  y: number;
  style: string;
  color: string;
  /** A longer text is drawn narrower. */
  width?: number;
  align?: CanvasTextAlign;
}

export function write(
  pen: CanvasRenderingContext2D,
  text: string,
  { x, y, style, color, width, align = "left" }: Writing,
): void {
  pen.font = style;
  pen.fillStyle = color;
  pen.textAlign = align;
  pen.fillText(text, x, y, width);
}

/** The text in lines for `write`. */
export function wrapText(
  pen: CanvasRenderingContext2D,
  text: string,
  { style, ...limits }: { style: string; width: number; maxLines: number },
): string[] {
  pen.font = style;
  return wrapWords(text, limits, (line) => pen.measureText(line).width);
}

interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
  radius: number;
  fill: string;
  outline?: string;
  outlineWidth?: number;
  shadow?: string;
  shadowBlur?: number;
}

/**
 * Draws a box with round corners; on older phones, which can't draw them, a plain one. It stays the pen's path, so that
 * the caller can clip what comes next to it.
 */
export function drawBox(pen: CanvasRenderingContext2D, box: Box): void {
  const { left, top, width, height, radius, fill, outline, outlineWidth = 2, shadow, shadowBlur = 22 } = box;
  const isRound = typeof pen.roundRect === "function";
  pen.beginPath();
  if (isRound) pen.roundRect(left, top, width, height, radius);
  else pen.rect(left, top, width, height);
  pen.save();
  pen.fillStyle = fill;
  if (shadow) Object.assign(pen, { shadowColor: shadow, shadowBlur, shadowOffsetY: 10 });
  pen.fill();
  pen.restore();
  if (!outline || !isRound) return;
  pen.strokeStyle = outline;
  pen.lineWidth = outlineWidth;
  pen.stroke();
}
