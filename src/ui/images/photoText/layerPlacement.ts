import { clampNumberOr, roundTo } from "../../../core/rules/rounding";

/** Where something that was laid on a photo stands, whatever the size in which the photo is shown. */
export interface LayerPlacement {
  /** The centre, in percent of the photo's width and height. */
  offsetXPercent: number;
  offsetYPercent: number;
  /** The rotation in degrees, clockwise. */
  rotation: number;
  /** The size, in units of which the photo's shorter side has 420. */
  textSize: number;
  /** A picture's size, in percent of the photo's width. */
  imageSizePercent?: number;
}

export const UNITS_PER_SIDE = 420;
export const MIN_TEXT_SIZE = 10;
export const MAX_TEXT_SIZE = 72;
export const MIN_IMAGE_PERCENT = 8;
export const MAX_IMAGE_PERCENT = 70;

const MOST_DEGREES = 36_000;

/** From 0 to 360, both included: a slider at its right end stays there. */
export function normalizeRotation(value: unknown): number {
  const degrees = clampNumberOr(0, value, -MOST_DEGREES, MOST_DEGREES);
  return degrees === 360 ? degrees : ((degrees % 360) + 360) % 360;
}

export interface Point {
  x: number;
  y: number;
}

interface FingerMove {
  /** The places of one or two fingers, counted from the frame's corner. `after` has them in the same order. */
  before: readonly Point[];
  after: readonly Point[];
  width: number;
  height: number;
}

/** Two fingers closer than this can't tell a size. */
const MIN_SPREAD_PX = 8;

/** What fingers do to a thing that lies under them: it goes where they go, and with two it turns and grows with them. */
export function applyWatermarkGesture<Layer extends LayerPlacement>(layer: Layer, move: FingerMove): Layer {
  const { before, after, width, height } = move;
  const [from, to] = [findMiddle(before), findMiddle(after)];
  if (!from || !to || before.length !== after.length || !width || !height) return layer;
  const [spread, newSpread] = [measureSpread(before), measureSpread(after)];
  const scale = spread.length >= MIN_SPREAD_PX ? newSpread.length / spread.length : 1;
  const turn = newSpread.angle - spread.angle;

  const [x, y] = [(width * layer.offsetXPercent) / 100 - from.x, (height * layer.offsetYPercent) / 100 - from.y];
  const [sine, cosine] = [Math.sin(turn), Math.cos(turn)];
  const centre = { x: to.x + scale * (x * cosine - y * sine), y: to.y + scale * (x * sine + y * cosine) };
  return {
    ...layer,
    offsetXPercent: roundTo(clampNumberOr(50, (centre.x * 100) / width, 0, 100), 1),
    offsetYPercent: roundTo(clampNumberOr(50, (centre.y * 100) / height, 0, 100), 1),
    rotation: roundTo(normalizeRotation(roundTo(layer.rotation + (turn * 180) / Math.PI, 1)), 1),
    textSize: clampNumberOr(MIN_TEXT_SIZE, roundTo(layer.textSize * scale, 2), MIN_TEXT_SIZE, MAX_TEXT_SIZE),
    ...(layer.imageSizePercent && { imageSizePercent: scaleImage(layer.imageSizePercent * scale) }),
  };
}

const scaleImage = (percent: number) =>
  clampNumberOr(MIN_IMAGE_PERCENT, roundTo(percent, 2), MIN_IMAGE_PERCENT, MAX_IMAGE_PERCENT);

export function findMiddle(points: readonly Point[]): Point | undefined {
  if (!points.length) return undefined;
  const average = (axis: keyof Point) => points.reduce((sum, point) => sum + point[axis], 0) / points.length;
  return { x: average("x"), y: average("y") };
}

/** The distance and direction from the first finger to the second; nothing for a single one. */
export function measureSpread([first, second]: readonly Point[]): { length: number; angle: number } {
  if (!first || !second) return { length: 0, angle: 0 };
  const [x, y] = [second.x - first.x, second.y - first.y];
  return { length: Math.hypot(x, y), angle: Math.atan2(y, x) };
}
