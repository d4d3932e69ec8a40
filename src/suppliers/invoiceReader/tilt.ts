import { drawOnWhite, type Pixels } from "../../core/documents/whitePage";

/**
 * The size to which the page is scaled for measuring. It is enough to tell rows of letters from the gaps between them.
 */
const LONGEST_SIDE = 900;
const DARK = 128;

const DEGREE = Math.PI / 180;
const MOST_TILTED = 15 * DEGREE;
const FIRST_STEP = 0.5 * DEGREE;
const LAST_STEP = 0.1 * DEGREE;
/** The recognition engine copes with a smaller tilt. */
const HARDLY_TILTED = 0.3 * DEGREE;

/**
 * Turns the page until its rows are level, since people rarely hold the phone straight when they photograph an invoice.
 */
export function straighten(page: CanvasRenderingContext2D): CanvasRenderingContext2D {
  const { canvas } = page;
  const { width, height } = canvas;
  const scale = Math.min(1, LONGEST_SIDE / Math.max(width, height));
  const small = drawOnWhite(canvas, { width: width * scale, height: height * scale });
  const tilt = measureTilt(small.getImageData(0, 0, small.canvas.width, small.canvas.height));
  if (Math.abs(tilt) < HARDLY_TILTED) return page;
  const pen = drawOnWhite(null, canvas);
  pen.translate(width / 2, height / 2);
  pen.rotate(-tilt);
  pen.drawImage(canvas, -width / 2, -height / 2);
  return pen;
}

/** Measures the tilt in radians, clockwise. It is the angle at which dark and white lines alternate most clearly. */
function measureTilt({ data, width, height }: Pixels): number {
  const dark: { x: number; y: number }[] = [];
  for (let pixel = 0; pixel < width * height; pixel += 1) {
    const isDark = (data[4 * pixel] ?? 0) < DARK;
    if (isDark) dark.push({ x: (pixel % width) - width / 2, y: Math.floor(pixel / width) - height / 2 });
  }
  const reach = Math.ceil(Math.hypot(width, height) / 2);
  const contrastAt = (angle: number) => {
    const [sine, cosine] = [Math.sin(angle), Math.cos(angle)];
    const rows = new Float64Array(2 * reach + 2);
    for (const { x, y } of dark) {
      const row = Math.round(y * cosine - x * sine) + reach;
      rows[row] = (rows[row] ?? 0) + 1;
    }
    return rows.reduce((sum, count, row) => sum + (count - (rows[row - 1] ?? 0)) ** 2, 0);
  };
  const rough = findBest(0, MOST_TILTED, FIRST_STEP, contrastAt);
  return findBest(rough, FIRST_STEP, LAST_STEP, contrastAt);
}

function findBest(middle: number, reach: number, step: number, contrastAt: (angle: number) => number): number {
  let best = { angle: middle, contrast: contrastAt(middle) };
  for (let angle = middle - reach; angle <= middle + reach; angle += step) {
    const contrast = contrastAt(angle);
    if (contrast > best.contrast) best = { angle, contrast };
  }
  return best.angle;
}
